/*
 * Keeps the units of an edit in leaves that are shared between versions and not changed after they
 * are built. A spine lists the leaves with the index and frame at which each begins, so lookups
 * search the spine first and then walk a single leaf. An edit goes through Builder, which shares
 * untouched leaves and copies only the units around the change. Comparing two versions relies on
 * that sharing: equal leaf pointers are skipped, and the units between them show what changed.
 * Carrying a playing position over and taking back an older step both start from this comparison.
 */
#include "engine/edit/edit_list.h"

#include <atomic>
#include <unordered_map>

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr size_t kLeafSize = 256;
constexpr size_t kFreshLeafSize = 192;  ///< leaves room for a few insertions
constexpr size_t kSmallLeaf = 64;       ///< smaller ones are joined with their neighbours

}  // namespace

// Sums up the units once, so that a search can pass over a whole leaf. Group 0 means none and is
// left out, or it would pull the lowest group down to 0.
EditList::Leaf::Leaf(std::vector<Unit> content) : units(std::move(content)) {
  for (const Unit& unit : units) {
    heardFrames += unit.heardFrames();
    lowestId = std::min(lowestId, unit.id);
    highestId = std::max(highestId, unit.id);
    hasSoft |= unit.isSoft != 0;
    if (unit.group == 0) continue;
    lowestGroup = std::min<uint32_t>(lowestGroup, unit.group);
    highestGroup = std::max<uint32_t>(highestGroup, unit.group);
  }
}

// Atomic, so leaves built on several threads still get different numbers, starting at 1.
uint64_t EditList::Leaf::nextId() {
  static std::atomic<uint64_t> leaves = 0;
  return ++leaves;
}

// Empty leaves are dropped, so each entry has an index of its own and the binary search stays
// exact. Count and frames are read before the leaf is moved away, and the entry gets the totals as
// they were before it.
void EditList::Spine::add(std::shared_ptr<const Leaf> leaf) {
  if (leaf->units.empty()) return;
  const auto count = uint32_t(leaf->units.size());
  const uint64_t heard = leaf->heardFrames;
  hasSoft |= leaf->hasSoft;
  entries.push_back({std::move(leaf), size, frames});
  size += count;
  frames += heard;
}

/// In leaves of about equal length.
void EditList::Spine::add(std::span<const Unit> units) {
  // Rounds up, then spreads the units evenly: 600 give three leaves, cut at 200 and 400, instead
  // of two full ones and a rest of 88. No units give no leaf.
  const size_t leaves = (units.size() + kLeafSize - 1) / kLeafSize;
  for (size_t i = 0; i < leaves; ++i) {
    const auto begin = units.begin() + ptrdiff_t(units.size() * i / leaves);
    const auto end = units.begin() + ptrdiff_t(units.size() * (i + 1) / leaves);
    add(std::make_shared<const Leaf>(std::vector<Unit>(begin, end)));
  }
}

/// Puts a list together from whole leaves, which it shares, and parts of leaves, which it copies.
class EditList::Builder {
 public:
  explicit Builder(size_t expectedLeaves) {
    spine_->entries.reserve(expectedLeaves);
    loose_.reserve(2 * kLeafSize);
  }

  // A whole leaf is shared if it has at least 64 units and the loose ones before it are none or
  // enough for a leaf themselves. Otherwise it is copied: 10 loose units before a leaf of 192
  // become 202 loose ones, so a tiny leaf doesn't remain between large ones.
  void add(const std::shared_ptr<const Leaf>& leaf, size_t from, size_t to) {
    if (from >= to) return;
    const bool isWhole = from == 0 && to == leaf->units.size();
    if (isWhole && to >= kSmallLeaf && (loose_.empty() || loose_.size() >= kSmallLeaf)) {
      // Loose units come earlier in the list, so they must go in before the shared leaf.
      flush();
      spine_->add(leaf);
      return;
    }
    loose_.insert(loose_.end(), leaf->units.begin() + ptrdiff_t(from), leaf->units.begin() + ptrdiff_t(to));
    if (loose_.size() >= 2 * kLeafSize) flush();
  }

  // Gives the spine away; the builder can't be used afterwards.
  EditList finish() {
    flush();
    return EditList(std::move(spine_));
  }

 private:
  void flush() {
    spine_->add(loose_);
    loose_.clear();
  }

  std::shared_ptr<Spine> spine_ = std::make_shared<Spine>();
  std::vector<Unit> loose_;
};

