#pragma once

#include <QObject>
#include <QPointF>
#include <optional>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/views/scrolling/edge_hand.h"
#include "ui_kit/views/selectable/multi_segment_selection_controller.h"
#include "ui_kit/views/selectable/pause_drag.h"
#include "ui_kit/views/selectable/transcript_flow.h"
#include "ui_kit/views/selectable/trim_drag.h"

/// What the pointer does in the text. A press is a click on what lies under it, until it has moved 8 px: then
/// the hand takes one thing, and keeps it until the release; only a pause whose line it leaves was the
/// beginning of a selection. Points count in the text column.
class TextHand : public QObject {
  Q_OBJECT

 public:
  /// What a press that has moved holds. Nothing: there was nothing to take, and it is no click any more.
  enum class Drag { None, Selection, DeletionEnd, Pause, Nothing };

  TextHand(TranscriptFlow& flow, MultiSegmentSelectionController& selection, TrimDrag& trim, PauseDrag& pause,
           Clock& clock)
      : flow_(flow), selection_(selection), trim_(trim), pause_(pause), clock_(clock), edge_(clock) {}

  void setActions(TextActions* actions) { actions_ = actions; }

  /// `time`: when it was pressed, which a busy program learns later.
  void press(QPointF point, Qt::KeyboardModifiers modifiers, Milliseconds time);
  /// `moved`: how far the pointer is from where it was pressed, whatever the text has scrolled meanwhile.
  void move(QPointF point, QPointF moved);
  void release();
  /// The press went to somebody else.
  void cancel();
  void secondaryPress(QPointF point);
  /// Other words come: the end of a deletion belongs to the older ones. All else goes on.
  void letGoOfDeletion();
  /// They are there. A press stays on its word, and a pause in the hand, or both end with it.
  void followWord(const ShownTranscript& older);

  bool isPressed() const { return pressedAt_.has_value(); }
  /// So soon after the last click that a press may be the second of a double click.
  bool mayClickAgain(Milliseconds time) const;
  /// A key or a menu goes on with the words: no click belongs to the last one any more.
  void endClicks() { clicked_.reset(); }
  Drag drag() const { return drag_; }
  /// The word that all this is about: the pressed one, the one at the end that is dragged, or the last that
  /// was clicked.
  std::optional<int> heldWord() const;
  /// The pause at a point whose length can be changed.
  std::optional<int> pauseAt(QPointF point);

  /// How far to scroll in one step of 16 ms while a selection is dragged at this height of the view: outside,
  /// and near its edges once it has left its segment.
  double scrollStep(double y, double viewHeight);

 Q_SIGNALS:
  /// The selection is complete and wants its menu.
  void menuRequested();
  /// An edit wants its popover.
  void editRequested(EditId edit);
  /// The word can't be edited: music plays there that hasn't been separated.
  void musicRequested(int word);
  /// Something else is in the hand, or nothing.
  void dragChanged();

 private:
  Drag take(QPointF moved);
  Drag select();
  std::optional<int> pendingWordAt(QPointF point) const;
  bool isBesideItsLine(QPointF point);
  void setDrag(Drag drag);
  void click(QPointF point);

  TranscriptFlow& flow_;
  MultiSegmentSelectionController& selection_;
  TrimDrag& trim_;
  PauseDrag& pause_;
  Clock& clock_;
  TextActions* actions_ = nullptr;
  std::optional<QPointF> pressedAt_;
  Milliseconds pressTime_{0};
  int pressedWord_ = 0;
  QPointF grip_;  ///< From that word's corner to the press.
  Qt::KeyboardModifiers modifiers_;
  Drag drag_ = Drag::None;
  EdgeHand edge_;
  Milliseconds clickTime_{0};                      ///< when the last click was pressed
  std::optional<std::pair<int, UnitId>> clicked_;  ///< The same word at the same place: it may move.
  int clicks_ = 0;
};
