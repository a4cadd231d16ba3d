/*
 * Joins the requests that come through TextActions to the objects that answer them: the delegate,
 * the clipboard, the corrections and the trims. Plain requests are passed on right here; those
 * that must look up or check words first are carried out in the source file. A WordRange counts
 * words of the shown text, a UnitRange counts units of the transcript, and the two must not be
 * mixed. Methods that return a Task leave the outcome to the caller, while void ones such as
 * acceptGroup() start their work themselves.
 */
#pragma once

#include "core/waiting/finish.h"
#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/views/editor/transcript/editing/deletion_trims.h"
#include "ui_kit/views/editor/transcript/editing/text_corrections.h"
#include "ui_kit/views/editor/transcript/editing/transcript_clipboard.h"

/// Carries out what the transcript's text asks for: each wish becomes one call of the editing state. What
/// needs a view beside the text, or the application, is told by signals.
class SelectionActions : public CubitBase, public TextActions {
  Q_OBJECT

 public:
  SelectionActions(TranscriptViewerDelegate& delegate, std::shared_ptr<TranscriptContent> content,
                   std::shared_ptr<TranscriptClipboard> clipboard,
                   std::shared_ptr<TextCorrections> corrections, std::shared_ptr<DeletionTrims> trims,
                   TranscriptNotices notices);

  /// The word under the playhead.
  std::optional<int> playheadWord() const;
  /// When some words are heard. Nothing for words without sound.
  std::optional<TimeRange> timeOf(WordRange words) const;
  /// `parkAt`: the word behind them at which the playhead waits afterwards.
  Task<EditResult> deleteWords(WordRange words, std::optional<int> parkAt);
  /// Asks first.
  Task<EditResult> removeImport(int word) { return delegate_.removeImport(shown().word(word).unitId); }
  // Adds a paragraph break at the word if `starts` is true, and clears it otherwise.
  Task<EditResult> setParagraphStart(int word, bool starts);
  /// Separates the music under the paragraph of this word.
  void separateMusic(int word);

  void wordTapped(int word) override;
  void interactionBegins() override { Q_EMIT interactionBegan(); }
  void showMusicTooltip(QPointF point, int word) override { Q_EMIT musicTooltipRequested(point, word); }
  void explainPendingEdit() override { TranscriptNotices::pendingEdit(); }

  // Names no place for the playhead, so where it ends up is left to the delegate.
  Task<EditResult> deleteWords(WordRange words) override { return deleteWords(words, {}); }
  Task<EditResult> copyWords(WordRange words) override { return clipboard_->copy(words); }
  Task<EditResult> cutWords(WordRange words) override;
  bool hasCopiedUnits() const override { return clipboard_->holdsOwnCopy(); }
  bool hasClipboardText() const override { return clipboard_->holdsText(); }
  Task<EditResult> pasteAfter(WordRange words) override { return clipboard_->pasteUnits(words); }
  Task<EditResult> pasteViaSpeechAfter(WordRange words) override { return clipboard_->pasteSpeech(words); }
  Task<EditResult> insertSilence(WordRange words) override;
  Task<EditResult> resizeSilence(int word, Milliseconds length) override;
  // reset() asks this again itself and returns NothingToDo while changes are shown, so a menu that
  // is out of date does no harm.
  bool canReset() const override { return !content_->showsChanges(); }
  Task<EditResult> reset(WordRange words) override;
  void fixWordTiming(WordRange words) override;
  void changeSpeaker(WordRange words, QRectF beside) override;
  void exportClip(WordRange words) override;
  std::optional<VolumeSpan> volumeSpan(WordRange words) const override;

  Task<EditResult> correct(WordRange words, QString text, bool regenerateAudio) override {
    return corrections_->correct(words, text, regenerateAudio);
  }
  // Only the first word of the range is looked up. If it isn't in the newest transcript, the
  // delegate isn't told.
  void expectSpeech(WordRange words) override {
    if (const auto index = content_->newest(words.start)) delegate_.expectSpeech(*index);
  }
  Task<EditResult> correctAll(QString from, QString to, bool regenerateAudio) override {
    return corrections_->correctAll(from, to, regenerateAudio);
  }
  Task<int> correctAllOccurrences(QString text) override { return corrections_->occurrences(text); }

  // The call to the clipboard names no group, so the selection has to be made before it.
  void selectGroup(GroupId group) override {
    delegate_.selectGroup(group);
    clipboard_->meanSelectedEdit();
  }
  void acceptGroup(GroupId group) override {
    launch(finish(delegate_.acceptGroup(group)), "accepting an edit");
  }
  void discardGroup(GroupId group) override {
    launch(finish(delegate_.discardGroup(group)), "discarding an edit");
  }
  // True means that a target exists. restoreChange() can still do nothing, if the words to replace
  // are no longer found in the newest transcript.
  bool canRestore(ChangeId change) const override { return content_->restoreTarget(change).has_value(); }
  void restoreChange(ChangeId change) override;

  std::optional<EditorPreviewState> takes(GroupId group) const override;
  // Takes count from 1 here and from 0 in the delegate: take 1 becomes 0. playTake() converts in
  // the same way.
  void selectTake(GroupId group, int take) override { delegate_.selectTtsPreview(group, take - 1); }
  void regenerateTakes(GroupId group) override;
  Task<std::optional<TimeRange>> playTake(GroupId group, int take) override {
    return delegate_.playTtsPreviewVariant(group, take - 1);
  }
  Task<> endTakes(GroupId group) override { return delegate_.endTtsPreviewSession(group); }

  std::optional<TranscriptDeletionTrim> deletionTrim(GroupId group) const override {
    return trims_->trim(group);
  }
  // The range counts units, not shown words. A move changes the shown text at once; if the edit is
  // refused at the end, the true state is shown again.
  void trimMoved(GroupId group, UnitRange words) override { trims_->move(group, words); }
  void trimEnded(GroupId group, UnitRange words) override { trims_->end(group, words); }
  void trimCancelled(GroupId) override { trims_->cancel(); }

 Q_SIGNALS:
  /// A menu or a selection begins.
  void interactionBegan();
  void musicTooltipRequested(QPointF point, int word);
  // `words` are units of the newest transcript, and empty if no words were selected. The segment
  // is a reference into the shown text, so a receiver that keeps it beyond the signal has to copy
  // it.
  void speakerChangeRequested(const TranscriptSegment& segment, UnitRange words, const QRectF& beside);
  // Sent only with a range that has a length, as timeOf() gives nothing for others.
  void clipExportRequested(const TimeRange& range);

 private:
  Task<> regenerate(GroupId group);
  // The reference follows the text as it changes. Code that compares words across a wait takes a
  // copy first, as cutWords() and reset() do.
  const ShownTranscript& shown() const { return content_->shown(); }

  // Not owned, and gone with the editor: after a wait, isClosed() has to be asked before it is
  // used.
  TranscriptViewerDelegate& delegate_;
  std::shared_ptr<TranscriptContent> content_;
  std::shared_ptr<TranscriptClipboard> clipboard_;
  std::shared_ptr<TextCorrections> corrections_;
  std::shared_ptr<DeletionTrims> trims_;
  TranscriptNotices notices_;
};