// One spine that all callers share, made on the first call.
const std::shared_ptr<const EditList::Spine>& EditList::emptySpine() {
  // Never destroyed: sound may still play when the process ends.
  static const auto* empty = new std::shared_ptr<const Spine>(std::make_shared<const Spine>());
  return *empty;
}

// 500 units become leaves of 192, 192 and 116.
EditList EditList::of(std::span<const Unit> units) {
  auto spine = std::make_shared<Spine>();
  for (size_t i = 0; i < units.size(); i += kFreshLeafSize) {
    const auto part = units.subspan(i, std::min(kFreshLeafSize, units.size() - i));
    spine->add(std::make_shared<const Leaf>(std::vector<Unit>(part.begin(), part.end())));
  }
  return EditList(std::move(spine));
}

// Takes the leaves as they are, without joining small ones.
EditList EditList::ofLeaves(std::span<const std::shared_ptr<const Leaf>> leaves) {
  auto spine = std::make_shared<Spine>();
  for (const auto& leaf : leaves) spine->add(leaf);
  return EditList(std::move(spine));
}

// Finds the last entry that begins at or before the index. The list must not be empty, as there
// would be no entry to step back to; an index past the end gives the last entry.
size_t EditList::entryAt(uint32_t index) const {
  const auto after = std::ranges::upper_bound(entries(), index, {}, &Entry::firstIndex);
  return size_t(after - entries().begin()) - 1;
}

// The index isn't checked and must be below size().
const Unit& EditList::operator[](uint32_t index) const {
  const Entry& entry = entries()[entryAt(index)];
  return entry.leaf->units[index - entry.firstIndex];
}

// Takes 64 bits so that a huge position is refused instead of being cut down to a valid one.
uint32_t EditList::checked(uint64_t index) const {
  if (index >= size()) throw EngineError("The position is past the end of the edit");
  return uint32_t(index);
}

// An index at or past the end gives the length of the edit, so the end of a range can be asked for
// like any other place.
uint64_t EditList::frameOf(uint32_t index) const {
  if (index >= size()) return frames();
  const Entry& entry = entries()[entryAt(index)];
  uint64_t frame = entry.firstFrame;
  for (uint32_t i = 0; i < index - entry.firstIndex; ++i) frame += entry.leaf->units[i].heardFrames();
  return frame;
}

std::optional<uint32_t> EditList::indexAt(uint64_t frame) const {
  if (frame >= frames()) return std::nullopt;
  // Leaves in which nothing is heard begin at the same frame as the next one. The last of them is
  // taken, which is the one that really holds the frame.
  const auto entry = std::ranges::upper_bound(entries(), frame, {}, &Entry::firstFrame) - 1;
  uint64_t end = entry->firstFrame;
  uint32_t index = entry->firstIndex;
  for (const Unit& unit : entry->leaf->units) {
    end += unit.heardFrames();
    // A unit without heard frames doesn't move the end, so it is passed over in favour of the one
    // that is heard at this frame.
    if (frame < end) return index;
    ++index;
  }
  return std::nullopt;
}

// Ids don't follow the order of the list, so each leaf is tried unless its range of ids rules it
// out.
std::optional<uint32_t> EditList::indexOf(uint64_t unitId) const {
  for (const Entry& entry : entries()) {
    if (unitId < entry.leaf->lowestId || unitId > entry.leaf->highestId) continue;
    const auto found = std::ranges::find(entry.leaf->units, unitId, &Unit::id);
    if (found != entry.leaf->units.end()) {
      return entry.firstIndex + uint32_t(found - entry.leaf->units.begin());
    }
  }
  return std::nullopt;
}

// Follows a moment to the same unit in another version. If that unit is gone or no longer heard,
// the place is worked out from what surrounds the change.
uint64_t EditList::placeIn(const EditList& next, uint64_t frame) const {
  if (isSame(next)) return frame;
  const auto index = indexAt(frame);
  const auto found = index ? next.indexOf((*this)[*index].id) : std::nullopt;
  if (!found) return placeAroundChange(next, frame);
  const Unit& before = (*this)[*index];
  const Unit& after = next[*found];
  if (after.heardFrames() == 0) return placeAroundChange(next, frame);
  // Offsets count from the start of the unit. If that start moved from 1000 to 1200 in the sound,
  // an offset of 500 becomes 300 and stays on the same sound. One that falls outside the unit is
  // held at its border below.
  auto offset = int64_t(frame - frameOf(*index));
  // Its borders may have moved in the sound.
  if (before.isOneStretch() && after.isOneStretch()) offset += int64_t(before.start) - after.start;
  return next.frameOf(*found) + uint64_t(std::clamp<int64_t>(offset, 0, after.frames));
}

