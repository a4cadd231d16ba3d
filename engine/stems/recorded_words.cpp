/*
 * Lists the stretches of one sound in which a recording's text is spoken, each with its letters,
 * moved from places among all sounds to frames counted from that sound's start.
 */
#include "engine/stems/recorded_words.h"

#include "engine/edit/sound/sound_parts.h"

namespace engine {

std::vector<listening::SpokenWords> wordsIn(const EditList& recording, const Material& material,
                                            uint32_t source) {
  const Stretches<uint32_t> spoken = spokenIn(recording, material);
  const SoundPlace sound = placeIn(source, 0);
  std::vector<listening::SpokenWords> text;
  for (const auto& [words, letters] : spoken.in({sound, placeIn(source + 1, 0)}))
    text.push_back({{int64_t(words.start - sound), int64_t(words.end - sound)}, letters});
  return text;
}

}  // namespace engine
