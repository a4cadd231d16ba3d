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
constexpr float kUsualAmount = 0.7f;

struct Word {
  Unit unit;
  double decibels = -HUGE_VAL;  ///< as loud as it is heard
  double change = 0;            ///< in decibels, which evens it out
};

double levelOf(const Unit& unit, const Material& material, std::vector<float>& samples) {
  const auto& sound = material.source(unit.source).sound;
  if (!sound) return -HUGE_VAL;
  samples.resize(size_t(unit.frames) * kWorkingChannels);
  sound->readSamples(samples.data(), unit.start, unit.frames);
  double energy = 0;
  for (const float sample : samples) energy += double(sample) * sample;
  return 10 * std::log10(energy / double(samples.size()));
}

void measure(std::vector<Word>& words, const Material& material, Job& job) {
  constexpr size_t kTogether = 64;
  inParallel(job.threads(), (words.size() + kTogether - 1) / kTogether, [&] {
    return [&, samples = std::vector<float>()](size_t part) mutable {
      job.throwIfCancelled();
      const size_t end = std::min(words.size(), (part + 1) * kTogether);
      for (size_t i = part * kTogether; i < end; ++i)
        words[i].decibels += levelOf(words[i].unit, material, samples);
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

/// Those that are much louder or quieter than their speaker usually is. `gainOf(unit)` is how much louder
/// than recorded a word is heard, and none for one that isn't looked at.
template <class GainOf>
std::vector<Word> findUneven(const Snapshot& edit, Editor::Range range, double strength, Job& job,
                             GainOf gainOf) {
  std::vector<Word> words;
  const auto end = uint32_t(std::min<uint64_t>(range.last, UINT32_MAX - 1) + 1);
  edit.list.forEach(uint32_t(range.first), end, [&](const Unit& unit, uint32_t, uint64_t) {
    if (unit.is(kSilence) || unit.is(kImported) || unit.frames < kShortestWord) return;
    if (const std::optional<float> gain = gainOf(unit)) words.push_back({unit, *gain});
  });
  job.expect(words.size());
  measure(words, *edit.material, job);

  const auto usual = usualLevels(words);
  std::erase_if(words, [&](Word& word) {
    if (!std::isfinite(word.decibels)) return true;
    const double difference = usual.at(word.unit.speaker) - word.decibels;
    word.change = std::clamp(difference * strength, kLargestCut, kLargestLift);
    return difference > kNoSpeech || std::abs(word.change) < kAudible;
  });
  return words;
}

}  // namespace

std::map<uint32_t, float> levelWords(const Snapshot& edit, Editor::Range range, double strength, Job& job) {
  std::map<uint32_t, float> gains;
  const auto gainOf = [&](const Unit& unit) {
    return unit.group == 0 ? std::optional(edit.mix->gainOf(unit)) : std::nullopt;
  };
  for (const Word& word : findUneven(edit, range, strength, job, gainOf)) {
    const float gain = std::min(kHighestGain, word.unit.gainDb + float(word.change));
    if (std::abs(gain - word.unit.gainDb) >= kAudible) gains[word.unit.id] = gain;
  }
  return gains;
}

std::shared_ptr<const WordLevels> levelAllWords(const Snapshot& edit, std::optional<float> amount, Job& job) {
  const auto asRecorded = [](const Unit&) { return std::optional(0.0f); };
  auto words =
      findUneven(edit, {0, edit.list.size()}, double(amount.value_or(kUsualAmount)), job, asRecorded);
  std::ranges::sort(words, {}, [](const Word& word) { return soundOf(word.unit).start; });
  WordLevels levels{.amount = amount};
  SoundPlace covered = 0;
  for (const Word& word : words) {
    const PlaceRange place = soundOf(word.unit);
    const SoundPlace start = std::max(place.start, covered);  // Copies of a word come from the same place.
    if (start >= place.end) continue;
    levels.gains.append({start, place.end}, float(word.change));
    covered = place.end;
  }
  return std::make_shared<const WordLevels>(std::move(levels));
}

}  // namespace engine
