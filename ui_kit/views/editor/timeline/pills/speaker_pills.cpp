/*
 * Keeps the laid-out pills of the speaker lane and tells how they stand at a given time.
 * `setSegments` only notes new speech. `show` brings geometry and time and lays out anew when
 * speech or zoom changed, so it has to come before `shown`, `at` and `placeOf`. During a motion
 * `moving_` holds where pills started and `fading_` those that are gone; `shown` mixes both with
 * the final places by `progress`. The pointers handed out reach into the vectors here and last
 * until these are filled anew.
 */
#include "ui_kit/views/editor/timeline/pills/speaker_pills.h"

#include <QEasingCurve>
#include <algorithm>

namespace {

/// How far pills are looked for beyond the view, in views: they may glide into it.
constexpr double glideMargin = 0.5;

double between(double from, double to, double share) { return from + (to - from) * share; }

// Seconds and pixels are mixed apart, so an edge halfway through a glide still holds at any zoom.
SpeakerPillEdge between(const SpeakerPillEdge& from, const SpeakerPillEdge& to, double share) {
  return {between(from.seconds, to.seconds, share), between(from.offset, to.offset, share)};
}

double fadedAt(double progress) { return QEasingCurve(QEasingCurve::OutQuad).valueForProgress(progress); }

}  // namespace

void SpeakerPills::setSegments(std::vector<VideoTimelineSpeakerSegment> segments,
                               std::vector<TimeRange> added) {
  if (segments == segments_ && added == added_) return;
  segments_ = std::move(segments);
  added_ = std::move(added);
  stale_ = true;
}

void SpeakerPills::show(const TimelineGeometry& geometry, qint64 now, bool animate) {
  now_ = now;
  // Scrolling or resizing leaves the layout and a running motion alone, since edges count from the
  // moment 0 and not from the view.
  if (!stale_ && geometry.pixelsPerSecond == geometry_.pixelsPerSecond) {
    geometry_ = geometry;
    return;
  }
  animate = animate && laidOut_;  // The first pills are simply there.
  // Has to run before geometry and layouts are replaced: it reads the old ones, at the new time. A
  // pill caught in mid-glide so starts again from where it is now.
  auto before = animate ? standing() : QHash<SpeakerPillKey, Fading>();
  geometry_ = geometry;
  layouts_ = layoutSpeakerPills(segments_, added_, geometry.pixelsPerSecond);
  stale_ = false;
  // An empty lane doesn't count: the first pills after it still appear without a fade.
  laidOut_ = laidOut_ || !layouts_.empty();
  moving_.clear();
  fading_.clear();
  movesUntil_ = now;
  if (animate) moveFrom(std::move(before));
}

QHash<SpeakerPillKey, SpeakerPills::Fading> SpeakerPills::standing() const {
  QHash<SpeakerPillKey, Fading> pills;
  for (const SpeakerPillLayout& layout : inView(glideMargin))
    pills.insert(layout.key(), {layout, moved(layout, progress())});
  return pills;
}

void SpeakerPills::moveFrom(QHash<SpeakerPillKey, Fading> before) {
  for (const SpeakerPillLayout& layout : inView(glideMargin)) {
    const auto old = before.constFind(layout.key());
    // A copy, as the entry is erased next. A new pill starts at its own edges with opacity 0, so
    // it fades in without gliding.
    const Origin from = old == before.cend() ? Origin{layout.left, layout.right, 0} : old->from;
    if (old != before.cend()) before.erase(old);
    if (from.left != layout.left || from.right != layout.right || from.opacity < 1)
      moving_.insert(layout.key(), from);
  }
  // What found no partner among the new pills has gone, and fades out where it stood.
  for (const Fading& gone : std::as_const(before)) fading_.push_back(gone);
  if (!moving_.isEmpty() || !fading_.empty()) movesUntil_ = now_ + moveTime;
}

