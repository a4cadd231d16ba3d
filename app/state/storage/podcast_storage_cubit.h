#pragma once

#include "app/attachments/disk_use/podcast_storage_service.h"
#include "app/attachments/multitrack/multitrack_attachment_queue.h"
#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/state/storage/podcast_storage_state.h"
#include "core/state/cubit.h"

/// What the open account keeps on this computer, kept current, and how it is removed and brought back. One
/// removal or restore runs at a time: another that is asked for meanwhile does nothing. Failures are told as
/// notices.
class PodcastStorageCubit : public Cubit<PodcastStorageState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made when an account is opened")
  Q_PROPERTY(bool busy READ isBusy NOTIFY stateChanged)
  Q_PROPERTY(bool refreshing READ isRefreshing NOTIFY stateChanged)
  Q_PROPERTY(PodcastStorageNotices::Value notice READ notice NOTIFY stateChanged)
  Q_PROPERTY(qint64 noticeSerial READ noticeSerial NOTIFY stateChanged)
  Q_PROPERTY(qint64 protectedCount READ protectedCount NOTIFY stateChanged)

 public:
  struct Setup {
    std::shared_ptr<PodcastAttachmentQueue> files;
    std::shared_ptr<MultitrackAttachmentQueue> multitrack;
    PodcastStorageService service;
    Clock& clock = SystemClock::instance();
  };
  explicit PodcastStorageCubit(Setup setup);
  void close() override;

  /// Reads everything anew. Who asks while it runs gets one more round.
  Task<> refresh();

  // ---- An entry is a recording with its preparations, or a preparation of its own

  Task<> remove(QString entryId);
  Task<> removeMultitrackCopy(QString preparationId);
  Task<> removeAll();
  /// Downloads the recording's files again.
  Task<> restore(QString recordingId);

  bool isBusy() const { return state().busy; }
  bool isRefreshing() const { return state().refreshing; }
  PodcastStorageNotice notice() const { return state().notice; }
  qint64 noticeSerial() const { return state().noticeSerial; }
  qint64 protectedCount() const { return state().protectedCount; }

 private:
  void refreshSoon();
  Task<> readUntilCurrent();
  Task<> operate(QSet<QString> removing, std::function<Task<>()> operation);
  Task<> removeEntries(QStringList ids);
  /// Whether the entry was a preparation itself.
  Task<bool> removePreparationsOf(QString entryId);
  Task<> removePreparation(QString id);
  Task<QList<MultitrackPreparation>> allPreparations() const {
    return setup_.service.multitrack().getAll(MultitrackRepository::WithTrash);
  }
  void notify(PodcastStorageNotice notice, qint64 protectedCount = 0);

  Setup setup_;
  bool running_ = false;
  bool again_ = false;
  Clock::Timer soon_;
  qint64 nextRead_ = 0;  ///< Changes wait until then: the folders of a large account take a while.
  WatchQuery copies_;
  WatchQuery multitrackFiles_;
  WatchQuery preparations_;
  Subscription notices_;
};
