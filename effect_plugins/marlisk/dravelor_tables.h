#pragma once

#include <array>
#include <cstdint>

/// What an 8-bit control value means to the compressor, as fractions of 2^31. Made once, before any sound.
struct DravelorTables {
  std::array<int32_t, 256> threshold;
  std::array<int32_t, 256> attack;
  std::array<int32_t, 256> release;
  std::array<int32_t, 256> gain;
};
const DravelorTables& dravelorTables();

/// The detector's curve at small levels.
extern const std::array<float, 113> detectorCurve;
