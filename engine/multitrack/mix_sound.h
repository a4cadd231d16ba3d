#pragma once

#include "engine/media/wav.h"
#include "engine/multitrack/track.h"

namespace engine {

/// The sum of some tracks on their timeline, each at its volume. Any thread may read.
class MixSound {
 public:
  struct Part {
    Track track;
    std::shared_ptr<const WavReader> sound;
  };
  explicit MixSound(std::vector<Part> parts) : parts_(std::move(parts)) {}

  /// Stereo samples at the working rate. Where no track is there is silence.
  void read(int64_t from, size_t frames, float* target) const;

 private:
  std::vector<Part> parts_;
};

}  // namespace engine
