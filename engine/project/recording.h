#pragma once

#include <memory>

#include "core/wire/transcript.h"
#include "engine/edit/editor.h"

namespace engine {

/// Cuts a recording into the units that its transcript tells of: words, and the silences between them.
/// Where somebody is heard before the first recognised word of a turn, that silence is theirs. Without words
/// it is one stretch of sound. Throws EngineError when there is no sound.
Editor makeEditor(Source recording, const Transcript& transcript);

}  // namespace engine
