#include "backend/speech/speech_sounds.h"

#include <algorithm>

#include "backend/speech/cepstra.h"
#include "backend/speech/moonshine.h"

namespace {

// In the order of the network's outputs.
constexpr const char* kNames[] = {"+NSN+", "+SPN+", "AA", "AE", "AH", "AO", "AW", "AY", "B",  "CH", "D",
                                  "DH",    "EH",    "ER", "EY", "F",  "G",  "HH", "IH", "IY", "JH", "K",
                                  "L",     "M",     "N",  "NG", "OW", "OY", "P",  "R",  "S",  "SH", "SIL",
                                  "T",     "TH",    "UH", "UW", "V",  "W",  "Y",  "Z",  "ZH"};
static_assert(std::size(kNames) == kSpeechSounds);

constexpr size_t kWidth = 13;
constexpr ptrdiff_t kSameVoice = 300;  // frames

constexpr double kFirstFrame = 205;  // The sample in its middle.
constexpr qint64 kStateWidth = 416;

constexpr float kLeast = -12;  // Nothing is quite impossible.
constexpr float kOther = -3;   // A frame of speech would rather be part of a word.

}  // namespace

std::vector<float> levelledCepstra(SpeechView stretch) {
  std::vector<float> cepstra =
      cepstraOf(stretch, kWidth, {"-nfilt", "25", "-lowerf", "130", "-upperf", "6800", "-lifter", "22"});
  const ptrdiff_t count = std::ssize(cepstra) / ptrdiff_t(kWidth);
  std::vector<double> sums(size_t(count) + 1);
  for (size_t d = 0; d < kWidth; d++) {
    for (size_t i = 0; i < size_t(count); i++) sums[i + 1] = sums[i] + cepstra[i * kWidth + d];
    for (ptrdiff_t i = 0; i < count; i++) {
      const ptrdiff_t from = std::max<ptrdiff_t>(i - kSameVoice, 0), to = std::min(i + kSameVoice, count);
      cepstra[size_t(i) * kWidth + d] -= float((sums[size_t(to)] - sums[size_t(from)]) / double(to - from));
    }
  }
  return cepstra;
}

std::vector<SoundFits> soundFits(SpeechView stretch, const OnnxModel::Tensor& states) {
  static const OnnxModel network({}, QStringLiteral(":/sounds.onnx"));
  static const size_t other = placeOfSound("+SPN+"), silence = placeOfSound("SIL");
  std::vector<float> cepstra = levelledCepstra(stretch);
  const size_t frames = cepstra.size() / kWidth;
  const qint64 last = qint64(OnnxModel::floatsOf(states).size()) / kStateWidth - 1;
  if (frames == 0 || last < 0) return {};
  // Each frame lies between two states.
  std::vector<qint64> before, after;
  std::vector<float> share;
  for (size_t i = 0; i < frames; i++) {
    const double at = std::clamp(
        Moonshine::stateAt(double(i) * kMsPerFrame * kSpeechSamplesPerMs + kFirstFrame), 0.0, double(last));
    before.push_back(qint64(at));
    after.push_back(std::min(before.back() + 1, last));
    share.push_back(float(at - double(before.back())));
  }
  const auto count = qint64(frames);
  const auto heard = network.run(
      {"heard", "cepstra", "before", "after", "share"},
      {states, OnnxModel::tensorOf(std::span(cepstra), {1, count, kWidth}),
       OnnxModel::tensorOf(std::span(before), {count}), OnnxModel::tensorOf(std::span(after), {count}),
       OnnxModel::tensorOf(std::span(share), {count, 1})},
      {"sounds"});
  const std::span<const float> values = OnnxModel::floatsOf(heard[0]);
  std::vector<SoundFits> fits(frames);
  for (size_t i = 0; i < frames; i++) {
    const auto here = values.subspan(i * fits[i].size(), fits[i].size());
    std::ranges::transform(here, fits[i].begin(), [](float fit) { return std::max(fit, kLeast); });
    std::fill_n(&fits[i][other], kPartsOfSound, kOther);
    // A pause has no order: the room's noise comes and goes.
    float* const pause = &fits[i][silence];
    std::fill_n(pause, kPartsOfSound, *std::max_element(pause, pause + kPartsOfSound));
  }
  return fits;
}

size_t placeOfSound(QByteArrayView name) {
  const auto at = std::ranges::find(kNames, name, [](const char* one) { return QByteArrayView(one); });
  return size_t(at - std::begin(kNames)) * kPartsOfSound;
}
