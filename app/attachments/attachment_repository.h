/*
 * Passes the saving and deleting of contact pictures on to the avatar queue, with a message to log
 * for each.
 */
#pragma once

#include <memory>

#include "app/attachments/avatars/contact_avatar_attachment_queue.h"
#include "app/repositories/repository_write.h"

/// Saves and deletes the pictures of contacts. Both throw while no account's queue is there.
class AttachmentRepository {
 public:
  explicit AttachmentRepository(std::shared_ptr<ContactAvatarAttachmentQueue> avatars)
      : avatars_(std::move(avatars)) {}

  Task<> saveAvatarFile(QString fileId) const {
    return logged(queue().saveFile(std::move(fileId)), "Failed to save avatar file");
  }
  Task<> deleteAvatarFile(QString fileId) const {
    return logged(queue().deleteFile(std::move(fileId)), "Failed to delete avatar file");
  }

 private:
  // Called before the task is made, so a missing queue throws straight from `saveAvatarFile` or
  // `deleteAvatarFile`, not when their task is awaited.
  ContactAvatarAttachmentQueue& queue() const {
    if (!avatars_) throw std::runtime_error("Avatar attachment queue not available");
    return *avatars_;
  }

  std::shared_ptr<ContactAvatarAttachmentQueue> avatars_;
};
