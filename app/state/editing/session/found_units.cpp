/*
 * Carries a range of unit indexes over from one transcript snapshot to a later one by the ids of
 * the units.
 */
#include "app/state/editing/session/found_units.h"

std::optional<UnitRange> findAgain(const TranscriptSnapshot& asked, const TranscriptSnapshot& now,
                                   UnitRange units) {
  if (asked.isSame(now)) return units;
  const auto first = now.indexOf(asked[quint32(units.first)].id());
  const auto last = now.indexOf(asked[quint32(units.last)].id());
  if (!first || !last || *first > *last) return std::nullopt;
  // Some may have gone meanwhile, but each that is there must have been meant.
  const auto meant = asked.units({quint32(units.first), quint32(units.last) + 1});
  // Walks both lists once: a b c still matches a c, but with a x c the search for x runs to the
  // end and gives nothing.
  auto unit = meant.begin();
  for (const TranscriptUnit& found : now.units({*first, *last + 1})) {
    while (unit != meant.end() && unit->id() != found.id()) ++unit;
    if (unit == meant.end()) return std::nullopt;
    ++unit;
  }
  return UnitRange{*first, *last};
}
