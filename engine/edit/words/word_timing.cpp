/*
 * Corrects where a recorded word begins and ends, and carries the correction into edit lists. The
 * constructor finds the units whose sound adjoins the word, refuses borders beyond them, and keeps
 * each border as a pair of old and new frame. apply() then looks for units that begin or end at
 * the old frames and gives them the new ones, so the word and its neighbours move by one rule.
 * Rebuilt leaves are remembered in the object for the next list.
 */
#include "engine/edit/words/word_timing.h"

#include "engine/media/engine_error.h"

namespace engine {

namespace {

constexpr int64_t kShortestWord = kWorkingRate / 100;

/// Whether two frames of a sound are one border. Where words are faster, it is known no better.
bool isSame(int64_t a, int64_t b) { return std::abs(a - b) < 3; }

int64_t framesOf(const Unit& unit) { return int64_t(unit.soundEnd()) - unit.soundStart(); }

/// Also with its middle cut out.
bool isRecorded(const Unit& unit) { return unit.source != 0 && unit.recordedFrames() == unit.frames; }

}  // namespace

/// The unit whose sound goes on without a seam on one side of a word. Where the recording has a border there,
/// its unit counts as well as that of the edit: the one that leaves less room.
std::optional<Unit> WordTiming::neighbour(const EditList& list, const EditList& recording, uint32_t index,
                                          bool isAfter) {
  const Unit& word = list[index];
  std::optional<Unit> nearest;
  const auto consider = [&](const Unit& neighbour) {
    for (const Unit& unit : neighbour.sounds()) {
      if (soundNumber(unit.source) != soundNumber(word.source) || !isRecorded(unit)) continue;
      const bool continues =
          isAfter ? isSame(unit.soundStart(), word.soundEnd()) : isSame(unit.soundEnd(), word.soundStart());
      if (continues && (!nearest || framesOf(unit) < framesOf(*nearest))) nearest = unit;
    }
  };
  if (isAfter ? index + 1 < list.size() : index > 0) consider(list[isAfter ? index + 1 : index - 1]);
  if (recording.isEmpty()) return nearest;
  // The recording is searched by position, counted from the start of its first unit: for a word
  // that ends at 5000 and a first unit that starts at 1000, that is 4002. The 2 is the largest
  // difference that isSame() lets pass, so a border slightly late still leads to the unit behind
  // it.
  const int64_t frame = (isAfter ? word.soundEnd() + 2ll : word.soundStart() - 1ll) - recording[0].start;
  if (const auto recorded = frame < 0 ? std::nullopt : recording.indexAt(uint64_t(frame)))
    consider(recording[*recorded]);
  return nearest;
}

WordTiming::Bounds WordTiming::boundsOf(const EditList& list, const EditList& recording, uint32_t index) {
  const Unit& word = list[index];
  if (word.is(kSilence) || word.source == 0 || word.is(kHasPieces))
    throw EngineError("Only a recorded word has a timing of its own");
  Bounds bounds;
  // The word may swallow its neighbour whole, but go no further. Without a neighbour the bound
  // stays empty.
  if (const auto before = neighbour(list, recording, index, false))
    bounds.earliestStart = before->soundStart();
  if (const auto after = neighbour(list, recording, index, true)) bounds.latestEnd = after->soundEnd();
  return bounds;
}

WordTiming::WordTiming(const EditList& list, const EditList& recording, uint32_t index, uint64_t start,
                       uint64_t end)
    : sound_(soundNumber(list[index].source)),
      start_{list[index].soundStart(), int64_t(start)},
      end_{list[index].soundEnd(), int64_t(end)},
      before_(neighbour(list, recording, index, false)),
      after_(neighbour(list, recording, index, true)) {
  const Bounds bounds = boundsOf(list, recording, index);
  // The difference is signed, so an end before the start is refused here too.
  if (end_.to - start_.to < kShortestWord) throw EngineError("The word would be too short");
  if (start < bounds.earliestStart.value_or(0) || end > bounds.latestEnd.value_or(end)) {
    throw EngineError("The word would reach past its neighbour");
  }
}

// `grown` is what the neighbour gains in source frames, negative when the word takes from it. A
// silence of 4800 frames with -4799 counts as emptied, since the 1 that is left is within
// isSame().
WordTiming::Side WordTiming::sideOf(const std::optional<Unit>& neighbour, int64_t grown) {
  if (!neighbour || grown == 0) return Side::Unchanged;
  const bool isEmptied = isSame(framesOf(*neighbour) + grown, 0);
  if (neighbour->is(kSilence)) return isEmptied ? Side::SilenceEmptied : Side::SilenceResized;
  return isEmptied ? Side::WordEmptied : Side::WordResized;
}

bool WordTiming::apply(Unit& unit) const {
  if (unit.is(kHasPieces)) {
    const Unit before = unit;
    changeSound(unit, [this](Unit& piece) { apply(piece); });
    return unit != before;
  }
  if (soundNumber(unit.source) != sound_ || !isRecorded(unit)) return false;
  const auto moved = [this](int64_t frame) {
    return isSame(frame, start_.from) ? start_.to : isSame(frame, end_.from) ? end_.to : frame;
  };
  const int64_t end = moved(unit.soundEnd());
  // A unit in another list may begin behind the new border: with 4000 to 5000 and an end moved to
  // 3000, start becomes 3000 as well, and the unit is empty instead of having a negative length.
  const int64_t start = std::min(moved(unit.soundStart()), end);
  if (start == unit.soundStart() && end == unit.soundEnd()) return false;
  const uint32_t missing = unit.sourceFrames() - unit.frames;
  // Both borders are converted before subtracting, so uncut units of the same pace that share a
  // border still meet without a gap.
  const uint64_t first = unit.pace().played(uint64_t(start));
  const auto length = uint32_t(unit.pace().played(uint64_t(end)) - first);
  unit.start = uint32_t(first);
  // What was cut from the middle stays cut: with 500 missing, a length of 3000 gives 2500, and one
  // of 300 gives 0 rather than wrapping around.
  unit.frames = length - std::min(length, missing);
  if (unit.is(kSilence)) unit.text = length;
  return true;
}

EditList WordTiming::apply(const EditList& list) {
  std::vector<std::shared_ptr<const EditList::Leaf>> leaves;
  leaves.reserve(list.entries().size());
  bool isChanged = false;
  for (const EditList::Entry& entry : list.entries()) {
    // A leaf that maps to itself is one in which nothing changed.
    const auto [known, isNew] = leaves_.try_emplace(entry.leaf.get(), entry.leaf);
    if (isNew) {
      std::vector<Unit> units;
      for (size_t i = 0; i < entry.leaf->units.size(); ++i) {
        Unit unit = entry.leaf->units[i];
        if (!apply(unit)) continue;
        // Copied at the first change only, so a leaf without one stays shared.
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
