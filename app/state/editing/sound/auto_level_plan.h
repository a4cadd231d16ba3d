#pragma once

#include <QMap>

#include "bridge/records/effect_records.h"

/// Gains in dB, by speaker: those that make all equally loud, and those from before.
struct AutoLevelPlan {
  QMap<QString, double> gains;
  QMap<QString, double> previousGains;
  bool operator==(const AutoLevelPlan&) const = default;
};
/// Speakers that are loud enough already, or that the engine can't judge, are left out.
AutoLevelPlan planAutoLevel(const ApiAutoLevelReport& report);
