#pragma once

#include <array>
#include <vector>

#include "engine/media/working_form.h"

namespace engine {

/// What the loudness of stereo sound is made of by EBU R 128: the power of each tenth of a second, weighted
/// as the ear does. Several times as fast as the library that measures everything.
class LoudnessPowers {
 public:
  explicit LoudnessPowers(uint32_t rate = kWorkingRate);

  void add(const float* samples, size_t frames);

  /// In LUFS, of several sounds as if they were one. Minus infinity for silence.
  static double loudnessOf(const std::vector<LoudnessPowers>& sounds);

 private:
  using Pair = double __attribute__((vector_size(16)));  ///< left and right

  uint32_t step_;
  std::array<double, 3> head_, headBack_, bassBack_;  ///< what the filters do at this rate

  Pair headKept_[2] = {}, bassKept_[2] = {};  ///< what the filters remember
  Pair sum_ = {};
  uint32_t summed_ = 0;
  std::vector<double> powers_;
};

}  // namespace engine
