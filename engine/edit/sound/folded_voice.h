#pragma once

#include "engine/edit/editor.h"

namespace engine {

/// A voice that has a place is folded to one channel. This is what that has to be multiplied by, for the same
/// power as it was recorded with: 1 for whoever is in the middle, and more the more they are on one side. Any
/// thread.
float foldedGain(const Snapshot& edit, uint16_t speaker);

}  // namespace engine
