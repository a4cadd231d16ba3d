#include "backend/speech/speech_sounds.h"

#include <algorithm>
#include <cmath>
#include <cstring>
#include <functional>
#include <limits>
#include <stdexcept>

#include "backend/speech/cepstra.h"
#include "core/files/files.h"

namespace {

// Of the model "en-us".
constexpr const char* kNames[] = {"+NSN+", "+SPN+", "AA", "AE", "AH", "AO", "AW", "AY", "B",  "CH", "D",
                                  "DH",    "EH",    "ER", "EY", "F",  "G",  "HH", "IH", "IY", "JH", "K",
                                  "L",     "M",     "N",  "NG", "OW", "OY", "P",  "R",  "S",  "SH", "SIL",
                                  "T",     "TH",    "UH", "UW", "V",  "W",  "Y",  "Z",  "ZH"};
static_assert(std::size(kNames) == kSpeechSounds);
constexpr size_t kStreams = 3, kWidth = 13, kShapes = 128, kAllParts = 5126;
constexpr float kWeightUnit = 0.1024f, kLeastVariance = 1e-4f;

constexpr ptrdiff_t kSameVoice = 300;  // frames

/// Of which hesitations are made.
constexpr const char* kHums[] = {"AH", "ER", "OW", "UH", "UW", "M", "N", "NG"};
constexpr float kHumPrice = 2;    // A word would rather be drawn out.
constexpr float kOtherwise = 12;  // How much worse a frame of speech fits anything that is no word.
constexpr size_t kAround = 100;   // frames
/// How much the sounds of two seconds tell: music up to 0.55, speech nearly always more.
constexpr double kSpeech = 0.74, kUnsure = 0.24, kSoftness = 3;

/// The forms that a stream of one sound may have.
struct Shapes {
  float means[kWidth][kShapes], precisions[kWidth][kShapes], constants[kShapes];
  float weights[kPartsOfSound][kShapes];
};

using Model = std::vector<Shapes>;  // Sound by sound, each with its streams.

const char* lastOf(const QByteArray& file, size_t size) {
  if (size_t(file.size()) < size) throw std::runtime_error("The acoustic model is incomplete");
  return file.data() + (size_t(file.size()) - size);
}

Model load() {
  constexpr size_t count = kSpeechSounds * kStreams * kShapes * kWidth, checksum = 4;
  const QString folder = QStringLiteral(SPEECH_MODELS "/en-us/en-us/");
  const auto numbersOf = [&](const QString& name) {
    const QByteArray file = readFile(folder + name);
    std::vector<float> numbers(count);
    std::memcpy(numbers.data(), lastOf(file, count * sizeof(float) + checksum), count * sizeof(float));
    return numbers;
  };
  const std::vector<float> means = numbersOf("means"), variances = numbersOf("variances");
  const QByteArray weightsFile = readFile(folder + "sendump");
  const char* const weights = lastOf(weightsFile, kStreams * kShapes * kAllParts);
  Model model(kSpeechSounds * kStreams);
  for (size_t i = 0, at = 0; i < model.size(); i++)
    for (size_t shape = 0; shape < kShapes; shape++) {
      for (size_t d = 0; d < kWidth; d++, at++) {
        const float variance = std::max(variances[at], kLeastVariance);
        model[i].means[d][shape] = means[at];
        model[i].precisions[d][shape] = 0.5f / variance;
        model[i].constants[shape] -= 0.5f * std::log(2 * float(M_PI) * variance);
      }
      const char* const ofShape = weights + (i % kStreams * kShapes + shape) * kAllParts;
      for (size_t part = 0; part < kPartsOfSound; part++)
        model[i].weights[part][shape] =
            -kWeightUnit * float(quint8(ofShape[i / kStreams * kPartsOfSound + part]));
    }
  return model;
}

using Frame = std::array<std::array<float, kWidth>, kStreams>;

/// The cepstrum, how it changes, and how that changes.
std::vector<Frame> framesOf(SpeechView stretch) {
  const std::vector<float> cepstra =
      cepstraOf(stretch, kWidth, {"-nfilt", "25", "-lowerf", "130", "-upperf", "6800", "-lifter", "22"});
  std::vector<Frame> frames(cepstra.size() / kWidth);
  const ptrdiff_t count = std::ssize(frames);
  std::vector<double> sums(frames.size() + 1);
  for (size_t d = 0; d < kWidth; d++) {
    const auto at = [&](ptrdiff_t frame) {
      return cepstra[size_t(std::clamp<ptrdiff_t>(frame, 0, count - 1)) * kWidth + d];
    };
    for (ptrdiff_t i = 0; i < count; i++) sums[size_t(i) + 1] = sums[size_t(i)] + at(i);
    for (ptrdiff_t i = 0; i < count; i++) {
      // Voices, rooms and microphones change, and music comes and goes.
      const auto from = std::max<ptrdiff_t>(i - kSameVoice, 0), to = std::min(i + kSameVoice, count);
      const double mean = (sums[size_t(to)] - sums[size_t(from)]) / double(to - from);
      frames[size_t(i)][0][d] = at(i) - float(mean);
      frames[size_t(i)][1][d] = at(i + 2) - at(i - 2);
      frames[size_t(i)][2][d] = at(i + 3) - at(i - 1) - at(i + 1) + at(i - 3);
    }
  }
  return frames;
}

/// Adds how well one stream fits to all parts of the sound.
void addFits(const Shapes& shapes, const std::array<float, kWidth>& values, float* parts) {
  float fits[kShapes];
  std::ranges::copy(shapes.constants, fits);
  for (size_t d = 0; d < kWidth; d++)
    for (size_t shape = 0; shape < kShapes; shape++) {
      const float off = values[d] - shapes.means[d][shape];
      fits[shape] -= off * off * shapes.precisions[d][shape];
    }
  for (size_t part = 0; part < kPartsOfSound; part++) {
    constexpr size_t lanes = 8;  // Side by side they take a fraction of the time.
    std::array<float, lanes> best;
    best.fill(std::numeric_limits<float>::lowest());
    for (size_t shape = 0; shape < kShapes; shape += lanes)
      for (size_t lane = 0; lane < lanes; lane++) {
        const float fit = fits[shape + lane] + shapes.weights[part][shape + lane];
        best[lane] = best[lane] > fit ? best[lane] : fit;
      }
    parts[part] += *std::ranges::max_element(best);
  }
}

float bestPart(const SoundFits& fits, size_t sound) {
  return *std::max_element(&fits[sound], &fits[sound] + kPartsOfSound);
}

/// Running sums of how likely each sound is, and of how undecided that is.
struct Heard {
  std::array<double, kSpeechSounds> chances{};
  double doubt = 0;
};

double doubtOf(double chance) { return chance > 0 ? -chance * std::log(chance) : 0; }

/// How much the sounds between two frames tell. Speech is now this sound, now that one; music is a bit of
/// each all the time, and a noise stays the same.
double toldBetween(const Heard& from, const Heard& to, size_t frames) {
  double told = from.doubt - to.doubt;
  for (size_t i = 0; i < kSpeechSounds; i++)
    told += double(frames) * doubtOf((to.chances[i] - from.chances[i]) / double(frames));
  return told / double(frames);
}

void addWhatIsNoWord(std::vector<SoundFits>& fits, size_t spoken) {
  static const size_t silence = placeOfSound("SIL");
  std::array<size_t, std::size(kHums)> hums;
  std::ranges::transform(kHums, hums.begin(), placeOfSound);
  std::vector<Heard> heard(fits.size() + 1);
  std::vector<float> best;
  for (size_t i = 0; i < fits.size(); i++) {
    best.push_back(*std::max_element(fits[i].begin(), &fits[i][kPause]));
    std::array<double, kSpeechSounds> chances;
    double all = 0;
    for (size_t sound = 0; sound < kSpeechSounds; sound++)
      all += chances[sound] = std::exp((bestPart(fits[i], sound * kPartsOfSound) - best[i]) / kSoftness);
    heard[i + 1] = heard[i];
    for (size_t sound = 0; sound < kSpeechSounds; sound++) {
      heard[i + 1].chances[sound] += chances[sound] / all;
      heard[i + 1].doubt += doubtOf(chances[sound] / all);
    }
  }
  std::vector<double> told;
  for (size_t i = 0; i < fits.size(); i++) {
    const size_t from = i - std::min(i, kAround), to = std::min(i + kAround, fits.size());
    told.push_back(toldBetween(heard[from], heard[to], to - from));
  }
  std::vector<double> most = told;
  const auto last = most.begin() + ptrdiff_t(spoken);
  std::ranges::nth_element(most, last, std::greater());
  const double sure = std::min(kSpeech, *last);
  for (size_t i = 0; i < fits.size(); i++) {
    const auto speech = float(std::clamp(1 - (sure - told[i]) / kUnsure, 0.0, 1.0));
    const float quiet = bestPart(fits[i], silence);
    fits[i][kPause] = std::max(quiet, best[i] - kOtherwise);
    fits[i][kBreak] = std::max(quiet, best[i] - kOtherwise * speech);
    fits[i][kHesitation] = std::numeric_limits<float>::lowest();
    for (const size_t hum : hums)
      fits[i][kHesitation] = std::max(fits[i][kHesitation], bestPart(fits[i], hum) - kHumPrice);
  }
}

}  // namespace

std::vector<SoundFits> soundFits(SpeechView stretch, size_t spoken) {
  static const Model model = load();
  const std::vector<Frame> frames = framesOf(stretch);
  if (frames.empty()) return {};
  std::vector<SoundFits> fits(frames.size());
  for (size_t i = 0; i < fits.size(); i++)
    for (size_t stream = 0; stream < model.size(); stream++)
      addFits(model[stream], frames[i][stream % kStreams], &fits[i][stream / kStreams * kPartsOfSound]);
  addWhatIsNoWord(fits, std::min(spoken, fits.size() - 1));
  return fits;
}

size_t placeOfSound(QByteArrayView name) {
  const auto at = std::ranges::find(kNames, name, [](const char* one) { return QByteArrayView(one); });
  return size_t(at - std::begin(kNames)) % kSpeechSounds * kPartsOfSound;
}
