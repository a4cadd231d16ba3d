/*
 * Keeps the visible part of a timeline, as a start time and a zoom in pixels per second, and the
 * playhead during a scrub. Changes of the view end in `show()`, which clamps them to the bounds
 * and signals only a real change; before the first layout, which needs a width and a duration, it
 * does nothing. During playback `follow()` moves the view along, until a pan, scroll or wheel zoom
 * clears `follows_`. A scrub stores the pointer's x, from which timers send seeks and scroll at
 * the edges.
 */
#include "app/views/multitrack/timeline/multitrack_viewport.h"

#include <QWheelEvent>
#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr double longestView = 3600, largestZoom = 100;
/// Shares of the view between which the playhead is kept.
constexpr double followFrom = 0.25, followTo = 0.75;

constexpr auto seekPause = 60ms, frame = 16ms;
constexpr double edgeZone = 48, edgeSpeed = 1600;  // Pixels, and pixels a second.

}  // namespace

TimelineZoomBounds MultitrackViewport::bounds() const {
  if (!(duration_ > 0 && width_ > 0)) return {1, largestZoom};
  // The smallest zoom shows everything, but at most an hour: 1200 px and 600 s give 2 pixels per
  // second.
  const double min = width_ / std::min(duration_, longestView);
  // A short timeline may need more than `largestZoom` to fill the width: 5 s on 1200 px need 240.
  // Both bounds are then equal, and `std::clamp` stays valid.
  return {min, std::max(min, largestZoom)};
}

double MultitrackViewport::contentWidth() const { return std::max(width_, duration_ * zoom_); }

// ---- From outside

void MultitrackViewport::setWidth(double width) {
  if (std::exchange(width_, width) == width) return;
  layOut();
  Q_EMIT inputsChanged();
}

void MultitrackViewport::setDuration(double duration) {
  const double before = std::exchange(duration_, duration);
  if (before == duration) return;
  // Who sees all tracks still does, and a track that is moved behind the others stays in sight.
  const bool fits = laidOut_ && (span() >= before || duration - before > span());
  // May change the zoom and so the span, which is why `fits` is worked out before.
  layOut();
  if (fits) show(0, bounds().min);
  Q_EMIT inputsChanged();
}

void MultitrackViewport::setPosition(double position) {
  if (std::exchange(position_, position) == position) return;
  Q_EMIT playheadChanged();
  follow();
}

void MultitrackViewport::setPlaying(bool playing) {
  if (std::exchange(playing_, playing) == playing) return;
  if (playing) follows_ = true;
  follow();
  Q_EMIT inputsChanged();
}

// ---- The view

void MultitrackViewport::layOut() {
  if (!(duration_ > 0 && width_ > 0)) return;
  double zoom = zoom_;
  // Just the first layout chooses a zoom. Later ones keep zoom and start as far as the new bounds
  // allow.
  if (!std::exchange(laidOut_, true)) zoom = initialTimelineZoom(bounds(), duration_, width_);
  show(start_, zoom);
  // The bounds are other ones, also where the zoom stays.
  Q_EMIT changed();
}

void MultitrackViewport::show(double start, double zoom) {
  if (!laidOut_) return;
  const auto [min, max] = bounds();
  zoom = std::clamp(zoom, min, max);
  // With 600 s at 4 pixels per second on 1200 px, 300 s are in view and the start is at most 300.
  // When everything fits it is 0.
  start = std::clamp(start, 0.0, std::max(0.0, duration_ - width_ / zoom));
  if (start == start_ && zoom == zoom_) return;
  start_ = start;
  zoom_ = zoom;
  Q_EMIT changed();
}

void MultitrackViewport::follow() {
  if (!playing_ || !follows_ || scrubbing_ || pulling_ || held_) return;
  // Moves the view no further than needed. With a span of 100 s from 100, a playhead at 160
  // changes nothing; at 180 the start becomes 105.
  const double start = std::clamp(start_, position_ - followTo * span(), position_ - followFrom * span());
  // Rounded to whole pixels.
  if (start != start_) show(std::round(start * zoom_) / zoom_, zoom_);
}

