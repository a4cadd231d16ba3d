// Records about the separated layers of a recording. Times are seconds on the timeline, levels decibels.
#pragma once

#include "bridge/wire/wire_types.h"

struct AuthoringResult {
  quint32 regionsAuthored = 0;  // 0: there was nothing new to separate

  bool operator==(const AuthoringResult&) const = default;
  WIRE_FIELDS(regionsAuthored)
};

WIRE_ENUM(StemCacheState, filling, idle, complete, blockedNoTranscript, blockedNotNormalized, blockedNoModel,
          blockedDiskSpace, error)

struct StemWindow {
  double startSecs = 0;
  double endSecs = 0;

  bool operator==(const StemWindow&) const = default;
  WIRE_FIELDS(startSecs, endSecs)
};

struct StemCacheStatus {
  StemCacheState state = StemCacheState::idle;
  double filledSecs = 0;
  double totalSecs = 0;
  quint64 coverageEpoch = 0;  // another value: what is rendered has changed
  std::optional<StemWindow> window;
  std::optional<QString> blockedReason;

  bool operator==(const StemCacheStatus&) const = default;
  WIRE_FIELDS(state, filledSecs, totalSecs, coverageEpoch, window, blockedReason)
};

struct ApiNoiseReport {
  bool flag = false;
  float value1 = 0;
  float value2 = 0;
  float value3 = 0;
  QString text1;
  QString text2;
  QString verdict;

  bool operator==(const ApiNoiseReport&) const = default;
  WIRE_FIELDS(flag, value1, value2, value3, text1, text2, verdict)
};

/// A section of the noise layer with a level of its own. `id` equals the `clipId` of its clip.
struct ApiBackgroundNoiseSection {
  QString id;
  double start = 0;
  double end = 0;
  double gainDb = 0;

  bool operator==(const ApiBackgroundNoiseSection&) const = default;
  WIRE_FIELDS(id, start, end, gainDb)
};

struct ApiBackgroundNoiseClip {
  QString clipId;  // begins with "bgn_"
  double start = 0;
  double end = 0;

  bool operator==(const ApiBackgroundNoiseClip&) const = default;
  WIRE_FIELDS(clipId, start, end)
};

/// Music that the user added from a file. `sourceIn` and `sourceOut` bound what is played of that file.
struct ApiBackgroundClip {
  QString clipId;
  QString label;
  double timelineStart = 0;
  double timelineEnd = 0;
  double sourceIn = 0;
  double sourceOut = 0;
  float gain = 0;

  bool operator==(const ApiBackgroundClip&) const = default;
  WIRE_FIELDS(clipId, label, timelineStart, timelineEnd, sourceIn, sourceOut, gain)
};

/// Of a piece of music, whether it was separated or added.
struct MusicLevel {
  QString clipId;
  double gainDb = 0;

  bool operator==(const MusicLevel&) const = default;
  WIRE_FIELDS(clipId, gainDb)
};

/// Music that was separated from the recording.
struct ApiSeparatedMusicClip {
  double start = 0;
  double end = 0;
  QString clipId;
  float gain = 0;
  quint64 startStateIndex = 0;
  quint64 endStateIndex = 0;

  bool operator==(const ApiSeparatedMusicClip&) const = default;
  WIRE_FIELDS(start, end, clipId, gain, startStateIndex, endStateIndex)
};
