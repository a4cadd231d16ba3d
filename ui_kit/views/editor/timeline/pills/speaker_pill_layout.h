#pragma once

#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"

/// One edge of a pill: a moment, and so many pixels beside it. It keeps its meaning while the timeline zooms.
struct SpeakerPillEdge {
  double seconds = 0;
  double offset = 0;

  /// From the moment 0.
  double x(double pixelsPerSecond) const { return seconds * pixelsPerSecond + offset; }
  SpeakerPillEdge shifted(double pixels) const { return {seconds, offset + pixels}; }
  bool operator==(const SpeakerPillEdge&) const = default;
};

/// What makes two pills the same one, though the lane was laid out anew.
struct SpeakerPillKey {
  QString speaker;
  qint64 start = 0;  // Hundredths of a second.

  bool operator==(const SpeakerPillKey&) const = default;
};
inline size_t qHash(const SpeakerPillKey& key, size_t seed = 0) {
  return qHashMulti(seed, key.speaker, key.start);
}

/// The place of one pill. A pill stands for a run of speech, reaches up to the next one or to an added sound,
/// and may have swallowed short interjections.
struct SpeakerPillLayout {
  /// The first of the run. Its speaker, label and colour stand for all. Where people take turns too fast for
  /// pills of their own it names them all, and has no id.
  VideoTimelineSpeakerSegment segment;
  TimeRange span;
  SpeakerPillEdge left = {}, right = {};

  SpeakerPillKey key() const {
    return {segment.speakerId.isEmpty() ? segment.label : segment.speakerId,
            qint64(std::round(span.start.count() * 100))};
  }
  bool operator==(const SpeakerPillLayout&) const = default;
};

/// Pills in time order. None overlaps another, and each is at least 8 pixels wide. `added`: sounds between
/// the speech that nobody says.
std::vector<SpeakerPillLayout> layoutSpeakerPills(const std::vector<VideoTimelineSpeakerSegment>& segments,
                                                  const std::vector<TimeRange>& added,
                                                  double pixelsPerSecond);

/// "Alice, 1:05-60:00".
QString speakerPillTooltip(const QString& label, TimeRange span);
