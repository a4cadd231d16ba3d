#pragma once

#include <optional>
#include <vector>

#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// What can be told from the words of a transcript.
namespace TranscriptUtils {

/// The text of some words as the transcript reads: pauses are passed over, paragraphs are divided by an empty
/// line.
QString textOf(const ShownTranscript& transcript, WordRange words);
/// The words' text on one line, without those of pending edits: what a correction begins with.
QString correctionText(const ShownTranscript& transcript, WordRange words);

/// Where a word begins in its segment's text, and the word that stands there.
int charOffsetOf(const ShownTranscript& transcript, int word);
int wordAtCharOffset(const ShownTranscript& transcript, int segment, int charOffset);

/// The run of neighbouring words to which a word with an edit belongs.
TextEdit editAround(const ShownTranscript& transcript, int word);
/// The edits among some words, each once, in their order.
std::vector<TextEdit> editsIn(const ShownTranscript& transcript, WordRange words);
/// The place of an edit that best stands for it: what it inserts, else what it takes out.
std::optional<TextEdit> editFor(const ShownTranscript& transcript, EditId id);

/// These words, with the whole of each pending edit that they begin or end in: its old words and its new
/// ones.
WordRange withWholeEdits(const ShownTranscript& transcript, WordRange words);
bool hasPendingEdit(const ShownTranscript& transcript, WordRange words);

/// The words of an insertion that differ from what it replaces. Empty when all do, or none.
WordRange correctedWords(const ShownTranscript& transcript, const TextEdit& insertion,
                         const std::optional<EditorPreviewState>& takes);

/// The paragraph in which a word stands.
WordRange paragraphAround(const ShownTranscript& transcript, int word);

/// The word with which some words begin or end inside music that hasn't been separated. Nothing when they cut
/// through none.
std::optional<int> musicCutBy(const ShownTranscript& transcript, WordRange words);

/// A word in lower case, without the marks around it.
QString normalized(const QString& word);

}  // namespace TranscriptUtils
