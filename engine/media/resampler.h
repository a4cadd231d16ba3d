#pragma once

#include <cstdint>
#include <vector>

#include "core/files/media.h"

namespace engine {

/// Turns decoded frames into interleaved stereo at the working rate, as 32-bit whole numbers.
class Resampler {
 public:
  /// Takes rate, sample format and channels from the first frame. `gain` is a factor.
  explicit Resampler(const AVFrame& frame, double gain = 1);

  /// Whether the frame has the form of the first one. Some files change theirs on the way.
  bool fits(const AVFrame& frame) const {
    return frame.sample_rate == rate_ && frame.format == format_ && frame.ch_layout.nb_channels == channels_;
  }

  /// Calls use(samples, frames) with what is ready. Without a frame it empties what is left.
  template <class Use>
  void convert(const AVFrame* frame, Use&& use) {
    const int frames = convert(frame);
    if (frames > 0) use(buffer_.data(), frames);
  }

 private:
  int convert(const AVFrame* frame);

  const int rate_;
  const int format_;
  const int channels_;
  AvPointer<SwrContext> context_;
  std::vector<int32_t> buffer_;
};

}  // namespace engine
