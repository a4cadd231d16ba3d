#pragma once

#include <algorithm>

/// How strongly the edges of scrolling content fade, 0 to 1: fully while more than `length` pixels remain to
/// scroll in that direction, not at all at the end.
namespace scroll_fade {

inline double ramp(double distance, double length) {
  return distance <= 0 ? 0 : std::clamp(distance / length, 0.0, 1.0);
}
inline double trailingFadeOpacity(double length, double maximum, double offset) {
  return maximum > 0 ? ramp(maximum - offset, length) : 0;
}
inline double leadingFadeOpacity(double length, double maximum, double offset) {
  return maximum > 0 ? ramp(offset, length) : 0;
}

}  // namespace scroll_fade
