/*
 * Builds the lookup tables that turn 8-bit controls into coefficients and a level into a limiter
 * gain. The band tables come from straight segments, the other two from curves through given
 * points. The first call to exciterTables builds them all, and later calls return the same object.
 * The object starts with undefined contents, so the three fill functions together must write every
 * entry.
 */
#include "effect_plugins/brivel/exciter_tables.h"

#include <cmath>

#include "effect_plugins/brivel/q31.h"
#include "effect_plugins/tables/monotone_curve.h"

namespace {

using q31::one;

/// Both band tables rise in straight lines between these corners, in steps of 2^24.
constexpr struct {
  // The length only divides the slope and can be one more than the distance to the next corner:
  // the first segment covers 27 entries and divides by 28.
  int first, length, coeff, gain;
} segments[] = {{0, 28, 11, 36},   {27, 29, 14, 36},  {56, 29, 18, 36},  {84, 29, 27, 40},
                {113, 28, 31, 40}, {141, 28, 40, 44}, {169, 29, 53, 53}, {198, 28, 64, 72},
                {226, 29, 76, 94}, {255, 1, 84, 128}};

void fillBandTables(ExciterTables& tables) {
  // Stops before the last segment, which serves only as the end point of the one before it.
  for (size_t k = 0; k + 1 < std::size(segments); ++k) {
    const auto &from = segments[k], &to = segments[k + 1];
    const auto at = [&](int i, int64_t start, int64_t end) {
      // Multiplies before dividing to keep the fraction: entry 1 is (11 * 28 + 3) / 28, about
      // 11.11 steps of 2^24.
      return int32_t((1 << 24) * (start * from.length + (i - from.first) * (end - start)) / from.length);
    };
    for (int i = from.first; i < to.first; ++i) {
      tables.bandCoeff[i] = at(i, from.coeff, to.coeff);
      tables.bandGain[i] = at(i, from.gain, to.gain);
    }
  }
  // Overwrites what the loop above wrote for the coefficients and leaves the gains alone. Entry
  // 227 is about 76.3 steps and entry 254 about 93, after which 255 drops back to 84.
  for (int i = 227; i < 255; ++i)
    tables.bandCoeff[i] = int32_t((int64_t{1} << 24) * (76 * 29 + 18 * (i - 226) - 10) / 29);
  tables.bandCoeff[255] = 84 << 24;
  // 128 steps of 2^24 would be 2^31, which does not fit.
  tables.bandGain[255] = one;
}

// Rounds to a multiple of 256, so 1 / 2048 becomes exactly 2^20. The value has to stay below 1, or
// the result leaves int32_t.
int32_t fraction(double value) { return int32_t(std::round(value * 2147483648.0 / 256) * 256); }

void fillAmountTable(ExciterTables& tables) {
  const auto curve = monotoneExponentialCurve(
      {{2, 1 / 2048.0}, {3, 0.001839},   {4, 0.002532},   {8, 0.005334},   {16, 0.011076},  {32, 0.023160},
       {48, 0.036145},  {64, 0.050174},  {80, 0.065432},  {96, 0.082154},  {112, 0.100650}, {128, 0.121344},
       {140, 0.138654}, {160, 0.171973}, {176, 0.204136}, {192, 0.243604}, {208, 0.294699}, {224, 0.367273},
       {232, 0.419325}, {240, 0.493861}, {244, 0.547942}, {248, 0.626745}, {250, 0.685400}, {251, 0.724294},
       {252, 0.774429}, {253, 0.845068}, {254, 0.965731}});
  // Entries 0 and 1 lie before the curve and stay 0, so both controls switch their amount off.
  tables.amount = {};
  for (size_t i = 0; i < curve.size(); ++i) tables.amount[2 + i] = fraction(curve[i]);
  tables.amount[255] = one;
}

/// Nothing below -10 dBFS; above, about 4.2 dB less for every 1,000 entries.
void fillLimiterTable(ExciterTables& tables) {
  // About 0.9999 everywhere; the curve then replaces the entries from 5181 up. There the gain
  // starts at 0.9805, climbs to 0.9963 at 5214 and falls from then on.
  tables.limiterGain.fill(2147268864);
  const auto curve = monotoneExponentialCurve({{5181, 0.980541},
                                               {5214, 0.996255},
                                               {5300, 0.955161},
                                               {5500, 0.866002},
                                               {6000, 0.677734},
                                               {7000, 0.415028},
                                               {8000, 0.254346},
                                               {9000, 0.156179},
                                               {10000, 0.096205},
                                               {11000, 0.059520},
                                               {12000, 0.037025},
                                               {13000, 0.023182},
                                               {14000, 0.014621},
                                               {15000, 0.009297},
                                               {16000, 0.005963},
                                               {16383, 0.005042}});
  for (size_t i = 0; i < curve.size(); ++i) tables.limiterGain[5181 + i] = fraction(curve[i]);
}

}  // namespace

const ExciterTables& exciterTables() {
  // A local static is initialised once even if several threads arrive together.
  static const ExciterTables tables = [] {
    ExciterTables made;
    fillBandTables(made);
    fillAmountTable(made);
    fillLimiterTable(made);
    return made;
  }();
  return tables;
}
