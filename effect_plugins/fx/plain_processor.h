/*
 * Answers the questions of JUCE's AudioProcessor that these effects have no use for, so that
 * subclasses implement only the rest.
 */
#pragma once

#include "effect_plugins/juce_headers.h"

/// A processor without MIDI, programs or a tail.
class PlainProcessor : public juce::AudioProcessor {
 public:
  using AudioProcessor::AudioProcessor;

  void releaseResources() override {}
  double getTailLengthSeconds() const override { return 0; }
  bool acceptsMidi() const override { return false; }
  bool producesMidi() const override { return false; }
  // One and not 0, which some hosts handle badly.
  int getNumPrograms() override { return 1; }
  int getCurrentProgram() override { return 0; }
  void setCurrentProgram(int) override {}
  const juce::String getProgramName(int) override { return {}; }
  void changeProgramName(int, const juce::String&) override {}
};
