// Records about waveforms and exports.
#pragma once

#include <cmath>

#include "bridge/wire/wire_types.h"
#include "core/values/units.h"

/// The lowest and highest sample in one slice of a waveform. `failed` counts before `pending`.
struct ApiWaveformBucket {
  bool pending = false;
  bool failed = false;
  double timelineSeconds = 0;
  double minAmplitude = 0;
  double maxAmplitude = 0;

  bool operator==(const ApiWaveformBucket&) const = default;
  WIRE_FIELDS(pending, failed, timelineSeconds, minAmplitude, maxAmplitude)
};

struct CutListExportResult {
  QString path;
  quint32 clipCount = 0;
  quint32 gapCount = 0;  // generated sound that the video has no picture for
  double seconds = 0;

  bool operator==(const CutListExportResult&) const = default;
  WIRE_FIELDS(path, clipCount, gapCount, seconds)
};

/// What was written, and how loud it was before and after.
struct NormalizedExportSource {
  QString path;
  double durationSeconds = 0;
  quint32 sampleRate = 0;
  quint16 channels = 0;
  quint16 bitsPerSample = 0;
  double sourceLufs = 0;
  double gainDb = 0;
  double resultLufs = 0;
  double ceilingDb = 0;  // no peak is higher
  double targetLufs = 0;

  bool operator==(const NormalizedExportSource&) const = default;
  WIRE_FIELDS(path, durationSeconds, sampleRate, channels, bitsPerSample, sourceLufs, gainDb, resultLufs,
              ceilingDb, targetLufs)
};

/// A stretch of the timeline as the engine counts it: what an export covers, or a level changes.
struct ExportRange {
  quint64 startMs = 0;
  quint64 endMs = 0;

  /// What lies before the timeline's beginning counts as its beginning.
  static ExportRange of(const TimeRange& time) {
    const auto milliseconds = [](Seconds at) {
      return at.count() > 0 ? quint64(std::llround(at.count() * 1000)) : 0;
    };
    return {milliseconds(time.start), milliseconds(time.end)};
  }
  bool isEmpty() const { return startMs >= endMs; }

  bool operator==(const ExportRange&) const = default;
  WIRE_FIELDS(startMs, endMs)
};
