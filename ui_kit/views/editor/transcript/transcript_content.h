#pragma once

#include "core/state/cubit.h"
#include "core/waiting/generation.h"
#include "core/waiting/shared_result.h"
#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"

/// What the transcript shows: the editing state's newest words, in the view of changes beside the unedited
/// ones, and a pending deletion as long as somebody drags its ends.
class TranscriptContent : public CubitBase {
  Q_OBJECT

 public:
  explicit TranscriptContent(TranscriptViewerDelegate& delegate) : delegate_(delegate) {}

  const ShownTranscript& shown() const { return shown_; }
  /// The words that are there, without the preview of a drag.
  const ShownTranscript& loaded() const { return loaded_; }
  /// Nothing was shown yet.
  bool isLoading() const { return isLoading_; }
  /// Why the newest words can't be shown. Empty when they are.
  const QString& error() const { return error_; }

  bool showsChanges() const { return showsChanges_; }
  void setShowsChanges(bool showsChanges);
  /// Shows the editing state's words. The last one of several calls counts.
  void load(std::optional<UndoRedoEventType> event = {});
  /// While somebody selects words no other ones are shown: they would move those under the hand.
  void setHeld(bool isHeld);
  /// Whether no newer words are on their way to the screen.
  bool isSettled() const { return !running_; }
  /// Ends when that is so.
  Task<> settled();

  /// What taking back a change of the view of changes puts back.
  std::optional<TranscriptRestoreTarget> restoreTarget(ChangeId change) const;

  /// Shows a pending deletion as if it reached from the first to the last of these words. It ends with the
  /// next load.
  void previewDeletion(GroupId group, UnitRange words);
  void endPreview();

 Q_SIGNALS:
  /// Other words are there. `event`: an undo or a redo has changed them.
  void changed(std::optional<UndoRedoEventType> event);
  /// The preview of a deletion has changed.
  void previewed();

 private:
  struct Waiting {
    ShownTranscript transcript;
    std::optional<UndoRedoEventType> event;
  };

  Task<> compare(TranscriptSnapshot snapshot, std::optional<UndoRedoEventType> event);
  void show(ShownTranscript transcript, std::optional<UndoRedoEventType> event);
  /// Nothing newer is on its way now.
  void settle(QString error);

  TranscriptViewerDelegate& delegate_;
  ShownTranscript loaded_, shown_;
  std::shared_ptr<const TranscriptChanges> changes_;
  std::optional<Waiting> waiting_;
  bool isHeld_ = false;
  bool isLoading_ = true;
  bool showsChanges_ = false;
  QString error_;
  Generation loads_;
  std::optional<SharedResult<>> running_;
};
