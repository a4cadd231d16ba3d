/*
 * Decides the scroll offset, the one value that user, playback and transcript all want to set. The
 * user's ways in stop a running glide, move at once through `moveTo` and tell the transcript by
 * `report`. Playhead and transcript go through `glideTo`, and wait while a hold or a drag lasts.
 * Zoom is only asked for by signal and comes back through `setGeometry`, which picks the offset
 * that suits it. `playheadX_` remembers where the playhead stood in the view, so that an edit can
 * be told from a move.
 */
#include "ui_kit/views/editor/timeline/scroll/timeline_scroller.h"

#include <algorithm>
#include <cmath>

#include "ui_kit/theme/motion.h"
#include "ui_kit/views/scrolling/edge_step.h"

using namespace std::chrono_literals;

namespace {

using Origin = EditorScrollSync::Origin;

/// Shares of the view: where the time lies that transcript and timeline agree on, and where the playhead is
/// kept.
constexpr double sharedPlace = 0.35, middle = 0.5;
// In a view 1000 wide the playhead is left alone from 180 to 800. Behind that it is brought to
// 200, a little inside the border, so that it doesn't at once count as out again.
constexpr double followFrom = 0.18, followTo = 0.8, followReentry = 0.2;
/// The playhead was put there; it didn't play on.
constexpr Seconds jump{0.12};

constexpr auto frame = 16ms;
constexpr double glideSeconds = 0.09, glideDone = 0.5;
constexpr double edgeZone = 48, fastestPan = 14, smallestEdgeStep = 0.5;

}  // namespace

TimelineScroller::TimelineScroller(EditorScrollSync& sync, Clock& clock)
    : sync_(sync), clock_(clock), edge_(clock, 0ms) {
  connect(&sync, &EditorScrollSync::moved, this, &TimelineScroller::followPeer);
}

void TimelineScroller::setGeometry(TimelineGeometry geometry) {
  // The caller's offset is replaced before comparing, so it can't cause a change.
  geometry.scrollOffset = offset();
  if (geometry == geometry_) return;
  const TimelineGeometry before = std::exchange(geometry_, geometry);
  const bool zoomed = geometry.pixelsPerSecond != before.pixelsPerSecond;
  // A glide's target is in pixels of the old zoom and width, and means another time now.
  if (zoomed || geometry.viewportWidth != before.viewportWidth) stopGliding();
  double next = offset();
  if (zoomed && zoomAnchor_ && !before.isEmpty()) {
    // The time's place in the content, less the anchor. If it would show at 900 with an offset of
    // 200 and the pointer is at 300, the new offset is 800.
    next = geometry_.xOf(before.timeAt(*zoomAnchor_)) + offset() - *zoomAnchor_;
  } else if (zoomed || before.isEmpty()) {
    next = geometry_.xOf(playhead_) + offset() - middle * geometry_.viewportWidth;
  }
  geometry_.scrollOffset = std::clamp(next, 0.0, geometry_.furthestOffset());
  // Another length means an edit. `playheadX_` then keeps its old value, which `carryPlayhead`
  // needs.
  const bool isEdited = geometry.duration != before.duration && !before.isEmpty();
  if (!isEdited) notePlayhead();  // Else it is told where that went.
  Q_EMIT changed();
}

bool TimelineScroller::moveTo(double offset) {
  offset = std::clamp(offset, 0.0, geometry_.furthestOffset());
  // False also tells callers that the content ends here.
  if (std::abs(offset - geometry_.scrollOffset) < 0.1) return false;
  geometry_.scrollOffset = offset;
  notePlayhead();
  Q_EMIT changed();
  return true;
}

// The user's hand

void TimelineScroller::beginGesture() {
  stopGliding();
  sync_.pausePlaybackFollow();
}

void TimelineScroller::holdOff(Milliseconds time) {
  stopGliding();
  // A shorter hold never cuts a longer one: 420 ms asked for just after a drag's 500 leave the end
  // as it was.
  heldUntil_ = std::max(heldUntil_, clock_.elapsed() + time.count());
  sync_.suppressFor(time);
}

