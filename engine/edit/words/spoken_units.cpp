/*
 * Finds the span in which a pending group inserts newly made speech. Insertions and deletions are
 * gathered first and compared afterwards, because a deletion may stand behind the insertion with
 * the same sound.
 */
#include "engine/edit/words/spoken_units.h"

#include <set>

namespace engine {

std::optional<UnitSpan> spokenBy(uint64_t group, const EditList& list, const Material& material) {
  std::vector<uint32_t> inserted;
  std::set<uint32_t> soundsBefore;
  for (const EditList::Entry& entry : list.entries()) {
    if (!entry.leaf->hasGroups() || entry.leaf->lowestGroup > group || entry.leaf->highestGroup < group)
      continue;
    uint32_t index = entry.firstIndex;
    for (const Unit& unit : entry.leaf->units) {
      if (unit.group == group && isSpokenAnew(unit, material)) {
        if (unit.is(kPendingInsert)) inserted.push_back(index);
        if (unit.is(kPendingDelete)) soundsBefore.insert(soundNumber(unit.source));
      }
      ++index;
    }
  }
  std::erase_if(inserted,
                [&](uint32_t index) { return soundsBefore.contains(soundNumber(list[index].source)); });
  // The indexes are in list order: 4, 5 and 8 give the span from 4 up to 9, with what lies
  // between.
  if (inserted.empty()) return std::nullopt;
  return UnitSpan{inserted.front(), inserted.back() + 1};
}

}  // namespace engine
