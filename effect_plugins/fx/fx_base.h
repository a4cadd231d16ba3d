#pragma once

#include "effect_plugins/fx/bypassable.h"
#include "effect_plugins/fx/plain_processor.h"

/// An effect that a plug-in's processor owns and calls. Its parameter 0 is "Bypass".
class FxBase : public PlainProcessor, public Bypassable {
 public:
  explicit FxBase(juce::String name);

  const juce::String getName() const override { return name_; }
  void prepareToPlay(double rate, int blockSize) override;
  void processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) override;
  juce::AudioProcessorParameter* getBypassParameter() const override;
  juce::AudioProcessorEditor* createEditor() override { return nullptr; }
  bool hasEditor() const override { return false; }
  void getStateInformation(juce::MemoryBlock&) override {}
  void setStateInformation(const void*, int) override {}

  virtual void process(const juce::AudioBuffer<float>&, juce::AudioBuffer<float>&, juce::MidiBuffer&) {}
  /// A rate of 0 changes nothing.
  virtual void setSampleRate(double rate);
  virtual void setMaximumBlockSize(int) {}
  /// Runs at the start of every block: parameter values from other threads arrive here.
  virtual void applyPendingChanges() {}

 private:
  juce::String name_;
};
