#pragma once

#include <cstdint>
#include <limits>

/// Arithmetic on whole numbers that stand for fractions of 2^31.
namespace q31 {

constexpr int32_t one = std::numeric_limits<int32_t>::max();
constexpr int32_t minusOne = std::numeric_limits<int32_t>::min();

// Sums are held at the ends of the range. They hardly ever reach them, so that a branch is the fastest test.
constexpr int32_t add(int32_t a, int32_t b) {
  int32_t sum;
  if (__builtin_add_overflow(a, b, &sum)) [[unlikely]]
    return a < 0 ? minusOne : one;
  return sum;
}
constexpr int32_t subtract(int32_t a, int32_t b) {
  int32_t difference;
  if (__builtin_sub_overflow(a, b, &difference)) [[unlikely]]
    return a < 0 ? minusOne : one;
  return difference;
}
constexpr int32_t twice(int32_t value) { return add(value, value); }
/// The lowest bit is always 0, and -1 times -1 is -1.
constexpr int32_t multiply(int32_t a, int32_t b) { return int32_t(uint32_t((int64_t{a} * b) >> 32) << 1); }
constexpr int32_t half(int64_t value) { return int32_t((value >> 2) * 2); }
constexpr int32_t magnitude(int32_t value) { return value >= 0 ? value : ~value; }
/// One step of a one-pole filter.
constexpr int32_t step(int32_t state, int32_t coefficient, int32_t in) {
  return add(state, multiply(coefficient, subtract(in, state)));
}

}  // namespace q31
