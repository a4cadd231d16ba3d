#pragma once

#include "app/attachments/queue_switch.h"
#include "app/attachments/recordings/podcast_remote_storage.h"
#include "core/waiting/async_mutex.h"

/// Local files can't go: they, or changes made here, exist nowhere else yet.
struct LocalCopyRemovalBlocked : std::runtime_error {
  explicit LocalCopyRemovalBlocked(bool needsVerification)
      : std::runtime_error("Local copies hold what isn't in the cloud yet"),
        needsVerification(needsVerification) {}
  /// Files of an earlier version are among them whose copies in the cloud couldn't be verified.
  bool needsVerification;
};

/// How recordings' files leave this computer: their local copies go while the cloud keeps them, or a
/// recording is deleted for good. What is begun survives a crash.
///
/// The engine, what waits to be saved and what makes audio ready for the editor are asked before the queue's
/// exclusive lock is taken, never under it: who saves takes the locks in that order.
class PodcastLocalCopies : public std::enable_shared_from_this<PodcastLocalCopies> {
 public:
  struct Setup {
    PodcastFilesRepository repository;
    std::shared_ptr<AtomicLocalStorage> storage;
    std::shared_ptr<PodcastRemoteStorage> remote;
    std::shared_ptr<DownloadTracker> downloads;
    std::shared_ptr<QueueSwitch> syncing;
    std::shared_ptr<AsyncMutex> exclusive;
  };
  explicit PodcastLocalCopies(Setup setup) : setup_(std::move(setup)) {}

  /// Runs a step while no audio of the recording is made ready for the editor.
  std::function<Task<>(QString recordingId, std::function<Task<>()> step)> parkRecording;
  /// Deletes the recording's multitrack preparations.
  std::function<Task<>(QString recordingId)> deleteMultitrackForRecording;

  /// Throws LocalCopyRemovalBlocked, and nothing has changed.
  Task<> remove(QString recordingId);
  /// Removes the copies that may go. The others, counted in `kept`, stay.
  Task<> removeSafe(QStringList recordingIds, std::shared_ptr<qint64> kept);
  /// Wants the recording's files here again. Throws while it is being deleted.
  Task<> restore(QString recordingId);
  Task<> permanentlyDelete(QString recordingId);
  /// Another computer did that: what the engine made of the sound here goes, too.
  Task<> deletedElsewhere(QStringList recordingIds);
  /// Throws LocalCopyRemovalBlocked while anything exists only here.
  Task<> ensureSafeToWipe();

  // ---- Ending what an earlier run began. Failures are logged and left for the next start.

  Task<> finishPendingDeletions();
  Task<> finishPendingRemovals();

 private:
  /// Edits in the engine or on their way into files.
  Task<QSet<QString>> inWork(QStringList recordingIds);
  Task<QStringList> unsafe(QStringList recordingIds, bool verifyLegacy);
  Task<> verifyLegacy(QStringList recordingIds);
  Task<LocalCopyRemovalBlocked> blockedRemoval(QStringList recordingIds);

  struct Marked {
    QStringList removable;
    QStringList kept;
  };
  Task<Marked> mark(QStringList recordingIds, QSet<QString> inWork, bool keepUnsafe);
  Task<> removeCopies(QStringList recordingIds, std::shared_ptr<qint64> kept);
  Task<> cleanAll(QStringList recordingIds);
  Task<> cleanEach(QStringList recordingIds);
  Task<> finishRemoval(QString recordingId, bool verifyLegacy);
  Task<> cleanIfSafe(QString recordingId, bool verifyLegacy);
  Task<> clean(QString recordingId);
  /// Runs a step on the exclusive lock while none of the recordings is made ready for the editor.
  Task<> parked(QStringList recordingIds, std::function<Task<>()> step);

  Task<> stopProducers(QString recordingId);
  Task<> purge(QString recordingId);
  Task<> throwUnlessSafeToWipe(QStringList recordingIds, QSet<QString> inWork);
  Task<bool> hasPendingUploads(bool withFiles);

  Setup setup_;
};
