/*
 * A stereo compressor with feedback: it measures the sample before, already turned down, and
 * derives from the louder channel one gain for both, which it applies to sound delayed by four
 * samples. Settings arrive at the start of a block, where each pending value becomes a parameter
 * value, then an 8-bit control, then a coefficient. The mode, read once after that, decides
 * whether the block is compressed, crossfaded or passed through. Detector, delay and envelopes
 * carry over from block to block.
 */
#include "effect_plugins/marlisk/dravelor_dsp_process.h"

#include <algorithm>
#include <cmath>

#include "effect_plugins/fx/fx_parameter.h"
#include "effect_plugins/marlisk/dravelor_tables.h"

namespace {

constexpr float unit = 1.0f / 2147483648.0f;  // The tables count in fractions of 2^31.
constexpr float curveEnd = 0.49999904632568359375f;

/// An effect parameter whose setter takes an 8-bit control value.
class DravelorParameter : public FxParameter {
 public:
  // Rounds down, so that 0.5 becomes 127. Values have to lie between 0 and 1: 1.01 would give 257
  // and wrap around to 1.
  DravelorParameter(juce::String name, std::function<void(uint8_t)> onChange)
      : FxParameter(std::move(name),
                    [onChange = std::move(onChange)](float value) { onChange(uint8_t(int(value * 255))); }) {}
};

/// A sample that is no number would stay in the feedback for good.
float finite(float sample) { return std::isfinite(sample) ? sample : 0; }

}  // namespace

DravelorDspProcess::DravelorDspProcess(ParameterSignalBundle& settings)
    : FxBase("Dravelor"),
      enabled_(settings.enabled),
      threshold_(settings.threshold),
      attack_(settings.attack),
      release_(settings.release),
      gain_(settings.gain),
      ratio_(settings.ratio) {
  dravelorTables();  // Made here, not on the audio thread.
  const auto add = [this](const char* name, std::function<void(uint8_t)> set) {
    // The processor owns the parameter once it is added. The bindings whose slots hold the raw
    // pointer are members of this class and go before the base class that deletes it.
    auto* parameter = new DravelorParameter(name, std::move(set));
    addParameter(parameter);
    return parameter;
  };
  auto* threshold = add("Threshold", [this](uint8_t control) { setThreshold(control); });
  auto* attack = add("Attack", [this](uint8_t control) { setAttack(control); });
  auto* release = add("Release", [this](uint8_t control) { setRelease(control); });
  auto* gain = add("Gain", [this](uint8_t control) { setGain(control); });
  auto* ratio = add("Ratio", [this](uint8_t control) { setRatio(control); });
  // The request starts out as true, so this is a change: the target drops to 0 while the gain is
  // still 1, all of it untouched sound.
  bypassRequested.set(false);  // Fades in from the start.

  auto* bypass = getBypassParameter();
  enabled_.delivered.connect([bypass](bool enabled) { bypass->setValue(enabled ? 0.0f : 1.0f); });
  // From -60 to 0 dB onto 0 to 1: -30 dB gives 0.5 and control 127.
  threshold_.delivered.connect([threshold](float decibels) { threshold->setValue((decibels + 60) / 60); });
  // Logarithmic from 0.1 to 10 ms, with 1 ms in the middle. The release does the same from 5 to
  // 200 ms.
  attack_.delivered.connect(
      [attack](float ms) { attack->setValue(std::log10(ms / 0.1f) / std::log10(100.0f)); });
  release_.delivered.connect(
      [release](float ms) { release->setValue(std::log10(ms / 5) / std::log10(40.0f)); });
  gain_.delivered.connect([gain](float decibels) { gain->setValue(decibels / 9); });
  // Covers 1.5 to 4.5, finer at the low end: 2.25 already gives 0.5. Below 1.5 there is no root.
  ratio_.delivered.connect([ratio](float toOne) { ratio->setValue(std::sqrt((toOne - 1.5f) / 3)); });
}

