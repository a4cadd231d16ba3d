/*
 * Decides how loud a breath is heard and finds where breaths lie in an edit. Breaths are stored in
 * frames of their sound, while units count frames at their pace, so each comparison first converts
 * one side. The listing walks the units in order and remembers the one before, because a breath
 * that was cut in its middle shows up in two neighbouring silences and has to become one place.
 */
#include "engine/edit/breaths.h"

namespace engine {

// A kept breath gets 0 dB even if its treatment also has a gain; then its own gain counts, then
// the level.
float BreathMix::gainOf(uint32_t source, const Breath& breath) const {
  const auto own = treatments.find({source, breath.start});
  if (own != treatments.end()) {
    if (own->second.isKept) return 0;
    if (own->second.gainDb) return *own->second.gainDb;
  }
  return levelOf(breath);
}

// Both limits hold: with minConfidence at 0.3, a breath of 0.4 still gets 0 because it isn't
// likely.
float BreathMix::levelOf(const Breath& breath) const {
  return breath.isLikely() && breath.confidence >= minConfidence ? gainDb : 0;
}

// The result points into found and is valid only as long as that list is unchanged. Both searches
// need breaths in order and without overlap. One that merely touches a border of the unit is left
// out.
std::span<const Breath> breathsIn(const FoundBreaths& found, const Unit& unit) {
  if (!(unit.is(kSilence) || unit.is(kHoldsPause)) || unit.recordedFrames() == 0) return {};
  const auto breaths = found.find(soundNumber(unit.source));
  if (breaths == found.end()) return {};
  const uint64_t end = unit.pace().recorded(uint64_t(unit.start) + unit.recordedFrames());
  const auto first = std::ranges::upper_bound(breaths->second, unit.soundStart(), {}, &Breath::end);
  const auto last = std::ranges::lower_bound(first, breaths->second.end(), end, {}, &Breath::start);
  return {first, last};
}

std::vector<BreathPlace> placesOfBreaths(const EditList& list, const FoundBreaths& found) {
  std::vector<BreathPlace> places;
  Unit before;
  uint32_t beforeIndex = 0;
  const auto add = [&](const Unit& unit, uint32_t index, uint64_t at) {
    const uint32_t soundEnd = unit.start + unit.recordedFrames();
    const auto played = [pace = unit.pace()](uint32_t frame) { return uint32_t(pace.played(frame)); };
    // What was cut from a breath lies between two silences of the same sound.
    const bool continues = before.is(kSilence) && unit.is(kSilence) && before.source == unit.source &&
                           before.pace() == unit.pace() && before.frames == before.recordedFrames() &&
                           beforeIndex + 1 >= index && before.start + before.frames < unit.start;
    if (continues) {
      const uint32_t cutStart = before.start + before.frames;
      Unit gap = unit;
      gap.start = cutStart;
      gap.frames = gap.text = unit.start - cutStart;
      // Only a breath that fills the gap exactly was removed whole; it is listed with 0 frames
      // left. One that was cut in part is met in the silences around the gap.
      for (const Breath& breath : breathsIn(found, gap)) {
        if (played(breath.start) != cutStart || played(breath.end) != unit.start) continue;
        places.push_back({unit.source, breath, cutStart, unit.start, beforeIndex, index, before.id, at, 0,
                          true, before.group != 0 || unit.group != 0});
      }
    }
    for (const Breath& breath : breathsIn(found, unit)) {
      const uint32_t start = played(breath.start), end = played(breath.end);
      const uint32_t from = std::max(start, unit.start), to = std::min(end, soundEnd);
      if (from >= to) continue;
      BreathPlace* const known = places.empty() ? nullptr : &places.back();
      // Take a breath at 1000 to 4000 and silences at 0 to 2000 and 3000 to 5000. The first adds a
      // place with 1000 frames that isn't whole; the second raises it to 2000 and makes it whole,
      // with 1000 missing.
      if (continues && known != nullptr && known->breath == breath && known->last == beforeIndex) {
        known->last = index;
        known->frames += to - from;
        known->isWhole = start >= before.start && end <= soundEnd;
        known->isPending |= unit.group != 0;
        continue;
      }
      places.push_back({unit.source, breath, start, end, index, index, unit.id, at + (from - unit.start),
                        to - from, unit.is(kSilence) && from == start && to == end, unit.group != 0});
    }
    before = unit;
    beforeIndex = index;
  };
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    // Copying the flags is enough to end a run of silences, since the unit before then no longer
    // counts as one.
    if (!unit.is(kSilence) && !unit.is(kHoldsPause)) {  // Most of them.
      before.flags = unit.flags;
      return;
    }
    // Parts of one unit share its index, which is why a continuation also accepts an equal index.
    unit.forEachPart([&](const Unit& part, uint32_t offset) { add(part, index, at + offset); });
  });
  return places;
}

}  // namespace engine
