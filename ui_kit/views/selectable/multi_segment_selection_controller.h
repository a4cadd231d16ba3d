#pragma once

#include <QObject>
#include <optional>

#include "ui_kit/views/editor/model/shown_transcript.h"

/// The selected words, and the word from which a selection grows: the anchor, which is also the caret of the
/// keyboard. Both stay with their units when the transcript changes around them.
class MultiSegmentSelectionController : public QObject {
  Q_OBJECT

 public:
  using QObject::QObject;

  /// Takes up another version. Whatever edits the selected words, or the word at the caret, ends both: the
  /// next key finds nothing to work on.
  void setTranscript(const ShownTranscript& transcript, const ShownTranscript::Differences& differences);

  /// Whole words without a gap, over as many segments as it likes.
  WordRange selection() const { return selection_; }
  bool hasSelection() const { return !selection_.isEmpty(); }
  std::optional<WordRange> anchor() const { return anchor_; }
  /// From where a click extends: the anchor, or the one that was there before the keys went elsewhere.
  std::optional<WordRange> origin() const { return origin_; }
  /// Whether the selection was made across segments, or as a whole.
  bool isCrossSegment() const { return isCrossSegment_; }
  /// The one segment in which the selection lies. Nothing when there are several.
  std::optional<int> segment() const;

  /// Raised by whatever begins, replaces or ends a selection. A task that acts on a selection compares it
  /// before it goes on.
  int interactionCount() const { return interactionCount_; }
  void notifySelectionInteraction() { ++interactionCount_; }

  // Dragging and clicking. A drag says selectionChanged() once, when it ends.

  /// Nothing is selected; the next selection grows from here.
  void notifyDragStart(WordRange word);
  void notifyDragUpdate(WordRange word);
  void notifyDragEnd();
  /// Selects what a double or triple click means.
  void select(WordRange words);
  /// Selects from the origin. False without one.
  bool extendSelectionTo(WordRange word);
  /// False, and no change, for no words.
  bool selectAll(WordRange words, WordRange anchor);
  /// Selects a word whose menu opens next: that one tells of the selection.
  void selectForMenu(WordRange word);

  /// Ends selection and anchor.
  void clear();
  /// The keys work elsewhere now. The next click can still extend from where they were.
  void endCaret();
  /// The text went elsewhere by itself: the keys still work here, but no click there means all between.
  void endOrigin() { origin_.reset(); }

 Q_SIGNALS:
  /// The selection looks different: at each step of a drag.
  void changed();
  /// A selection was made or ended.
  void selectionChanged();
  /// The caret stands elsewhere, or nowhere.
  void anchorChanged();

 private:
  void set(WordRange selection);
  void setAnchor(std::optional<WordRange> anchor);

  ShownTranscript transcript_;
  WordRange selection_;
  std::optional<WordRange> anchor_, origin_;
  bool isCrossSegment_ = false;
  int interactionCount_ = 0;
};
