/*
 * Sorts the engine's suggestions into the gains to set and the gains from before, with the same
 * speakers in both maps.
 */
#include "app/state/editing/sound/auto_level_plan.h"

#include <cmath>

AutoLevelPlan planAutoLevel(const ApiAutoLevelReport& report) {
  constexpr double kAudible = 0.005;
  AutoLevelPlan plan;
  for (const ApiSpeakerLevelSuggestion& speaker : report.suggestions) {
    // A step from -3.000 to -3.004 dB is below kAudible and left out.
    if (speaker.skipReason || std::abs(speaker.suggestedGainDb - speaker.currentGainDb) < kAudible) continue;
    plan.gains[speaker.speakerId] = speaker.suggestedGainDb;
    plan.previousGains[speaker.speakerId] = speaker.currentGainDb;
  }
  return plan;
}
