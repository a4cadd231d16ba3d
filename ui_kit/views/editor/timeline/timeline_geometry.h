#pragma once

#include <algorithm>
#include <cmath>
#include <optional>

#include "core/values/units.h"

/// The lanes of the timeline from top to bottom. Those of clips exist only while there is something in them.
enum class TimelineLane { Ruler, Speakers, Media, Music, Noise, BackgroundMusic };

struct TimelineClipLanes {
  bool music = false;
  bool noise = false;
  bool backgroundMusic = false;

  int count() const { return int(music) + int(noise) + int(backgroundMusic); }
  bool operator==(const TimelineClipLanes&) const = default;
};

/// Where everything lies on the timeline: between time and x, and between lanes and y. Both count from the
/// view's top left corner, so they change when the timeline scrolls or collapses. A plain value.
struct TimelineGeometry {
  /// Before the first second and after the last.
  static constexpr double leadingInset = 41, trailingInset = 16;
  static constexpr double smallestClip = 8, clipHeight = 28;

  double pixelsPerSecond = 0;
  Seconds duration{0};
  double viewportWidth = 0;
  /// How much of the content lies left of the view.
  double scrollOffset = 0;
  /// 0 collapsed into a thin bar, 1 expanded.
  double progress = 1;
  TimelineClipLanes lanes;

  bool operator==(const TimelineGeometry&) const = default;

  /// There is nothing to draw or to ask for: a measure is 0, negative or no number.
  bool isEmpty() const {
    const double all = pixelsPerSecond * duration.count() * viewportWidth;
    return !(pixelsPerSecond > 0 && duration > Seconds(0) && viewportWidth > 0 && std::isfinite(all));
  }
  /// So far that lanes don't show.
  bool isCollapsed() const { return !(progress > 0.001); }

  // Time and x

  double xOf(Seconds time) const { return leadingInset + time.count() * pixelsPerSecond - scrollOffset; }
  double widthOf(Seconds length) const { return length.count() * pixelsPerSecond; }
  /// The nearest time that the timeline has.
  Seconds timeAt(double x) const {
    if (isEmpty()) return Seconds(0);
    return std::clamp(Seconds((x + scrollOffset - leadingInset) / pixelsPerSecond), Seconds(0), duration);
  }
  /// What the view shows, with `margin` of its width more on each side.
  TimeRange visible(double margin = 0) const {
    return {timeAt(-margin * viewportWidth), timeAt((1 + margin) * viewportWidth)};
  }
  double contentWidth() const {
    return std::max(viewportWidth, isEmpty() ? 0 : widthOf(duration) + leadingInset + trailingInset);
  }
  double furthestOffset() const { return contentWidth() - viewportWidth; }

  // Lanes and y

  struct Band {
    double top = 0;
    double height = 0;
    bool contains(double y) const { return y >= top && y < top + height; }
  };
  /// The place of a lane, for one of clips also where it would lie.
  Band band(TimelineLane lane) const;
  bool has(TimelineLane lane) const;
  /// The lane at this place, if it exists.
  std::optional<TimelineLane> laneAt(double y) const;
  /// Where the clips begin: a click above it seeks.
  double clipsTop() const { return 150 * progress; }
  /// The bottom of the last lane.
  double lanesBottom() const { return (146 + 32 * lanes.count()) * progress; }
  double height() const { return contentHeight(progress, lanes); }

  /// The height that the timeline needs.
  static double contentHeight(double progress, TimelineClipLanes lanes) {
    return (146 + 32 * lanes.count()) * std::clamp(progress, 0.0, 1.0) + collapsedHeight;
  }
  static constexpr double collapsedHeight = 16;
  /// How far a hand moves that collapses the timeline.
  static constexpr double collapseDragTravel = 146;
};
