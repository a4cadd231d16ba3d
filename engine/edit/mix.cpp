/*
 * Finds a mix's clip by id: the reference points into `music`, and an unknown id throws
 * EngineError.
 */
#include "engine/edit/mix.h"

#include <algorithm>

#include "engine/media/engine_error.h"

namespace engine {

const MusicClip& Mix::clip(const QString& id) const {
  const auto clip = std::ranges::find(music, id, &MusicClip::id);
  if (clip == music.end()) throw EngineError("Clip '" + id.toStdString() + "' not found");
  return *clip;
}

}  // namespace engine