void TimelineScroller::scrollByUser(double offset) {
  beginGesture();
  if (!moveTo(offset)) return;
  Q_EMIT scrolledByUser();
  holdOff();
  report();
}

void TimelineScroller::report() {
  if (geometry_.isEmpty()) return;
  sync_.takeOver(Origin::Timeline);
  // The shared place lies 35% into the view and can't reach the ends. So at either end the end
  // itself is reported.
  const bool atStart = offset() <= 0.5, atEnd = geometry_.furthestOffset() - offset() <= 0.5;
  sync_.report(Origin::Timeline, atStart ? Seconds(0)
                                 : atEnd ? geometry_.duration
                                         : geometry_.timeAt(sharedPlace * geometry_.viewportWidth));
}

void TimelineScroller::scrollTo(double offset) { scrollByUser(offset); }

void TimelineScroller::wheel(const QWheelEvent& event) {
  const TimelineWheelIntent intent = timelineWheelIntent(event);
  if (intent.delta == 0) return;
  if (intent.action != TimelineWheelAction::Zoom) return scrollByUser(offset() + intent.delta);
  zoomAt(wheelZoom_.update(Milliseconds(clock_.elapsed()), intent.delta), event.position().x());
}

void TimelineScroller::zoomAt(int direction, double x) {
  if (direction == 0) return;
  // Set only while the signal runs. The new zoom has to arrive in `setGeometry` before that
  // returns, or the playhead is centred instead.
  zoomAnchor_ = std::clamp(x, 0.0, geometry_.viewportWidth);
  Q_EMIT zoomWanted(direction);
  zoomAnchor_.reset();
}

void TimelineScroller::beginPinch() {
  pinchZoom_.reset();
  beginGesture();
}

void TimelineScroller::pinch(double scale, double x) { zoomAt(pinchZoom_.update(scale), x); }

void TimelineScroller::beginPull() {
  beginGesture();
  edgePan_.reset();
}

void TimelineScroller::pull(double distance) {
  if (!moveTo(offset() - distance)) return;
  Q_EMIT scrolledByUser();
  report();
}

void TimelineScroller::beginDrag(double x) {
  dragging_ = true;
  edge_.begin(x);
  sync_.takeOver(Origin::Timeline);
  holdOff();
}

void TimelineScroller::dragTo(double x) {
  if (!dragging_) return;
  holdOff();
  // Kept for `panAtEdge`: a hand resting at the edge sends no more moves.
  dragX_ = x;
  edge_.move(x);
  Q_EMIT draggedTo(geometry_.timeAt(x));
  const bool nearEdge = x < edgeZone || x > geometry_.viewportWidth - edgeZone;
  if (!nearEdge)
    edgePan_.reset();
  else if (!edgePan_)
    edgePan_ = clock_.every(frame, [this] { panAtEdge(); });
}

void TimelineScroller::panAtEdge() {
  const double x = *dragX_, width = geometry_.viewportWidth;
  const double step = edge_.follow(edgeStep(x, width, edgeZone, fastestPan), x <= 0 || x >= width);
  // Ends at the content's end or when the step gets too small; the next move near an edge starts
  // it again.
  if (std::abs(step) < smallestEdgeStep || !moveTo(offset() + step)) return edgePan_.reset();
  holdOff();
  // The hand is still, but another time has come under it.
  Q_EMIT draggedTo(geometry_.timeAt(x));
}

void TimelineScroller::endDrag() {
  if (!std::exchange(dragging_, false)) return;
  edgePan_.reset();
  holdOff(dragEndHold);
}

// Playback and transcript

void TimelineScroller::setPlaying(bool playing) {
  // Compares with the old value while storing the new one. Only a start goes further.
  if (playing == std::exchange(playing_, playing) || !playing) return;
  sync_.resumePlaybackFollow();
  followPlayhead();
}

