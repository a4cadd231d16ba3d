#pragma once

#include "engine/multitrack/track.h"

namespace engine {

/// The volume that points give a track, for moments that mostly follow each other. Without points it is 1.
/// The points must outlive it.
class Envelope {
 public:
  explicit Envelope(const VolumePoints& points) : points_(points) {}

  double at(double time) {
    if (points_.empty()) return 1;
    seek(time);
    if (next_ == 0) return points_.front().gain;
    if (next_ == points_.size()) return points_.back().gain;
    const VolumePoint &from = points_[next_ - 1], &to = points_[next_];
    double part = (time - from.time) / (to.time - from.time);
    if (from.isSmooth) part = part * part * (3 - 2 * part);
    return from.gain + (to.gain - from.gain) * part;
  }

  /// Whether the volume stays the same from `start` to `end`.
  bool isEven(double start, double end) {
    if (points_.empty()) return true;
    seek(start);
    const double gain = next_ == 0 ? points_.front().gain : points_[next_ - 1].gain;
    for (size_t i = next_; i < points_.size() && (i == 0 || points_[i - 1].time < end); ++i)
      if (points_[i].gain != gain) return false;
    return true;
  }

 private:
  void seek(double time) {
    if (next_ > 0 && points_[next_ - 1].time >= time) {
      const auto later = std::ranges::lower_bound(points_, time, {}, &VolumePoint::time);
      next_ = size_t(later - points_.begin());
    }
    while (next_ < points_.size() && points_[next_].time < time) ++next_;
  }

  const VolumePoints& points_;
  size_t next_ = 0;  ///< the first point that is not earlier
};

}  // namespace engine
