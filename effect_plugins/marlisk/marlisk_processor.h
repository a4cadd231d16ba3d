#pragma once

#include <array>

#include "effect_plugins/marlisk/dravelor_dsp_process.h"
#include "effect_plugins/shell/effect_processor.h"

/// The compressor as a host sees it: "param1" threshold, "param2" ratio, "param3" attack, "param4" release,
/// "param5" make-up gain, "param6" leaves the sound untouched.
class MarliskProcessor : public EffectProcessor {
 public:
  MarliskProcessor();

  void prepareToPlay(double rate, int blockSize) override;
  void processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) override;
  juce::AudioProcessorEditor* createEditor() override;

  const DravelorStereoDspProcess& compressor() const { return compressor_; }

 private:
  struct Feed {
    std::atomic<float>* parameter;
    ObservableValue<float>* setting;
  };
  void syncParameters();

  ParameterSignalBundle settings_;
  DravelorStereoDspProcess compressor_{settings_};
  std::array<Feed, 5> feeds_;
  std::atomic<float>* bypass_;
};
