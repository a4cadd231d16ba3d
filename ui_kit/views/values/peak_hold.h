#pragma once

#include <algorithm>
#include <optional>

/// The highest recent level of a meter. It sinks from full scale to nothing in 12 seconds.
class PeakHold {
 public:
  double peak() const { return peak_; }
  std::optional<double> level() const { return level_; }

  /// Takes a new level from 0 to 1. None means no signal: the peak is forgotten.
  void feed(std::optional<double> level) {
    level_ = level ? std::optional(std::clamp(*level, 0.0, 1.0)) : std::nullopt;
    peak_ = level_ ? std::max(*level_, peak_) : 0;
  }
  void advance(double seconds) {
    if (!isSinking()) return;
    peak_ = std::max(*level_, peak_ - seconds / 12);
    if (*level_ == 0 && peak_ < 0.005) peak_ = 0;
  }
  /// False once the peak rests on the level.
  bool isSinking() const { return level_ && peak_ > *level_; }

 private:
  std::optional<double> level_;
  double peak_ = 0;
};
