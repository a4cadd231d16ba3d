#pragma once

#include <map>

#include "engine/edit/editor.h"
#include "engine/media/job.h"

namespace engine {

/// Finds what is said much louder or quieter than its speaker usually is, and the gains that even it out. All
/// that is said in one breath gets the same, also the short pauses in it. `strength` runs from 0 (nothing) to
/// 1 (all alike). The result is by unit id.
std::map<uint32_t, float> levelWords(const Snapshot& snapshot, Editor::Range range, double strength,
                                     Job& job);

}  // namespace engine
