#include "backend/voices/heard_voices.h"

#include <algorithm>
#include <cmath>

#include "backend/speech/moonshine.h"

void addVoices(std::vector<VoicePrint>& prints, const QList<SpokenWord>& words,
               const OnnxModel::Tensor& states) {
  static const OnnxModel network({}, QStringLiteral(":/voices.onnx"));
  constexpr size_t width = 1 + VoicePrint::heardSize;
  const OnnxModel::Tensor result = network.run({"states"}, {states}, {"voices"})[0];
  const std::span<const float> voices = OnnxModel::floatsOf(result);
  const auto stateAt = [&](qint64 ms) {
    const double at = std::ceil(Moonshine::stateAt(double(ms * kSpeechSamplesPerMs)));
    return size_t(std::clamp(at, 0.0, double(voices.size() / width)));
  };
  for (size_t i = 0; i < prints.size(); i++)
    for (size_t state = stateAt(words[qsizetype(i)].start); state < stateAt(words[qsizetype(i)].end);
         state++) {
      const auto voice = voices.subspan(state * width, width);
      prints[i].weight += voice[0];
      for (size_t k = 0; k < prints[i].heard.size(); k++) prints[i].heard[k] += voice[k + 1];
    }
}
