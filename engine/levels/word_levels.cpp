#include "engine/levels/word_levels.h"

#include <algorithm>
#include <cmath>

#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint64_t kBreathPause = 200 * kFramesPerMillisecond;  ///< speech that rests for so long begins anew
constexpr double kNoSpeech = 25;  ///< dB below the usual level: a wrongly placed word, or only noise
constexpr double kAudible = 1;    ///< dB; smaller corrections are left out
constexpr double kLargestCut = -9;
constexpr double kLargestLift = 6;
constexpr float kHighestGain = 6;

struct Word {
  Unit unit;
  size_t phrase = 0;  ///< what is said in one breath, by its number
  double decibels = -HUGE_VAL;
};

double levelOf(const Unit& unit, const Material& material, std::vector<float>& samples) {
  const auto& sound = material.source(unit.source).sound;
  if (!sound) return -HUGE_VAL;
  samples.resize(size_t(unit.frames) * kWorkingChannels);
  sound->readSamples(samples.data(), unit.start, unit.frames);
  double energy = 0;
  for (const float sample : samples) energy += double(sample) * sample;
  return 10 * std::log10(energy / double(samples.size())) + unit.gainDb;
}

void measure(std::vector<Word>& words, const Material& material, Job& job) {
  constexpr size_t kTogether = 64;
  inParallel(job.threads(), (words.size() + kTogether - 1) / kTogether, [&] {
    return [&, samples = std::vector<float>()](size_t part) mutable {
      job.throwIfCancelled();
      const size_t end = std::min(words.size(), (part + 1) * kTogether);
      for (size_t i = part * kTogether; i < end; ++i)
        words[i].decibels = levelOf(words[i].unit, material, samples);
      job.advance(end - part * kTogether);
    };
  });
}

/// What somebody says without a pause. It gets one gain: its words keep their weight against each other.
struct Phrase {
  uint16_t speaker = 0;
  uint64_t frames = 0;
  double energy = 0;
  float highestGain = -HUGE_VALF;

  double decibels() const { return 10 * std::log10(energy / double(frames)); }
};

std::vector<Phrase> phrasesOf(const std::vector<Word>& words) {
  std::vector<Phrase> phrases(words.empty() ? 0 : words.back().phrase + 1);
  for (const Word& word : words) {
    Phrase& phrase = phrases[word.phrase];
    phrase.speaker = word.unit.speaker;
    phrase.highestGain = std::max(phrase.highestGain, word.unit.gainDb);
    if (word.unit.is(kSilence) || !std::isfinite(word.decibels)) continue;
    phrase.frames += word.unit.frames;
    phrase.energy += std::pow(10, word.decibels / 10) * word.unit.frames;
  }
  return phrases;
}

/// The level in the middle of all that each speaker says.
std::map<uint16_t, double> usualLevels(const std::vector<Phrase>& phrases) {
  std::map<uint16_t, std::vector<double>> levels;
  for (const Phrase& phrase : phrases) {
    if (phrase.energy > 0) levels[phrase.speaker].push_back(phrase.decibels());
  }
  std::map<uint16_t, double> usual;
  for (auto& [speaker, values] : levels) {
    const auto middle = values.begin() + ptrdiff_t(values.size() / 2);
    std::ranges::nth_element(values, middle);
    usual[speaker] = *middle;
  }
  return usual;
}

}  // namespace

std::map<uint32_t, float> levelWords(const Snapshot& snapshot, Editor::Range range, double strength,
                                     Job& job) {
  const auto end = uint32_t(std::min<uint64_t>(range.last, UINT32_MAX - 1) + 1);
  std::vector<Word> words;
  std::vector<Word> pause;  // belongs to a phrase only when that goes on behind it
  uint64_t pauseFrames = 0;
  bool isOpen = false;
  snapshot.list.forEach(uint32_t(range.first), end, [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.heardFrames() == 0) return;
    const bool isFree = !unit.is(kImported) && unit.group == 0;
    if (isFree && unit.is(kSilence)) {
      pause.push_back({unit});
      pauseFrames += unit.frames;
      return;
    }
    const bool goesOn =
        isOpen && isFree && pauseFrames < kBreathPause && words.back().unit.speaker == unit.speaker;
    isOpen = isFree;
    if (isFree) {
      const size_t phrase = words.empty() ? 0 : words.back().phrase + !goesOn;
      if (goesOn) {
        for (Word& part : pause) words.push_back({part.unit, phrase});
      }
      words.push_back({unit, phrase});
    }
    pause.clear();
    pauseFrames = 0;
  });
  job.expect(words.size());
  measure(words, *snapshot.material, job);

  const std::vector<Phrase> phrases = phrasesOf(words);
  const auto usual = usualLevels(phrases);
  std::map<uint32_t, float> gains;
  for (const Word& word : words) {
    const Phrase& phrase = phrases[word.phrase];
    if (phrase.energy == 0) continue;
    const double difference = usual.at(phrase.speaker) - phrase.decibels();
    if (difference > kNoSpeech) continue;
    const double change = std::min(std::clamp(difference * strength, kLargestCut, kLargestLift),
                                   double(kHighestGain - phrase.highestGain));
    if (std::abs(change) >= kAudible) gains[word.unit.id] = word.unit.gainDb + float(change);
  }
  return gains;
}

}  // namespace engine
