#pragma once

#include "bridge/dispatch/engine_call.h"
#include "bridge/records/transcript_records.h"
#include "engine/edit/editor.h"

namespace engine {

using SpeakerGroupsReply = Reply<WireList<ApiSpeakerGroup>>;
/// The places of units in a list, by their ids.
using UnitIndexes = QHash<uint32_t, int32_t>;

/// Answers an edit as the transcript shows it: one group for each run of a speaker or of an added sound.
/// `currentIndexes` are the places in the current edit; without them the list is the current edit.
void answerSpeakerGroups(const SpeakerGroupsReply& reply, const EditList& list, const Material& material,
                         const UnitIndexes* currentIndexes = nullptr);

/// The leaves of an edit as blocks, without the content of those that the application has.
ApiTranscriptBlocks transcriptBlocks(const EditList& list, const Material& material, uint64_t version,
                                     const WireList<quint64>& knownIds);

UnitIndexes indexesById(const EditList& list);

}  // namespace engine
