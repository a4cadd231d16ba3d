/*
 * Gives each frame of a speech its cepstrum, its level in decibels and its pitch in semitones
 * above 1 Hz, 0 where there is no voice. The constructor works all of it out at once; the other
 * methods only look frames up, so they need no order and change nothing. Pitch comes from a search
 * over the whole sound, so that a single misleading frame doesn't easily make it leap.
 */
#include "backend/speaking/analysed_speech.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <numeric>

#include "backend/speech/cepstra.h"
#include "backend/speech/speech_sounds.h"

namespace {

constexpr qint64 kFrameStep = kMsPerFrame * kSpeechSamplesPerMs, kFrameMiddle = 205;  // samples

constexpr int kStep = 4;                      // A quarter of the samples tells the pitch.
constexpr int kShortest = 10, kLongest = 62;  // 400 to 65 Hz
// A state is a lag less kShortest, 0 to 52, and 53 stands for no voice: 54 in all, which fit a
// quint8.
constexpr int kLags = kLongest - kShortest + 1, kUnvoiced = kLags, kStates = kLags + 1;
constexpr int kWindow = 140, kReach = kWindow + kLongest;
constexpr float kHiss = 0.1f;  // What hisses has less of its power below, where pitch is sought.
constexpr float kVoiced = 0.5f, kLongerPrice = 0.1f, kLeapPrice = 1.2f, kVoicingPrice = 0.2f;

float product(const float* one, const float* other) {
  return std::transform_reduce(one, one + kWindow, other, 0.f);
}

SpeechView frameOf(SpeechView sound, size_t frame) {
  const SpeechView rest = sound.subspan(frame * kFrameStep);
  return rest.first(std::min<size_t>(2 * kFrameMiddle, rest.size()));
}

template <class Sample>
float powerOf(std::span<Sample> sound) {
  // Starting at 1 makes silence 0 dB rather than the logarithm of 0.
  float power = 1;
  for (const Sample sample : sound) power += float(sample) * float(sample) / float(sound.size());
  return power;
}

/// How much the sound is like itself a bit later, for each lag and one more on either side.
void compare(const float* sound, float* likeness) {
  for (int lag = kShortest - 1; lag <= kLongest + 1; lag++) {
    const float* const one = sound + (kReach - kWindow - lag) / 2;  // Both lie around the same middle.
    const float* const other = one + lag;
    *likeness++ = product(one, other) / std::sqrt(product(one, one) * product(other, other) + 1);
  }
}

/// The best way through all lags.
std::vector<float> pitchOf(SpeechView sound, size_t count) {
  std::vector<float> small(sound.size() / kStep + 2 * kReach);
  for (size_t i = 0; i < sound.size() / kStep; i++)
    for (size_t j = 0; j < 2 * kStep; j++)
      small[i + kReach] += sound[std::min(i * kStep + j, sound.size() - 1)] / (2.f * kStep);
  std::vector<float> likeness(count * (kLags + 2)), scores(kStates), next(kStates);
  std::vector<quint8> earlier(count * kStates);
  for (size_t frame = 0; frame < count; frame++) {
    float* const here = &likeness[frame * (kLags + 2)];
    // The padding puts a frame's middle kReach further on, and compare looks around the place
    // kReach / 2 behind its start, so half of kReach is left to add.
    compare(&small[(frame * kFrameStep + kFrameMiddle) / kStep + kReach / 2], here);
    const SpeechView all = frameOf(sound, frame);
    const float below =
        powerOf(std::span(small).subspan(frame * kFrameStep / kStep + kReach, all.size() / kStep));
    // If a tenth of the power lies below, the likeness is halved: 0.1 / (0.1 + 0.1).
    for (int i = 0; i < kLags + 2; i++) here[i] *= below / (below + kHiss * powerOf(all));
    for (int state = 0; state < kStates; state++) {
      float best = std::numeric_limits<float>::lowest();
      const auto comeFrom = [&](int from, float price) {
        if (scores[size_t(from)] - price <= best) return;
        best = scores[size_t(from)] - price;
        earlier[frame * kStates + size_t(state)] = quint8(from);
      };
      comeFrom(kUnvoiced, state == kUnvoiced ? 0 : kVoicingPrice);
      // A lag of 40 may change by 9 at most from one frame to the next, and a change of 4 costs
      // 1.2 * 4 / 40 = 0.12. Voice may begin or end at any lag.
      const int lag = state + kShortest, reach = state == kUnvoiced ? kLags : lag / 5 + 1;
      for (int from = std::max(0, state - reach); from < std::min(kLags, state + reach + 1); from++)
        comeFrom(from, state == kUnvoiced ? kVoicingPrice
                                          : kLeapPrice * float(std::abs(from - state)) / float(lag));
      // What hums is always like itself a little later, without a period.
      const bool isPeriod = state != kUnvoiced && here[state + 1] >= std::max(here[state], here[state + 2]);
      // Voice at a lag of 31 needs a likeness above 0.55 to gain more than no voice does. Longer
      // lags cost more because a sound is about as much like itself after two periods as after
      // one.
      next[size_t(state)] = best + (state == kUnvoiced ? kVoiced : 0) +
                            (isPeriod ? here[state + 1] - kLongerPrice * float(lag) / kLongest : 0);
    }
    std::swap(scores, next);
  }
  std::vector<float> pitch(count);
  size_t state = size_t(std::ranges::max_element(scores) - scores.begin());
  for (size_t frame = count; frame-- > 0; state = earlier[frame * kStates + state]) {
    if (state == kUnvoiced) continue;
    const float* const at = &likeness[frame * (kLags + 2) + state + 1];
    const float curve = at[-1] - 2 * at[0] + at[1];
    // A parabola through the three values finds the peak between whole lags: 0.8, 0.9 and 0.86
    // give 0.06 / 0.14 / 2, about 0.21 of a lag.
    const float off = curve < 0 ? std::clamp((at[-1] - at[1]) / curve / 2, -0.5f, 0.5f) : 0;
    pitch[frame] = 12 * std::log2(float(kSpeechRate) / kStep / (float(state) + kShortest + off));
  }
  return pitch;
}

}  // namespace

