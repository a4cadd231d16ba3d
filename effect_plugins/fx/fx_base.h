#pragma once

#include "effect_plugins/fx/bypassable.h"

/// An effect that a plug-in's processor owns and calls. Its parameter 0 is "Bypass".
class FxBase : public juce::AudioProcessor, public Bypassable {
 public:
  explicit FxBase(juce::String name);

  const juce::String getName() const override { return name_; }
  void prepareToPlay(double rate, int blockSize) override;
  void releaseResources() override {}
  void processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) override;
  juce::AudioProcessorParameter* getBypassParameter() const override;
  juce::AudioProcessorEditor* createEditor() override { return nullptr; }
  bool hasEditor() const override { return false; }
  double getTailLengthSeconds() const override { return 0; }
  bool acceptsMidi() const override { return false; }
  bool producesMidi() const override { return false; }
  int getNumPrograms() override { return 1; }
  int getCurrentProgram() override { return 0; }
  void setCurrentProgram(int) override {}
  const juce::String getProgramName(int) override { return {}; }
  void changeProgramName(int, const juce::String&) override {}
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
