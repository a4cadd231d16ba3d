#pragma once

/// How far a view scrolls at a time while something is held at `at`: nothing up to `zone` from its ends, then
/// more and more, and `fastest` at an end and beyond it. Towards the beginning it is negative.
inline double edgeStep(double at, double length, double zone, double fastest) {
  const auto part = [zone](double inside) {
    return inside >= zone ? 0. : inside <= 0 ? 1. : 1 - inside / zone;
  };
  const double back = part(at);
  return fastest * (back > 0 ? -back : part(length - at));
}
