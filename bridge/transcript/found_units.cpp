#include "bridge/transcript/found_units.h"

std::optional<UnitRange> findAgain(const TranscriptSnapshot& asked, const TranscriptSnapshot& now,
                                   UnitRange units) {
  if (asked.isSame(now)) return units;
  const auto first = now.indexOf(asked[units.first].id());
  const auto last = now.indexOf(asked[units.last()].id());
  if (!first || !last || *first > *last) return std::nullopt;
  const UnitRange found{*first, *last + 1};
  // Some may have gone meanwhile, but each that is there must have been meant.
  const auto meant = asked.units(units);
  auto unit = meant.begin();
  for (const TranscriptUnit& there : now.units(found)) {
    while (unit != meant.end() && unit->id() != there.id()) ++unit;
    if (unit == meant.end()) return std::nullopt;
    ++unit;
  }
  return found;
}
