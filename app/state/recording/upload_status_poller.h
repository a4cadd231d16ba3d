#pragma once

#include "app/attachments/transfers/orvo_api_service.h"
#include "app/services/online/backend_maintenance.h"
#include "core/waiting/back_off.h"
#include "core/waiting/generation.h"

/// Asks the upload service again and again how far one recording's upload is, until it is complete or will
/// never be. It asks less often while nothing changes.
class UploadStatusPoller {
 public:
  /// `isUploadingHere`: this program sends the recording's file, now or as soon as it can. `failed`: the file
  /// will never arrive.
  UploadStatusPoller(OrvoApiService uploads, BackendMaintenance& maintenance, Clock& clock,
                     std::function<bool(const QString& recordingId)> isUploadingHere,
                     std::function<void(QString recordingId)> failed);

  /// Leaves the recording that it followed before.
  void follow(const QString& recordingId);
  void stop();
  /// Empty when it follows none.
  const QString& followed() const { return followed_; }

 private:
  void askLater();
  Task<> ask();
  void missed(bool isUnknown);
  void heard(const UploadSessionInfo& session, std::optional<QDateTime> createdAt);
  bool isAbandoned(const UploadSessionInfo& session, std::optional<QDateTime> createdAt) const;
  void abandon(const UploadSessionInfo& session, const QDateTime& createdAt);
  void fail();

  OrvoApiService uploads_;
  BackendMaintenance& maintenance_;
  Clock& clock_;
  std::function<bool(const QString&)> isUploadingHere_;
  std::function<void(QString)> failed_;

  QString followed_;
  std::optional<UploadSessionInfo> last_;
  int misses_ = 0;  ///< Answers in a row that knew of no upload.
  BackOff waits_;
  Clock::Timer timer_;
  Generation turns_;  ///< An answer for a recording that it left changes nothing.
};
