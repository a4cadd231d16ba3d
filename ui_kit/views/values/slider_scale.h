#pragma once

#include <QString>

#include "core/values/db_curve.h"

/// The values of a slider: a range cut into steps, their texts, and their places between 0 and 1.
struct SliderScale {
  double min = 0;
  double max = 1;
  double step = 0.01;
  QString unit = {};
  int fractionDigits = -1;         // Below 0: as many as the step needs, at most 1.
  const DbCurve* curve = nullptr;  // Null: places are spread evenly.

  /// The nearest step inside the range.
  double normalize(double value) const;
  /// "-6 dB", "2.5 dB": a whole value has no decimals.
  QString format(double value) const;
  double position(double value) const;
  double valueAt(double position) const;

  bool operator==(const SliderScale&) const = default;
};
