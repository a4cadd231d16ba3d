/*
 * Compares two edit lists and gives the runs of units that differ, as index ranges in both. The
 * same routine runs twice: first over the lists' leaves, compared by address, so that shared ones
 * are passed over without reading their units, then over the units inside each run of leaves that
 * differ. Positions from the second pass count from the start of their run and are shifted to the
 * whole list.
 */
#include "engine/edit/exchanges.h"

#include <unordered_map>

namespace engine {

namespace {

/// No item is twice in one of them.
template <class Item>
std::vector<Exchange> exchangesIn(const std::vector<Item>& old, const std::vector<Item>& fresh) {
  // The common end is looked for only behind the common beginning, so the two can't overlap: `a b
  // c d` and `a c d` leave just b, with start 1, end 2 and newEnd 1.
  const auto first = std::ranges::mismatch(old, fresh);
  const auto last = std::mismatch(old.rbegin(), std::make_reverse_iterator(first.in1), fresh.rbegin(),
                                  std::make_reverse_iterator(first.in2));
  const auto start = uint32_t(first.in1 - old.begin());
  const auto end = uint32_t(last.first.base() - old.begin()),
             newEnd = uint32_t(last.second.base() - fresh.begin());
  std::unordered_map<Item, uint32_t> places, newPlaces;
  for (uint32_t i = start; i < end; ++i) places.emplace(old[i], i);
  for (uint32_t i = start; i < newEnd; ++i) newPlaces.emplace(fresh[i], i);
  // How far ahead an item stands; UINT32_MAX if it is absent or already passed.
  const auto distance = [](const auto& places, const Item& item, uint32_t from) {
    const auto place = places.find(item);
    return place == places.end() || place->second < from ? UINT32_MAX : place->second - from;
  };

  std::vector<Exchange> exchanges;
  Exchange next = {start, start, start, start};
  // With `a b c` and `b c a`, a is 2 ahead in the new one and b only 1 in the old one, so a goes
  // as {0, 1, 0, 0}, b and c match, and a comes back as {3, 3, 2, 3}.
  while (next.end < end || next.newEnd < newEnd) {
    if (next.end < end && next.newEnd < newEnd && old[next.end] == fresh[next.newEnd]) {
      if (next.first < next.end || next.newFirst < next.newEnd) exchanges.push_back(next);
      next = {next.end + 1, next.end + 1, next.newEnd + 1, next.newEnd + 1};
    } else if (next.newEnd == newEnd ||
               (next.end < end && distance(newPlaces, old[next.end], next.newEnd) >=
                                      distance(places, fresh[next.newEnd], next.end))) {
      ++next.end;  // It has gone, or farther away than the other one comes from.
    } else {
      ++next.newEnd;
    }
  }
  if (next.first < next.end || next.newFirst < next.newEnd) exchanges.push_back(next);
  return exchanges;
}

}  // namespace

std::vector<Exchange> exchangesBetween(const EditList& list, const EditList& next) {
  const auto leavesOf = [](const EditList& list) {
    std::vector<const EditList::Leaf*> leaves;
    for (const EditList::Entry& entry : list.entries()) leaves.push_back(entry.leaf.get());
    return leaves;
  };
  // The lowest bit marks silence, so a unit that turned from word to pause counts as exchanged: id
  // 7 is 14 or 15.
  const auto unitsOf = [](std::span<const EditList::Entry> entries) {
    std::vector<uint64_t> units;
    for (const EditList::Entry& entry : entries)
      for (const Unit& unit : entry.leaf->units) units.push_back(uint64_t(unit.id) << 1 | unit.is(kSilence));
    return units;
  };
  const auto indexOf = [](const EditList& list, uint32_t leaf) {
    // A run may begin past the last leaf, as when leaves were only appended.
    return leaf < list.entries().size() ? list.entries()[leaf].firstIndex : list.size();
  };
  std::vector<Exchange> exchanges;
  for (const Exchange& leaves : exchangesIn(leavesOf(list), leavesOf(next))) {
    const uint32_t first = indexOf(list, leaves.first), newFirst = indexOf(next, leaves.newFirst);
    const auto old = std::span(list.entries()).subspan(leaves.first, leaves.end - leaves.first);
    const auto fresh = std::span(next.entries()).subspan(leaves.newFirst, leaves.newEnd - leaves.newFirst);
    for (const Exchange& units : exchangesIn(unitsOf(old), unitsOf(fresh)))
      exchanges.push_back(
          {first + units.first, first + units.end, newFirst + units.newFirst, newFirst + units.newEnd});
  }
  return exchanges;
}

}  // namespace engine
