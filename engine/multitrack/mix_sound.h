#pragma once

#include "engine/edit/sound/timeline_sound.h"
#include "engine/media/wav.h"
#include "engine/multitrack/track.h"

namespace engine {

/// The sum of some tracks on their timeline, each at its volume.
class MixSound final : public TimelineSound {
 public:
  struct Part {
    Track track;
    std::shared_ptr<const WavReader> sound;
  };
  /// `frames` is the timeline's length, whatever plays on it.
  MixSound(std::vector<Part> parts, uint64_t frames, bool isCompressed = true);

  const std::vector<Part>& parts() const { return parts_; }
  uint64_t frames() const override { return frames_; }
  void read(int64_t from, size_t frames, float* target) const override;
  const Mix& mix() const override { return *mix_; }

 private:
  std::vector<Part> parts_;
  uint64_t frames_ = 0;
  std::shared_ptr<const Mix> mix_;
};

}  // namespace engine