void MultitrackViewport::zoomAround(double zoom, std::optional<double> x) {
  if (!laidOut_) return;
  const double time = x ? timeAt(*x) : playhead();
  // Clamped before the start is derived from it. Otherwise, at a limit, the point under the
  // pointer would shift.
  zoom = std::clamp(zoom, bounds().min, bounds().max);
  // Keeps the time at x in place: from start 10 at zoom 20, x 400 is 30 s; at zoom 25 the start
  // becomes 14.
  show(time - x.value_or(width_ / 2) / zoom, zoom);
}

void MultitrackViewport::zoomAt(int direction, double x) {
  if (direction == 0 || !laidOut_) return;
  follows_ = false;
  zoomAround(direction > 0 ? zoom_ * zoomStep : zoom_ / zoomStep, x);
}

void MultitrackViewport::zoomTo(double percent) {
  zoomAround(timelinePixelsPerSecondAtPercent(bounds(), percent), {});
}

void MultitrackViewport::scrollTo(double pixels) {
  if (!laidOut_) return;
  follows_ = false;
  show(pixels / zoom_, zoom_);
}

bool MultitrackViewport::wheel(const QWheelEvent& event, double x) {
  const TimelineWheelIntent intent = timelineWheelIntent(event);
  if (intent.action == TimelineWheelAction::Scroll) return false;
  if (intent.action == TimelineWheelAction::Zoom)
    zoomAt(wheelZoom_.update(Milliseconds(clock_.elapsed()), intent.delta), x);
  else
    pan(intent.delta);
  return true;
}

// ---- The playhead under the hand

void MultitrackViewport::beginSeek() {
  scrubbing_ = true;
  Q_EMIT playheadChanged();
}

void MultitrackViewport::seek(double time) {
  if (!scrubbing_) return Q_EMIT seekWanted(time);
  // Kept as a place on the screen, so that the time can be worked out again when the view scrolls
  // under a resting hand.
  scrubX_ = (time - start_) * zoom_;
  scrubToPointer();
  updateEdgeScroll();
}

void MultitrackViewport::scrubToPointer() {
  if (!scrubX_) return;
  scrubbedTo_ = std::clamp(timeAt(std::clamp(*scrubX_, 0.0, width_)), 0.0, duration_);
  pendingSeek_ = scrubbedTo_;
  Q_EMIT playheadChanged();
  // The running timer will send the newest `pendingSeek_`, so several moves within the pause
  // become one seek.
  if (seekTimer_) return;
  seekTimer_ = clock_.startTimer(seekPause, [this] {
    seekTimer_.reset();
    if (const auto time = std::exchange(pendingSeek_, std::nullopt)) Q_EMIT seekWanted(*time);
  });
}

void MultitrackViewport::endSeek(bool cancel) {
  scrubX_.reset();
  edgeScroll_.reset();
  // Dropped before the final seek, so that no older one follows it.
  seekTimer_.reset();
  pendingSeek_.reset();
  if (!cancel && scrubbedTo_) Q_EMIT seekWanted(*scrubbedTo_);
  // From here `playhead()` gives `position_` again.
  scrubbedTo_.reset();
  scrubbing_ = false;
  Q_EMIT playheadChanged();
}

double MultitrackViewport::edgeVelocity(double x) const {
  // On narrow lanes a quarter of the width, so that the two zones leave room between them.
  const double zone = std::min(width_ / 4, edgeZone);
  const double inside = std::clamp(x, zone, width_ - zone);
  if (zone <= 0 || x == inside) return 0;
  const double depth = std::clamp((x - inside) / (2 * zone), -1.0, 1.0);
  // Squared with its sign kept, for a gentle start: on wide lanes x 0 gives a depth of -0.5 and
  // -400 pixels a second. Full speed comes 48 px outside.
  return edgeSpeed * depth * std::abs(depth);
}

void MultitrackViewport::updateEdgeScroll() {
  if (!scrubX_ || edgeVelocity(*scrubX_) == 0) return edgeScroll_.reset();
  if (edgeScroll_) return;
  // The first tick measures from here, not from an earlier scroll.
  scrolledAt_ = clock_.elapsed();
  edgeScroll_ = clock_.every(frame, [this] { scrollAtEdge(); });
}

void MultitrackViewport::scrollAtEdge() {
  // Uses the time that really passed, so late ticks don't slow the scrolling.
  const double seconds = double(clock_.elapsed() - std::exchange(scrolledAt_, clock_.elapsed())) / 1000;
  pan(seconds * edgeVelocity(*scrubX_));
  // The view has moved under the pointer, so the playhead's time must be taken again.
  scrubToPointer();
}
