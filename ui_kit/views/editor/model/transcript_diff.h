#pragma once

#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/transcript_changes.h"

/// Compares a transcript with the unedited one. Both may be large: run it on a worker.
namespace TranscriptDiff {

/// Pauses and imported sounds don't count, and pending edits stay what they are. A change keeps its id as
/// long as it begins with the same unit.
TranscriptChanges build(const ShownTranscript& current, const ShownTranscript& original);

/// The units of the unedited transcript that stand behind some words. Nothing when the words cut through a
/// replaced phrase.
std::optional<QList<UnitId>> originalUnitsForSelection(const ShownTranscript& current,
                                                       const ShownTranscript& original, UnitRange words);

}  // namespace TranscriptDiff
