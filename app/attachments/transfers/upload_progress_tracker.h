#pragma once

#include <map>

#include "app/attachments/transfers/transfer_rate.h"
#include "core/state/observable.h"

/// How far one upload is.
struct UploadBytes {
  qint64 sentBytes = 0;
  qint64 totalBytes = 0;
  /// Nothing when it is done, stands still, or has only begun.
  std::optional<double> bytesPerSecond = {};
  bool operator==(const UploadBytes&) const = default;

  double fraction() const;
};

/// Follows the running uploads, each under its recording's id. Each is told to its own listeners, at most
/// four times a second and at its end.
class UploadProgressTracker {
 public:
  explicit UploadProgressTracker(Clock& clock = SystemClock::instance()) : clock_(clock) {}

  /// `sentBytes` may start again from 0: what is told never goes back.
  void report(const QString& recordingId, qint64 sentBytes, qint64 totalBytes);
  /// The upload has ended, whichever way.
  void finish(const QString& recordingId);

  /// Nothing when there is no such upload.
  std::optional<UploadBytes> progressOf(const QString& recordingId) const;
  /// Hears changes only.
  [[nodiscard]] Subscription watch(const QString& recordingId,
                                   std::function<void(const std::optional<UploadBytes>&)> listener);

 private:
  struct Upload {
    qint64 sentBytes = 0;
    qint64 totalBytes = 0;
    TransferRate rate;
    std::optional<qint64> published;
    Clock::Timer stall;
  };
  using Progress = Observable<std::optional<UploadBytes>>;
  void publish(const QString& recordingId, std::optional<UploadBytes> value);

  Clock& clock_;
  std::map<QString, Upload> uploads_;
  std::map<QString, std::shared_ptr<Progress>> progress_;
};
