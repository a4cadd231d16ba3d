/*
 * Turns each macro's amount into parameter values for the hosted effects, and tells whether the
 * three amounts are those of the preset.
 */
#include "app/state/editing/sound/velmor_macro_map.h"

#include <algorithm>
#include <cmath>

namespace velmor {

bool velmorMacrosAtPreset(double sublift, double dravelor, double exciter) {
  // Within 0.005, so 0.603 still counts as 0.6 but 0.61 doesn't.
  const auto isNear = [](double amount, double preset) { return std::abs(amount - preset) < 0.005; };
  return isNear(sublift, kSublift) && isNear(exciter, kExciter) && isNear(dravelor, kDravelor);
}

// NaN is caught first, because clamp would hand it on.
double amountOf(double value) { return std::isnan(value) ? 0 : std::clamp(value, 0.0, 1.0); }

Parameters exciterFrom(double amount) { return {{Velmor, 0, 0.6}, {Velmor, 1, amount}}; }
Parameters subliftFrom(double amount) { return {{Velmor, 2, amount}, {Velmor, 3, 0.5}}; }

/// Threshold, ratio, attack, release and make-up gain.
Parameters dravelorFrom(double amount) {
  // An amount of 0.5 gives 0.7, 0.5, 0.3, 0.65 and 0.5.
  return {{Dravelor, 0, 1 - 0.6 * amount},
          {Dravelor, 1, 0.2 + 0.6 * amount},
          {Dravelor, 2, 0.4 - 0.2 * amount},
          {Dravelor, 3, 0.5 + 0.3 * amount},
          {Dravelor, 4, amount}};
}

}  // namespace velmor
