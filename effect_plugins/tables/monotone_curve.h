#pragma once

#include <vector>

struct CurvePoint {
  double at;
  double value;
};

/// The whole steps from the first point to the last on a smooth curve that passes through every point and
/// never turns between two of them. The points stand in order.
std::vector<double> monotoneCurve(const std::vector<CurvePoint>& points);

/// The whole steps on a smooth curve through the logarithms, for values above 0 that span several orders of
/// magnitude.
std::vector<double> monotoneExponentialCurve(std::vector<CurvePoint> points);
