#pragma once

#include <QString>
#include <memory>

class Database;
class DownloadTracker;
class PodcastAttachmentQueue;
class RecordingAttachmentSyncService;

/// Where the recording's rows and files are. All of it or nothing: nothing until an account is open.
struct SyncDependencies {
  QString userId;
  std::shared_ptr<Database> database;
  std::shared_ptr<PodcastAttachmentQueue> queue;
  std::shared_ptr<RecordingAttachmentSyncService> files;
  std::shared_ptr<DownloadTracker> downloads;

  explicit operator bool() const { return database != nullptr; }
};
