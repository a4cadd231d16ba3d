#pragma once

#include "engine/edit/edit_list.h"
#include "engine/edit/material.h"

namespace engine {

/// Whether a word is no recording, but speech that was made for a correction.
inline bool isSpokenAnew(const Unit& unit, const Material& material) {
  return unit.source != 0 && !unit.is(kImported) && !unit.is(kSilence) &&
         material.source(unit.source).isSpeech();
}

struct UnitSpan {
  uint32_t first = 0;
  uint32_t end = 0;
};
/// Where a pending group puts such words. Those that only get another text or level were there before.
std::optional<UnitSpan> spokenBy(uint64_t group, const EditList& list, const Material& material);

}  // namespace engine
