#include "engine/edit/words/spoken_units.h"

namespace engine {

std::optional<UnitSpan> spokenBy(uint64_t group, const EditList& list, const Material& material) {
  std::optional<UnitSpan> span;
  for (const EditList::Entry& entry : list.entries()) {
    if (!entry.leaf->hasGroups() || entry.leaf->lowestGroup > group || entry.leaf->highestGroup < group)
      continue;
    uint32_t index = entry.firstIndex;
    for (const Unit& unit : entry.leaf->units) {
      if (unit.group == group && unit.is(kPendingInsert) && isSpokenAnew(unit, material)) {
        if (!span) span = {index, index};
        span->end = index + 1;
      }
      ++index;
    }
  }
  return span;
}

}  // namespace engine
