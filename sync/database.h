#pragma once

#include <memory>
#include <type_traits>

#include "core/sqlite/transaction.h"
#include "core/waiting/clock.h"
#include "core/waiting/single_flight.h"
#include "core/waiting/task.h"
#include "sync/schema.h"
#include "sync/sync_connector.h"
#include "sync/watch_query.h"

/// The account's database, kept in step with the back end.
///
/// Functions given to `read`, `write` and `watch` run on threads of the database: capture by value and touch
/// nothing of the caller. Everything else is called, and comes back, on the thread that opened it. Every
/// failure is a DatabaseError or what the function itself throws.
///
///   auto titles = co_await database->read([id](Reader& reader) {
///     return reader.all("SELECT title FROM folders WHERE owner_id = ?", {id},
///                       [](const Row& row) { return row.text(0); });
///   });
class Database : public std::enable_shared_from_this<Database> {
 public:
  /// Creates or opens the file. Tables, columns and indexes that the schema has and the file lacks are added.
  /// The clock is this computer's.
  static Task<std::shared_ptr<Database>> open(QString path, Schema schema,
                                              const Clock& clock = SystemClock::instance());
  ~Database();

  // ---- Rows. Each declared table is a view: SELECT, INSERT, UPDATE and DELETE work on it, also with
  // "OR REPLACE" and "OR IGNORE"; ON CONFLICT and RETURNING don't. An insert names the id.

  /// Runs `query(Reader&)` beside all writing.
  template <class Query>
  Task<std::invoke_result_t<Query, Reader&>> read(Query query) {
    using Result = std::invoke_result_t<Query, Reader&>;
    std::optional<Result> result;
    co_await runRead(store_, [&](Reader& reader) { result.emplace(query(reader)); });
    co_return std::move(*result);
  }

  /// Runs `change(Transaction&)` as one transaction; what it throws undoes all of it. Transactions run one
  /// after the other in the order of the calls.
  template <class Change>
  Task<std::invoke_result_t<Change, Transaction&>> write(Change change) {
    using Result = std::invoke_result_t<Change, Transaction&>;
    if constexpr (std::is_void_v<Result>) {
      co_await runWrite(store_, [&](Transaction& transaction) { change(transaction); });
    } else {
      std::optional<Result> result;
      co_await runWrite(store_, [&](Transaction& transaction) { result.emplace(change(transaction)); });
      co_return std::move(*result);
    }
  }

  /// One statement in a transaction of its own.
  Task<> execute(QString sql, SqlValues values = {});

  /// Calls `listener(result)` with what `query(Reader&)` returns: soon, and after every change of a table
  /// that it read. Equal results are delivered too.
  template <class Query, class Listener>
  WatchQuery watch(Query query, Listener listener, WatchOptions options = {}) {
    return startWatch(
        [query = std::move(query), listener = std::make_shared<Listener>(std::move(listener))](
            Reader& reader) -> std::function<void()> {
          auto result = std::make_shared<std::invoke_result_t<Query, Reader&>>(query(reader));
          return [listener, result] { (*listener)(std::move(*result)); };
        },
        std::move(options));
  }

  // ---- Which version is newer. A change sets the column that says when its row was changed last to
  // later_than() of itself: what was made knowing another version is newer than it, whatever clocks say.

  /// A time of this computer's clock as the back end's has it, which all computers share.
  QDateTime shared(const QDateTime& time) const;

  // ---- Uploads

  /// The oldest transaction with writes to synced or insert-only tables that isn't completed yet.
  Task<std::optional<QueuedTransaction>> nextTransaction();
  /// How many writes wait, without those to these tables.
  Task<int> countWaitingWrites(QStringList butTo = {});
  /// Takes the transaction out of the queue. Its rows stay as they are until the back end has told of them.
  Task<> complete(QueuedTransaction transaction);

  // ---- Sync

  /// Starts to sync, or starts anew with another connector. Returns at once; `status()` tells what becomes of
  /// it.
  void connect(std::shared_ptr<SyncConnector> connector);
  /// Ends the sync and waits until nothing of it runs any more. Rows and queued writes stay.
  Task<> disconnect();
  /// Disconnects, then empties every table and the upload queue.
  Task<> disconnectAndClear();
  SyncStatusHolder& status() const { return *status_; }

  /// Disconnects, lets running work end and closes the file. Later calls fail, watches stay silent.
  Task<> close();
  bool isClosed() const;

 private:
  struct Store;
  struct Session;
  explicit Database(std::shared_ptr<Store> store);

  static Task<> runRead(std::shared_ptr<Store> store, std::function<void(Reader&)> query);
  /// Only what is written here counts as a transaction to upload.
  enum class Origin { Here, BackEnd };
  static Task<> runWrite(std::shared_ptr<Store> store, std::function<void(Transaction&)> change,
                         Origin origin = Origin::Here);
  WatchQuery startWatch(std::function<std::function<void()>(Reader&)> query, WatchOptions options);
  Task<> closeNow();

  std::shared_ptr<Store> store_;
  std::shared_ptr<SyncStatusHolder> status_ = std::make_shared<SyncStatusHolder>();
  std::shared_ptr<Session> session_;
  SingleFlight<> closing_{Afterwards::KeepForEver};
};