// Returns the index of the first change, the units that were there and those that replace them.
EditList::Difference EditList::differenceTo(const EditList& next) const {
  // Most leaves are shared, from both ends up to the change.
  const std::span<const Entry> before = entries();
  const std::span<const Entry> after = next.entries();
  const size_t shorter = std::min(before.size(), after.size());
  size_t front = 0;
  while (front < shorter && before[front].leaf == after[front].leaf) ++front;
  // Counting from the back stops where the front ended, so no leaf is counted twice when one list
  // is shorter.
  size_t back = 0;
  while (back < shorter - front &&
         before[before.size() - 1 - back].leaf == after[after.size() - 1 - back].leaf)
    ++back;
  const auto between = [=](std::span<const Entry> entries) {
    std::vector<Unit> units;
    for (const Entry& entry : entries.subspan(front, entries.size() - front - back))
      units.insert(units.end(), entry.leaf->units.begin(), entry.leaf->units.end());
    return units;
  };
  const std::vector<Unit> old = between(before);
  const std::vector<Unit> fresh = between(after);
  const auto first = std::ranges::mismatch(old, fresh);
  // Leaves may differ although most of their units agree, so equal units are trimmed too. The
  // backward search ends at the first mismatch: from A B B C to A B C, the result is index 2, one
  // old B and nothing new.
  const auto last = std::mismatch(old.rbegin(), std::make_reverse_iterator(first.in1), fresh.rbegin(),
                                  std::make_reverse_iterator(first.in2));
  return {(front < before.size() ? before[front].firstIndex : size()) + uint32_t(first.in1 - old.begin()),
          {first.in1, last.first.base()},
          {first.in2, last.second.base()}};
}

/// For sound that isn't heard any more: between the nearest units that still are, what has taken its place
/// counts evenly. So a moment stays on its word when all of them get faster.
uint64_t EditList::placeAroundChange(const EditList& next, uint64_t frame) const {
  const auto [first, old, fresh] = differenceTo(next);
  const auto framesOf = [](const std::vector<Unit>& units) {
    uint64_t frames = 0;
    for (const Unit& unit : units) frames += unit.heardFrames();
    return frames;
  };
  // Before the change a frame stays as it is; behind it, it shifts by the difference in length.
  const uint64_t start = frameOf(first), end = start + framesOf(old), newEnd = start + framesOf(fresh);
  if (frame < start) return frame;
  if (frame >= end) return frame - end + newEnd;

  std::unordered_map<uint32_t, std::pair<uint64_t, uint64_t>> heardNow;
  uint64_t at = start;
  for (const Unit& unit : fresh) {
    const uint64_t from = std::exchange(at, at + unit.heardFrames());
    if (from < at) heardNow.emplace(unit.id, std::pair(from, at));
  }
  uint64_t from = start, to = end, newFrom = start, newTo = newEnd;
  at = start;
  // Looks for the nearest surviving units on both sides of the frame. The caller comes here only
  // when the unit at the frame itself is gone or unheard, so a survivor that starts before the
  // frame also ends by then. The loop stops at the first one behind it.
  for (auto unit = old.begin(); unit != old.end() && to == end; ++unit) {
    const uint64_t unitStart = std::exchange(at, at + unit->heardFrames());
    const auto now = heardNow.find(unit->id);
    if (now == heardNow.end() || unitStart == at) continue;
    if (unitStart > frame) {
      to = unitStart;
      newTo = now->second.first;
    } else {
      from = at;
      newFrom = now->second.second;
    }
  }
  // Proportional: if 1000 frames gave way to 800, frame 500 goes to 400. The frame lies between
  // from and to, so the divisor isn't 0. Survivors that swapped places would give a negative
  // length; the maximum turns it into 0.
  return newFrom + (frame - from) * (std::max(newFrom, newTo) - newFrom) / (to - from);
}

