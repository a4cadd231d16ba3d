#pragma once

#include "ui_kit/views/editor/model/correct_all_matcher.h"
#include "ui_kit/views/editor/model/strings/editor_strings.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

/// What the transcript tells of its edits.
class TranscriptNotices {
 public:
  explicit TranscriptNotices(EditorStrings strings = {}) : strings_(std::move(strings)) {}

  static void musicInSelection();
  static void resetNeedsWholePhrase();
  static void pendingEdit();

  static void copied(int words, const QString& text);
  static void copiedSound(const QString& name);
  static void pasted(const QString& text);
  static void nothingToPaste();
  static void pasteTooLong(int maximumWords);

  // What became of words that were to be spoken. Nothing is said of one that was applied or cancelled.
  void correctionEnded(const SpeechResult& result) const;
  void takesEnded(const SpeechResult& result) const;
  void pasteEnded(const SpeechResult& result) const;

  void offline() const;
  static void notAllCorrected(int failed, int matches);
  /// `nothingChanged`: there was no other place.
  static void occurrencesSkipped(const CorrectAllMatcher::Scan& scan, bool nothingChanged);

 private:
  EditorStrings strings_;
};
