#pragma once

#include <array>

#include "effect_plugins/brivel/exciter.h"
#include "effect_plugins/shell/effect_processor.h"

/// The exciter and low-end enhancer as a host sees it: "param1" band tuning, "param2" harmonics, "param3" low
/// end, "param4" low-end tuning, "param5" leaves the sound untouched.
class BrivelProcessor : public EffectProcessor {
 public:
  BrivelProcessor();

  void prepareToPlay(double rate, int blockSize) override;
  void processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) override;
  juce::AudioProcessorEditor* createEditor() override;

 private:
  void updateDspParameters();

  std::array<std::atomic<float>*, 5> values_;
  std::array<ExciterState, 2> channels_;
};
