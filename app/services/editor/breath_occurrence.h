#pragma once

#include "bridge/records/breath_records.h"

/// How much all breaths are turned down. `Mixed` is only ever read.
WIRE_ENUM(BreathReductionLevel, Off, Light, Medium, Strong, Custom, Mixed)

/// The reduction of all breaths without a treatment of their own.
struct BreathPreset {
  BreathReductionLevel level = BreathReductionLevel::Off;
  double gainDb = 0;
  double minConfidence = 0.5;  ///< The custom level reaches breaths from this confidence on.
  bool operator==(const BreathPreset&) const = default;
};

/// One detected breath: the engine's record, and what may be done with it.
struct BreathOccurrence : ApiBreathOccurrence {
  BreathOccurrence() = default;
  explicit BreathOccurrence(ApiBreathOccurrence breath) : ApiBreathOccurrence(std::move(breath)) {}

  bool isLikely() const { return review == u"likely"; }
  bool needsReview() const { return review == u"needs_review"; }
  bool isTreated() const { return treatment != u"untreated" && treatment != u"original"; }
  /// Whether both are one breath at one place of the edit, however it is treated now.
  bool sameEvent(const BreathOccurrence& other) const {
    return stateIndex == other.stateIndex && unitId == other.unitId && eventId == other.eventId;
  }
  /// Whether it can be treated so now: "keep", "unkeep", "reduce", "remove", "restore", "reset"; "reduce_",
  /// "increase_" or "reset_", followed by "volume" or "length".
  bool allows(const QString& action) const;

  bool operator==(const BreathOccurrence& other) const;
};