void DravelorDspProcess::setThreshold(uint8_t control) {
  // Read backwards: control 255, which is 0 dB, takes entry 0.
  thresholdScale = float(dravelorTables().threshold[255 - control]) * unit;
}
void DravelorDspProcess::setAttack(uint8_t control) {
  attackCoefficient = float(dravelorTables().attack[control]) * unit;
}
void DravelorDspProcess::setRelease(uint8_t control) {
  releaseCoefficient = float(dravelorTables().release[control]) * unit;
}
void DravelorDspProcess::setGain(uint8_t control) {
  makeupGain = float(dravelorTables().gain[control]) * unit;
}
void DravelorDspProcess::setRatio(uint8_t control) {
  // Reaches 255/256 at most, the very 0.99609375 from which computeGain subtracts it, so that full
  // control leaves no linear part.
  ratioBlend = float(control) / 256;
  highBandMix = float(control + 255) / 512 * 0.04107666015625f;
}

void DravelorDspProcess::applyPendingChanges() {
  // The first call delivers every setting, as bindings start out pending. Until then the
  // coefficients are 0.
  enabled_.deliverPending();
  threshold_.deliverPending();
  attack_.deliverPending();
  release_.deliverPending();
  gain_.deliverPending();
  ratio_.deliverPending();
}

inline float DravelorDspProcess::computeGain(float level, Envelopes& envelopes) const {
  // Clamped first, since converting a float beyond the integer's range is undefined. Level 1
  // becomes 2^31 and so index 8192.
  const auto fixed = int64_t(std::clamp(level * 2147483648.0f, -2147483648.0f, 4294967296.0f));
  const uint32_t index = uint32_t(fixed) >> 18;  // From level 2 on it begins at 0 again.
  const float curve = index < detectorCurve.size() ? detectorCurve[index] : curveEnd;

  // Not a smooth limit but a jump: level 0.03125 gives 0.5, anything above it about 1.125.
  const float linear = (level > 0.03125f ? 0.0703115463256836f : level) * 16;
  const float detected = linear * (0.99609375f - ratioBlend) + ratioBlend * curve;

  // Above the envelope the attack applies, otherwise the release.
  const float speed = detected > envelopes.fast ? attackCoefficient : releaseCoefficient;
  envelopes.fast += (detected - envelopes.fast) * speed;
  const float slow = detected * 0.125f;
  // Rises at a quarter of the fast envelope's current speed but falls by a tiny share, taking
  // about 35,000 samples to lose 63%. This keeps the gain down after long loud passages.
  const float slowSpeed = slow > envelopes.slow ? speed * 0.25f : 0.0000283718109130859375f;
  envelopes.slow += (slow - envelopes.slow) * slowSpeed;
  // For a steady level the slow part settles at an eighth of it, so the sum comes to about 1.54
  // times the detected value.
  return envelopes.slow * 4.3251953125f + envelopes.fast;
}

float DravelorDspProcess::computeGain(float level) { return computeGain(level, envelopes_); }

float DravelorStereoDspProcess::Channel::detect(float thresholdScale) {
  const float heard = thresholdScale * feedback;
  // Following the slow average and subtracting it makes a high-pass: a constant offset doesn't
  // count as level.
  detectorLow += (heard - detectorLow) * 0.01171875f;
  return std::abs(heard - detectorLow);
}

float DravelorStereoDspProcess::Channel::output(float in, float gain, float highBandMix, float makeupGain) {
  feedback = in * gain;
  // Taken before the shift overwrites it. A sample put in front comes out four calls later.
  const float late = delay.back();
  // Backwards because the ranges overlap: copying from the front would spread the first sample
  // over the whole delay.
  std::copy_backward(delay.begin(), delay.end() - 1, delay.end());
  delay.front() = in;
  outputLow += (late - outputLow) * 0.625f;
  // The high band is added without the gain, so that some of it remains however far the rest is
  // turned down.
  const float mixed = (late - outputLow) * highBandMix + late * gain;
  // Amounts to mixed * (1 + 2 * makeupGain): 0.5 doubles the sound.
  return mixed + mixed * makeupGain + mixed * makeupGain;
}

