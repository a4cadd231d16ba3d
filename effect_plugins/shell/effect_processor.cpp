/*
 * Gives effects their stereo buses, their saved state and the makers of their parameters. The
 * state goes out as XML in a binary wrapper and comes back only if the wrapper and the root's tag
 * fit. The two skewed ranges pair a function from knob position to value with its inverse; whoever
 * changes one must change the other, or knobs and saved values drift apart.
 */
#include "effect_plugins/shell/effect_processor.h"

#include <algorithm>
#include <cmath>

EffectProcessor::EffectProcessor(juce::String name,
                                 juce::AudioProcessorValueTreeState::ParameterLayout layout)
    : PlainProcessor(BusesProperties()
                         .withInput("Input", juce::AudioChannelSet::stereo(), true)
                         .withOutput("Output", juce::AudioChannelSet::stereo(), true)),
      parameters(*this, nullptr, "Parameters", std::move(layout)),
      name_(std::move(name)) {}

bool EffectProcessor::isBusesLayoutSupported(const BusesLayout& layout) const {
  // A host that offers mono or surround on the main buses is refused, so processing can count on
  // two channels.
  return layout.getMainInputChannelSet() == juce::AudioChannelSet::stereo() &&
         layout.getMainOutputChannelSet() == juce::AudioChannelSet::stereo();
}

void EffectProcessor::getStateInformation(juce::MemoryBlock& state) {
  copyXmlToBinary(*parameters.copyState().createXml(), state);
}

void EffectProcessor::setStateInformation(const void* data, int size) {
  const auto xml = getXmlFromBinary(data, size);
  // The XML is null when the data has no such wrapper, so that is tested before the tag is read.
  if (xml && xml->hasTagName(parameters.state.getType()))
    parameters.replaceState(juce::ValueTree::fromXml(*xml));
}

// A restored state may name any value: outside the range its position would be no number.
juce::NormalisableRange<float> squareRange(float least, float most) {
  // From 1.5 to 4.5 the middle of the knob gives 1.5 + 3 * 0.25 = 2.25, and the inverse leads
  // back: sqrt(0.75 / 3) = 0.5.
  return {least, most,
          [](float from, float to, float position) { return from + (to - from) * position * position; },
          [](float from, float to, float value) {
            return std::sqrt((std::clamp(value, from, to) - from) / (to - from));
          }};
}

juce::NormalisableRange<float> exponentialRange(float least, float most) {
  // From 0.1 to 10 the middle gives 0.1 * sqrt(100) = 1. `least` must be above 0 and differ from
  // `most`, since the logarithm of their quotient is a divisor.
  return {least, most,
          [](float from, float to, float position) { return from * std::pow(to / from, position); },
          [](float from, float to, float value) {
            return std::log(std::clamp(value, from, to) / from) / std::log(to / from);
          }};
}

std::unique_ptr<juce::AudioParameterFloat> floatParameter(const char* id,
                                                          juce::NormalisableRange<float> range,
                                                          float defaultValue, const char* unit) {
  auto attributes = juce::AudioParameterFloatAttributes().withLabel(juce::String::fromUTF8(unit));
  // Ranges made from functions have interval 0, so their values can have many digits; the text
  // shows one decimal. Stepped ranges keep JUCE's own text.
  if (range.interval == 0)
    attributes =
        attributes.withStringFromValueFunction([](float value, int) { return juce::String(value, 1); });
  return std::make_unique<juce::AudioParameterFloat>(juce::ParameterID(id, 1), id, std::move(range),
                                                     defaultValue, attributes);
}

std::unique_ptr<juce::AudioParameterBool> switchParameter(const char* id) {
  return std::make_unique<juce::AudioParameterBool>(juce::ParameterID(id, 1), id, false);
}
