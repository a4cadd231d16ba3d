/*
 * Converts between slider values, their texts and places from 0 to 1. Both position and valueAt go
 * through normalize, so places refer to values on a step.
 */
#include "ui_kit/views/values/slider_scale.h"

#include <algorithm>
#include <cmath>

double SliderScale::normalize(double value) const {
  // Keeps the clamp's bounds in order if max lies below min.
  const double top = std::max(min, max);
  if (std::isnan(value)) return min;
  const double inside = std::clamp(value, min, top);
  // Steps count from min, so the last one may overshoot: with 0 to 1 by 0.6, 1 rounds to 1.2 and
  // is clamped back.
  return step > 0 ? std::clamp(min + std::round((inside - min) / step) * step, min, top) : inside;
}

QString SliderScale::format(double value) const {
  const double whole = std::round(value);
  const bool isWhole = std::abs(value - whole) < 1e-9;
  const int digits = fractionDigits >= 0 ? fractionDigits : step == std::round(step) ? 0 : 1;
  // Adding 0 turns a negative zero into zero.
  const QString number = QString::number((isWhole ? whole : value) + 0.0, 'f', isWhole ? 0 : digits);
  return unit.isEmpty() ? number : number + QLatin1Char(' ') + unit;
}

double SliderScale::position(double value) const {
  const double snapped = normalize(value);
  if (curve) return std::clamp(curve->toNormalised(snapped), 0.0, 1.0);
  return max > min ? (snapped - min) / (max - min) : 0;
}

double SliderScale::valueAt(double position) const {
  return normalize(curve ? curve->toDb(position) : min + position * (max - min));
}
