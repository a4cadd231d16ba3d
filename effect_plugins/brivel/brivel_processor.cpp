/*
 * Turns the host's float parameters into 8-bit controls and runs two channels of float sound
 * through the fixed-point exciter. The controls are computed afresh for each block and written to
 * both channel states, so the channels differ only in their sound. Preparing clears those states,
 * after which the settings have to be written again.
 */
#include "effect_plugins/brivel/brivel_processor.h"

#include <algorithm>
#include <cmath>

#include "effect_plugins/brivel/brivel_editor.h"

namespace {

juce::AudioProcessorValueTreeState::ParameterLayout createParameterLayout() {
  return {floatParameter("param1", squareRange(600, 5000), 3500, "Hz"),
          floatParameter("param2", {0, 100, 1}, 55, "%"), floatParameter("param3", {0, 100, 1}, 55, "%"),
          floatParameter("param4", squareRange(60, 312), 90, "Hz"), switchParameter("param5")};
}

// The root undoes the square of the range: 3500 between 600 and 5000 is 0.659 of the way, its root
// 0.812, times 255 gives 207.
uint8_t tuningControl(float value, float least, float most) {
  return uint8_t(std::sqrt(std::clamp((value - least) / (most - least), 0.0f, 1.0f)) * 255);
}

uint8_t amountControl(float percent) { return uint8_t(std::clamp(percent, 0.0f, 100.0f) * 2.55f); }

int32_t toFixed(float sample) {
  if (!std::isfinite(sample)) return 0;
  const float scaled = std::clamp(sample, -1.0f, 1.0f) * 2147483648.0f;
  return scaled >= 2147483648.0f ? std::numeric_limits<int32_t>::max() : int32_t(scaled);
}

}  // namespace

BrivelProcessor::BrivelProcessor() : EffectProcessor("Brivel", createParameterLayout()) {
  for (size_t index = 0; index < values_.size(); ++index)
    values_[index] = parameters.getRawParameterValue("param" + juce::String(index + 1));
  // Reads through the pointers in values_, so it has to follow the loop that fills them.
  prepareToPlay(0, 0);
}

void BrivelProcessor::updateDspParameters() {
  const auto band = tuningControl(*values_[0], 600, 5000);
  const auto harmonics = amountControl(*values_[1]);
  const auto lowEnd = amountControl(*values_[2]);
  const auto lowTuning = tuningControl(*values_[3], 60, 312);
  for (auto& channel : channels_) {
    exciterSetParam1(channel, band);
    exciterSetParam2(channel, harmonics);
    exciterSetParam3(channel, lowEnd);
    exciterSetParam4(channel, lowTuning);
  }
}

void BrivelProcessor::prepareToPlay(double, int) {
  for (auto& channel : channels_) exciterInit(channel);
  updateDspParameters();
}

void BrivelProcessor::processBlock(juce::AudioBuffer<float>& buffer, juce::MidiBuffer&) {
  const juce::ScopedNoDenormals noDenormals;
  updateDspParameters();
  // The buffer already holds the input, so returning leaves it as the output; the filter states
  // stand still meanwhile.
  if (*values_[4] != 0) return;
  float* const sound[] = {buffer.getWritePointer(0), buffer.getWritePointer(1)};
  for (int i = 0; i < buffer.getNumSamples(); ++i)
    for (int channel = 0; channel < 2; ++channel)  // Side by side: the processor works on both at once.
      sound[channel][i] =
          float(exciterProcessSample(channels_[channel], toFixed(sound[channel][i]))) * (1 / 2147483648.0f);
}

juce::AudioProcessorEditor* BrivelProcessor::createEditor() { return new BrivelEditor(*this); }