void TimelineScroller::setPlayhead(Seconds time) {
  // A step of 0.02 s is playing on; one of 0.5 s is a jump. While paused, a jump centres the
  // playhead; while playing, it is only kept within the follow borders.
  const bool jumped = std::abs((time - std::exchange(playhead_, time)).count()) > jump.count();
  notePlayhead();
  if (!playing_ && jumped) sync_.resumePlaybackFollow();
  if (isHeld() || dragging_) return;
  if (playing_ && (jumped ? !sync_.isPlaybackFollowPaused() : sync_.followsPlayback()))
    followPlayhead();
  else if (!playing_ && jumped)
    panTo(playhead_, middle);
}

void TimelineScroller::carryPlayhead(Seconds time) {
  playhead_ = time;
  const double x = geometry_.xOf(time);
  const auto isShown = [this](double place) { return place >= 0 && place <= geometry_.viewportWidth; };
  // Comes after `setGeometry` for the edit. A playhead that was at 300 and would now be at 1100 in
  // a view of 700 moves the offset by 800, and stands at 300 again.
  if (!dragging_ && isShown(playheadX_) && !isShown(x)) moveTo(offset() + x - playheadX_);
  notePlayhead();
}

void TimelineScroller::followPlayhead() {
  if (isHeld() || dragging_ || geometry_.isEmpty()) return;
  const double place = geometry_.xOf(playhead_), width = geometry_.viewportWidth;
  if (place < followFrom * width)
    glideTo(offset() + place - followReentry * width, true);
  else if (place > followTo * width)
    glideTo(offset() + place - followTo * width, true);
}

void TimelineScroller::followPeer() {
  // Our own reports come back through the same signal and mustn't move the view.
  if (sync_.origin() == Origin::Timeline || dragging_ || isHeld()) return;
  panTo(sync_.time(), sharedPlace);
}

void TimelineScroller::panTo(Seconds time, double viewShare) {
  if (geometry_.isEmpty()) return;
  const double lead = viewShare * geometry_.viewportWidth, furthest = geometry_.furthestOffset();
  const Seconds leadTime(lead / geometry_.pixelsPerSecond);
  double target = std::clamp(geometry_.xOf(time) + offset() - lead, 0.0, furthest);
  // Times that can't reach their place go to the very end. At 10 pixels a second, 35% of 700
  // pixels are 24.5 s, so any time up to that means offset 0.
  if (time <= leadTime || target <= 0.5) target = 0;
  if (time >= geometry_.duration - leadTime || target >= furthest - 0.5) target = furthest;
  if (std::abs(target - offset()) > 1)
    glideTo(target, false);
  else
    stopGliding();
}

void TimelineScroller::glideTo(double offset, bool followsPlayback) {
  glideTarget_ = offset;
  glideFollowsPlayback_ = followsPlayback;
  if (Motion::instance().reduced()) {
    moveTo(offset);
    return;
  }
  // A running glide just takes the new target, without a fresh start.
  if (glide_) return;
  glidedAt_ = clock_.elapsed();
  glide_ = clock_.every(frame, [this] { glide(); });
}

void TimelineScroller::glide() {
  // The user's gesture ends a glide after the playhead, but not one to a chosen time.
  if (glideFollowsPlayback_ && sync_.isPlaybackFollowPaused()) return stopGliding();
  const double seconds = double(clock_.elapsed() - std::exchange(glidedAt_, clock_.elapsed())) / 1000;
  // Clamped on each frame, as the content may have changed its length since.
  const double rest = std::clamp(glideTarget_, 0.0, geometry_.furthestOffset()) - offset();
  if (std::abs(rest) < glideDone) {
    stopGliding();
    moveTo(offset() + rest);
  } else {
    // The share depends on the time gone by, so late frames don't slow the glide: 16 ms cover
    // about 16% of the rest, 32 ms about 30%, as two frames would.
    moveTo(offset() + (1 - std::exp(-seconds / glideSeconds)) * rest);
  }
}
