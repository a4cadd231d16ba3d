/*
 * Connects the host's parameters to the compressor. Five of them are copied into the settings that
 * the compressor was built on, at construction, on prepareToPlay and at the start of each block,
 * so a turned knob is heard from the next block on. The sixth decides per block whether the
 * compressor runs at all.
 */
#include "effect_plugins/marlisk/marlisk_processor.h"

#include "effect_plugins/marlisk/marlisk_editor.h"

namespace {

juce::AudioProcessorValueTreeState::ParameterLayout createParameterLayout() {
  return {floatParameter("param1", {-60, 0, 0.5f}, -20, "dB"),
          floatParameter("param2", squareRange(1.5f, 4.5f), 2, ":1"),
          floatParameter("param3", exponentialRange(0.1f, 10), 1, "ms"),
          floatParameter("param4", exponentialRange(5, 200), 20, "ms"),
          floatParameter("param5", {0, 9, 0.1f}, 2, "dB"),
          switchParameter("param6")};
}

}  // namespace

// The feeds keep raw pointers into `parameters` and `settings_`; both are constructed earlier, as
// a base class member and as a member declared before them.
MarliskProcessor::MarliskProcessor()
    : EffectProcessor("Marlisk", createParameterLayout()),
      feeds_{{{parameters.getRawParameterValue("param1"), &settings_.threshold},
              {parameters.getRawParameterValue("param2"), &settings_.ratio},
              {parameters.getRawParameterValue("param3"), &settings_.attack},
              {parameters.getRawParameterValue("param4"), &settings_.release},
              {parameters.getRawParameterValue("param5"), &settings_.gain}}},
      bypass_(parameters.getRawParameterValue("param6")) {
  settings_.enabled.set(true);
  syncParameters();
}

void MarliskProcessor::syncParameters() {
  for (const auto& feed : feeds_) feed.setting->set(feed.parameter->load());
}

void MarliskProcessor::prepareToPlay(double rate, int blockSize) {
  compressor_.prepareToPlay(rate, blockSize);
  compressor_.bypassRequested.set(false);
  syncParameters();
}

void MarliskProcessor::processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer& midi) {
  const juce::ScopedNoDenormals noDenormals;
  syncParameters();
  // When bypassed, the buffer keeps its input and the compressor's state stands still until the
  // switch is turned back.
  if (bypass_->load() == 0) compressor_.processBlock(buffer, midi);
}

juce::AudioProcessorEditor* MarliskProcessor::createEditor() { return new MarliskEditor(*this); }
