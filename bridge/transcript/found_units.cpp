/*
 * Finds a stretch of an older transcript by the ids of its first and last unit, then walks both
 * versions in step to make sure that nothing foreign lies between. Edits that newly strike out
 * some of the units are noted on the way, and their insertions right behind are added to the
 * result.
 */
#include "bridge/transcript/found_units.h"

#include <QSet>

std::optional<UnitRange> findAgain(const TranscriptSnapshot& asked, const TranscriptSnapshot& now,
                                   UnitRange units) {
  if (asked.isSame(now)) return units;
  // Unless both snapshots are the same, `units` must not be empty and must lie within `asked`.
  const auto first = now.indexOf(asked[units.first].id());
  const auto last = now.indexOf(asked[units.last()].id());
  if (!first || !last || *first > *last) return std::nullopt;
  UnitRange found{*first, *last + 1};

  QSet<quint64> proposals;  // that strike some of them out
  const auto isIn = [&](const TranscriptUnit& there) {
    const auto group = there.groupId();
    return group && proposals.contains(*group);
  };
  const auto isInstead = [&](const TranscriptUnit& there) {
    return there.isPendingInsert() && isIn(there) && !asked.indexOf(there.id());
  };
  // Some may have gone meanwhile, but each that is there must have been meant.
  const auto meant = asked.units(units);
  // Asked for A B C, a present A C fits, as B is passed over. A present A X C uses up the asked
  // units in search of X and gives nothing.
  auto unit = meant.begin();
  for (const TranscriptUnit& there : now.units(found)) {
    if (isInstead(there)) continue;
    while (unit != meant.end() && unit->id() != there.id()) ++unit;
    if (unit == meant.end()) return std::nullopt;
    // Only a deletion that is new since `asked` counts. The insertions must come after it, as
    // `isInstead` knows just the groups noted so far.
    if (there.isPendingDelete() && !unit->isPendingDelete()) proposals.insert(*there.groupId());
    ++unit;
  }
  if (proposals.isEmpty()) return found;
  // What is proposed for others, too, is none of theirs.
  const auto isForOthers = [&](const TranscriptUnit& there) {
    return there.isPendingDelete() && isIn(there);
  };
  // When the same edit also strikes out a neighbour, its insertion can't be assigned to these
  // units alone, and the answer is nothing.
  bool isTheirs = found.first == 0 || !isForOthers(now[found.first - 1]);
  for (const TranscriptUnit& there : now.units({found.end, now.size()})) {
    if (isForOthers(there))
      isTheirs = false;
    else if (!isInstead(there))
      break;
    else if (!isTheirs)
      return std::nullopt;
    else
      found.end++;
  }
  return found;
}
