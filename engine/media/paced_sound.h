#pragma once

#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <vector>

#include "engine/media/pace.h"
#include "engine/media/wav.h"

namespace engine {

/// Plays a sound faster or slower at its own pitch: short segments of it, joined where they fit each other.
/// Where that is depends on the sound and the pace alone, so any part can be read on its own, and what was
/// separated from the sound is played in step with it. Any thread.
class PacedSound {
 public:
  /// All who play a sound at a pace share what was found out about it.
  static std::shared_ptr<PacedSound> of(const std::shared_ptr<const WavReader>& sound, Pace pace);

  /// Reads frames of the working form from a place in the sound on.
  using Read = std::function<void(float* target, uint64_t first, size_t frames)>;
  /// `read` gives the sound itself or a layer of it. Past the end there is silence.
  void read(float* target, uint64_t first, size_t frames, const Read& read);

 private:
  /// Segments that were joined one after the other, from a quiet moment on.
  struct Chain {
    uint64_t first = 0;
    std::vector<uint64_t> starts;  ///< in the sound
  };

  PacedSound(const std::shared_ptr<const WavReader>& sound, Pace pace) : sound_(sound), pace_(pace) {}

  uint64_t startOf(uint64_t segment);
  std::shared_ptr<const Chain> chain(uint64_t number);
  Chain join(uint64_t number) const;
  uint64_t quietSegment(const WavReader& sound, uint64_t chain) const;

  const std::weak_ptr<const WavReader> sound_;
  const Pace pace_;
  std::mutex mutex_;
  std::map<uint64_t, std::shared_ptr<const Chain>> chains_;
};

}  // namespace engine
