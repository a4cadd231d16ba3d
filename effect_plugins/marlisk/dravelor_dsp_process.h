#pragma once

#include <array>

#include "effect_plugins/fx/fx_base.h"
#include "effect_plugins/fx/parameter_binding.h"
#include "effect_plugins/marlisk/parameter_signal_bundle.h"

/// The compressor's settings and its gain computer. Controls are 8-bit values.
class DravelorDspProcess : public FxBase {
 public:
  /// The bundle must outlive it.
  explicit DravelorDspProcess(ParameterSignalBundle& settings);

  void setThreshold(uint8_t control);
  void setAttack(uint8_t control);
  void setRelease(uint8_t control);
  void setGain(uint8_t control);
  void setRatio(uint8_t control);

  void applyPendingChanges() override;

  /// One step: the gain reduction for a detector level of 0 or more.
  float computeGain(float level);

  float thresholdScale = 0;
  float attackCoefficient = 0;
  float releaseCoefficient = 0;
  float makeupGain = 0;
  float ratioBlend = 0;
  float highBandMix = 0;

 protected:
  struct Envelopes {
    float fast = 0;
    float slow = 0;
  };
  float computeGain(float level, Envelopes& envelopes) const;

  Envelopes envelopes_;

 private:
  ParameterBinding<bool> enabled_;
  ParameterBinding<float> threshold_, attack_, release_, gain_, ratio_;
};

/// The stereo compressor: both channels are turned down together.
class DravelorStereoDspProcess : public DravelorDspProcess {
 public:
  using DravelorDspProcess::DravelorDspProcess;

  void prepareToPlay(double rate, int blockSize) override;
  void process(const Buffer& input, Buffer& output, juce::MidiBuffer& midi) override;
  void processBlock(Buffer& buffer, juce::MidiBuffer& midi) override;

  void processActive(Buffer& buffer) override;
  void processTransition(Buffer& buffer) override;
  void processActive(const Buffer& input, Buffer& output) override;
  void processTransition(const Buffer& input, Buffer& output) override;
  void processBypassed(const Buffer& input, Buffer& output) override;
  using Bypassable::processBypassed;

  /// The outputs may be the inputs.
  void processStereo(const float* inLeft, const float* inRight, float* outLeft, float* outRight, int samples);
  void processStereoTransition(const float* inLeft, const float* inRight, float* outLeft, float* outRight,
                               int samples);

 private:
  struct Channel {
    float detectorLow = 0;
    float feedback = 0;
    std::array<float, 4> delay{};  ///< the newest first
    float outputLow = 0;

    float detect(float thresholdScale);
    float output(float in, float gain, float highBandMix, float makeupGain);
  };
  /// What a step leaves for the next one. A block works on a copy, which stays in registers.
  struct Memory {
    Channel left, right;
    Envelopes envelopes;
  };
  /// Turns one sample of both channels into its processed form.
  void step(Memory& memory, float& left, float& right) const;
  Memory remember() const { return {left_, right_, envelopes_}; }
  void keep(const Memory& memory);

  Channel left_, right_;
};
