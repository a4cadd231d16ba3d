#pragma once

#include "ui_kit/views/editor/transcript/editing/transcript_notices.h"
#include "ui_kit/views/editor/transcript/transcript_content.h"
#include "ui_kit/views/editor/transcript/transcript_speakers.h"

/// Copies and pastes words with their sound. What was copied elsewhere is pasted as synthesised speech.
class TranscriptClipboard : public CubitBase {
  Q_OBJECT

 public:
  TranscriptClipboard(TranscriptViewerDelegate& delegate, std::shared_ptr<TranscriptContent> content,
                      std::shared_ptr<TranscriptSpeakers> speakers, TranscriptNotices notices);

  /// Names the recording in what is copied.
  void setLabel(QString label) { label_ = std::move(label); }

  /// The clipboard holds what was copied last in this editor.
  bool holdsOwnCopy();
  bool holdsText();

  Task<EditResult> copy(WordRange words);
  /// Something else was to be copied, and can't be.
  void forget();
  // In place of the words. When there are none: behind the edit that is selected, or behind the playhead if
  // that was put somewhere since.
  /// What was copied last in this editor, else what the clipboard's text sounds like.
  Task<EditResult> paste(WordRange words);
  Task<EditResult> pasteUnits(WordRange words);
  Task<EditResult> pasteSpeech(WordRange words);
  /// Whoever clicks the selected edit once more means it again.
  void meanSelectedEdit() { isPlayheadMeant_ = false; }

 private:
  /// What the clipboard holds. It is read once for each of its changes.
  const QString& text();
  QString textOf(WordRange words) const;
  std::optional<qint64> endOfSelectedEdit() const;

  TranscriptViewerDelegate& delegate_;
  std::shared_ptr<TranscriptContent> content_;
  std::shared_ptr<TranscriptSpeakers> speakers_;
  TranscriptNotices notices_;
  QString label_;
  std::optional<QString> text_;
  bool isPlayheadMeant_ = false;
};
