/*
 * Turns raw byte counts of running uploads into updates for listeners. A report raises the
 * upload's record in uploads_, feeds its rate and restarts its silence timer, then may go through
 * publish to the observable in progress_. That second map is separate, so listeners can come
 * before the first report and stay after finish has erased the upload.
 */
#include "app/attachments/transfers/upload_progress_tracker.h"

#include <algorithm>

namespace {

constexpr qint64 kInterval = 250;
constexpr std::chrono::seconds kSilence{3};

}  // namespace

double UploadBytes::fraction() const {
  return totalBytes < 1 ? 0 : std::clamp(double(sentBytes) / double(totalBytes), 0.0, 1.0);
}

void UploadProgressTracker::report(const QString& recordingId, qint64 sentBytes, qint64 totalBytes) {
  Upload& upload = uploads_[recordingId];
  // A restart from 0 adds nothing until it passes the highest count so far: after 500 bytes, 200
  // changes nothing and 600 adds 100 to the rate.
  if (sentBytes > upload.sentBytes) {
    upload.rate.add(sentBytes - upload.sentBytes);
    upload.sentBytes = sentBytes;
  }
  upload.totalBytes = totalBytes;
  const qint64 now = clock_.elapsed();
  upload.rate.sample(now);
  const bool isDone = upload.sentBytes >= totalBytes;
  upload.stall.reset();
  if (!isDone) {
    // Started before the throttle below, so held-back reports count as activity too. When it
    // fires, the last byte count goes out without a rate.
    upload.stall = clock_.startTimer(kSilence, [this, recordingId] {
      Upload& upload = uploads_[recordingId];
      upload.rate = {};
      publish(recordingId, UploadBytes{upload.sentBytes, upload.totalBytes});
    });
    if (upload.published && now - *upload.published < kInterval) return;
  }
  upload.published = now;
  publish(recordingId,
          UploadBytes{upload.sentBytes, totalBytes, isDone ? std::nullopt : upload.rate.bytesPerSecond()});
}

void UploadProgressTracker::finish(const QString& recordingId) {
  uploads_.erase(recordingId);
  publish(recordingId, std::nullopt);
}

std::optional<UploadBytes> UploadProgressTracker::progressOf(const QString& recordingId) const {
  const auto progress = progress_.find(recordingId);
  return progress == progress_.end() ? std::nullopt : progress->second->value();
}

Subscription UploadProgressTracker::watch(const QString& recordingId,
                                          std::function<void(const std::optional<UploadBytes>&)> listener) {
  auto& progress = progress_[recordingId];
  if (!progress) progress = std::make_shared<Progress>();
  return progress->listen(std::move(listener));
}

void UploadProgressTracker::publish(const QString& recordingId, std::optional<UploadBytes> value) {
  auto& progress = progress_[recordingId];
  if (!progress) progress = std::make_shared<Progress>();
  const auto keep = progress;  // A listener may end this tracker.
  keep->set(std::move(value));
}
