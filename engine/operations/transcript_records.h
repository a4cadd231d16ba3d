#pragma once

#include "bridge/records/transcript_records.h"
#include "engine/edit/editor.h"

namespace engine {

/// An edit as the transcript shows it: one group for each run of a speaker or of an added sound.
/// `currentIndexes` has the place in the current edit for each unit id; without it the list is the current
/// edit.
WireList<ApiSpeakerGroup> speakerGroups(const EditList& list, const Material& material,
                                        const std::vector<int32_t>* currentIndexes = nullptr);

/// For each unit id its index in the list, or -1.
std::vector<int32_t> indexesById(const EditList& list, const Material& material);

}  // namespace engine
