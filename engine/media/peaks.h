#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

#include "engine/media/job.h"
#include "engine/media/wav.h"

namespace engine {

/// The lowest and the highest of some samples, as 16-bit numbers. Nothing yet when low is above high.
struct Peak {
  int16_t low = INT16_MAX;
  int16_t high = INT16_MIN;

  void add(Peak other) {
    low = std::min(low, other.low);
    high = std::max(high, other.high);
  }
  bool operator==(const Peak&) const = default;
};

/// The peaks of a sound at several resolutions: any stretch of it is drawn without reading it again.
/// Immutable.
class Peaks {
 public:
  /// Reads the whole sound, on several threads. It must be in the working form.
  static Peaks of(const WavReader& sound, const Job& job);

  uint64_t frames() const { return frames_; }

  /// The peak of the frames from `from` up to `to`. Long stretches are rounded outwards to 256 frames (5 ms);
  /// short ones are read from the sound itself.
  Peak between(const WavReader& sound, uint64_t from, uint64_t to) const;

  /// None for a file that isn't whole.
  static std::optional<Peaks> load(const std::filesystem::path& path);
  void save(const std::filesystem::path& path) const;

 private:
  Peaks(uint64_t frames, std::vector<Peak> finest);

  uint64_t frames_ = 0;
  std::vector<std::vector<Peak>> levels_;  ///< each has a quarter of the one before
};

}  // namespace engine
