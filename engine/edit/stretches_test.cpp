/*
 * Runs random calls of set and clear on Stretches and on a plain array with one value for each
 * place, and compares both after each step.
 */
#include "engine/edit/stretches.h"

#include <gtest/gtest.h>

#include <array>
#include <random>

namespace engine {
namespace {

TEST(Stretches, HoldWhatWasSetLastAtEachPlace) {
  std::mt19937 random(1);
  Stretches<int> stretches;
  std::array<int, 40> plain = {};  // 0: no value
  for (int step = 0; step < 5000; ++step) {
    const size_t start = random() % plain.size(), end = random() % (plain.size() + 1);
    const int value = int(random() % 3);
    // The start may lie at or behind the end; such a range must change nothing, as in the loop
    // below.
    value == 0 ? stretches.clear({start, end}) : stretches.set({start, end}, value);
    for (size_t place = start; place < end; ++place) plain[place] = value;

    for (size_t place = 0; place < plain.size(); ++place) {
      const int* const held = stretches.at(place);
      ASSERT_EQ(held == nullptr ? 0 : *held, plain[place]) << "step " << step << ", place " << place;
    }
    SoundPlace last = 0;
    for (const auto& stretch : stretches.all()) {
      // Stretches may touch, but not overlap or be empty.
      ASSERT_TRUE(last <= stretch.range.start && stretch.range.start < stretch.range.end) << "step " << step;
      last = stretch.range.end;
    }
  }
}

}  // namespace
}  // namespace engine
