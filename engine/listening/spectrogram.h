#pragma once

#include <span>

#include "engine/listening/measures.h"
#include "engine/listening/sound.h"

namespace engine::listening {

/// A number for each step in time and each bin of frequency.
class Grid {
 public:
  Grid(int steps, int bins)
      : steps_(steps), bins_(bins), values_(KeptMemory::take(size_t(steps) * size_t(bins))) {}
  Grid(Grid&&) = default;
  ~Grid() { KeptMemory::giveBack(std::move(values_)); }

  int steps() const { return steps_; }
  int bins() const { return bins_; }
  std::span<float> operator[](int step) { return {&values_[size_t(step) * size_t(bins_)], size_t(bins_)}; }
  std::span<const float> operator[](int step) const {
    return {&values_[size_t(step) * size_t(bins_)], size_t(bins_)};
  }

 private:
  int steps_;
  int bins_;
  Samples values_;
};

/// The power of both channels together over a range. Steps lie on multiples of the hop, counted from the
/// sound's start, so that two spectrograms agree where they overlap.
class Spectrogram {
 public:
  struct Shape {
    int size;
    int hop;
    float highestHertz = kWorkingRate / 2;
  };
  Spectrogram(const Sound& sound, Range range, Shape shape);
  Spectrogram(const Spectrogram&) = delete;
  ~Spectrogram() { KeptMemory::giveBack(std::move(samples_)); }

  /// The bins of a step add up to the mean square of the sound there.
  const Grid& power() const { return power_; }
  int steps() const { return power_.steps(); }
  int bins() const { return power_.bins(); }
  int binOf(float hertz) const {
    return std::min(bins(), int(std::lround(hertz * shape_.size / kWorkingRate)));
  }
  int64_t frameOf(int step) const { return start_ + int64_t(step) * shape_.hop; }
  int stepOf(int64_t frame) const {
    return int(std::clamp<int64_t>((frame - start_) / shape_.hop, 0, steps()));
  }
  /// For each step, the power between two frequencies.
  std::vector<float> band(float lowHertz, float highHertz) const;

  /// The sound that is made of the given share, 0 to 1, of each bin. Where all shares are 0 it is exactly 0.
  /// The range must lie `size` frames inside the spectrogram's, and the hop be a quarter of the size or less.
  Samples render(const Grid& shares, Range range) const;

 private:
  class Faded;

  Shape shape_;
  int64_t start_;
  Samples samples_;  ///< from half a size before the first step
  Grid power_;
};

/// The steady sound under everything else, for each bin, judged from the steps around a frame.
std::vector<float> steadyPower(const Spectrogram& spectrogram, Range around);

/// For each step and bin, the share of the power that stays when `unwanted` is taken out. Looks both ways in
/// time: one way alone blunts the onsets. `memory`, below 1, trades twitter in what is left against smear.
Grid wantedShares(const Grid& power, const Grid& unwanted, float memory);

}  // namespace engine::listening
