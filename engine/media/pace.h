#pragma once

#include <compare>
#include <cstdint>

namespace engine {

/// How fast a sound is played, with its own pitch.
struct Pace {
  uint32_t percent = 100;

  constexpr bool isPlain() const { return percent == 100; }
  /// Where a frame of the sound is played. Neighbours stay neighbours.
  constexpr uint64_t played(uint64_t recorded) const {
    return isPlain() ? recorded : recorded * 100 / percent;
  }
  /// Which frame of the sound is played there: none behind the one that played() was given.
  constexpr uint64_t recorded(uint64_t played) const {
    return isPlain() ? played : (played * percent + 99) / 100;
  }

  auto operator<=>(const Pace&) const = default;
};

}  // namespace engine
