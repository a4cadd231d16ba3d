#include "backend/speech/speech_sounds.h"

#include <algorithm>
#include <cmath>
#include <cstring>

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

// Nothing is quite impossible. Beyond it little counts: only so much that the likest of all misfits is known.
constexpr float kLeast = -12, kBeyond = 0.02f;
constexpr float kOther = -3;  // A frame of speech would rather be part of a word,
constexpr float kMusic = -1;  // and one of music only if that fits well.
// How sure the network is within some seconds of speech, also behind noise or on the phone. In music it
// isn't.
constexpr double kSpeech = 0.6;
constexpr size_t kAround = 200;  // frames

// The network never learnt what isn't a word, and takes "uh" for a pause, or the end of "eleven".
constexpr float kVoiceInPause = 0.007f;             // The chance.
constexpr double kOverQuiet = 15, kUnderLoud = 25;  // dB

/// Where somebody speaks, or nobody makes a sound.
std::vector<bool> findSpeech(const std::vector<SoundFits>& fits, size_t silence) {
  const size_t count = fits.size();
  std::vector<double> sounds(count + 1), sure(count + 1);
  for (size_t i = 0; i < count; i++) {
    double best = 0, quiet = 0;
    for (size_t sound = 0; sound < fits[i].size(); sound += kPartsOfSound) {
      double chance = 0;
      for (size_t part = 0; part < kPartsOfSound; part++) chance += std::exp(double(fits[i][sound + part]));
      (sound == silence ? quiet : best) = std::max(chance, sound == silence ? 0 : best);
    }
    sounds[i + 1] = sounds[i] + 1 - quiet;
    sure[i + 1] = sure[i] + (1 - quiet) * best;
  }
  std::vector<bool> isSpeech(count);
  for (size_t i = 0; i < count; i++) {
    const size_t from = i - std::min(i, kAround), to = std::min(i + kAround, count);
    isSpeech[i] = sure[to] - sure[from] >= kSpeech * (sounds[to] - sounds[from]);
  }
  return isSpeech;
}

/// Where somebody's voice is well above the room.
std::vector<bool> findVoice(SpeechView stretch, size_t frames) {
  constexpr size_t frame = kMsPerFrame * kSpeechSamplesPerMs;
  std::vector<double> levels;
  for (size_t i = 0; i < frames; i++) {
    const SpeechView rest = stretch.subspan(std::min(i * frame, stretch.size()));
    levels.push_back(decibelsOf(rest.first(std::min(frame, rest.size()))));
  }
  std::vector<double> sorted = levels;
  std::ranges::sort(sorted);
  const double least = std::max(sorted[frames / 10] + kOverQuiet, sorted[frames * 9 / 10] - kUnderLoud);
  std::vector<bool> isVoice = findPitch(stretch);
  for (size_t i = 0; i < frames; i++) isVoice[i] = isVoice[i] && levels[i] > least;
  return isVoice;
}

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
  std::memcpy(fits.data(), values.data(), values.size_bytes());
  const std::vector<bool> isSpeech = findSpeech(fits, silence), isVoice = findVoice(stretch, frames);
  for (size_t i = 0; i < frames; i++) {
    // A pause has no order: the room's noise comes and goes. In music it is whatever sounds.
    float* const pause = &fits[i][silence];
    float quiet = *std::max_element(pause, pause + kPartsOfSound);
    if (isSpeech[i] && isVoice[i]) {
      const float chance = std::min(std::exp(quiet), 1.f),
                  all = std::log(1 - chance + chance * kVoiceInPause);
      for (float& fit : fits[i]) fit -= all;
      quiet += std::log(kVoiceInPause) - all;
    }
    for (float& fit : fits[i])
      if (fit < kLeast) fit = kLeast + kBeyond * std::max(fit - kLeast, kLeast);
    std::fill_n(pause, kPartsOfSound, isSpeech[i] ? quiet : std::max(quiet, kMusic));
    std::fill_n(&fits[i][other], kPartsOfSound, isSpeech[i] ? kOther : kLeast);
  }
  return fits;
}

size_t placeOfSound(QByteArrayView name) {
  const auto at = std::ranges::find(kNames, name, [](const char* one) { return QByteArrayView(one); });
  return size_t(at - std::begin(kNames)) * kPartsOfSound;
}
