#pragma once

#include <QObject>

#include "core/waiting/clock.h"
#include "ui_kit/views/editor/model/editor_scroll_sync.h"
#include "ui_kit/views/editor/timeline/timeline_geometry.h"
#include "ui_kit/views/editor/timeline/zoom/timeline_wheel.h"
#include "ui_kit/views/scrolling/edge_hand.h"

/// Says which part of the timeline is in view: where the user scrolls and zooms it, where the playhead is
/// while it plays, and where the transcript goes. The user comes first; the others wait a moment after them.
class TimelineScroller : public QObject {
  Q_OBJECT

 public:
  TimelineScroller(EditorScrollSync& sync, Clock& clock);

  const TimelineGeometry& geometry() const { return geometry_; }
  /// The size of the view, the length of the recording, its lanes. The offset of `geometry` doesn't count.
  /// Another zoom keeps the time under the pointer that asked for it in place, or else shows the playhead, as
  /// the first lanes do.
  void setGeometry(TimelineGeometry geometry);

  // Playback

  void setPlayhead(Seconds time);
  /// It went along with its sound in an edit. The view stays, unless it showed the playhead and wouldn't any
  /// more.
  void carryPlayhead(Seconds time);
  void setPlaying(bool playing);

  // The user's hand. x counts from the view's left edge.

  void wheel(const QWheelEvent& event);
  /// The scroll bar was moved there.
  void scrollTo(double offset);
  void beginPinch();
  void pinch(double scale, double x);
  /// Pulls the content along, as with the middle button.
  void beginPull();
  void pull(double distance);

  /// Begins a drag at `x` that stays in the view: near its edges the view moves on, and `draggedTo` tells the
  /// time that has come under the hand.
  void beginDrag(double x);
  void dragTo(double x);
  void endDrag();
  /// Brings a time to this place, as far as the content reaches.
  void keep(Seconds time, double x) { moveTo(offset() + geometry_.xOf(time) - x); }
  /// Something was clicked here: nothing else moves the view for a moment.
  void holdOff(Milliseconds time = gestureHold);

  static constexpr Milliseconds gestureHold{420}, dragEndHold{500};

 Q_SIGNALS:
  /// The geometry is another one.
  void changed();
  void scrolledByUser();
  /// Zoom in for 1, out for -1.
  void zoomWanted(int direction);
  void draggedTo(Seconds time);

 private:
  double offset() const { return geometry_.scrollOffset; }
  bool isHeld() const { return clock_.elapsed() < heldUntil_; }
  bool moveTo(double offset);
  void scrollByUser(double offset);
  void beginGesture();
  void report();
  void zoomAt(int direction, double x);

  void followPeer();
  void followPlayhead();
  void panTo(Seconds time, double viewShare);
  void glideTo(double offset, bool followsPlayback);
  void glide();
  void stopGliding() { glide_.reset(); }
  void notePlayhead() { playheadX_ = geometry_.xOf(playhead_); }
  void panAtEdge();

  EditorScrollSync& sync_;
  Clock& clock_;
  TimelineGeometry geometry_;
  Seconds playhead_{0};
  double playheadX_ = 0;  ///< in the view, as it was before an edit
  bool playing_ = false;

  TimelineWheelZoom wheelZoom_;
  TimelinePinchZoom pinchZoom_;
  std::optional<double> zoomAnchor_;
  qint64 heldUntil_ = 0;

  Clock::Timer glide_;
  double glideTarget_ = 0;
  bool glideFollowsPlayback_ = false;
  qint64 glidedAt_ = 0;

  std::optional<double> dragX_;
  EdgeHand edge_;
  bool dragging_ = false;
  Clock::Timer edgePan_;
};