std::span<const SpeakerPillLayout> SpeakerPills::inView(double margin) const {
  if (geometry_.isEmpty()) return {};
  const double zoom = geometry_.pixelsPerSecond, width = geometry_.viewportWidth;
  // Bounds in pixels from the moment 0, as the edges are. With that moment at 41, a width of 700
  // and a margin of 0.5 they are -391 and 1009.
  const double from = -margin * width - geometry_.xOf(Seconds(0)), to = from + (1 + 2 * margin) * width;
  // Both searches need the pills in time order without overlap, at the zoom they were laid out
  // for.
  const auto first = std::ranges::partition_point(
      layouts_, [&](const SpeakerPillLayout& layout) { return layout.right.x(zoom) < from; });
  const auto end = std::partition_point(
      first, layouts_.end(), [&](const SpeakerPillLayout& layout) { return layout.left.x(zoom) <= to; });
  return {first, end};
}

double SpeakerPills::progress() const {
  return std::clamp(1 - double(movesUntil_ - now_) / moveTime, 0.0, 1.0);
}

SpeakerPills::Origin SpeakerPills::moved(const SpeakerPillLayout& layout, double progress) const {
  const auto from = progress < 1 ? moving_.constFind(layout.key()) : moving_.cend();
  if (from == moving_.cend()) return {layout.left, layout.right, 1};
  // Edges run ahead of opacity: at half time the glide is 0.875 done and the fade 0.75. An edge on
  // its way from 20 s to 29 s is then at 27.875 s.
  const double glide = QEasingCurve(QEasingCurve::OutCubic).valueForProgress(progress);
  return {between(from->left, layout.left, glide), between(from->right, layout.right, glide),
          between(from->opacity, 1, fadedAt(progress))};
}

std::vector<SpeakerPill> SpeakerPills::shown() const {
  std::vector<SpeakerPill> pills;
  const double share = progress(), zoom = geometry_.pixelsPerSecond, origin = geometry_.xOf(Seconds(0));
  const auto add = [&](const SpeakerPillLayout& layout, const Origin& now, bool isFading) {
    const double left = origin + now.left.x(zoom);
    const double width = std::max(0.0, now.right.x(zoom) - now.left.x(zoom));
    // The margin also brings in pills that are outside the view right now; they are dropped here.
    if (left <= geometry_.viewportWidth && left + width >= 0)
      pills.push_back({&layout, left, width, now.opacity, isFading});
  };
  if (share < 1)
    for (const Fading& gone : fading_)
      add(gone.layout, {gone.from.left, gone.from.right, gone.from.opacity * (1 - fadedAt(share))}, true);
  for (const SpeakerPillLayout& layout : inView(share < 1 ? glideMargin : 0))
    add(layout, moved(layout, share), false);
  return pills;
}

const SpeakerPillLayout* SpeakerPills::at(double x) const {
  // Tests the final edges, even while the pill still glides there. The gaps between pills belong
  // to none.
  const double place = x - geometry_.xOf(Seconds(0)), zoom = geometry_.pixelsPerSecond;
  for (const SpeakerPillLayout& layout : inView(0))
    if (place >= layout.left.x(zoom) && place < layout.right.x(zoom)) return &layout;
  return nullptr;
}

const VideoTimelineSpeakerSegment* SpeakerPills::heardAt(double x) const {
  // Needs segments sorted by start. Finds the last that began at or before this time; ahead of the
  // first it falls back to the first.
  const auto next = std::ranges::upper_bound(segments_, geometry_.timeAt(x), {},
                                             [](const auto& segment) { return segment.span.start; });
  return segments_.empty() ? nullptr : &*(next == segments_.begin() ? next : std::prev(next));
}

QRectF SpeakerPills::placeOf(const SpeakerPillLayout& pill) const {
  const double zoom = geometry_.pixelsPerSecond, left = pill.left.x(zoom);
  const auto band = geometry_.band(TimelineLane::Speakers);
  return {geometry_.xOf(Seconds(0)) + left, band.top, pill.right.x(zoom) - left, band.height};
}
