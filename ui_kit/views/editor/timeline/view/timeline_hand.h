#pragma once

#include <QMouseEvent>

#include "ui_kit/views/editor/timeline/menus/timeline_menus.h"
#include "ui_kit/views/editor/timeline/scroll/timeline_scroller.h"
#include "ui_kit/views/editor/timeline/view/timeline_content.h"
#include "ui_kit/views/editor/timeline/view/timeline_layers.h"
#include "ui_kit/window/reading_time.h"

/// What the pointer does on the lanes: it points things out, clicks, and drags the playhead, a range, a clip
/// or the whole content.
class TimelineHand : public QObject {
  Q_OBJECT

 public:
  TimelineHand(QQuickItem* timeline, TimelineDelegate* delegate, std::shared_ptr<TimelineContent> content,
               TimelineScroller& scroller, TimelineMenus& menus, TimelineLayers& layers);

  /// Where the pointer is, unless it is elsewhere.
  std::optional<QPointF> place() const { return place_; }
  bool isScrubbing() const { return drag_ == Drag::Scrub; }

  void point(std::optional<QPointF> place);
  void press(const QMouseEvent& event);
  void move(QPointF place);
  void release(const QMouseEvent& event);
  /// The press ended elsewhere.
  void cancel();
  void click(QPointF place);
  /// The clips have changed while one may be in the hand.
  void contentChanged();
  /// An edit has moved the sound: what is held stays under the hand, or as near to it as the view can go.
  /// `before`: how the view showed it.
  void keepSound(const TimelineGeometry& before);

 Q_SIGNALS:
  void moved();

 private:
  enum class Drag { None, Scrub, Range, Clip, Pull };
  /// What was pressed. The view may have moved on when that becomes a drag.
  struct Press {
    QPointF place;
    std::optional<ClipDrag::Grip> grip;
    QString clipId;  ///< That has the grip.
  };
  /// The sound between the press and the hand. Its times count on `transcript`.
  struct Held {
    TranscriptSnapshot transcript;
    Seconds from{0}, to{0};
    Seconds besideHand{0};  ///< how far it lies from where the hand is
  };

  /// What stood where when the hand set out.
  struct Seen {
    TranscriptSnapshot transcript;
    TimelineGeometry geometry;
  };

  const TimelineGeometry& geometry() const { return scroller_.geometry(); }
  const ClipPiece* clipAt(QPointF place) const;
  std::optional<ClipDrag::Grip> gripAt(QPointF place) const;
  std::optional<TimeRange> musicAt(QPointF place) const;
  void explainPill();
  /// Opens the menu of what lies here. False when that has none.
  bool openMenu(QPointF place, Qt::MouseButton button);

  void beginDrag(const Press& pressed);
  void dragTo(double x);
  void draggedTo(Seconds time);
  void endDrag();
  void followSound();
  /// Ends a marked range of the timeline. Marked words stay.
  void clearRange();
  void showClipDrag();
  static Task<> finishClipDrag(QPointer<TimelineHand> self, std::shared_ptr<ClipDrag> drag,
                               std::shared_ptr<TimelineContent> content);

  QQuickItem* timeline_;
  TimelineDelegate* delegate_;
  std::shared_ptr<TimelineContent> content_;
  TimelineScroller& scroller_;
  TimelineMenus& menus_;
  TimelineLayers& layers_;

  std::optional<QPointF> place_;
  std::optional<Press> press_;
  bool pressOpenedMenu_ = false;
  Drag drag_ = Drag::None;
  double draggedX_ = 0;
  Held held_;
  TranscriptSnapshot shown_;
  std::optional<Seen> seen_;
  ReadingTime reading_;  ///< Until it is over, a press means what was seen.
  std::shared_ptr<ClipDrag> clipDrag_;
  int unfinished_ = 0;  ///< Clips that were let go, and aren't where they shall be yet.
};
