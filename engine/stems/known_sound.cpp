/*
 * Gathers what is already known of one sound, its spoken words and its found music, as ranges in
 * the sound's own frames. Both lists go through rangesIn(), so they are cut and counted alike.
 */
#include "engine/stems/known_sound.h"

#include "engine/edit/sound/sound_parts.h"

namespace engine {

namespace {

/// Those of a source, in its frames.
std::vector<listening::Range> rangesIn(const MarkedStretches& marked, uint32_t source) {
  // A sound's places end where the next source's begin; taking off its first place leaves plain
  // frames.
  const SoundPlace sound = placeIn(source, 0);
  std::vector<listening::Range> ranges;
  for (const auto& stretch : marked.in({sound, placeIn(source + 1, 0)}))
    ranges.push_back({int64_t(stretch.range.start - sound), int64_t(stretch.range.end - sound)});
  return ranges;
}

}  // namespace

std::vector<listening::Range> wordsIn(const EditList& recording, const Material& material, uint32_t source) {
  return rangesIn(spokenIn(recording, material), source);
}

listening::KnownSound knownOf(const Snapshot& edit, uint32_t source) {
  return {wordsIn(edit.original, *edit.material, source), rangesIn(edit.parts->music, source)};
}

}  // namespace engine
