/*
 * Converts between slider positions and gains with one table, read in either direction: pointers
 * to members choose which column is searched and which is answered. The table must not be empty,
 * and both columns must never fall from one anchor to the next. Values outside it give the end
 * anchors.
 */
#include "core/values/db_curve.h"

#include <cmath>

#include "core/values/level_limits.h"

namespace {

using Anchor = DbCurve::AnchorPoint;

/// Walks the anchors by their `from` column and gives the value of the `to` column there.
double interpolate(const std::vector<Anchor>& anchors, double value, double Anchor::* from,
                   double Anchor::* to) {
  // NaN compares false with everything and would otherwise end at the highest value; here it gives
  // the lowest.
  if (std::isnan(value) || value <= anchors.front().*from) return anchors.front().*to;
  for (size_t i = 0; i + 1 < anchors.size(); i++) {
    const Anchor &low = anchors[i], &high = anchors[i + 1];
    // The upper end belongs to the next stretch. One with equal ends is thus never used, which
    // avoids a division by zero: a gain of 0 skips 0.66 and gives 0.74.
    if (value < low.*from || value >= high.*from) continue;
    // A gain of -9 lies halfway between -12 and -6, so it gives 0.4 + 0.1 * 3 / 6 = 0.45.
    return low.*to + (high.*to - low.*to) * (value - low.*from) / (high.*from - low.*from);
  }
  return anchors.back().*to;
}

}  // namespace

const DbCurve& DbCurve::standard() {
  static const DbCurve curve({{kLowestLevel, 0},
                              {-48, 0.1},
                              {-24, 0.2},
                              {-18, 0.3},
                              {-12, 0.4},
                              {-6, 0.5},
                              {-3, 0.6},
                              {0, 0.66},
                              {0, 0.74},
                              {1.5, 0.8},
                              {3, 0.9},
                              {kHighestLevel, 1}});
  return curve;
}

double DbCurve::toDb(double position) const {
  return interpolate(anchors_, position, &Anchor::position, &Anchor::gain);
}

double DbCurve::toNormalised(double gain) const {
  return interpolate(anchors_, gain, &Anchor::gain, &Anchor::position);
}
