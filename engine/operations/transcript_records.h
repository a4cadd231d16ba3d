#pragma once

#include "bridge/dispatch/engine_call.h"
#include "bridge/records/transcript_records.h"
#include "engine/edit/editor.h"

namespace engine {

using SpeakerGroupsReply = Reply<WireList<ApiSpeakerGroup>>;

/// Answers an edit as the transcript shows it: one group for each run of a speaker or of an added sound.
/// `currentIndexes` has the place in the current edit for each unit id; without it the list is the current
/// edit.
void answerSpeakerGroups(const SpeakerGroupsReply& reply, const EditList& list, const Material& material,
                         const std::vector<int32_t>* currentIndexes = nullptr);

/// The leaves of an edit as blocks, without the content of those that the application has.
ApiTranscriptBlocks transcriptBlocks(const EditList& list, const Material& material, uint64_t version,
                                     const WireList<quint64>& knownIds);

/// For each unit id its index in the list, or -1.
std::vector<int32_t> indexesById(const EditList& list, const Material& material);

}  // namespace engine
