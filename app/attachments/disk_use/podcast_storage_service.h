#pragma once

#include "app/attachments/disk_use/podcast_storage_snapshot.h"
#include "app/repositories/files/podcast_files_repository.h"
#include "app/repositories/multitrack_repository.h"

struct VolumeUsage {
  quint64 freeBytes = 0;
  quint64 totalBytes = 0;
};

/// Finds out what an account keeps on this computer, from its database and its folders.
class PodcastStorageService {
 public:
  struct Setup {
    PodcastFilesRepository files;
    MultitrackRepository multitrack;
    QString storageRoot;
    /// Of the disk that holds a path. It may fail.
    std::function<Task<VolumeUsage>(QString path)> volumeUsage;
  };
  explicit PodcastStorageService(Setup setup) : setup_(std::move(setup)) {}

  /// Walks through the account's media folders, on a worker. Throws when the database or a folder can't be
  /// read.
  Task<std::shared_ptr<const PodcastStorageSnapshot>> read() const;

  const MultitrackRepository& multitrack() const { return setup_.multitrack; }

 private:
  Setup setup_;
};
