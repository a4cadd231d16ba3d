/*
 * Interpolates between given points with cubic pieces whose slopes are chosen so that the curve
 * doesn't overshoot. The slopes are found first, then each piece is sampled in steps of 1. The
 * exponential variant does the same on logarithms and converts the result back.
 */
#include "effect_plugins/tables/monotone_curve.h"

#include <cmath>

namespace {

/// The slopes at the points by Fritsch and Carlson: harmonic means, and 0 where the curve turns.
std::vector<double> slopes(const std::vector<CurvePoint>& points) {
  // At least two points are needed, and their `at` must rise strictly, because the gaps are
  // divisors.
  const size_t count = points.size();
  std::vector<double> rises(count - 1), slopes(count);
  for (size_t i = 0; i + 1 < count; ++i)
    rises[i] = (points[i + 1].value - points[i].value) / (points[i + 1].at - points[i].at);
  slopes.front() = rises.front();
  slopes.back() = rises.back();
  for (size_t i = 1; i + 1 < count; ++i) {
    // Skipping leaves the slope at 0 from the vector's initialisation, which also holds beside a
    // flat piece.
    if (rises[i - 1] * rises[i] <= 0) continue;
    const double before = points[i].at - points[i - 1].at, after = points[i + 1].at - points[i].at;
    // With gaps of 1 and rises of 1 and 3 this gives 6 / (3 + 1) = 1.5, nearer to the gentler side
    // than the plain mean of 2.
    slopes[i] =
        3 * (before + after) / ((2 * after + before) / rises[i - 1] + (after + 2 * before) / rises[i]);
  }
  return slopes;
}

}  // namespace

std::vector<double> monotoneCurve(const std::vector<CurvePoint>& points) {
  const auto slope = slopes(points);
  std::vector<double> values;
  for (size_t i = 0; i + 1 < points.size(); ++i) {
    const auto &from = points[i], &to = points[i + 1];
    const double length = to.at - from.at;
    // Stops short of the piece's end, which the next piece adds as its start; the last point is
    // added after the loop.
    for (double at = from.at; at < to.at; ++at) {
      const double t = (at - from.at) / length, rest = 1 - t;
      values.push_back(from.value * rest * rest * (1 + 2 * t) + to.value * t * t * (3 - 2 * t) +
                       length * t * rest * (slope[i] * rest - slope[i + 1] * t));
    }
  }
  values.push_back(points.back().value);
  return values;
}

std::vector<double> monotoneExponentialCurve(std::vector<CurvePoint> points) {
  for (auto& point : points) point.value = std::log(point.value);
  auto values = monotoneCurve(points);
  for (auto& value : values) value = std::exp(value);
  return values;
}
