// Records about breaths.
#pragma once

#include "bridge/wire/wire_types.h"

/// One breath, how it is treated, and what may be done with it.
struct ApiBreathOccurrence {
  quint64 stateIndex = 0;
  quint64 unitId = 0;
  double start = 0;  // seconds in the source audio
  double end = 0;
  double timelineStart = 0;
  quint64 durationMs = 0;
  float confidence = 0;  // 0 to 1
  QString source;        // the audio that it was found in
  quint16 auxCode = 0;
  QString treatment;  // "untreated" and "original": untouched; "keep", "reduce", "remove" and others: treated
  std::optional<QString> unavailableReason;
  QString eventId;  // may be empty
  WireList<quint16> auxCodes;
  QString review;  // "likely" or "needs_review"
  std::optional<QString> volumeReason;
  bool gated = false;  // takes part in the custom sensitivity
  bool canKeep = false;
  bool canReduce = false;
  bool canRemove = false;
  std::optional<quint64> auxId;
  float gainDb = 0;
  quint64 shortenedMs = 0;
  bool canShorten = false;
  std::optional<QString> shortenReason;
  bool keepShown = false;
  bool volumeChanged = false;
  bool lengthChanged = false;
  WireList<quint64> annotationUnitIds;

  bool operator==(const ApiBreathOccurrence&) const = default;
  WIRE_FIELDS(stateIndex, unitId, start, end, timelineStart, durationMs, confidence, source, auxCode,
              treatment, unavailableReason, eventId, auxCodes, review, volumeReason, gated, canKeep,
              canReduce, canRemove, auxId, gainDb, shortenedMs, canShorten, shortenReason, keepShown,
              volumeChanged, lengthChanged, annotationUnitIds)
};

/// How much breaths are turned down: "off", "light", "medium", "strong", "custom" or "mixed".
struct ApiBreathPreset {
  QString level;
  float gainDb = 0;
  float minConfidence = 0;

  bool operator==(const ApiBreathPreset&) const = default;
  WIRE_FIELDS(level, gainDb, minConfidence)
};
