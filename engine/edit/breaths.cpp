#include "engine/edit/breaths.h"

namespace engine {

float BreathMix::gainOf(uint32_t source, const Breath& breath) const {
  const auto own = treatments.find({source, breath.start});
  if (own != treatments.end()) {
    if (own->second.isKept) return 0;
    if (own->second.gainDb) return *own->second.gainDb;
  }
  return levelOf(breath);
}

float BreathMix::levelOf(const Breath& breath) const {
  return breath.isLikely() && breath.confidence >= minConfidence ? gainDb : 0;
}

std::span<const Breath> breathsIn(const FoundBreaths& found, const Unit& unit) {
  const uint32_t recorded = unit.recordedFrames();
  if (!(unit.is(kSilence) || unit.is(kHoldsPause)) || recorded == 0) return {};
  const auto breaths = found.find(soundNumber(unit.source));
  if (breaths == found.end()) return {};
  const auto first = std::ranges::upper_bound(breaths->second, unit.start, {}, &Breath::end);
  const auto last = std::ranges::lower_bound(first, breaths->second.end(), uint64_t(unit.start) + recorded,
                                             {}, &Breath::start);
  return {first, last};
}

std::vector<BreathPlace> placesOfBreaths(const EditList& list, const FoundBreaths& found) {
  std::vector<BreathPlace> places;
  Unit before;
  uint32_t beforeIndex = 0;
  const auto add = [&](const Unit& unit, uint32_t index, uint64_t at) {
    const uint32_t soundEnd = unit.start + unit.recordedFrames();
    // What was cut from a breath lies between two silences of the same sound.
    const bool continues = before.is(kSilence) && unit.is(kSilence) && before.source == unit.source &&
                           before.frames == before.recordedFrames() && beforeIndex + 1 >= index &&
                           before.start + before.frames < unit.start;
    if (continues) {
      const uint32_t cutStart = before.start + before.frames;
      const Unit gap = {.source = unit.source,
                        .start = cutStart,
                        .frames = unit.start - cutStart,
                        .text = unit.start - cutStart,
                        .flags = kSilence};
      for (const Breath& breath : breathsIn(found, gap)) {
        if (breath.start != cutStart || breath.end != unit.start) continue;
        places.push_back({unit.source, breath, beforeIndex, index, before.id, at, 0, true,
                          before.group != 0 || unit.group != 0});
      }
    }
    for (const Breath& breath : breathsIn(found, unit)) {
      const uint32_t from = std::max(breath.start, unit.start), to = std::min(breath.end, soundEnd);
      BreathPlace* const known = places.empty() ? nullptr : &places.back();
      if (continues && known != nullptr && known->breath == breath && known->last == beforeIndex) {
        known->last = index;
        known->frames += to - from;
        known->isWhole = known->breath.start >= before.start && breath.end <= soundEnd;
        known->isPending |= unit.group != 0;
        continue;
      }
      places.push_back({unit.source, breath, index, index, unit.id, at + (from - unit.start), to - from,
                        unit.is(kSilence) && from == breath.start && to == breath.end, unit.group != 0});
    }
    before = unit;
    beforeIndex = index;
  };
  list.forEach(0, list.size(), [&](const Unit& unit, uint32_t index, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    if (!unit.is(kSilence) && !unit.is(kHoldsPause)) {  // Most of them.
      before.flags = unit.flags;
      return;
    }
    unit.forEachPart([&](const Unit& part, uint32_t offset) { add(part, index, at + offset); });
  });
  return places;
}

}  // namespace engine
