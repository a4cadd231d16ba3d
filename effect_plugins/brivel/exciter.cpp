/*
 * Computes one output sample at a time from one input sample and the state its channel carries
 * along. A band filter feeds a levelled harmonics stage and a transient follower, while a resonant
 * low-pass feeds a phase turn and a limiter. The dry sample and the three results are then summed
 * with fixed weights. Sums saturate, so loud sound clips instead of wrapping.
 */
#include "effect_plugins/brivel/exciter.h"

#include <algorithm>

#include "effect_plugins/brivel/exciter_tables.h"
#include "effect_plugins/brivel/q31.h"

using namespace q31;

namespace {

constexpr int32_t lowBase1 = 23858543;
constexpr int32_t lowBase2 = 108185931;

}  // namespace

namespace exciter_stage {

// Uses bandHigh of the previous sample as feedback, so it is overwritten only after its use.
// Halving makes room for the subtractions, and twice undoes it.
void filterBand(ExciterState& s, int32_t x) {
  s.bandLow1 = step(s.bandLow1, s.bandCoeff, subtract(x, s.bandHigh));
  const int32_t high = half(subtract(x, s.bandLow1));
  s.bandLow2 = step(s.bandLow2, s.bandCoeff, high);
  s.bandHigh = twice(subtract(high, s.bandLow2));
  s.bandOut = twice(twice(multiply(s.bandGain, s.bandHigh)));
}

void generateHarmonics(ExciterState& s, int32_t x) {
  // The level is the one limitLowEnd left a sample ago; the louder it was, the lower the target.
  // The gain falls by 1/512 of the distance per sample and rises by 3/512.
  const int32_t target = one - magnitude(s.limitLevel);
  const int32_t speed = s.limitGain > target ? 1 << 22 : 3 << 22;
  s.limitGain = add(s.limitGain, multiply(subtract(target, s.limitGain), speed));
  int32_t value = multiply(s.limitGain, multiply(s.drive, s.bandOut));
  for (int doubling = 0; doubling < 5; ++doubling) value = twice(value);
  s.limitLevel = value;
  s.harmonicDelta = subtract(value, x);
}

void followTransients(ExciterState& s) {
  constexpr int32_t release = 888124, attack = 51257486;
  const int32_t rectified = std::max(s.bandOut, 0);
  // Decided before the envelope moves, since both the speed and the rise depend on the old value.
  const bool falls = s.envelope > rectified;
  s.envelope = step(s.envelope, falls ? release : attack, rectified);
  const int32_t rise = falls ? 0 : twice(subtract(rectified, s.envelope));
  const int32_t held = step(s.transientHold, release, rise);
  // A stronger rise is taken at once, a weaker one lets the held value decay slowly.
  s.transientHold = s.transientHold > rise ? held : rise;
}

void resonate(ExciterState& s, int32_t x) {
  // lowState2 moves first, and lowState1 below already uses its new value.
  s.lowState2 = add(s.lowState2, multiply(subtract(x, add(s.lowState1, s.lowState2)), s.lowCoeff1));
  const int32_t damped = multiply(add(s.lowState2, s.lowState1), 1730871820);
  s.lowState1 = add(s.lowState1, multiply(subtract(damped, s.lowState1), s.lowCoeff2));
}

int32_t shiftLowEnd(ExciterState& s) {
  s.lowTrack = step(s.lowTrack, 115362821, s.lowState1);
  // Comes to the low end minus twice its slow part, which turns the phase and roughly keeps the
  // level. The negation is done in 64 bits because the lowest int32_t has no positive counterpart.
  const int32_t turned = twice(add(subtract(s.lowState1, s.lowTrack), half(-int64_t{s.lowState1})));
  const int32_t amount = multiply(s.lowGain, turned);
  s.lowDc = step(s.lowDc, 2611340, amount);
  return subtract(amount, s.lowDc);
}

void limitLowEnd(ExciterState& s, int32_t low) {
  // The level is at most 2^31 - 1, and shifted by 17 at most 16383, the last entry of the table.
  const int32_t target = exciterTables().limiterGain[magnitude(s.limitLevel) >> 17];
  const int32_t speed = s.limitGain > target ? 1 << 24 : 1 << 21;
  s.limitGain = add(s.limitGain, multiply(subtract(target, s.limitGain), speed));
  s.limitLevel = twice(twice(twice(multiply(s.limitGain, low))));
}

}  // namespace exciter_stage

void exciterInit(ExciterState& state) {
  // Clears the settings too, so the exciterSetParam functions have to be called after this.
  state = {};
  state.lowCoeff1 = lowBase1;
  state.lowCoeff2 = lowBase2;
  exciterTables();  // Made here, not on the audio thread.
}

void exciterSetParam1(ExciterState& state, uint8_t control) {
  state.bandCoeff = exciterTables().bandCoeff[control];
  state.bandGain = exciterTables().bandGain[control];
}

void exciterSetParam2(ExciterState& state, uint8_t control) {
  state.drive = exciterTables().amount[control];
  state.exciterMix = multiply(state.drive, 1719664640);
}

void exciterSetParam3(ExciterState& state, uint8_t control) {
  state.lowGain = exciterTables().amount[control];
}

void exciterSetParam4(ExciterState& state, uint8_t control) {
  // Control 0 gives 30 and 194 gives 97 + 30 = 127, where it stays. 64 bits are needed: 127 times
  // lowBase2 is about 13.7 billion.
  const int64_t scale = std::min(control / 2 + 30, 127);
  state.lowCoeff1 = int32_t(2 * (scale * lowBase1 / 256));
  state.lowCoeff2 = int32_t(2 * (scale * lowBase2 / 256));
}

[[gnu::flatten]] int32_t exciterProcessSample(ExciterState& s, int32_t x) {
  using namespace exciter_stage;
  // The order is part of the sound: generateHarmonics and limitLowEnd pass limitLevel and
  // limitGain to each other.
  filterBand(s, x);
  generateHarmonics(s, x);
  followTransients(s);
  resonate(s, x);
  limitLowEnd(s, shiftLowEnd(s));

  const int32_t withLow = add(twice(multiply(s.limitLevel, 671088640)), x);
  // The delta contains minus x, so this also takes 8.2 % off the dry sound.
  const int32_t withHarmonics = add(multiply(s.harmonicDelta, 176160768), withLow);
  const int32_t transients = multiply(multiply(s.transientHold, s.exciterMix), s.bandOut);
  return add(withHarmonics, twice(twice(twice(transients))));
}

void exciterProcessBlock(ExciterState& state, std::span<int32_t> samples) {
  // State carries over between calls, so the size of a block does not change the result.
  for (auto& sample : samples) sample = exciterProcessSample(state, sample);
}
