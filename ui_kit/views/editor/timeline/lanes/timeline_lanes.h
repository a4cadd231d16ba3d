#pragma once

#include <QColor>
#include <QHash>
#include <QSet>
#include <QString>
#include <vector>

#include "core/values/units.h"

// What the lanes of the timeline show. All times lie on the edited timeline.

/// Somebody speaks.
struct VideoTimelineSpeakerSegment {
  TimeRange span;
  /// Empty for speech that belongs to nobody.
  QString speakerId;
  QString label;
  QColor color;
  /// Nobody has said who that is.
  bool isUnassigned = false;

  bool operator==(const VideoTimelineSpeakerSegment&) const = default;
};

/// A layer that was separated from the recording: its music or, with `isNoise`, its background noise.
struct VideoTimelineSeparatedClip {
  QString clipId;
  TimeRange span;
  bool isNoise = false;

  bool operator==(const VideoTimelineSeparatedClip&) const = default;
};

/// Music that was added from a file.
struct VideoTimelineBackgroundMusicClip {
  QString clipId;
  TimeRange span;
  /// What is played of the file.
  TimeRange source = {};

  bool operator==(const VideoTimelineBackgroundMusicClip&) const = default;
};

/// What lies under the speech.
struct TimelineClips {
  std::vector<VideoTimelineSeparatedClip> separated;
  std::vector<VideoTimelineBackgroundMusicClip> background;
  /// Where separated sound exists.
  std::vector<TimeRange> stemCoverage;

  bool operator==(const TimelineClips&) const = default;
};

/// The timeline is never shorter than its last clip of background music.
Seconds timelineEffectiveDuration(const std::vector<VideoTimelineBackgroundMusicClip>& clips,
                                  Seconds duration);

struct TimelineLaneClip {
  QString clipId;
  TimeRange span;
};
/// The clips of one lane that aren't drawn, because a longer one covers them at this zoom.
QSet<QString> overlapCulledLaneClipIds(const std::vector<TimelineLaneClip>& clips, double pixelsPerSecond);

/// Where all clips of background music lie while `moving` is dragged to `target`: they keep their lengths,
/// and it pushes its neighbours instead of covering them. Empty when there is no such clip.
QHash<QString, TimeRange> resolveBackgroundMusicMovePreview(
    const std::vector<VideoTimelineBackgroundMusicClip>& clips, const QString& moving, Seconds target,
    Seconds timelineEnd);
