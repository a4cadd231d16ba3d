#include "engine/listening/music.h"

#include <array>
#include <numbers>
#include <numeric>

#include "engine/listening/spectrogram.h"

namespace engine::listening {

namespace {

constexpr Spectrogram::Shape kFineShape = {4096, 2000, 4200};
constexpr int kStepsPerRow = kMusicStep / kFineShape.hop;

/// How far each bin stands out from its neighbours. What never goes away, like hum, doesn't stand out.
Grid peaksOf(const Spectrogram& spectrogram, const std::vector<float>& steady) {
  constexpr int kSide = 6;
  Grid peaks(spectrogram.steps(), spectrogram.bins());
  std::vector<float> levels(peaks.bins()), sums(peaks.bins() + 1), floors(peaks.bins());
  std::ranges::transform(steady, floors.begin(), [](float power) { return std::log(power) + 1.2f; });
  for (int step = 0; step < peaks.steps(); ++step) {
    std::ranges::transform(spectrogram.power()[step], levels.begin(),
                           [](float p) { return std::log(p + kSilence); });
    std::partial_sum(levels.begin(), levels.end(), sums.begin() + 1);
    for (int bin = kSide; bin + kSide < peaks.bins(); ++bin) {
      const float around = (sums[bin + kSide + 1] - sums[bin - kSide]) / (2 * kSide + 1);
      peaks[step][bin] = std::clamp(levels[bin] - std::max(around + 0.7f, floors[bin]), 0.0f, 2.0f);
    }
  }
  return peaks;
}

/// For each step, how much of it are peaks that stay in their bins, and how much of that lies on the twelve
/// notes of the scale rather than between them. The pitch of a voice glides, and keeps to no scale.
struct Notes {
  std::vector<float> held, inTune;
  std::vector<Tones> tones;
};
Notes notesOf(const Spectrogram& spectrogram, const Grid& peaks, float lowHertz, float highHertz, int lag) {
  const int low = spectrogram.binOf(lowHertz), high = spectrogram.binOf(highHertz);
  Notes notes = {std::vector<float>(peaks.steps()), std::vector<float>(peaks.steps()),
                 std::vector<Tones>(peaks.steps())};
  for (int step = lag; step + lag < peaks.steps(); ++step) {
    const auto row = spectrogram.power()[step];
    for (int bin = low; bin < high; ++bin) {
      const float held = std::min({peaks[step - lag][bin], peaks[step][bin], peaks[step + lag][bin]});
      if (held == 0 || row[bin] <= row[bin - 1] || row[bin] <= row[bin + 1]) continue;
      const float below = std::log(row[bin] / (row[bin - 1] + kSilence)),
                  above = std::log(row[bin] / (row[bin + 1] + kSilence));
      const float hertz =
          (bin + 0.5f * (below - above) / (below + above + 1e-6f)) * kWorkingRate / kFineShape.size;
      notes.held[step] += held;
      notes.inTune[step] += held * std::cos(2 * std::numbers::pi_v<float> * 12 * std::log2(hertz / 440));
      const float tone = std::clamp(12 * std::log2(hertz / 70), 0.0f, float(std::size(Tones()) - 2));
      const float sharp = tone - std::floor(tone);
      notes.tones[step][size_t(tone)] += held * (1 - sharp);
      notes.tones[step][size_t(tone) + 1] += held * sharp;
    }
  }
  return notes;
}

constexpr int64_t kTick = kMusicStep / MusicStep::kTicks;

/// What speaks for music, and for a voice, in each tick of a range.
struct Evidence {
  std::vector<float> music, voice;  ///< logarithms of the odds
  std::vector<float> levels;        ///< in decibels
  std::vector<float> prices;        ///< of a change: low where something may well begin or end
};

Evidence evidenceOf(const HeardPart& heard, const MusicModel::Judgement& judgement) {
  Evidence evidence;
  const auto limited = [&](float odds) { return std::clamp(odds, -judgement.surest, judgement.surest); };
  for (const HeardStep& step : heard.steps) {
    evidence.music.insert(evidence.music.end(), MusicStep::kTicks, limited(step.music + judgement.lean));
    evidence.voice.insert(evidence.voice.end(), MusicStep::kTicks, limited(step.voice * judgement.voice));
    evidence.levels.insert(evidence.levels.end(), step.levels.begin(), step.levels.end());
  }
  evidence.prices.assign(evidence.levels.size() + 1, judgement.change);
  return evidence;
}

constexpr float kSpoken = 1e6f;  ///< what the text has is a voice

/// What the text says. Where it has words somebody speaks, whatever the ear says: none may go with the music.
/// Where it has none nobody speaks: that is as sure as it has some wherever one hears a voice and nothing
/// else.
void read(std::span<const Range> text, Range range, const MusicModel::Judgement& judgement,
          Evidence& evidence) {
  constexpr int64_t kEarlier = framesOf(0.1), kLater = framesOf(0.25);  // than the text has it
  std::vector<bool> isSpoken(evidence.voice.size());
  for (const Range& words : text) {
    const auto tickOf = [&](int64_t frame) {
      return std::clamp<int64_t>((frame - range.start) / kTick, 0, int64_t(isSpoken.size()));
    };
    const int64_t first = tickOf(words.start - kEarlier), last = tickOf(words.end + kLater);
    std::fill(isSpoken.begin() + first, isSpoken.begin() + last, true);
    evidence.prices[size_t(first)] = evidence.prices[size_t(last)] = judgement.changeAtWord;
  }
  float heard = 20 * MusicStep::kTicks, missed = MusicStep::kTicks;  // Most texts are complete.
  for (size_t i = 0; i < isSpoken.size(); ++i) {
    if (evidence.voice[i] < 2 || evidence.music[i] > -1) continue;
    ++heard;
    missed += float(!isSpoken[i]);
  }
  const float wordless = judgement.wordless * std::log(missed / heard);
  for (size_t i = 0; i < isSpoken.size(); ++i) {
    evidence.voice[i] = isSpoken[i] ? kSpoken : evidence.voice[i] + wordless;
    if (isSpoken[i]) evidence.music[i] -= judgement.spoken;
  }
}

/// A pause says nothing. What it parts ends in its middle.
void leaveOutPauses(const MusicModel::Judgement& judgement, Evidence& evidence) {
  constexpr int kSecond = 2 * MusicStep::kTicks, kAround = 8 * kSecond, kShortest = 7;
  constexpr float kQuieter = 25;  // decibels
  const int count = int(evidence.levels.size());
  float quiet = 0;
  for (int i = 0, start = 0; i <= count; ++i) {
    if (i % kSecond == 0)
      quiet = quantileOfCopy(part(evidence.levels, i - kAround, i + kAround), 0.8f) - kQuieter;
    if (i < count && evidence.levels[size_t(i)] < quiet) continue;
    if (i - start >= kShortest) {
      std::fill(evidence.music.begin() + start, evidence.music.begin() + i, 0.0f);
      std::replace_if(
          evidence.voice.begin() + start, evidence.voice.begin() + i,
          [](float odds) { return odds < kSpoken; }, 0.0f);
      evidence.prices[size_t(start + i) / 2] = judgement.changeInPause * kSecond / float(i - start);
    }
    start = i + 1;
  }
}

enum State : uint8_t { kNoMusic, kUnderVoice, kAlone };

/// The likeliest path through the ticks, where each change has a price.
std::vector<State> pathThrough(const Evidence& evidence) {
  std::vector<std::array<State, 3>> before;
  std::array<float, 3> scores = {};
  const auto best = [&] { return State(std::ranges::max_element(scores) - scores.begin()); };
  for (size_t i = 0; i < evidence.music.size(); ++i) {
    const float music = evidence.music[i] / MusicStep::kTicks, voice = evidence.voice[i] / MusicStep::kTicks;
    const float price = evidence.prices[i];
    const State leader = best();
    const float lead = scores[leader];
    auto& from = before.emplace_back();
    for (const State state : {kNoMusic, kUnderVoice, kAlone}) {
      from[state] = lead - scores[state] > price ? leader : state;
      scores[state] = std::max(scores[state] - lead, -price);
    }
    scores[kUnderVoice] += music + std::min(voice, 0.0f);
    scores[kAlone] += music - std::max(voice, 0.0f);
  }
  std::vector<State> path(before.size());
  State state = best();
  for (size_t i = path.size(); i-- > 0; state = before[i][state]) path[i] = state;
  return path;
}

/// Takes out of each chord what most of them have in common.
void takeOutCommon(std::vector<Tones>& chords) {
  constexpr int kRounds = 12;
  const auto product = [](const Tones& a, const Tones& b) {
    return std::inner_product(a.begin(), a.end(), b.begin(), 0.0f);
  };
  const auto add = [](Tones& sum, const Tones& chord, float gain) {
    for (size_t i = 0; i < sum.size(); ++i) sum[i] += gain * chord[i];
  };
  Tones common =
      *std::ranges::max_element(chords, {}, [&](const Tones& chord) { return product(chord, chord); });
  for (int round = 0; round < kRounds; ++round) {
    Tones sum = {};
    for (const Tones& chord : chords) add(sum, chord, product(chord, common));
    common = {};
    add(common, sum, 1 / (std::sqrt(product(sum, sum)) + 1e-9f));
  }
  for (Tones& chord : chords) add(chord, common, -product(chord, common));
}

/// A phone, a motor and what hums hold their pitch as an instrument does, but have one sound, over and over.
/// Music goes on to others.
bool repeatsItself(const HeardPart& heard, int first, int last, float others) {
  constexpr int kTicks = MusicStep::kTicks / MusicStep::kChords;
  std::vector<Tones> chords;
  for (int i = first / kTicks; i < last / kTicks; ++i)
    chords.push_back(heard.steps[i / MusicStep::kChords].chords[i % MusicStep::kChords]);
  const auto power = [&] {
    float sum = 0;
    for (const Tones& chord : chords)
      for (const float tone : chord) sum += tone * tone;
    return sum;
  };
  const float all = power();
  if (all == 0) return false;
  takeOutCommon(chords);
  return power() < others * all;
}

/// What hardly speaks for music is none. Where a piece was lost under a voice it still plays: it seldom stops
/// only to go on, and is heard whenever the voice rests.
void makeWhole(std::vector<State>& path, const Evidence& evidence, const HeardPart& heard,
               const MusicModel::Judgement& judgement) {
  constexpr float kQuieter = 12;  // decibels
  const auto replace = [&](bool isMusic, auto isWrong, State state) {
    const auto isMeant = [=](State state) { return (state != kNoMusic) == isMusic; };
    for (auto end = path.begin(), start = end; end != path.end();) {
      start = std::find_if(end, path.end(), isMeant);
      end = std::find_if_not(start, path.end(), isMeant);
      const int first = int(start - path.begin()), last = int(end - path.begin());
      float music = 0;
      for (const float odds : part(evidence.music, first, last)) music += odds / MusicStep::kTicks;
      if (isWrong(first, last, music)) std::fill(start, end, state);
    }
  };
  std::vector<State> apart = path;
  const auto dropUnlikely = [&] {
    replace(
        true,
        [&](int first, int last, float music) {
          const auto end = path.begin() + last;
          const bool isAlone = std::find(path.begin() + first, end, kAlone) != end;
          if (music >= (isAlone ? 0 : judgement.least)) return false;
          std::copy(apart.begin() + first, apart.begin() + last, path.begin() + first);
          return !isAlone;
        },
        kNoMusic);
  };
  const int count = int(path.size());
  dropUnlikely();

  std::vector<float> levels;
  for (int i = 0; i < count; ++i)
    if (path[i] != kNoMusic) levels.push_back(evidence.levels[i]);
  const float quiet = quantile(levels, 0.15f) - kQuieter;
  apart = path;
  replace(
      false,
      [&](int first, int last, float music) {
        if (levels.empty() || (first == 0 && !heard.beginsSound) || (last == count && !heard.endsSound))
          return false;
        const float price = first == 0 || last == count ? judgement.end : judgement.gap;
        return music + judgement.soft * float(last - first) / (2 * MusicStep::kTicks) > -price &&
               quantileOfCopy(part(evidence.levels, first, last), 0.15f) > quiet;
      },
      kUnderVoice);
  // What was put together must speak for music as a whole: scraps in a room where somebody types don't, nor
  // does a talk in a hall whose echo sounds like music in a pause.
  dropUnlikely();
  replace(
      true, [&](int first, int last, float) { return repeatsItself(heard, first, last, judgement.others); },
      kNoMusic);
}

/// A word that the text lacks, a laugh or a cry is heard all the same: it is about as loud as the words. The
/// more it stands out from the music around it the less it must sound like a voice.
void findMissedWords(std::vector<State>& path, const Evidence& evidence, const HeardPart& heard,
                     const MusicModel::Judgement& judgement) {
  constexpr int kNear = MusicStep::kTicks;        // There one hears the next word, too.
  constexpr int kBeside = 5 * MusicStep::kTicks;  // What two glides leave must be long enough to be a part.
  constexpr int kAround = 16 * MusicStep::kTicks, kSyllable = 2;
  constexpr float kSofter = -4, kLouder = 3, kSoftMusic = -10;  // decibels, against the words
  const std::vector<State> before = path;
  const int count = int(path.size());
  // Where a voice drowns it, it may as well rest.
  constexpr float kDrowned = -1;
  const auto isHeard = [&](int i) {
    return before[i] == kAlone || (before[i] == kUnderVoice && evidence.music[i] > kDrowned);
  };
  std::vector<float> levels, music;  // Under a voice nobody hears how loud it is: softer than the words.
  for (int i = 0; i < count; ++i)
    if (before[i] != kAlone) levels.push_back(evidence.levels[i]);
  const float words = quantile(levels, 0.75f);
  levels = evidence.levels;
  for (float& level : levels) level -= words;
  for (int i = 0; i < count; ++i)
    if (isHeard(i)) music.push_back(before[i] == kAlone ? std::max(levels[i], kSoftMusic) : kSoftMusic);
  for (int first = 0, last = 0, heardMusic = 0; first < count; first = last + 1) {
    for (last = first; last < count && before[last] == kAlone;) ++last;
    const int from = first == 0 ? 0 : first + kNear, to = last == count ? count : last - kNear;
    for (int i = from; i < to; ++i) {
      const float level = mean(part(levels, i - kSyllable, i + kSyllable + 1));
      if (level < kSofter) continue;
      const int place = heardMusic + i - first;
      const float loudMusic = quantileOfCopy(part(music, place - kAround, place + kAround + 1), 0.8f);
      const float standsOut = std::min(level, kLouder) - loudMusic;
      if (heard.steps[i / MusicStep::kTicks].voice + 0.9f * standsOut >= judgement.missed)
        std::fill(path.begin() + std::max(first, i - kBeside), path.begin() + std::min(last, i + kBeside),
                  kUnderVoice);
    }
    heardMusic += last - first + (last < count && isHeard(last));
  }
}

}  // namespace

MusicModel::MusicModel(const std::filesystem::path& path) {
  constexpr size_t kFeatures = 54, kHidden = 8;
  const Parameters numbers(path, "orvo-music-parameters-8");
  const auto output = [&](const std::string& name) {
    return Output{numbers.weights(name + "_hidden", kHidden, kFeatures), numbers.weights(name, 1, kHidden)};
  };
  music = output("music");
  voice = output("voice");
  for (const auto& [name, value] : Judgement::names()) judgement.*value = numbers.number(name);
}

const std::vector<std::pair<std::string, float MusicModel::Judgement::*>>& MusicModel::Judgement::names() {
  static const std::vector<std::pair<std::string, float Judgement::*>> names = {
      {"lean", &Judgement::lean},
      {"surest", &Judgement::surest},
      {"voice_against_music", &Judgement::voice},
      {"wordless", &Judgement::wordless},
      {"spoken", &Judgement::spoken},
      {"change", &Judgement::change},
      {"change_at_word", &Judgement::changeAtWord},
      {"change_in_pause", &Judgement::changeInPause},
      {"least", &Judgement::least},
      {"gap", &Judgement::gap},
      {"end", &Judgement::end},
      {"soft", &Judgement::soft},
      {"missed", &Judgement::missed},
      {"others", &Judgement::others}};
  return names;
}

float MusicModel::Output::odds(std::span<const float> features) const {
  std::vector<float> units = hidden.apply(features);
  for (float& unit : units) unit = std::tanh(unit);
  return weights.apply(units)[0];
}

std::vector<MusicStep> musicSteps(const Sound& sound, Range window) {
  const Range around = window.widened(framesOf(3));
  const Spectrogram spectrogram(sound, around, kFineShape);
  const Grid peaks = peaksOf(spectrogram, steadyPower(spectrogram, around));
  struct Band {
    std::vector<float> levels, changes;
    std::array<Notes, 3> notes;
  };
  std::vector<Band> bands;
  std::vector<float> powers(size_t(peaks.steps()));
  for (const auto [low, high] : {std::pair{70, 250}, {250, 1000}, {1000, 4000}}) {
    Band& band = bands.emplace_back();
    band.levels = spectrogram.band(low, high);
    std::ranges::transform(powers, band.levels, powers.begin(), std::plus());
    band.changes.resize(peaks.steps());
    for (float& level : band.levels) level = decibelsOf(level) / 20;
    for (int step = 2; step < peaks.steps(); ++step)
      band.changes[step] = std::min(std::abs(band.levels[step] - band.levels[step - 2]), 1.0f);
    for (int i = 0; i < 3; ++i) band.notes[i] = notesOf(spectrogram, peaks, low, high, 2 * i);
  }

  std::vector<MusicStep> steps;
  for (int64_t at = window.start; at < window.end; at += kMusicStep) {
    const int middle = spectrogram.stepOf(at) + kStepsPerRow / 2;
    MusicStep& step = steps.emplace_back();
    std::ranges::transform(part(powers, middle - kStepsPerRow / 2, middle + kStepsPerRow / 2),
                           step.levels.begin(), decibelsOf);
    step.chords = {};
    for (const Band& band : bands)
      for (int i = 0; i < kStepsPerRow; ++i) {
        Tones& chord = step.chords[i * MusicStep::kChords / kStepsPerRow];
        const int at = middle - kStepsPerRow / 2 + i;
        if (at < 0 || at >= spectrogram.steps()) continue;
        std::ranges::transform(chord, band.notes[1].tones[at], chord.begin(), std::plus());
      }
    std::vector<float>& row = step.features;
    for (const Band& band : bands) {
      for (const int reach : {kStepsPerRow, 4 * kStepsPerRow}) {
        const auto near = [&](const std::vector<float>& values) {
          return part(values, middle - reach, middle + reach);
        };
        // Speech has deep holes between its syllables, and changes its level all the time.
        row.push_back(std::min(
            quantileOfCopy(near(band.levels), 0.9f) - quantileOfCopy(near(band.levels), 0.1f), 2.5f));
        row.push_back(4 * mean(near(band.changes)));
        for (const auto& [held, inTune, tones] : band.notes) {
          row.push_back(std::log(mean(near(held)) + 0.05f) / 2);
          row.push_back(2 * mean(near(inTune)) / (mean(near(held)) + 0.1f));
        }
        row.push_back(std::log(quantileOfCopy(near(band.notes[1].held), 0.25f) + 0.2f) / 2);
      }
    }
  }
  return steps;
}

HeardPart hearPart(const Sound& sound, Range part, const MusicModel& model, Job& job) {
  const KeptMemory memory;
  HeardPart heard = {.part = part, .beginsSound = part.start == 0, .endsSound = part.end == sound.frames()};
  for (int64_t at = part.start; at < part.end; at += kWindow) {
    job.throwIfCancelled();
    const Range window = {at, std::min(at + kWindow, part.end)};
    for (const MusicStep& step : musicSteps(sound, window))
      heard.steps.push_back(
          {model.music.odds(step.features), model.voice.odds(step.features), step.levels, step.chords});
    job.advance(uint64_t(window.frames()));
  }
  return heard;
}

HeardMusic judge(const HeardPart& heard, std::span<const Range> text,
                 const MusicModel::Judgement& judgement) {
  const Range range = heard.part;
  Evidence evidence = evidenceOf(heard, judgement);
  read(text, range, judgement, evidence);
  leaveOutPauses(judgement, evidence);
  std::vector<State> path = pathThrough(evidence);
  makeWhole(path, evidence, heard, judgement);
  findMissedWords(path, evidence, heard, judgement);
  const auto stretchesOf = [&](auto isMeant) {
    std::vector<Finding> stretches;
    for (auto end = path.begin(), start = end; start != path.end();) {
      start = std::find_if(end, path.end(), isMeant);
      end = std::find_if_not(start, path.end(), isMeant);
      const int first = int(start - path.begin()), last = int(end - path.begin());
      const Range found = {range.start + first * kTick, std::min(range.start + last * kTick, range.end)};
      if (found.frames() >= kShortestAlone)
        stretches.push_back({found, chanceOf(mean(part(evidence.music, first, last)))});
    }
    return stretches;
  };
  return {stretchesOf([](State state) { return state != kNoMusic; }),
          stretchesOf([](State state) { return state == kAlone; })};
}

HeardMusic findMusic(const Sound& sound, Range part, std::span<const Range> text, const MusicModel& model,
                     Job& job) {
  return judge(hearPart(sound, part, model, job), text, model.judgement);
}

}  // namespace engine::listening
