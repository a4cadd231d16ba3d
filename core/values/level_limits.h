#pragma once

// The limits of levels in dB, which faders show, the assistant knows and the engine keeps.
inline constexpr double kLowestLevel = -60;
inline constexpr double kHighestLevel = 6;
inline constexpr double kHighestWordLevel = 12;
inline constexpr double kHighestMasterLevel = 24;

/// Whether it can be kept. NaN can't.
constexpr bool isLevel(double decibels, double highest = kHighestLevel) {
  return decibels >= kLowestLevel && decibels <= highest;
}
