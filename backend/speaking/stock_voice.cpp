#include "backend/speaking/stock_voice.h"

#include <flite/flite.h>
extern "C" {
#include <flite/cst_cg.h>
}

#include <algorithm>
#include <array>
#include <cmath>
#include <complex>
#include <cstring>
#include <memory>
#include <mutex>
#include <numbers>
#include <numeric>
#include <stdexcept>
#include <utility>

#include "backend/speaking/full_sound.h"
#include "backend/speech/pronunciation.h"

extern "C" {
cst_voice* register_cmu_us_slt(const char*);
cst_voice* register_cmu_us_awb(const char*);
cst_voice* register_cmu_us_rms(const char*);
}

namespace {

using Signal = std::vector<float>;
constexpr std::array kBands = {250.0, 500.0, 1000.0, 2000.0, 4000.0, 6500.0};  // hertz
constexpr double kHighVoice = 155;                                             // hertz
constexpr int kFade = 4 * kSpeechSamplesPerMs;

/// How a take departs from the fitted reading.
struct Variation {
  double pitch, melody, pace;
  bool isOtherVoice;
};
constexpr Variation kVariations[] = {
    {1, 0.12, 1, false},       {1.05, 0.18, 0.92, false}, {0.96, 0.08, 1.1, true}, {1.02, 0.2, 1.05, true},
    {0.94, 0.14, 0.96, false}, {1.08, 0.1, 1.14, false},  {0.98, 0.16, 0.88, true}};

double rootMeanSquare(std::span<const float> signal) {
  return std::sqrt(std::inner_product(signal.begin(), signal.end(), signal.begin(), 0.0) /
                   double(std::max<size_t>(signal.size(), 1)));
}

Signal spokenPart(SpeechView sound, const QList<SpokenWord>& words) {
  const auto at = [&](qint64 ms) {
    return sound.begin() + std::clamp<qint64>(ms * kSpeechSamplesPerMs, 0, std::ssize(sound));
  };
  Signal signal;
  for (const SpokenWord& word : words) signal.insert(signal.end(), at(word.start), at(word.end));
  return signal;
}

/// By the first deep dip of the normalised difference function (YIN), 60 to 400 Hz.
double medianPitch(const Signal& signal) {
  constexpr size_t kWindow = 25 * kSpeechSamplesPerMs, kShortest = kSpeechRate / 400,
                   kLongest = kSpeechRate / 60;
  std::vector<double> pitches;
  for (size_t at = 0; at + kWindow + kLongest < signal.size(); at += kWindow) {
    double sum = 0, previous = 1;
    for (size_t lag = 1; lag <= kLongest; lag++) {
      const float* here = &signal[at];
      const float difference = std::transform_reduce(here, here + kWindow, here + lag, 1.f, std::plus(),
                                                     [](float a, float b) { return (a - b) * (a - b); });
      sum += difference;
      const double dip = difference * double(lag) / sum;
      if (lag > kShortest && previous < 0.2 && dip > previous) {
        pitches.push_back(double(kSpeechRate) / double(lag - 1));
        break;
      }
      previous = dip;
    }
  }
  if (pitches.empty()) return 0;
  std::ranges::sort(pitches);
  return pitches[pitches.size() / 2];
}

/// A second-order filter an octave wide: the band alone, or everything with the band's amplitude times
/// `gain`.
Signal filtered(Signal signal, double hertz, double gain, bool isBandAlone) {
  const double angle = 2 * std::numbers::pi * hertz / kSpeechRate, width = std::sin(angle) / 2.8,
               root = std::sqrt(gain);
  const double a0 = 1 + width / root, a1 = -2 * std::cos(angle), a2 = 1 - width / root;
  const auto b =
      isBandAlone ? std::array{width, 0.0, -width} : std::array{1 + width * root, a1, 1 - width * root};
  double first = 0, second = 0;
  for (float& sample : signal) {
    const double output = (b[0] * sample + first) / a0;
    first = b[1] * sample - a1 * output + second;
    second = b[2] * sample - a2 * output;
    sample = float(output);
  }
  return signal;
}

std::vector<double> colourOf(const Signal& signal) {
  std::vector<double> colour;
  for (const double band : kBands)
    colour.push_back((rootMeanSquare(filtered(signal, band, 1, true)) + 1) / (rootMeanSquare(signal) + 1));
  return colour;
}

/// Up to where somebody's words have any sound, in hertz: a phone lets nothing higher through.
double highestIn(const Signal& spoken, double level) {
  constexpr size_t kWidth = 20 * kSpeechSamplesPerMs, kSeldom = 8;  // Where it was cut it has all of them.
  constexpr double kStep = 250, kLowest = 3000, kNothing = 3e-5;
  for (double hertz = kSpeechRate / 2 - kStep; hertz > kLowest; hertz -= kStep) {
    std::array<std::complex<float>, kWidth> wave;
    for (size_t i = 0; i < kWidth; i++) {
      const double angle = 2 * std::numbers::pi * double(i) / kWidth;
      wave[i] = std::polar(float(1 - std::cos(angle)), float(angle * hertz * kWidth / kSpeechRate));
    }
    size_t heard = 0;
    for (size_t at = 0; at + kWidth <= spoken.size(); at += kWidth)
      heard += std::norm(std::inner_product(wave.begin(), wave.end(), spoken.begin() + ptrdiff_t(at),
                                            std::complex<float>())) > kNothing * kWidth * level * level;
    if (heard > spoken.size() / kWidth / kSeldom) return hertz;
  }
  return kLowest;
}

/// The clearest voice has a melody model of its own, which ignores the pitch asked for. This turns it off.
cst_voice* clearestVoice() {
  cst_voice* voice = register_cmu_us_rms(nullptr);
  static cst_cg_db model = *val_cg_db(flite_get_param_val(voice->features, "cg_db", nullptr));
  if (std::exchange(model.spamf0, 0)) flite_feat_set(voice->features, "cg_db", cg_db_val(&model));
  return voice;
}

cst_voice* voiceFor(double pitch, bool isOther) {
  static const int once [[maybe_unused]] = flite_init();
  if (pitch >= kHighVoice) return register_cmu_us_slt(nullptr);
  return isOther ? register_cmu_us_awb(nullptr) : clearestVoice();
}

/// How somebody speaks.
struct Manner {
  double pitch = 0;                  ///< The median, in hertz; 0 when nothing is voiced.
  double level = 0;                  ///< The root mean square of the words, in samples.
  double pace = 1;                   ///< The words' length over the length that the synthesiser gives them.
  std::vector<double> colour;        ///< The share of the power in each band.
  double highest = kSpeechRate / 2;  ///< Hertz. There is nothing above it.
};

struct Reading {
  Signal sound;
  QList<SpokenWord> words;
};

/// Reads the pieces as one sentence. A piece that has no sound gets a word of no length.
Reading read(const QStringList& pieces, cst_voice* voice, double pitch, double melody, double pace) {
  flite_feat_set_float(voice->features, "int_f0_target_mean", float(pitch));
  flite_feat_set_float(voice->features, "int_f0_target_stddev", float(pitch * melody));
  flite_feat_set_float(voice->features, "duration_stretch", float(pace));
  srand(1);  // The voices' noise comes from rand().
  const std::unique_ptr<cst_utterance, decltype(&delete_utterance)> utterance(
      flite_synth_text(readable(pieces).constData(), voice), delete_utterance);
  const cst_wave* wave = utt_wave(utterance.get());
  Reading reading{{wave->samples, wave->samples + wave->num_samples}, {}};
  const cst_item* token = relation_head(utt_relation(utterance.get(), "Token"));
  for (const QString& piece : pieces) {
    const qint64 previous = reading.words.isEmpty() ? 0 : reading.words.last().end;
    SpokenWord word{piece, previous, previous};
    // "1984" is one token and several words.
    for (const cst_item* spoken = token ? item_daughter(token) : nullptr; spoken;
         spoken = item_next(spoken)) {
      const float end = ffeature_float(spoken, "R:SylStructure.daughtern.daughtern.R:Segment.end");
      if (end <= 0) continue;
      if (word.end == previous)
        word.start =
            std::lround(1000 * ffeature_float(spoken, "R:SylStructure.daughter1.daughter1.R:Segment.p.end"));
      word.end = std::lround(1000 * end);
    }
    reading.words.append(word);
    if (token) token = item_next(token);
  }
  return reading;
}

qint64 spokenLength(const QList<SpokenWord>& words) {
  return std::transform_reduce(words.begin(), words.end(), qint64(0), std::plus(),
                               [](const SpokenWord& word) { return word.end - word.start; });
}

Manner mannerOf(SpeechView sound, const QList<SpokenWord>& words) {
  const Signal spoken = spokenPart(sound, words);
  if (spoken.empty()) return {};
  Manner manner{medianPitch(spoken), rootMeanSquare(spoken), 1, colourOf(spoken)};
  manner.highest = highestIn(spoken, manner.level);
  QStringList texts;
  for (const SpokenWord& word : words) texts += word.text;
  const qint64 stock = spokenLength(read(texts, voiceFor(manner.pitch, false), 120, 0.1, 1).words);
  if (stock > 0) manner.pace = std::clamp(double(spokenLength(words)) / double(stock), 0.75, 1.35);
  return manner;
}

/// Gives the sentence the manner's colour and loudness. Both are judged on the whole of it: a single word has
/// its own, which it should keep.
void fit(Reading& sentence, const Manner& manner) {
  const SpeechSamples plainSound(sentence.sound.begin(), sentence.sound.end());
  const std::vector<double> colour = colourOf(spokenPart(plainSound, sentence.words));
  for (size_t band = 0; band < manner.colour.size(); band++)
    sentence.sound = filtered(std::move(sentence.sound), kBands[band],
                              std::clamp(manner.colour[band] / colour[band], 0.4, 2.5), false);
  const LowPass filter(manner.highest / kSpeechRate);
  const Signal full = sentence.sound;
  for (size_t i = 0; i < full.size(); i++) sentence.sound[i] = filter.at(std::span(full), ptrdiff_t(i));
  if (manner.level <= 0) return;
  const double spoken = double(spokenLength(sentence.words) * kSpeechSamplesPerMs);
  const double level = rootMeanSquare(sentence.sound) * std::sqrt(double(sentence.sound.size()) / spoken);
  for (float& sample : sentence.sound) sample *= float(manner.level / level);
}

/// How much louder a sound must be to be as loud as the old words were. Each word has its own loudness, which
/// it should keep: so a few decibels don't count.
float gainFor(std::span<const float> sound, const SpeechRequest& request) {
  constexpr double kOwn = 3, kMost = 15;
  const auto [start, end] = request.oldWords;
  if (end <= start) return 1;
  const SpeechSamples old = samplesOf(request.old);
  const SpeechView words =
      SpeechView(old).subspan(size_t(start * kFullSamplesPerMs), size_t((end - start) * kFullSamplesPerMs));
  const double off =
      std::clamp(decibelsOf(words) - 20 * std::log10(rootMeanSquare(sound) + 1), -kMost, kMost);
  return float(std::pow(10, (off - std::clamp(off, -kOwn, kOwn)) / 20));
}

/// Some words out of a sentence, with short fades.
SpokenTake cutOut(const Reading& sentence, QList<SpokenWord> words, const SpeechRequest& request) {
  const qint64 start = words.first().start;
  const auto at = [&](qint64 ms) {
    return sentence.sound.begin() + std::min<qint64>(ms * kSpeechSamplesPerMs, std::ssize(sentence.sound));
  };
  const std::span cut(at(start), at(words.last().end));
  float peak = 1;
  for (const float sample : cut) peak = std::max(peak, std::abs(sample));
  const float gain = std::min(gainFor(cut, request), 32000 / peak);
  SpeechSamples samples;
  for (size_t i = 0; i < cut.size(); i++) {
    const double fade = std::min(1.0, double(std::min(i, cut.size() - 1 - i)) / kFade);
    samples.push_back(qint16(std::lround(cut[i] * gain * fade)));
  }
  for (SpokenWord& word : words) word.start -= start, word.end -= start;
  return {QByteArray(reinterpret_cast<const char*>(samples.data()), qsizetype(samples.size()) * 2), words};
}

}  // namespace

SpeechAnswer speak(const SpeechRequest& request) {
  // The voices are global, and so are their settings and rand().
  static std::mutex oneAtATime;
  const std::lock_guard lock(oneAtATime);
  const Manner manner = mannerOf(samplesOf(request.sound), request.neighbours);
  const double pitch = manner.pitch > 0 ? manner.pitch : 120;
  const QStringList before = piecesOf(request.before), text = piecesOf(request.text);

  SpeechAnswer answer;
  for (const int number : request.takes) {
    const Variation& variation = kVariations[number % std::ssize(kVariations)];
    // Inside its sentence the text has the melody of its place.
    Reading sentence =
        read(before + text + piecesOf(request.after), voiceFor(manner.pitch, variation.isOtherVoice),
             pitch * variation.pitch, variation.melody, manner.pace * variation.pace);
    const QList<SpokenWord> words = sentence.words.mid(before.size(), text.size());
    if (spokenLength(words) == 0) throw std::invalid_argument("Nothing in this text can be spoken");
    fit(sentence, manner);
    answer.takes.append(cutOut(sentence, words, request));
  }
  return answer;
}
