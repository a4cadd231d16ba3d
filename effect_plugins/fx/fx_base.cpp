/*
 * Gives every effect a bypass parameter and hands the host's rate and block size to setters that
 * subclasses can override.
 */
#include "effect_plugins/fx/fx_base.h"

#include "effect_plugins/fx/fx_parameter.h"

FxBase::FxBase(juce::String name) : name_(std::move(name)) {
  // Added before any parameter of a subclass, hence the first, as getBypassParameter expects.
  addParameter(new FxParameter("Bypass", [this](float value) { bypassRequested.set(value > 0.5f); }));
}

void FxBase::prepareToPlay(double rate, int blockSize) {
  setSampleRate(rate);
  setMaximumBlockSize(blockSize);
}

void FxBase::processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) {
  process(buffer, buffer, midi);
}

juce::AudioProcessorParameter* FxBase::getBypassParameter() const { return getParameters().getFirst(); }

void FxBase::setSampleRate(double rate) {
  if (rate != 0) dezipper.setSampleRate(rate);
}
