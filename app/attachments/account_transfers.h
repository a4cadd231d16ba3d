#pragma once

#include <QDateTime>
#include <functional>
#include <memory>
#include <stdexcept>

#include "core/waiting/task.h"

class ContactAvatarAttachmentQueue;
class Database;
class DownloadTracker;
class MultitrackAttachmentQueue;
class PodcastAttachmentQueue;
class RecordingAttachmentSyncService;

/// A file that waits for its upload is no longer on this computer.
struct LocalUploadMissing : std::runtime_error {
  LocalUploadMissing() : std::runtime_error("A file that waits for its upload is missing") {}
};

/// Multitrack preparations hold what isn't in the cloud yet: signing out would lose it.
struct MultitrackSignOutBlocked : std::runtime_error {
  MultitrackSignOutBlocked()
      : std::runtime_error("Multitrack is still syncing. Try signing out again shortly.") {}
};

/// Everything that moves files between one open account and the cloud, in one hand: the orchestrator of the
/// session starts, stops and ends it without knowing the queues.
class AccountTransfers {
 public:
  virtual ~AccountTransfers() = default;

  /// Starts the queues, or starts them again. When one fails, all are stopped and the failure is passed on:
  /// LocalUploadMissing for lost files.
  virtual Task<> start() = 0;
  /// Ends what runs; `start` goes on later.
  virtual Task<> stop() = 0;
  /// Breaks off every transfer in flight, without waiting.
  virtual void cancelTransfers() = 0;
  /// Ends everything for good, before the database closes.
  virtual Task<> close() = 0;

  /// Throws while anything waits that exists only on this computer.
  virtual Task<> ensureSafeToWipe() = 0;
  /// Lets go of what holds media files open.
  virtual Task<> beforeWipe() = 0;
  /// Forgets what is known of files on this computer.
  virtual void forgetLocalState() = 0;

  // ---- For those who work with one of them. Absent ones aren't part of this account.

  virtual std::shared_ptr<PodcastAttachmentQueue> podcastQueue() const = 0;
  virtual std::shared_ptr<ContactAvatarAttachmentQueue> avatarQueue() const = 0;
  virtual std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue() const = 0;
  virtual std::shared_ptr<RecordingAttachmentSyncService> recordingSync() const = 0;
};

/// Makes the transfers of an account, not yet started. Recordings made since then get local copies by
/// themselves.
using MakeAccountTransfers = std::function<std::shared_ptr<AccountTransfers>(
    std::shared_ptr<Database> database, QString ownerId, std::shared_ptr<DownloadTracker> downloads,
    QDateTime arrivalsSince)>;
