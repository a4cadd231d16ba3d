#pragma once

#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <set>

#include "backend/rows/named_files.h"
#include "core/sqlite/transaction.h"
#include "core/waiting/clock.h"
#include "core/wire/row_sync.h"

/// A write that the back end refuses for good, with the HTTP status that says so.
struct RowRefused : std::runtime_error {
  RowRefused(int status, const std::string& what) : std::runtime_error(what), status(status) {}
  int status;
};

/// The synced rows of every account, each in reach of its owner only. Every change gets a number that rises,
/// and clients ask for what came after the last one they know. Called from many threads.
class AccountRows {
 public:
  explicit AccountRows(const QString& file, const Clock& clock = SystemClock::instance());

  QDateTime now() const { return clock_.now(); }

  /// Writes of a client: all columns of a row, or those that it changed. They are merged into what is here,
  /// column by column, and end alike in whatever order they come: the later edit of each stands, what the
  /// back end itself wrote stays, and what was deleted stays deleted. One that comes again changes nothing.
  void put(const QString& owner, const RowKey& key, const Json& columns);
  void patch(const QString& owner, const RowKey& key, const Json& columns);
  void remove(const QString& owner, const RowKey& key);

  /// Many puts and removals at once: [[table, id, {columns} or null]...]
  void seed(const QString& owner, const Json& rows);

  // ---- For the back end's own services

  /// Makes a row, unless there is or ever was one.
  void make(const QString& owner, const RowKey& key, Json columns);
  /// Changes columns of a row that must still be there: `columnsFor` gets the present ones. False when it is
  /// gone.
  bool update(const QString& owner, const RowKey& key, const std::function<Json(const Json&)>& columnsFor);
  bool update(const QString& owner, const RowKey& key, const Json& columns) {
    return update(owner, key, [&](const Json&) { return columns; });
  }
  /// Makes a contact, unless the account has or ever had this one, or has another with the same address.
  void provideContact(const QString& owner, const QString& id, const Json& columns);
  /// A voice that is heard in a recording is whose it was said to be last, in whatever recording.
  void nameSpeaker(const QString& owner, const QString& voice, const QString& recordingId);
  /// The recording whose sound this one has: its own, but for what was kept of another one's edits.
  QString soundOf(const QString& owner, const QString& recordingId);
  /// Null when there is no such row.
  Json read(const QString& owner, const RowKey& key);
  /// Drops every row of an account.
  void forget(const QString& owner);

  /// How many questions wait for a change at a time. Each holds a thread of the server, and others need some.
  static constexpr int kMostWaiting = 32, kMostWaitingOfOneAccount = 8;
  /// What changed since the client last asked. Waits for a change as long as the request says, unless the
  /// account has one already, too many questions wait, or `giveUp` says true.
  SyncAnswer answer(const QString& owner, const SyncRequest& request, const std::function<bool()>& giveUp);
  /// Lets those who wait ask `giveUp` again.
  void wake();

  // ---- The files that rows name

  /// Waits for a file that no row names any more. Nothing once `giveUp` says true.
  std::optional<UnnamedFile> nextToDelete(const std::function<bool()>& giveUp);
  void fileDeleted(const UnnamedFile& file);
  /// It can't be deleted now: it comes again later.
  void postponeDeletion(const UnnamedFile& file);
  /// These files of an account are stored: who asked for them too early hears of it. Those that no row ever
  /// named go after a while.
  void filesStored(const QString& owner, const QStringList& ids);
  QStringList owners();

 private:
  struct Stored {
    bool isDeleted() const { return exists && data.is_null(); }

    bool exists = false;
    QString owner;
    Json data;
    qsizetype bytes = 0;
  };
  qint64 today() const { return now().date().toJulianDay(); }
  void forgetOldWrites();
  /// An earlier version kept the time of a mix where that of an edit's files stands.
  void nameTimesOfMixes();
  void leaveNumbersOut();
  Stored stored(const RowKey& key);
  /// Refuses a row of another account.
  Stored storedForWriting(const QString& owner, const RowKey& key);
  void merge(const QString& owner, const RowKey& key, const Json& columns, bool isPut);
  /// Of two edits of a recording that don't know each other the newer one stands. The other one is kept in a
  /// recording of its own, where the next edits of its line follow it.
  void keepOtherEdit(const QString& owner, const QString& id, const Json& present, const Json& written,
                     bool isNewer);
  /// Gives a recording the sounds and people of another one, unless it has or had them.
  void copyParts(const QString& owner, const QString& from, const QString& to);
  /// Whether this write of the row came before. Notes it.
  bool isRepeated(const RowKey& key, const Json& columns);
  void store(const QString& owner, const RowKey& key, const Json& data);
  void inTransaction(const std::function<void()>& change);
  SyncAnswer present(const QString& owner, const SyncRequest& request);

  const Clock& clock_;
  std::mutex mutex_;
  std::condition_variable changed_;
  std::multiset<QString> waiting_;    ///< The owner of each question that waits.
  std::map<QString, qint64> stored_;  ///< How often files of an owner came, since the start.
  Connection connection_;
  bool logHoldsDeleted_ = true;  ///< Or may, from an earlier run.
  std::optional<NamedFiles> files_;
  QString history_;
  qint64 start_ = 0;  ///< Before the first number of this start.
};