inline void DravelorStereoDspProcess::step(Memory& memory, float& left, float& right) const {
  const float level = std::max(memory.left.detect(thresholdScale), memory.right.detect(thresholdScale));
  // computeGain returns the reduction, so what is left of 1 is the factor.
  const float gain = 1 - computeGain(level, memory.envelopes);
  left = memory.left.output(left, gain, highBandMix, makeupGain);
  right = memory.right.output(right, gain, highBandMix, makeupGain);
}

void DravelorStereoDspProcess::keep(const Memory& memory) {
  left_ = memory.left;
  right_ = memory.right;
  envelopes_ = memory.envelopes;
}

void DravelorStereoDspProcess::processStereo(const float* inLeft, const float* inRight, float* outLeft,
                                             float* outRight, int samples) {
  Memory memory = remember();
  for (int i = 0; i < samples; ++i) {
    float left = finite(inLeft[i]), right = finite(inRight[i]);
    step(memory, left, right);
    outLeft[i] = left;
    outRight[i] = right;
  }
  keep(memory);
}

void DravelorStereoDspProcess::processStereoTransition(const float* inLeft, const float* inRight,
                                                       float* outLeft, float* outRight, int samples) {
  const auto by = dezipper.coefficients();
  Memory memory = remember();
  for (int i = 0; i < samples; ++i) {
    // One step per sample for both channels. The compressor hears the full input throughout; only
    // its output is faded.
    if (dezipper.gain != dezipper.target.get()) dezipper.step(by);
    const float dry = dezipper.gain, wet = 1 - dry;
    const float dryLeft = finite(inLeft[i]), dryRight = finite(inRight[i]);
    float left = dryLeft, right = dryRight;
    step(memory, left, right);
    outLeft[i] = left * wet + dryLeft * dry;
    outRight[i] = right * wet + dryRight * dry;
  }
  keep(memory);
  // After the loop, when the gain has moved. A new mode counts from the next block on, as this one
  // has already read its own.
  endTransitionWhenThere();
}

void DravelorStereoDspProcess::prepareToPlay(double rate, int blockSize) {
  setPlayConfigDetails(2, 2, rate, blockSize);
  FxBase::prepareToPlay(rate, blockSize);
}

void DravelorStereoDspProcess::processBlock(Buffer& buffer, juce::MidiBuffer&) {
  // Decaying envelopes and filters drift into denormal numbers, which many processors handle
  // slowly.
  const juce::ScopedNoDenormals noDenormals;
  // Before the mode is read, so that a switched bypass starts its crossfade in this very block.
  applyPendingChanges();
  switch (processingMode.load()) {
    case BypassMode::Active:
      return processActive(buffer);
    case BypassMode::Transition:
      return processTransition(buffer);
    // Lands in the empty overload of Bypassable: in place, the untouched sound is already there.
    default:
      return processBypassed(buffer);
  }
}

void DravelorStereoDspProcess::process(const Buffer& input, Buffer& output, juce::MidiBuffer&) {
  const juce::ScopedNoDenormals noDenormals;
  applyPendingChanges();
  switch (processingMode.load()) {
    case BypassMode::Active:
      return processActive(input, output);
    case BypassMode::Transition:
      return processTransition(input, output);
    default:
      return processBypassed(input, output);
  }
}

void DravelorStereoDspProcess::processActive(Buffer& buffer) { processActive(buffer, buffer); }
void DravelorStereoDspProcess::processTransition(Buffer& buffer) { processTransition(buffer, buffer); }

void DravelorStereoDspProcess::processActive(const Buffer& input, Buffer& output) {
  processStereo(input.getReadPointer(0), input.getReadPointer(1), output.getWritePointer(0),
                output.getWritePointer(1), input.getNumSamples());
}

void DravelorStereoDspProcess::processTransition(const Buffer& input, Buffer& output) {
  processStereoTransition(input.getReadPointer(0), input.getReadPointer(1), output.getWritePointer(0),
                          output.getWritePointer(1), input.getNumSamples());
}

void DravelorStereoDspProcess::processBypassed(const Buffer& input, Buffer& output) {
  // Neither the detector nor the delay is fed while bypassed; a later fade-in goes on from the
  // memory as it was.
  if (&input == &output) return;
  for (int channel = 0; channel < 2; ++channel)
    output.copyFrom(channel, 0, input, channel, 0, input.getNumSamples());
}
