#pragma once

#include <QString>

#include "core/waiting/task.h"

/// The pictures of the account's contacts.
class ContactAvatarAttachmentQueue {
 public:
  virtual ~ContactAvatarAttachmentQueue() = default;

  /// Queues a picture for upload that already lies in its place.
  virtual Task<> saveFile(QString fileId) = 0;
  /// Here and in the cloud.
  virtual Task<> deleteFile(QString fileId) = 0;
};
