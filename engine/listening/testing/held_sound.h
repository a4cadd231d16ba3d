/*
 * Keeps interleaved stereo samples in memory and serves any range of them, with zeros outside.
 */
#pragma once

#include "engine/listening/sound.h"

namespace engine::listening {

/// A sound in memory, for tests.
class HeldSound : public Sound {
 public:
  explicit HeldSound(Samples samples) : samples_(std::move(samples)) {}

  int64_t frames() const override { return int64_t(samples_.size() / 2); }
  Samples read(Range range) const override {
    Samples result(size_t(range.frames()) * 2);
    const int64_t first = std::max<int64_t>(range.start, 0), last = std::min(range.end, frames());
    // Without overlap the zeros stay. `last` may be the very end, so that pointer is computed
    // without indexing there.
    if (first < last)
      std::copy(&samples_[size_t(first) * 2], &samples_[0] + last * 2,
                &result[size_t(first - range.start) * 2]);
    return result;
  }

 private:
  Samples samples_;
};

}  // namespace engine::listening
