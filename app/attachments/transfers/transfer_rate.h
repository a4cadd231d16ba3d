#pragma once

#include <optional>

#include "core/waiting/clock.h"

/// Counts bytes and tells how fast they come, smoothed over about a third of a second.
class TransferRate {
 public:
  qint64 add(qint64 bytes) { return totalBytes_ += bytes; }
  /// `now` is Clock::elapsed(). Samples less than 50 ms apart are ignored.
  void sample(qint64 now);

  qint64 totalBytes() const { return totalBytes_; }
  /// Nothing before the second sample.
  std::optional<double> bytesPerSecond() const { return bytesPerSecond_; }

 private:
  struct Sample {
    qint64 time;
    qint64 bytes;
  };
  qint64 totalBytes_ = 0;
  std::optional<Sample> last_;
  std::optional<double> bytesPerSecond_;
};
