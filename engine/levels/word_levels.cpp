#include "engine/levels/word_levels.h"

#include <algorithm>
#include <cmath>
#include <span>

#include "engine/media/parallel.h"

namespace engine {

namespace {

constexpr uint32_t kShortestWord = 80 * kWorkingRate / 1000;  ///< a shorter one has no level of its own
constexpr double kNoSpeech = 25;  ///< dB below the usual level: a wrongly placed word, or only breath
constexpr double kAudible = 1;    ///< dB; no word jumps so far, and a breath that needs less stays as it is
constexpr double kLargestCut = -9;
constexpr double kLargestLift = 6;
constexpr uint64_t kBreathPause = 200 * kFramesPerMillisecond;  ///< speech that rests for so long begins anew
constexpr uint64_t kNearby = 500;  ///< units beside a part that tell, too, how loud its speakers usually are
constexpr double kGlide = kWorkingRate;  ///< within a breath, words so near have a part in each other's gain

/// Of a short pause in the middle of a breath only the gain counts.
struct Word {
  Unit unit;
  uint64_t at = 0;     ///< on the timeline
  uint64_t place = 0;  ///< in the list
  size_t breath = 0;   ///< what is said without a pause, by its number
  double decibels = -HUGE_VAL;
  double change = 0;  ///< that would bring it to its speaker's usual level