// Takes the step from before to after out of this list and keeps what was edited later. Gives
// nothing if a later edit built on units of that step.
std::optional<EditList> EditList::without(const EditList& before, const EditList& after) const {
  if (isSame(after)) return before;
  if (before.isSame(after)) return *this;
  // Compared backwards: made holds what the step put in, back what stood there before it.
  const auto [place, made, back] = after.differenceTo(before);
  struct Change {
    const Unit *made = nullptr, *back = nullptr, *now = nullptr;
  };
  // The entries point into made and back, which therefore must stay unchanged until the end.
  std::unordered_map<uint32_t, Change> changes;
  for (const Unit& unit : made) changes[unit.id].made = &unit;
  for (const Unit& unit : back) changes[unit.id].back = &unit;

  // Where all that stands by now. What is left of it may lie apart, or nothing is.
  uint32_t first = size(), end = 0;
  bool isBuiltOn = false;
  forEach(0, size(), [&](const Unit& unit, uint32_t index, uint64_t) {
    const auto change = changes.find(unit.id);
    if (change == changes.end()) return;
    auto& [was, next, now] = change->second;
    // Two cases block it: a unit that the step removed stands in the list again, or one that it
    // added was changed since. A unit that the step merely altered doesn't block; its later state
    // is kept below.
    isBuiltOn |= was == nullptr || (next == nullptr && unit != *was);
    now = &unit;
    first = std::min(first, index);
    end = index + 1;
  });
  if (isBuiltOn) return std::nullopt;
  // Nothing of the step is left to mark the spot, so the nearest earlier unit that still exists
  // does. An end of 0 means not found yet, and with no such unit the old ones go to the very
  // start.
  for (uint32_t i = place; end == 0 && i-- > 0;)
    if (const auto there = indexOf(after[i].id)) first = end = *there + 1;
  if (end == 0) first = 0;

  // Units of later edits keep to the one before them.
  std::unordered_map<uint32_t, std::vector<Unit>> behind;
  // 0 stands for the place ahead of the first returning unit. Units that the step added don't
  // change it: they vanish, and what follows them moves behind the unit before.
  uint32_t follows = 0;
  forEach(first, end, [&](const Unit& unit, uint32_t, uint64_t) {
    const auto change = changes.find(unit.id);
    if (change == changes.end())
      behind[follows].push_back(unit);
    else if (change->second.back != nullptr)
      follows = unit.id;
  });
  std::vector<Unit> units = std::move(behind[0]);
  for (const Unit& unit : back) {
    const auto& [was, next, now] = changes[unit.id];
    // A removed unit returns. One that still stands goes back to its old state, unless it was
    // changed later. One that was erased since stays away.
    if (was == nullptr)
      units.push_back(unit);
    else if (now != nullptr)
      units.push_back(*now == *was ? unit : *now);
    std::ranges::copy(behind[unit.id], std::back_inserter(units));
  }
  return splice(first, end, of(units));
}

// Replaces the units from from up to, but without, to. With leaves of 192, putting one unit in
// place of number 200 shares the first leaf and copies 8 + 1 + 183 units into a new one; the
// leaves behind are shared again.
EditList EditList::splice(uint32_t from, uint32_t to, const EditList& middle) const {
  Builder builder(entries().size() + middle.entries().size() + 3);
  for (const Entry& entry : entries()) {
    if (entry.firstIndex >= from) break;
    builder.add(entry.leaf, 0, std::min<size_t>(entry.leaf->units.size(), from - entry.firstIndex));
  }
  for (const Entry& entry : middle.entries()) builder.add(entry.leaf, 0, entry.leaf->units.size());
  // Past the end there is nothing to append, and entryAt would wrongly give the last leaf.
  if (to < size()) {
    for (size_t i = entryAt(to); i < entries().size(); ++i) {
      const Entry& entry = entries()[i];
      // Only the first of these leaves can be cut; the others begin behind to and are taken whole.
      builder.add(entry.leaf, to > entry.firstIndex ? to - entry.firstIndex : 0, entry.leaf->units.size());
    }
  }
  return builder.finish();
}

EditList EditList::slice(uint32_t from, uint32_t to) const {
  Builder builder(2 + (to - from) / kSmallLeaf);
  // An empty range, or one that begins past the end, starts at the last position and so gives an
  // empty list.
  for (size_t i = from < std::min(to, size()) ? entryAt(from) : entries().size(); i < entries().size(); ++i) {
    const Entry& entry = entries()[i];
    if (entry.firstIndex >= to) break;
    builder.add(entry.leaf, from > entry.firstIndex ? from - entry.firstIndex : 0,
                std::min<size_t>(entry.leaf->units.size(), to - entry.firstIndex));
  }
  return builder.finish();
}

}  // namespace engine
