#pragma once

#include <stdexcept>

#include "app/state/editing/session/edit_plan.h"
#include "bridge/transcript/transcript_snapshot.h"

/// The text is too long to be spoken there in one go.
struct InpaintPasteTooLongException : std::runtime_error {
  explicit InpaintPasteTooLongException(int maxPasteWords)
      : std::runtime_error("The text has too many words"), maxPasteWords(maxPasteWords) {}
  int maxPasteWords;
};

/// Text that shall be spoken as a part of the recording, in place of some units. The words around it are
/// spoken with it, so that it fits in.
struct SpeechPaste {
  UnitRange units;
  QString text;

  /// In place of a range. Throws InpaintPasteTooLongException.
  static SpeechPaste replacing(const TranscriptSnapshot& transcript, UnitRange range, const QString& text);
  /// Directly behind the first word from `index` on, or behind the last one. A sentence that ended there ends
  /// behind the text. Throws InpaintPasteTooLongException, or std::runtime_error when there is no such word.
  static SpeechPaste after(const TranscriptSnapshot& transcript, quint64 index, const QString& text);
};
