#pragma once

#include <QtGlobal>
#include <algorithm>
#include <chrono>
#include <compare>

using Milliseconds = std::chrono::milliseconds;
using Seconds = std::chrono::duration<double>;

/// A stretch of time from `start` up to, not including, `end`.
struct TimeRange {
  Seconds start{0};
  Seconds end{0};

  Seconds length() const { return end - start; }
  bool isEmpty() const { return end <= start; }
  bool contains(Seconds time) const { return time >= start && time < end; }
  bool overlaps(const TimeRange& other) const { return start < other.end && other.start < end; }
  bool operator==(const TimeRange&) const = default;
};

/// A gain or a level.
struct Decibels {
  double value = 0;
  auto operator<=>(const Decibels&) const = default;
};
