#pragma once

#include <atomic>

#include "effect_plugins/fx/observable_value.h"

/// A gain that approaches its target without a click: a one-pole ramp.
class DezipperControlBase {
 public:
  /// Both steps of the ramp in one atomic word, read once per block.
  struct Coefficients {
    float towards;
    float stay;
  };

  explicit DezipperControlBase(double timeConstant);

  void setSampleRate(double rate);
  void computeCoefficients(double rate);
  Coefficients coefficients() const { return coefficients_.load(); }
  /// One sample of the ramp.
  void step(Coefficients by) { gain = gain * by.stay + target.get() * by.towards; }

  /// Multiply by the gain. The output may be the input.
  void processMono(const float* in, float* out, int samples);
  void processStereo(const float* inLeft, const float* inRight, float* outLeft, float* outRight, int samples);

  ObservableValue<double> sampleRate{48000.0};
  ObservableValue<int> updateInterval{1};
  ObservableValue<float> target{1.0f};
  float gain = 1.0f;

 private:
  void process(const float* const* in, float* const* out, int channels, int samples);

  double timeConstant_;
  std::atomic<Coefficients> coefficients_;
  static_assert(std::atomic<Coefficients>::is_always_lock_free);
};

/// The ramp with which effects fade in and out: a time constant of 20 ms.
class FxDezipperControl : public DezipperControlBase {
 public:
  FxDezipperControl() : DezipperControlBase(0.02) {}
};
