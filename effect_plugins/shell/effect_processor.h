#pragma once

#include "effect_plugins/juce_headers.h"

/// What both effects answer to a host: stereo in and out, one program, no latency, and a state that is their
/// parameters' plain values as XML.
class EffectProcessor : public juce::AudioProcessor {
 public:
  EffectProcessor(juce::String name, juce::AudioProcessorValueTreeState::ParameterLayout layout);

  const juce::String getName() const override { return name_; }
  bool isBusesLayoutSupported(const BusesLayout& layout) const override;
  void releaseResources() override {}
  bool hasEditor() const override { return true; }
  double getTailLengthSeconds() const override { return 0; }
  bool acceptsMidi() const override { return false; }
  bool producesMidi() const override { return false; }
  int getNumPrograms() override { return 1; }
  int getCurrentProgram() override { return 0; }
  void setCurrentProgram(int) override {}
  const juce::String getProgramName(int) override { return {}; }
  void changeProgramName(int, const juce::String&) override {}
  void getStateInformation(juce::MemoryBlock& state) override;
  /// Data that isn't a state of such an effect changes nothing.
  void setStateInformation(const void* data, int size) override;

  juce::AudioProcessorValueTreeState parameters;

 private:
  juce::String name_;
};

/// A parameter whose id is its name. With a skew the steps are free.
std::unique_ptr<juce::AudioParameterFloat> floatParameter(const char* id,
                                                          juce::NormalisableRange<float> range,
                                                          float defaultValue, const char* unit);
std::unique_ptr<juce::AudioParameterBool> switchParameter(const char* id);
