#pragma once

#include "core/wire/upload_messages.h"

/// What the upload service says of one recording's upload.
struct FollowedUpload {
  QString recordingId;
  UploadSessionInfo session;
  bool operator==(const FollowedUpload&) const = default;
};

/// Asks the upload service again and again how far one recording's upload is, until it is complete. One that
/// was broken off becomes a failed recording.
class UploadFollower {
 public:
  virtual ~UploadFollower() = default;

  /// Leaves the recording that it followed before.
  virtual void follow(const QString& recordingId) = 0;
  virtual void stop() = 0;
  /// Empty when it follows none.
  virtual QString followed() const = 0;
};
