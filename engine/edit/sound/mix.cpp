#include "engine/edit/sound/mix.h"

#include <algorithm>
#include <cmath>

#include "bridge/wire/engine_failures.h"
#include "engine/media/engine_error.h"

namespace engine {

float factorOf(float decibels) { return decibels == 0 ? 1 : std::pow(10.0f, decibels / 20); }

void failWithoutClip(const QString& id) { throw EngineError(clipNotFound(id).toStdString()); }

float WordLevels::gainOf(const Unit& unit) const {
  if (unit.is(kSilence)) return 0;
  const PlaceRange sound = soundOf(unit);
  const float* const gain = gains.at(sound.start + sound.frames() / 2);
  return gain == nullptr ? 0 : *gain;
}

const MusicClip& Mix::clip(const QString& id) const {
  const auto clip = std::ranges::find(music, id, &MusicClip::id);
  if (clip == music.end()) failWithoutClip(id);
  return *clip;
}

}  // namespace engine
