#include "engine/levels/word_levels.h"

#include <algorithm>
#include <cmath>

#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint32_t kShortestWord = 80 * kWorkingRate / 1000;  ///< a shorter one has no level of its own
constexpr double kNoSpeech = 25;  ///< dB below the usual level: a wrongly placed word, or only breath
constexpr double kAudible = 1;    ///< dB; smaller corrections are left out
constexpr double kLargestCut = -9;
constexpr double kLargestLift = 6;
constexpr float kHighestGain = 6;

struct Word {
  Unit unit;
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

/// The level in the middle of all words of each speaker.
std::map<uint16_t, double> usualLevels(const std::vector<Word>& words) {
  std::map<uint16_t, std::vector<double>> levels;
  for (const Word& word : words) {
    if (std::isfinite(word.decibels)) levels[word.unit.speaker].push_back(word.decibels);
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
  std::vector<Word> words;
  const auto end = uint32_t(std::min<uint64_t>(range.last, UINT32_MAX - 1) + 1);
  snapshot.list.forEach(uint32_t(range.first), end, [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.is(kSilence) || unit.is(kImported) || unit.group != 0 || unit.frames < kShortestWord) return;
    words.push_back({unit});
  });
  job.expect(words.size());
  measure(words, *snapshot.material, job);

  const auto usual = usualLevels(words);
  std::map<uint32_t, float> gains;
  for (const Word& word : words) {
    if (!std::isfinite(word.decibels)) continue;
    const double difference = usual.at(word.unit.speaker) - word.decibels;
    if (difference > kNoSpeech) continue;
    const double change = std::clamp(difference * strength, kLargestCut, kLargestLift);
    const float gain = std::min(kHighestGain, word.unit.gainDb + float(change));
    if (std::abs(gain - word.unit.gainDb) >= kAudible) gains[word.unit.id] = gain;
  }
  return gains;
}

}  // namespace engine
