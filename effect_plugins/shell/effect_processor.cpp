#include "effect_plugins/shell/effect_processor.h"

EffectProcessor::EffectProcessor(juce::String name,
                                 juce::AudioProcessorValueTreeState::ParameterLayout layout)
    : PlainProcessor(BusesProperties()
                         .withInput("Input", juce::AudioChannelSet::stereo(), true)
                         .withOutput("Output", juce::AudioChannelSet::stereo(), true)),
      parameters(*this, nullptr, "Parameters", std::move(layout)),
      name_(std::move(name)) {}

bool EffectProcessor::isBusesLayoutSupported(const BusesLayout& layout) const {
  return layout.getMainInputChannelSet() == juce::AudioChannelSet::stereo() &&
         layout.getMainOutputChannelSet() == juce::AudioChannelSet::stereo();
}

void EffectProcessor::getStateInformation(juce::MemoryBlock& state) {
  copyXmlToBinary(*parameters.copyState().createXml(), state);
}

void EffectProcessor::setStateInformation(const void* data, int size) {
  const auto xml = getXmlFromBinary(data, size);
  if (xml && xml->hasTagName(parameters.state.getType()))
    parameters.replaceState(juce::ValueTree::fromXml(*xml));
}

std::unique_ptr<juce::AudioParameterFloat> floatParameter(const char* id,
                                                          juce::NormalisableRange<float> range,
                                                          float defaultValue, const char* unit) {
  auto attributes = juce::AudioParameterFloatAttributes().withLabel(juce::String::fromUTF8(unit));
  if (range.interval == 0)
    attributes =
        attributes.withStringFromValueFunction([](float value, int) { return juce::String(value, 1); });
  return std::make_unique<juce::AudioParameterFloat>(juce::ParameterID(id, 1), id, std::move(range),
                                                     defaultValue, attributes);
}

std::unique_ptr<juce::AudioParameterBool> switchParameter(const char* id) {
  return std::make_unique<juce::AudioParameterBool>(juce::ParameterID(id, 1), id, false);
}
