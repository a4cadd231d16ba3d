#pragma once

#include <array>
#include <cstdint>

/// Fractions of 2^31. Made once, before any sound.
struct ExciterTables {
  std::array<int32_t, 256> bandCoeff;
  std::array<int32_t, 256> bandGain;
  std::array<int32_t, 256> amount;
  std::array<int32_t, 16384> limiterGain;  ///< by level
};
const ExciterTables& exciterTables();
