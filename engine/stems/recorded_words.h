#pragma once

#include "engine/edit/edit_list.h"
#include "engine/edit/material.h"
#include "engine/listening/sound.h"

namespace engine {

/// What the text of a recording has in one of its sounds.
std::vector<listening::SpokenWords> wordsIn(const EditList& recording, const Material& material,
                                            uint32_t source);

}  // namespace engine