float medianOf(std::vector<float> values) {
  if (values.empty()) return 0;
  // Of an even number it is the upper one of the middle two: 3 of 1, 2, 3, 4.
  const auto middle = values.begin() + std::ssize(values) / 2;
  std::ranges::nth_element(values, middle);
  return *middle;
}

AnalysedSpeech::AnalysedSpeech(SpeechSamples sound) : sound_(std::move(sound)) {
  const std::vector<float> cepstra = levelledCepstra(sound_);
  const size_t count = cepstra.size() / kWidth;
  frames_.resize(std::max<size_t>(count, 1));  // A short sound has none.
  const std::vector<float> pitch = pitchOf(sound_, frames_.size());
  for (size_t d = 0; d < kWidth; d++) {
    // Each coefficient is scaled to a mean square of about 1, so that none outweighs the others in
    // a distance. The tiny start avoids a division by zero.
    double squares = 1e-6;
    for (size_t i = 0; i < count; i++) squares += cepstra[i * kWidth + d] * cepstra[i * kWidth + d];
    const auto scale = float(std::sqrt(double(count) / squares));
    for (size_t i = 0; i < count; i++) frames_[i].cepstrum[d] = cepstra[i * kWidth + d] * scale;
  }
  for (size_t i = 0; i < frames_.size(); i++) {
    frames_[i].level = 10 * std::log10(powerOf(frameOf(sound_, i)));
    frames_[i].pitch = pitch[i];
  }
}

const AnalysedSpeech::Frame& AnalysedSpeech::at(double ms) const {
  const double frame = (ms * kSpeechSamplesPerMs - kFrameMiddle) / kFrameStep;
  // Rounds to the nearest frame. A time before the first or after the last gets that one.
  return frames_[size_t(std::clamp(frame + 0.5, 0.0, double(frames_.size() - 1)))];
}

std::vector<float> AnalysedSpeech::pitchesBetween(double from, double to) const {
  std::vector<float> pitches;
  for (double ms = from; ms <= to; ms += kMsPerFrame)
    if (const float pitch = at(ms).pitch; pitch > 0) pitches.push_back(pitch);
  return pitches;
}

float AnalysedSpeech::levelBetween(double from, double to) const {
  // Only voiced frames count. Without any the result is 0, so a level above 0 tells that there was
  // voice.
  float power = 1, count = 1;
  for (double ms = from; ms <= to; ms += kMsPerFrame)
    if (const Frame& frame = at(ms); frame.pitch > 0) power += std::pow(10.f, frame.level / 10), count++;
  return 10 * std::log10(power / count);
}

double AnalysedSpeech::periodAt(double ms) const {
  const float pitch = at(ms).pitch;
  // In samples at kSpeechRate: 100 Hz, about 79.7 semitones, gives 160.
  return pitch > 0 ? kSpeechRate / std::exp2(double(pitch) / 12) : 0;
}
