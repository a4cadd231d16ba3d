#pragma once

#include "effect_plugins/fx/plain_processor.h"

/// What both effects answer to a host: stereo in and out, one program, no latency, and a state that is their
/// parameters' plain values as XML.
class EffectProcessor : public PlainProcessor {
 public:
  EffectProcessor(juce::String name, juce::AudioProcessorValueTreeState::ParameterLayout layout);

  const juce::String getName() const override { return name_; }
  bool isBusesLayoutSupported(const BusesLayout& layout) const override;
  bool hasEditor() const override { return true; }
  void getStateInformation(juce::MemoryBlock& state) override;
  /// Data that isn't a state of such an effect changes nothing.
  void setStateInformation(const void* data, int size) override;

  juce::AudioProcessorValueTreeState parameters;

 private:
  juce::String name_;
};

/// A range whose lower part gets more of the knob's way.
juce::NormalisableRange<float> squareRange(float least, float most);
/// Equal turns of the knob multiply the value by equal factors.
juce::NormalisableRange<float> exponentialRange(float least, float most);

/// A parameter whose id is its name. With a skew the steps are free.
std::unique_ptr<juce::AudioParameterFloat> floatParameter(const char* id,
                                                          juce::NormalisableRange<float> range,
                                                          float defaultValue, const char* unit);
std::unique_ptr<juce::AudioParameterBool> switchParameter(const char* id);
