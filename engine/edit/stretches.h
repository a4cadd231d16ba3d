#pragma once

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

#include "engine/edit/unit.h"

namespace engine {

/// A place in a sound: the source (Unit), then the frame. A level that is kept by place stays with what was
/// marked, wherever an edit moves it: each copy of a sound has places of its own.
using SoundPlace = uint64_t;
constexpr SoundPlace placeIn(uint32_t source, uint64_t frame) { return (uint64_t(source) << 32) + frame; }
constexpr uint32_t sourceOf(SoundPlace place) { return uint32_t(place >> 32); }
/// Where its frame lies in the sound itself, which no copy shares: what was heard in it, and rendered of it,
/// is kept there.
constexpr SoundPlace recorded(SoundPlace place) {
  return placeIn(soundNumber(sourceOf(place)), place & UINT32_MAX);
}

struct PlaceRange {
  SoundPlace start = 0;
  SoundPlace end = 0;

  constexpr uint64_t frames() const { return end - start; }
  PlaceRange within(PlaceRange other) const {
    const SoundPlace from = std::clamp(start, other.start, other.end);
    return {from, std::clamp(end, from, std::max(from, other.end))};
  }
  bool operator==(const PlaceRange&) const = default;
};
constexpr PlaceRange recorded(PlaceRange range) {
  const SoundPlace start = recorded(range.start);
  return {start, start + range.frames()};
}

/// A value for some stretches of sounds. They never overlap, and lie in order.
template <class Value>
class Stretches {
 public:
  struct Stretch {
    PlaceRange range;
    Value value = {};

    bool operator==(const Stretch&) const = default;
  };

  const std::vector<Stretch>& all() const { return stretches_; }
  bool isEmpty() const { return stretches_.empty(); }

  /// Null where there is no value.
  const Value* at(SoundPlace place) const {
    const auto found = std::ranges::upper_bound(stretches_, place, {}, endOf);
    return found != stretches_.end() && found->range.start <= place ? &found->value : nullptr;
  }
  bool covers(PlaceRange range) const {
    const auto found = in(range);
    return range.start >= range.end ||
           (found.size() == 1 && found[0].range.start <= range.start && found[0].range.end >= range.end);
  }
  /// Those that lie, also in part, in a range.
  std::span<const Stretch> in(PlaceRange range) const {
    const auto first = std::ranges::upper_bound(stretches_, range.start, {}, endOf);
    const auto last = std::ranges::lower_bound(first, stretches_.end(), range.end, {}, startOf);
    return {first, last};
  }
  /// From one stretch to the next, in `all`. Empty at a place that has a value.
  PlaceRange gapAt(SoundPlace place, PlaceRange all) const {
    const auto next = std::ranges::upper_bound(stretches_, place, {}, endOf);
    if (next != stretches_.end() && next->range.start <= place) return {place, place};
    if (next != stretches_.end()) all.end = std::min(all.end, next->range.start);
    if (next != stretches_.begin()) all.start = std::max(all.start, std::prev(next)->range.end);
    return all;
  }

  void clear(PlaceRange range) {
    if (range.start >= range.end) return;
    const auto touched = in(range);
    if (touched.empty()) return;
    std::vector<Stretch> rest;
    const auto keep = [&](SoundPlace start, SoundPlace end, const Value& value) {
      if (start < end) rest.push_back({{start, end}, value});
    };
    keep(touched.front().range.start, range.start, touched.front().value);
    keep(range.end, touched.back().range.end, touched.back().value);
    const auto first = stretches_.begin() + (touched.data() - stretches_.data());
    stretches_.insert(stretches_.erase(first, first + ptrdiff_t(touched.size())), rest.begin(), rest.end());
  }
  /// Neighbours of the same value become one.
  void set(PlaceRange range, const Value& value) {
    if (range.start >= range.end) return;
    clear(range);
    auto place = std::ranges::lower_bound(stretches_, range.start, {}, startOf);
    if (place != stretches_.end() && place->range.start == range.end && place->value == value) {
      range.end = place->range.end;
      place = stretches_.erase(place);
    }
    if (place != stretches_.begin() && std::prev(place)->range.end == range.start &&
        std::prev(place)->value == value) {
      std::prev(place)->range.end = range.end;
      return;
    }
    stretches_.insert(place, {range, value});
  }

  /// Behind all others.
  void append(PlaceRange range, const Value& value) { stretches_.push_back({range, value}); }

  bool operator==(const Stretches&) const = default;

 private:
  static SoundPlace startOf(const Stretch& stretch) { return stretch.range.start; }
  static SoundPlace endOf(const Stretch& stretch) { return stretch.range.end; }

  std::vector<Stretch> stretches_;
};

/// Only where, and no value.
struct Marked {
  bool operator==(const Marked&) const = default;
};
using MarkedStretches = Stretches<Marked>;

}  // namespace engine
