#pragma once

#include "engine/listening/parameters.h"
#include "engine/listening/sound.h"

namespace engine::listening {

struct BreathModel {
  /// Throws EngineError when the file is no such model.
  explicit BreathModel(const std::filesystem::path& path);

  float least = 0;  ///< less confident findings are dropped
  Weights weights;
};

/// Something in a gap between two words that may be a breath, and what the model judges it by.
struct BreathCandidate {
  Range range;
  std::vector<float> features;
  /// The logarithm of the odds that the background murmurs there: people who talk elsewhere, or wind. Those
  /// are low, too, where a breath isn't. One pause hardly tells that, several do.
  float murmur = 0;
};
/// Those of one gap, inside it, in order. Keep detected music out of the gap: it sounds like a breath.
std::vector<BreathCandidate> breathCandidates(const Sound& sound, Range gap);

/// The breaths among the candidates of a sound, in order.
std::vector<Finding> findBreaths(std::span<const BreathCandidate> candidates, const BreathModel& model);

}  // namespace engine::listening
