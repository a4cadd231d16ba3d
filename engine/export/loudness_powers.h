#pragma once

#include <vector>

#include "engine/media/working_form.h"

namespace engine {

/// What the loudness of stereo sound at the working rate is made of by EBU R 128: the power of each tenth of
/// a second, weighted as the ear does. Several times as fast as the library that measures everything.
class LoudnessPowers {
 public:
  static constexpr uint32_t kStep = kWorkingRate / 10;

  void add(const float* samples, size_t frames);

  /// In LUFS, of several sounds as if they were one. Minus infinity for silence.
  static double loudnessOf(const std::vector<LoudnessPowers>& sounds);

 private:
  using Pair = double __attribute__((vector_size(16)));  ///< left and right

  Pair head_[2] = {}, bass_[2] = {};  ///< what the two filters remember
  Pair sum_ = {};
  uint32_t summed_ = 0;
  std::vector<double> powers_;
};

}  // namespace engine