  double middle() const { return double(at) + unit.frames / 2.0; }
};

double levelOf(const Unit& unit, const Material& material, std::vector<float>& samples) {
  if (unit.is(kSilence) || unit.frames < kShortestWord) return -HUGE_VAL;
  samples.clear();
  for (const Unit& piece : unit.sounds()) {
    const auto& sound = material.source(piece.source).sound;
    if (!sound) continue;
    const size_t before = samples.size(), frames = piece.soundEnd() - piece.soundStart();
    samples.resize(before + frames * kWorkingChannels);
    sound->readSamples(samples.data() + before, piece.soundStart(), frames);
  }
  if (samples.empty()) return -HUGE_VAL;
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

/// All that may get another gain, in order.
std::vector<Word> wordsOf(const EditList& list, Editor::Range range) {
  std::vector<Word> words, pause;
  uint64_t pauseFrames = 0;
  bool isOpen = false;
  const auto end = uint32_t(std::min<uint64_t>(range.last, UINT32_MAX - 1) + 1);
  list.forEach(uint32_t(range.first), end, [&](const Unit& unit, uint32_t place, uint64_t at) {
    if (unit.heardFrames() == 0) return;
    const bool isFree = !unit.is(kImported) && unit.group == 0;
    if (isFree && unit.is(kSilence)) {
      pause.push_back({unit, at, place});
      pauseFrames += unit.frames;
      return;
    }
    if (isFree) {
      const bool goesOn = isOpen && pauseFrames < kBreathPause && words.back().unit.speaker == unit.speaker;
      const size_t breath = words.empty() ? 0 : words.back().breath + !goesOn;
      for (size_t i = 0; i < pause.size() && goesOn; ++i)
        words.push_back({pause[i].unit, pause[i].at, pause[i].place, breath});
      words.push_back({unit, at, place, breath});
    }
    isOpen = isFree;
    pause.clear();
    pauseFrames = 0;
  });
  return words;
}

/// What the words around one want, the nearer and longer the more: a short word isn't lifted above what it
/// leads to.
double changeAt(const std::vector<Word>& words, size_t index) {
  double sum = 0, weights = 0;
  const auto add = [&](size_t other) {
    const double distance = std::abs(words[other].middle() - words[index].middle());
    if (words[other].breath != words[index].breath || distance >= kGlide) return false;
    if (!std::isfinite(words[other].decibels)) return true;
    const double weight = (1 - distance / kGlide) * words[other].unit.frames;
    sum += weight * words[other].change;
    weights += weight;
    return true;
  };
  for (size_t i = index; i < words.size() && add(i); ++i) {
  }
  for (size_t i = index; i > 0 && add(i - 1); --i) {
  }
  return weights > 0 ? sum / weights : 0;
}

/// The changes of one breath, so that its gain glides over the words. None when nobody would hear them.
void smooth(std::span<double> changes) {
  const auto isQuiet = [](double change) { return std::abs(change) < kAudible; };
  if (std::ranges::all_of(changes, isQuiet)) {
    std::ranges::fill(changes, 0);
    return;
  }
  const auto jumps = [](double a, double b) { return std::abs(a - b) > kAudible; };
  while (std::ranges::adjacent_find(changes, jumps) != changes.end()) {
    double before = changes.front();
    for (size_t i = 0; i < changes.size(); ++i) {
      const double behind = changes[std::min(i + 1, changes.size() - 1)];
      before = std::exchange(changes[i], (before + 2 * changes[i] + behind) / 4);
    }
  }
}

}  // namespace

std::map<uint32_t, float> levelWords(const Snapshot& snapshot, Editor::Range range,
                                     std::optional<double> amount, Job& job) {
  constexpr double kUsualAmount = 0.7;
  std::vector<Word> words =
      wordsOf(snapshot.list, {range.first - std::min(range.first, kNearby), range.last + kNearby});
  job.expect(words.size());
  measure(words, *snapshot.material, job);

  const auto usual = usualLevels(words);
  std::erase_if(words, [&](const Word& word) { return word.place < range.first || word.place > range.last; });
  for (Word& word : words) {
    if (!std::isfinite(word.decibels)) continue;
    const double difference = usual.at(word.unit.speaker) - word.decibels;
    if (difference > kNoSpeech) {
      word.decibels = -HUGE_VAL;
    } else {
      word.change = std::clamp(difference * amount.value_or(kUsualAmount), kLargestCut, kLargestLift);
    }
  }
  const auto& levelled = snapshot.mix->words;
  std::map<uint32_t, float> gains;
  for (size_t first = 0, end = 0; first < words.size(); first = end) {
    std::vector<double> changes;
    for (; end < words.size() && words[end].breath == words[first].breath; ++end)
      changes.push_back(changeAt(words, end));
    smooth(changes);
    std::map<uint32_t, float> ofBreath;
    bool isAudible = false;
    for (size_t i = first; i < end; ++i) {
      const Unit& unit = words[i].unit;
      const float gain = float(changes[i - first]) - (levelled ? levelled->gainOf(unit) : 0);
      isAudible |= std::abs(gain - unit.gainDb) >= kAudible;
      if (gain != unit.gainDb) ofBreath[unit.id] = gain;
    }
    if (isAudible) gains.merge(ofBreath);
  }
  return gains;
}

std::shared_ptr<const WordLevels> levelAllWords(Snapshot snapshot, std::optional<float> amount, Job& job) {
  snapshot.list = snapshot.list.changeRange(0, snapshot.list.size(), [](Unit& unit) {
    if (unit.gainDb == 0 && unit.group == 0) return EditList::Change::Keep;
    unit.gainDb = 0;
    unit.settle();  // What is only proposed is heard, too.
    return EditList::Change::Replace;
  });
  Mix mix = *snapshot.mix;
  mix.words = nullptr;
  snapshot.mix = std::make_shared<const Mix>(std::move(mix));

  const auto gains = levelWords(snapshot, {0, snapshot.list.size()}, amount, job);
  std::vector<Stretches<float>::Stretch> places;
  snapshot.list.forEach(0, snapshot.list.size(), [&](const Unit& unit, uint32_t, uint64_t) {
    const auto gain = gains.find(unit.id);
    if (gain == gains.end()) return;
    for (const Unit& piece : unit.sounds())
      if (piece.source != 0) places.push_back({WordLevels::placeOf(piece), gain->second});
  });
  std::ranges::sort(places, {}, [](const auto& place) { return place.range.start; });
  WordLevels levels{.amount = amount};
  SoundPlace covered = 0;
  for (auto& [range, gain] : places) {  // Copies come from the same place.
    range.start = std::max(range.start, covered);
    if (range.start >= range.end) continue;
    levels.gains.append(range, gain);
    covered = range.end;
  }
  return std::make_shared<const WordLevels>(std::move(levels));
}

}  // namespace engine
