#pragma once

#include "engine/edit/edit_list.h"
#include "engine/edit/sound/sound_parts.h"

namespace engine {

/// A piece of music has its level from one end to the other: the level comes and goes in the pause beside it,
/// or, where a voice touches it, in a few tenths of a second at the edge of that. Puts the ends of the clips
/// where that begins, and the glides beside them.
void layMusicEdges(SoundParts& parts, const EditList& recording, const Material& material);
/// Makes one clip of what a piece plays by itself and under voices.
void joinMusic(SoundParts& parts, const Material& material);

}  // namespace engine
