// Records about playback and its meters. Times are seconds on the timeline of the current edit.
#pragma once

#include "bridge/wire/wire_types.h"

struct VideoSourcePosition {
  QString source;
  double sourceSeconds = 0;

  bool operator==(const VideoSourcePosition&) const = default;
  WIRE_FIELDS(source, sourceSeconds)
};

/// The state of playback in one consistent read. Sound is heard when `isPlaying` and not `isPaused`.
struct PlaybackSnapshot {
  bool isPlaying = false;
  bool isPaused = false;
  double positionSeconds = 0;
  double durationSeconds = 0;
  double speed = 1;
  std::optional<quint64> auxiliaryId;
  std::optional<quint64> currentUnitIndex;  // state index of the unit under the playhead
  std::optional<VideoSourcePosition> videoSourcePosition;

  bool operator==(const PlaybackSnapshot&) const = default;
  WIRE_FIELDS(isPlaying, isPaused, positionSeconds, durationSeconds, speed, auxiliaryId, currentUnitIndex,
              videoSourcePosition)
};

/// `isPlaying` and `isPaused` of the snapshot alone.
struct PlayingState {
  bool isPlaying = false;
  bool isPaused = false;

  bool operator==(const PlayingState&) const = default;
  WIRE_FIELDS(isPlaying, isPaused)
};

/// The mixed output after effects and master gain. Levels run from 0 to 1.
struct ApiOutputMeter {
  float left = 0;
  float right = 0;
  bool clipped = false;
  std::optional<double> shortTermLufs;
  std::optional<double> integratedLufs;

  bool operator==(const ApiOutputMeter&) const = default;
  WIRE_FIELDS(left, right, clipped, shortTermLufs, integratedLufs)
};

struct ApiSpeakerAmplitude {
  QString speakerId;
  float amplitude = 0;  // 0 to 1

  bool operator==(const ApiSpeakerAmplitude&) const = default;
  WIRE_FIELDS(speakerId, amplitude)
};

struct ApiSpeakerSpan {
  std::optional<QString> speakerId;
  double start = 0;
  double end = 0;

  bool operator==(const ApiSpeakerSpan&) const = default;
  WIRE_FIELDS(speakerId, start, end)
};

struct ApiMusicRange {
  double start = 0;
  double end = 0;

  bool operator==(const ApiMusicRange&) const = default;
  WIRE_FIELDS(start, end)
};

/// One stretch of the player's timeline. The times of its spans and ranges count from the timeline's start.
struct ApiTimelineSegment {
  QString segmentKey;
  double start = 0;
  double end = 0;
  WireList<ApiSpeakerSpan> speakerSpans;
  bool isImported = false;
  std::optional<QString> importFilename;
  WireList<ApiMusicRange> musicRanges;

  bool operator==(const ApiTimelineSegment&) const = default;
  WIRE_FIELDS(segmentKey, start, end, speakerSpans, isImported, importFilename, musicRanges)
};
