#pragma once

#include <map>
#include <memory>
#include <optional>

#include "engine/edit/editor.h"
#include "engine/media/job.h"

namespace engine {

/// Finds the words that are much louder or quieter than their speaker usually is, and the gains that even
/// them out. Within a breath the gain glides from word to word, over short pauses, too. `amount` runs from 0
/// (nothing) to 1 (as even as that allows); none: as strongly as usual. The result is by unit id.
std::map<uint32_t, float> levelWords(const Snapshot& snapshot, Editor::Range range,
                                     std::optional<double> amount, Job& job);
/// The gains that even out all words as they were recorded, whatever gains they were given.
std::shared_ptr<const WordLevels> levelAllWords(Snapshot snapshot, std::optional<float> amount, Job& job);

}  // namespace engine
