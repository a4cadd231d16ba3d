/*
 * Decides which clips of a lane are hidden at a zoom, and where background music lies while one
 * clip is dragged. The functions keep no state between calls and return new values instead of
 * changing the clips they get. Culling measures in pixels, because clips have a smallest drawn
 * width; the other two work in seconds.
 */
#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"

#include <algorithm>
#include <map>
#include <numeric>

#include "ui_kit/views/editor/timeline/timeline_geometry.h"

namespace {

/// In pixels. Rounded, the end of a clip may lie a little behind the start of the one that it touches.
constexpr double touching = 0.01;

}  // namespace

Seconds timelineEffectiveDuration(const std::vector<VideoTimelineBackgroundMusicClip>& clips,
                                  Seconds duration) {
  Seconds end = duration > Seconds(0) ? duration : Seconds(0);
  for (const auto& clip : clips) end = std::max(end, clip.span.end);
  return end;
}

// Goes from the longest clip to the shortest, so a clip is only ever hidden by one at least as
// long. Equal lengths are settled by start and then by id. A zoom that is zero, negative or not a
// number hides nothing.
QSet<QString> overlapCulledLaneClipIds(const std::vector<TimelineLaneClip>& clips, double pixelsPerSecond) {
  if (!(pixelsPerSecond > 0)) return {};
  std::vector<const TimelineLaneClip*> order;
  for (const TimelineLaneClip& clip : clips)
    if (!clip.span.isEmpty()) order.push_back(&clip);
  using Order = std::tuple<Seconds, Seconds, const QString&>;
  std::ranges::sort(order, {}, [](const TimelineLaneClip* clip) {
    return Order(-clip->span.length(), clip->span.start, clip->clipId);
  });

  QSet<QString> culled;
  std::map<double, double> placed;  // Right edges by left edge. No two overlap.
  for (const TimelineLaneClip* clip : order) {
    const double left = clip->span.start.count() * pixelsPerSecond;
    const double right =
        left + std::max(clip->span.length().count() * pixelsPerSecond, TimelineGeometry::smallestClip);
    // Placed clips don't overlap, so the last one that begins before this right edge also reaches
    // furthest, and checking it is enough. At 10 pixels per second, 5 to 6 s spans 50 to 60, meets
    // the clip from 0 to 100 and is hidden.
    const auto after = placed.lower_bound(right - touching);
    if (after != placed.begin() && std::prev(after)->second > left + touching)
      culled.insert(clip->clipId);
    else
      placed.emplace(left, right);
  }
  return culled;
}

QHash<QString, TimeRange> resolveBackgroundMusicMovePreview(
    const std::vector<VideoTimelineBackgroundMusicClip>& clips, const QString& moving, Seconds target,
    Seconds timelineEnd) {
  std::vector<TimelineLaneClip> row;
  for (const auto& clip : clips)
    if (!clip.span.isEmpty()) row.push_back({clip.clipId, clip.span});
  std::ranges::sort(row, {},
                    [](const TimelineLaneClip& clip) { return std::tuple(clip.span.start, clip.clipId); });
  const auto clip = std::ranges::find(row, moving, &TimelineLaneClip::clipId);
  if (clip == row.end()) return {};

  const auto room = [](auto first, auto last) {
    return std::accumulate(first, last, Seconds(0),
                           [](Seconds sum, const auto& each) { return sum + each.span.length(); });
  };
  const auto place = [](TimelineLaneClip& each, Seconds start) {
    each.span = {start, start + each.span.length()};
  };
  // To the right, the clip and all later ones must still fit before the end: lengths 10, 8 and 5
  // with an end at 40 allow a start of 17 at most. std::max keeps the bounds in order, as
  // std::clamp requires.
  if (target >= clip->span.start) {
    const Seconds first = clip == row.begin() ? Seconds(0) : std::prev(clip)->span.end;
    const Seconds last = std::max(first, timelineEnd - room(clip, row.end()));
    place(*clip, std::clamp(target, first, last));
    // Stops at the first neighbour that isn't reached, so clips beyond it keep their places even
    // where they overlap each other.
    for (auto next = clip + 1; next != row.end() && next->span.start < std::prev(next)->span.end; next++)
      place(*next, std::prev(next)->span.end);
  } else {
    // To the left, the clips before it need their summed lengths from zero on, and its end may not
    // pass the start of the next clip.
    const Seconds first = room(row.begin(), clip);
    const Seconds end = clip + 1 == row.end() ? timelineEnd : std::next(clip)->span.start;
    place(*clip, std::clamp(target, first, std::max(first, end - clip->span.length())));
    for (auto next = clip; next != row.begin() && std::prev(next)->span.end > next->span.start; next--)
      place(*std::prev(next), next->span.start - std::prev(next)->span.length());
  }

  QHash<QString, TimeRange> spans;
  for (const TimelineLaneClip& each : row) spans.insert(each.clipId, each.span);
  return spans;
}
