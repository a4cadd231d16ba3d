#pragma once

#include <QObject>
#include <QPointF>
#include <optional>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/text_actions.h"
#include "ui_kit/views/selectable/multi_segment_selection_controller.h"
#include "ui_kit/views/selectable/transcript_flow.h"

/// What the pointer does to words: clicks, drags, and dragging past an edge. Points count in the text column.
class TextPointer : public QObject {
  Q_OBJECT

 public:
  TextPointer(TranscriptFlow& flow, MultiSegmentSelectionController& selection, Clock& clock)
      : flow_(flow), selection_(selection), clock_(clock) {}

  void setActions(TextActions* actions) { actions_ = actions; }

  void press(QPointF point, Qt::KeyboardModifiers modifiers);
  void move(QPointF point);
  void release();
  /// The press went to somebody else.
  void cancel();
  void secondaryPress(QPointF point);
  bool isDragging() const { return isDragging_; }

  /// How far to scroll in one step of 16 ms while a drag is at this height of the view. 0 in its middle.
  double scrollStep(double y, double viewHeight) const;

 Q_SIGNALS:
  /// The selection is complete and wants its menu.
  void menuRequested();
  /// An edit wants its popover.
  void editRequested(EditId edit);
  /// The word can't be edited: music plays there that hasn't been separated.
  void musicRequested(int word);
  void dragStarted();
  void dragEnded();

 private:
  void click(QPointF point, Qt::KeyboardModifiers modifiers);

  TranscriptFlow& flow_;
  MultiSegmentSelectionController& selection_;
  Clock& clock_;
  TextActions* actions_ = nullptr;
  std::optional<QPointF> pressedAt_;
  Qt::KeyboardModifiers modifiers_;
  bool isDragging_ = false;
  qint64 clickedAt_ = 0;
  std::optional<int> clickedWord_;
  int clicks_ = 0;
};
