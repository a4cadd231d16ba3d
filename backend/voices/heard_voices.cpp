#include "backend/voices/heard_voices.h"

#include <algorithm>
#include <cmath>

#include "backend/speech/moonshine.h"

void addVoices(std::vector<VoicePrint>& prints, const QList<SpokenWord>& words,
               const OnnxModel::Tensor& states) {
  static const OnnxModel network({}, QStringLiteral(":/voices.onnx"));
  constexpr float kLeastWeight = 0.05f;
  constexpr size_t width = 1 + VoicePrint::heardSize;
  const OnnxModel::Tensor result = network.run({"states"}, {states}, {"voices"})[0];
  const std::span<const float> voices = OnnxModel::floatsOf(result);
  const auto stateAt = [&](qint64 ms) {
    const double at = std::ceil(Moonshine::stateAt(double(ms * kSpeechSamplesPerMs)));
    return size_t(std::clamp(at, 0.0, double(voices.size() / width)));
  };
  for (size_t i = 0; i < prints.size(); i++) {
    // Some sounds tell more of a voice than others.
    std::array<float, width> sums{};
    const size_t end = stateAt(words[qsizetype(i)].end);
    for (size_t state = stateAt(words[qsizetype(i)].start); state < end; state++)
      for (size_t k = 0; k < width; k++) sums[k] += voices[state * width + k];
    for (size_t k = 1; k < width; k++)
      prints[i].heard[k - 1] = float(prints[i].frames) * sums[k] / std::max(sums[0], kLeastWeight);
  }
}

void hearQuietVoices(std::vector<VoicePrint>& prints, const QList<SpokenWord>& words, SpeechView stretch) {
  constexpr qsizetype beside = 2;                   // words: one alone may be loud or quiet by chance
  constexpr double muchLouder = 18, mostGain = 30;  // dB
  if (words.isEmpty() || !Moonshine::installed()) return;
  const auto sampleAt = [&](qint64 ms) {
    return std::min(size_t(std::max<qint64>(0, ms)) * kSpeechSamplesPerMs, stretch.size());
  };
  std::vector<double> own, levels;
  for (const SpokenWord& word : words) {
    const size_t start = sampleAt(word.start);
    own.push_back(decibelsOf(stretch.subspan(start, std::max(start, sampleAt(word.end)) - start)));
  }
  for (qsizetype i = 0; i < words.size(); i++) {
    std::vector around(own.begin() + std::max<qsizetype>(0, i - beside),
                       own.begin() + std::min(words.size(), i + beside + 1));
    std::ranges::sort(around);
    levels.push_back(around[around.size() / 2]);
  }
  const auto [quietest, loudest] = std::ranges::minmax(levels);
  if (loudest - quietest < muchLouder) return;
  SpeechSamples even(stretch.begin(), stretch.end());
  size_t at = 0;
  for (qsizetype i = 0; i < words.size(); i++) {
    const double gain = std::pow(10, std::min(mostGain, loudest - levels[size_t(i)]) / 20);
    const size_t end =
        i + 1 < words.size() ? sampleAt((words[i].end + words[i + 1].start) / 2) : stretch.size();
    for (; at < end; at++) even[at] = qint16(std::clamp(even[at] * gain, -32768.0, 32767.0));
  }
  addVoices(prints, words, Moonshine::installed()->voiceStatesOf(even));
}
