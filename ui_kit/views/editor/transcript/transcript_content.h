#pragma once

#include "core/state/cubit.h"
#include "core/waiting/generation.h"
#include "ui_kit/views/editor/model/shown_transcript.h"
#include "ui_kit/views/editor/model/transcript_viewer_delegate.h"
#include "ui_kit/window/reading_time.h"

/// What the transcript shows: the editing state's words, in the view of changes beside the unedited ones, and
/// a pending deletion as long as somebody drags its ends.
///
/// Newer words may wait to be shown. Whoever edits means what they see: each edit takes its places from
/// `newest()`, and is made whatever waits.
class TranscriptContent : public CubitBase {
  Q_OBJECT

 public:
  explicit TranscriptContent(TranscriptViewerDelegate& delegate);

  const ShownTranscript& shown() const { return shown_; }
  /// The words that are there, without the preview of a drag.
  const ShownTranscript& loaded() const { return loaded_; }
  /// Whether it is an edit of one's own that has brought the newest words, and nothing came up with it.
  bool isAskedFor() const { return isAskedFor_; }
  /// Nothing was shown yet.
  bool isLoading() const { return isLoading_; }
  /// Why the newest words can't be shown. Empty when they are.
  const QString& error() const { return error_; }

  bool showsChanges() const { return showsChanges_; }
  void setShowsChanges(bool showsChanges);
  /// Shows the editing state's words. The last one of several calls counts. `arrives`: nobody has just asked
  /// for them, so they wait for whoever is at the text.
  void load(std::optional<UndoRedoEventType> event = {}, bool arrives = false);
  /// Whether these, which arrive, wait for letIn().
  std::function<bool(const ShownTranscript& next)> keepsWords = [](const auto&) { return false; };
  /// Shows the newest, if they needn't wait any more.
  void letIn();
  /// Where a unit of the newest edit stands among those that are shown.
  std::optional<qint64> shownIndexOf(std::optional<qint64> stateIndex) const;
  /// Where what is shown stands in the newest edit. Nothing when it has changed there.
  std::optional<UnitRange> newest(WordRange words) const;
  std::optional<UnitRange> newest(UnitRange units) const;
  std::optional<qint64> newest(int word) const;
  /// The same for a place before a unit, or at the end.
  qint64 newestPlace(qint64 stateIndex) const;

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

  Task<> compare(TranscriptSnapshot snapshot, std::optional<UndoRedoEventType> event, bool arrives);
  void take(ShownTranscript transcript, std::optional<UndoRedoEventType> event, bool arrives);
  /// What waits is a part of it.
  void show(Waiting next);
  void finish(QString error);
  /// The editing state knows what the user has seen of the edit: an undo isn't meant for what has just come
  /// up by itself.
  void tellSeen();

  TranscriptViewerDelegate& delegate_;
  ShownTranscript loaded_, shown_;
  std::shared_ptr<const TranscriptChanges> changes_;
  std::optional<Waiting> waiting_;  ///< It has come by itself.
  TranscriptSnapshot seen_;
  ReadingTime reading_;
  bool isLoading_ = true;
  bool isAskedFor_ = true;
  bool showsChanges_ = false;
  QString error_;
  Generation loads_;
};
