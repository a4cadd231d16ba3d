#pragma once

#include <functional>
#include <memory>

#include "core/waiting/async_mutex.h"
#include "core/waiting/clock.h"
#include "sync/attachment.h"
#include "sync/database.h"

/// Moves the files behind an attachment table between this computer and the back end, one at a time.
///
/// While it syncs, a pass runs after every change of the queued rows, every 30 s, and when the database
/// connects. A pass transfers what is queued and then removes archived rows with their files. An archived
/// file that was never uploaded stays on the disk.
class AttachmentQueue : public std::enable_shared_from_this<AttachmentQueue> {
 public:
  /// Runs in the transaction that writes the row, on a thread of the database.
  using Hook = std::function<void(Transaction&, const Attachment&)>;

  struct Setup {
    std::shared_ptr<Database> database;
    QString table;
    std::shared_ptr<LocalStorage> local;
    std::shared_ptr<RemoteStorage> remote;
    std::shared_ptr<AttachmentPolicy> policy;
    /// The files that this computer should hold, asked for at each start and after `wantedChanged()`.
    std::function<Task<QList<WantedAttachment>>()> wanted;
    int throttle = 100;  ///< Changes within this many milliseconds start one pass.
    Clock& clock = SystemClock::instance();
  };
  static std::shared_ptr<AttachmentQueue> create(Setup setup);

  /// Starts, or starts again with a pass at once. Rows whose file is gone are archived first, uploads too.
  Task<> startSyncing();
  /// Waits for the transfer that runs. Cancel it first where that would take long.
  Task<> stopSyncing();
  /// Missing files of the list are downloaded; rows that aren't in it are archived, except uploads and
  /// deletions that still wait. A list that couldn't be read, or of which a file was given up, is asked for
  /// again with the next half minute.
  void wantedChanged();

  /// Queues a file for upload: first its content is stored under `filename`, then its row is written. Without
  /// content the file already stands there.
  Task<Attachment> saveFile(WantedAttachment file, std::unique_ptr<ByteStream> content, Hook hook = {});
  /// Queues a file for deletion here and at the back end. Fails when there is no such row.
  Task<Attachment> deleteFile(QString id, Hook hook = {});

 private:
  struct Download {
    explicit Download(QString id) : id(std::move(id)) {}
    QString id;
    bool superseded = false;
    SharedResult<> ended;
  };
  class WatchedStream;

  explicit AttachmentQueue(Setup setup) : setup_(std::move(setup)) {}

  Task<> start();
  void watch();
  Task<> stop();
  Task<> archiveRowsWithoutFile();
  void requestPass();
  Task<> runPasses();
  Task<> pass();
  Task<> transfer(Attachment attachment);
  Task<> upload(Attachment attachment);
  Task<> download(Attachment attachment);
  Task<> remove(Attachment attachment);
  Task<> settleFailure(Attachment attachment, std::exception_ptr error);
  Task<> removeArchived();
  Task<> removeFileAndRow(Attachment attachment, bool withFile);
  Task<> evaluateWanted();
  Task<> applyWanted(QList<WantedAttachment> wanted);
  Task<Attachment> store(WantedAttachment file, std::shared_ptr<ByteStream> content, Hook hook);

  Task<QList<Attachment>> rows(QString where, SqlValues values = {});
  Task<bool> isCurrent(Attachment attachment);
  /// Changes the row only while it is as the caller knew it.
  Task<> updateIfCurrent(Attachment known, QString assignments, SqlValues values = {});
  qint64 now() const { return setup_.clock.now().toMSecsSinceEpoch(); }

  Setup setup_;
  AsyncMutex lifecycle_;
  AsyncMutex files_;  ///< Saving, and removing rows with their files, exclude each other.
  bool running_ = false;
  bool passRequested_ = false;
  bool passing_ = false;
  SharedResult<> passesEnded_;
  bool wantedRequested_ = false;
  bool wantedIsOutOfDate_ = false;
  bool evaluating_ = false;
  QSet<QString> savedMeanwhile_;  ///< Files saved since the wanted ones were last asked for.
  SharedResult<> evaluationEnded_;
  std::shared_ptr<Download> download_;
  QString saving_;  ///< The id of the file that is being saved.

  WatchQuery queuedRows_;
  Clock::Timer everyHalfMinute_;
  QMetaObject::Connection connected_;
};
