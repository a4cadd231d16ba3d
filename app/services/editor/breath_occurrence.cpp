/*
 * Decides from a breath's treatment, loudness and length which actions are open to it, and
 * compares breaths by content.
 */
#include "app/services/editor/breath_occurrence.h"

namespace {
// At this gain a breath cannot be turned down further: -29 still allows "reduce_volume", -30 does
// not.
constexpr float kQuietestDb = -30;
constexpr quint64 kShortestMs = 80;
}  // namespace

bool BreathOccurrence::allows(const QString& action) const {
  const struct {
    const char* action;
    bool isAllowed;
  } actions[] = {
      {"keep", canKeep},
      {"unkeep", treatment == QLatin1String("keep")},
      {"reduce", canReduce},
      {"remove", canRemove},
      {"restore", isTreated()},
      {"reset", isTreated()},
      {"reduce_volume", canReduce && gainDb > kQuietestDb},
      {"increase_volume", canReduce && gainDb < 0},
      {"reset_volume", volumeChanged},
      {"reduce_length", canShorten && durationMs > kShortestMs},
      {"increase_length", shortenedMs > 0},
      {"reset_length", lengthChanged},
  };
  // An action that is not in the table is refused.
  for (const auto& known : actions)
    if (action == QLatin1String(known.action)) return known.isAllowed;
  return false;
}

bool BreathOccurrence::operator==(const BreathOccurrence& other) const {
  // Lists from the engine count as equal only when they are the very same: compare what they hold.
  ApiBreathOccurrence mine = *this;
  // Equal contents make the copy take over the other's list itself; otherwise it keeps its own and
  // the comparison below fails.
  if (auxCodes.items() == other.auxCodes.items()) mine.auxCodes = other.auxCodes;
  if (annotationUnitIds.items() == other.annotationUnitIds.items())
    mine.annotationUnitIds = other.annotationUnitIds;
  return mine == other;
}
