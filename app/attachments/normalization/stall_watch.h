#pragma once

#include <QString>
#include <optional>

/// Tells from a job's progress when it has hung. Times are milliseconds on one clock.
class StallWatch {
 public:
  explicit StallWatch(qint64 start) : start_(start), lastProgress_(start) {}

  /// Takes the frames that the job has done now, or nothing when it doesn't say. True when it got further.
  bool look(qint64 now, std::optional<qint64> frames);
  /// Why the job counts as hung as of the last look. Empty: it doesn't.
  const QString& reason() const { return reason_; }
  qint64 frames() const { return frames_; }

 private:
  qint64 start_;
  qint64 lastProgress_;
  qint64 frames_ = -1;
  bool hasProgress_ = false;
  QString reason_;
};
