#pragma once

#include <optional>
#include <vector>

#include "engine/edit/editor.h"

namespace engine {

/// How loud a speaker is, and the gain that makes all speakers equally loud.
struct SpeakerLevel {
  uint16_t speaker = 0;  ///< number (Material)
  double loudness = 0;   ///< LUFS, without the speaker's own gain
  float currentDb = 0;
  float suggestedDb = 0;
  std::optional<QString> skipReason;  ///< present: nothing can be said of this speaker
};

/// Listens to samples from the whole edit, in order of first appearance. Suggested gains stay at or below 6
/// dB.
std::vector<SpeakerLevel> measureSpeakers(const Snapshot& snapshot);

}  // namespace engine
