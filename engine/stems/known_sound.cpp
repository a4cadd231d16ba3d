#include "engine/stems/known_sound.h"

#include "engine/edit/sound/sound_parts.h"

namespace engine {

namespace {

/// Those of a source, in its frames.
template <class Value, class Use>
void forEachIn(const Stretches<Value>& stretches, uint32_t source, Use use) {
  const SoundPlace sound = placeIn(source, 0);
  for (const auto& [places, value] : stretches.in({sound, placeIn(source + 1, 0)}))
    use(listening::Range{int64_t(places.start - sound), int64_t(places.end - sound)}, value);
}

}  // namespace

std::vector<listening::SpokenWords> wordsIn(const EditList& recording, const Material& material,
                                            uint32_t source) {
  std::vector<listening::SpokenWords> text;
  forEachIn(spokenIn(recording, material), source,
            [&](const listening::Range& words, uint32_t letters) { text.push_back({words, letters}); });
  return text;
}

listening::KnownSound knownOf(const Snapshot& edit, uint32_t source) {
  listening::KnownSound known = {wordsIn(edit.original, *edit.material, source), {}};
  forEachIn(edit.parts->music, source,
            [&](const listening::Range& music, const auto&) { known.music.push_back(music); });
  return known;
}

}  // namespace engine
