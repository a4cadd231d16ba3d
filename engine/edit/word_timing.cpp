/*
 * Corrects where a recorded word begins and ends, and moves the touching borders of its neighbours
 * along. The constructor checks the new borders and keeps copies of the word and its neighbours as
 * they were. apply() recognises the units concerned by comparing them with these copies. Corrected
 * leaves are remembered in leaves_, so lists that are to go on sharing leaves must pass through
 * the same object.
 */
#include "engine/edit/word_timing.h"

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr int64_t kShortestWord = kWorkingRate / 100;

uint64_t endOf(const Unit& unit) { return uint64_t(unit.start) + unit.frames; }

bool isFullyRecorded(const Unit& unit) { return unit.source != 0 && unit.recordedFrames() == unit.frames; }

}  // namespace

/// The next unit on one side, if the sound goes on there without a seam.
const Unit* WordTiming::neighbour(const EditList& list, uint32_t index, int step) {
  // Signed, so that the step to the left of index 0 gives -1 and doesn't wrap around.
  const int64_t other = int64_t(index) + step;
  if (other < 0 || other >= list.size()) return nullptr;
  const Unit& word = list[index];
  const Unit& unit = list[uint32_t(other)];
  if (unit.source != word.source || !isFullyRecorded(unit)) return nullptr;
  return (step < 0 ? endOf(unit) == word.start : endOf(word) == unit.start) ? &unit : nullptr;
}

WordTiming::Bounds WordTiming::boundsOf(const EditList& list, uint32_t index) {
  Bounds bounds;
  if (const Unit* before = neighbour(list, index, -1)) bounds.earliestStart = before->start;
  if (const Unit* after = neighbour(list, index, 1)) bounds.latestEnd = endOf(*after);
  return bounds;
}

WordTiming::WordTiming(const EditList& list, uint32_t index, uint64_t start, uint64_t end)
    : word_(list[index]), start_(int64_t(start)), end_(int64_t(end)) {
  if (word_.is(kSilence) || word_.source == 0)
    throw EngineError("Only a recorded word has a timing of its own");
  if (end_ - start_ < kShortestWord) throw EngineError("The word would be too short");
  const Bounds bounds = boundsOf(list, index);
  // A neighbour may be used up entirely, as its far end is the bound. Without one on the left, the
  // word may begin as early as frame 0.
  if (start < bounds.earliestStart.value_or(0) || end > bounds.latestEnd.value_or(end)) {
    throw EngineError("The word would reach past its neighbour");
  }
  if (const Unit* before = neighbour(list, index, -1)) before_ = *before;
  if (const Unit* after = neighbour(list, index, 1)) after_ = *after;
}

WordTiming::Side WordTiming::sideOf(const std::optional<Unit>& neighbour, int64_t grown) {
  if (!neighbour || grown == 0) return Side::Unchanged;
  // `grown` is negative when the neighbour gives way: a silence of 300 frames with -300 is
  // emptied.
  const bool isEmptied = neighbour->frames + grown == 0;
  if (neighbour->is(kSilence)) return isEmptied ? Side::SilenceEmptied : Side::SilenceResized;
  return isEmptied ? Side::WordEmptied : Side::WordResized;
}

bool WordTiming::apply(Unit& unit) const {
  const auto place = [&](int64_t start, int64_t end) {
    unit.start = uint32_t(start);
    unit.frames = uint32_t(end - start);
    // The recorded length of a silence has to follow, or it would seem cut or stretched.
    if (unit.is(kSilence)) unit.text = unit.frames;
    return true;
  };
  if (unit.source != word_.source || !isFullyRecorded(unit)) return false;
  if (unit.hasSoundOf(word_)) return place(start_, end_);
  // Each neighbour keeps its far border. If a word from 100 to 200 now ends at 230, a silence from
  // 200 to 260 becomes 230 to 260, with 30 frames.
  if (before_ && unit.hasSoundOf(*before_)) return place(unit.start, start_);
  if (after_ && unit.hasSoundOf(*after_)) return place(end_, int64_t(endOf(unit)));
  return false;
}

EditList WordTiming::apply(const EditList& list) {
  std::vector<std::shared_ptr<const EditList::Leaf>> leaves;
  leaves.reserve(list.entries().size());
  bool isChanged = false;
  for (const EditList::Entry& entry : list.entries()) {
    const auto [known, isNew] = leaves_.try_emplace(entry.leaf.get(), entry.leaf);
    if (isNew) {
      std::vector<Unit> units;
      for (size_t i = 0; i < entry.leaf->units.size(); ++i) {
        Unit unit = entry.leaf->units[i];
        if (!apply(unit)) continue;
        // The units are copied only at the first change; a leaf without one stays mapped to itself
        // and remains shared.
        if (units.empty()) units = entry.leaf->units;
        units[i] = unit;
      }
      if (!units.empty()) known->second = std::make_shared<const EditList::Leaf>(std::move(units));
    }
    isChanged |= known->second != entry.leaf;
    leaves.push_back(known->second);
  }
  return isChanged ? EditList::ofLeaves(leaves) : list;
}

}  // namespace engine
