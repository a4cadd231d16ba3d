#pragma once

#include "app/repositories/files/podcast_files_repository.h"

/// Takes an account's files over from the queues of earlier versions, once. A failure leaves everything as it
/// was, and the next opening tries again.
class AttachmentMigration {
 public:
  AttachmentMigration(PodcastFilesRepository files, QString storageRoot)
      : files_(std::move(files)), storageRoot_(std::move(storageRoot)) {}
  Task<> run();

 private:
  PodcastFilesRepository files_;
  QString storageRoot_;
};
