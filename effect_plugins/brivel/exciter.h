#pragma once

#include <cstdint>
#include <span>

/// Harmonics, transients and low end for one channel, in whole numbers: every word is a fraction of 2^31.
/// The same settings do the same per sample at every rate. It allocates nothing.
struct ExciterState {
  int32_t bandLow1 = 0;
  int32_t bandLow2 = 0;
  int32_t bandHigh = 0;
  int32_t bandCoeff = 0;  ///< set by param1
  int32_t bandGain = 0;   ///< set by param1
  int32_t bandOut = 0;
  int32_t drive = 0;  ///< set by param2
  int32_t harmonicDelta = 0;
  int32_t envelope = 0;
  int32_t transientHold = 0;
  int32_t exciterMix = 0;  ///< set by param2
  int32_t lowState1 = 0;
  int32_t lowState2 = 0;
  int32_t lowCoeff1 = 0;  ///< set by param4
  int32_t lowCoeff2 = 0;  ///< set by param4
  int32_t lowTrack = 0;
  int32_t lowGain = 0;  ///< set by param3
  int32_t lowDc = 0;
  /// One pair for two stages: each of them reads what the other one left.
  int32_t limitLevel = 0;
  int32_t limitGain = 0;

  bool operator==(const ExciterState&) const = default;
};

void exciterInit(ExciterState& state);

/// These change settings only: the sound goes on from where it is.
void exciterSetParam1(ExciterState& state, uint8_t control);
void exciterSetParam2(ExciterState& state, uint8_t control);
void exciterSetParam3(ExciterState& state, uint8_t control);
void exciterSetParam4(ExciterState& state, uint8_t control);

int32_t exciterProcessSample(ExciterState& state, int32_t sample);
void exciterProcessBlock(ExciterState& state, std::span<int32_t> samples);

/// The stages of one sample, in their order. Each reads what those before it have left in the state.
namespace exciter_stage {
void filterBand(ExciterState& state, int32_t sample);
void generateHarmonics(ExciterState& state, int32_t sample);
void followTransients(ExciterState& state);
void resonate(ExciterState& state, int32_t sample);
/// The low end with its phase turned and its offset removed.
int32_t shiftLowEnd(ExciterState& state);
void limitLowEnd(ExciterState& state, int32_t low);
}  // namespace exciter_stage
