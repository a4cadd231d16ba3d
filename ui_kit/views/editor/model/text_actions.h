#pragma once

#include <QRectF>
#include <QString>
#include <optional>

#include "core/state/edit_result.h"
#include "core/waiting/task.h"
#include "ui_kit/views/editor/model/transcript_records.h"

/// All that the transcript's text asks of the view around it. Words are told by their place in the shown
/// transcript, rectangles and points count in the window.
class TextActions {
 public:
  virtual ~TextActions() = default;

  /// A word was clicked: the playhead goes there.
  virtual void wordTapped(int word) = 0;
  /// A menu or a selection begins: whatever else is open beside the text closes.
  virtual void interactionBegins() = 0;
  /// An edit was refused because music plays there that hasn't been separated.
  virtual void showMusicTooltip(QPointF point, int word) = 0;
  /// What was to be done needs words of which no edit is pending.
  virtual void explainPendingEdit() = 0;

  // Words. Each answers when its result is on screen.

  virtual Task<EditResult> deleteWords(WordRange words) = 0;
  virtual Task<EditResult> copyWords(WordRange words) = 0;
  /// Deletes only what was copied.
  virtual Task<EditResult> cutWords(WordRange words) = 0;
  virtual bool hasCopiedUnits() const = 0;
  virtual bool hasClipboardText() const = 0;
  virtual Task<EditResult> pasteAfter(WordRange words) = 0;
  virtual Task<EditResult> pasteViaSpeechAfter(WordRange words) = 0;
  virtual Task<EditResult> insertSilence(WordRange words) = 0;
  virtual Task<EditResult> resizeSilence(int word, Milliseconds length) = 0;
  /// False in the view of changes.
  virtual bool canReset() const = 0;
  virtual Task<EditResult> reset(WordRange words) = 0;
  virtual void fixWordTiming(WordRange words) = 0;
  /// Who says them; without any, who speaks at this place.
  virtual void changeSpeaker(WordRange words, QRectF beside) = 0;
  virtual void exportClip(WordRange words) = 0;
  /// What the volume panel works on. Nothing: these words have no sound.
  virtual std::optional<VolumeSpan> volumeSpan(WordRange words) const = 0;

  // Corrections

  virtual Task<EditResult> correct(WordRange words, QString text, bool regenerateAudio) = 0;
  /// These words are about to be spoken anew: what that needs is made ready while one types.
  virtual void expectSpeech(WordRange) {}
  virtual Task<EditResult> correctAll(QString from, QString to, bool regenerateAudio) = 0;
  /// How many places correctAll() would touch.
  virtual Task<int> correctAllOccurrences(QString text) = 0;

  // Pending edits and applied changes

  virtual void selectGroup(GroupId group) = 0;
  virtual void acceptGroup(GroupId group) = 0;
  virtual void discardGroup(GroupId group) = 0;
  virtual bool canRestore(ChangeId change) const = 0;
  virtual void restoreChange(ChangeId change) = 0;

  // Takes of synthesised speech, counted from 1

  virtual std::optional<EditorPreviewState> takes(GroupId group) const = 0;
  virtual void selectTake(GroupId group, int take) = 0;
  virtual void regenerateTakes(GroupId group) = 0;
  /// The stretch that plays. Nothing when it couldn't.
  virtual Task<std::optional<TimeRange>> playTake(GroupId group, int take) = 0;
  virtual Task<> endTakes(GroupId group) = 0;

  // The borders of a pending deletion

  /// Nothing where they can't be moved.
  virtual std::optional<TranscriptDeletionTrim> deletionTrim(GroupId group) const = 0;
  virtual void trimMoved(GroupId group, UnitRange words) = 0;
  virtual void trimEnded(GroupId group, UnitRange words) = 0;
  /// The true state is to be shown again.
  virtual void trimCancelled(GroupId group) = 0;
};
