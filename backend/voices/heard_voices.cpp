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
