#pragma once

#include "engine/edit/editor.h"
#include "engine/listening/background.h"

namespace engine {

/// What the text of a recording has in one of its sounds.
std::vector<listening::Range> wordsIn(const EditList& recording, const Material& material, uint32_t source);
/// ... and what was found there.
listening::KnownSound knownOf(const Snapshot& edit, uint32_t source);

}  // namespace engine
