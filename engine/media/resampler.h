#pragma once

#include <cstdint>
#include <vector>

#include "engine/media/av.h"

namespace engine {

/// Turns decoded frames into interleaved stereo at the working rate, as 32-bit whole numbers.
class Resampler {
 public:
  /// Takes rate, sample format and channels from the first frame.
  explicit Resampler(const AVFrame& frame);

  /// Calls use(samples, frames) with what is ready. Without a frame it empties what is left.
  template <class Use>
  void convert(const AVFrame* frame, Use&& use) {
    const int frames = convert(frame);
    if (frames > 0) use(buffer_.data(), frames);
  }

 private:
  int convert(const AVFrame* frame);

  AvPointer<SwrContext> context_;
  std::vector<int32_t> buffer_;
};

}  // namespace engine
