#include "backend/hearing/word_borders.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "backend/speech/cepstra.h"
#include "backend/speech/pronunciation.h"

namespace {

// What it costs to come to a pause, to a voice that says something else, and to the end of a sound without
// its middle, in fast speech.
constexpr float kPausePrice = 2, kOtherPrice = 12, kSkipPrice = 2;
/// To say a word again. Who only begins it says two sounds at least.
constexpr float kAgainPrice = 22;
constexpr int kLeastBegun = 2 * int(kPartsOfSound);
/// Of each frame of a word: else "a" would be drawn out into the "uh" beside it.
constexpr float kLastingPrice = 0.6f;
/// By how much something else may fit better than a word. Of those that were said hardly one comes to 6.
constexpr double kUnsaid = 10;
/// Who speaks quickly says "d'you" for "do you". Of a word of which the recogniser is sure it takes four
/// times as much.
constexpr double kSure = 0.7, kMisfitWhereSure = 0.25;
constexpr qsizetype kNoWord = -1;
constexpr float kNever = std::numeric_limits<float>::lowest() / 2;

const SaidWays kPause = {"SIL"}, kBreak = {"SIL SIL SIL"}, kOther = {"+SPN+"},
               kHums = {"AH", "AH M", "M", "ER"};

/// A part of a sound, or what is no word.
struct Step {
  size_t sound;    ///< Its place in `SoundFits`.
  qsizetype word;  ///< Or `kNoWord`.
  float lasting;   ///< The price of each frame.
  /// The steps from which one comes here, and the price of that; -1 for the beginning.
  std::vector<std::pair<int, float>> earlier;
};

/// All ways in which words can follow each other.
class Ways {
 public:
  /// Something that people say in one of these ways.
  void add(qsizetype word, const SaidWays& ways, float price = 0, float lasting = 0);
  /// What may be there, or not.
  template <class Add>
  void addPerhaps(const Add& adds) {
    const std::vector<int> without = ends_;
    adds();
    ends_.insert(ends_.end(), without.begin(), without.end());
  }
  void addPause() {
    addPerhaps([&] { add(kNoWord, kPause, kPausePrice); });
  }
  /// What wasn't written, with pauses in it.
  void addOther(qsizetype word) {
    const size_t first = steps_.size();
    add(word, kOther, kOtherPrice);
    addPause();
    for (const int end : ends_) steps_[first].earlier.emplace_back(end, kOtherPrice);
  }

  /// Lets the last word be said again, also if it was only begun. Who doesn't break off draws it out.
  void addAgain() {
    const std::vector<int> ends = ends_, begins = begins_;
    ends_.insert(ends_.end(), begun_.begin(), begun_.end());
    add(kNoWord, kBreak, kPausePrice);
    for (const int first : begins)
      for (const int end : ends_) steps_[size_t(first)].earlier.emplace_back(end, kAgainPrice);
    ends_ = ends;
  }

  /// What is said in each frame on the best way. Nothing where the sound is too short for any.
  std::vector<const Step*> best(const std::vector<SoundFits>& fits) const;

 private:
  std::vector<Step> steps_;
  std::vector<int> ends_ = {-1};
  /// Where the last word begins, and where one may break it off.
  std::vector<int> begins_, begun_;
};

void Ways::add(qsizetype word, const SaidWays& ways, float price, float lasting) {
  std::vector<int> ends;
  begins_.clear(), begun_.clear();
  for (const QByteArray& way : ways) {
    begins_.push_back(int(steps_.size()));
    std::vector<std::pair<int, float>> earlier;
    for (const int end : ends_) earlier.emplace_back(end, price);
    for (const QByteArray& name : way.split(' '))
      for (size_t part = 0; part < kPartsOfSound; part++) {
        const int here = int(steps_.size());
        if (part == kPartsOfSound - 1) earlier.emplace_back(here - 2, kSkipPrice);
        steps_.push_back({placeOfSound(name) + part, word, lasting, std::exchange(earlier, {{here, 0}})});
      }
    ends.push_back(int(steps_.size()) - 1);
    for (int end = begins_.back() + kLeastBegun - 1; end < ends.back(); end += int(kPartsOfSound))
      begun_.push_back(end);
  }
  ends_ = ends;
}

std::vector<const Step*> Ways::best(const std::vector<SoundFits>& fits) const {
  std::vector<float> scores(steps_.size(), kNever), next(steps_.size());
  std::vector<int> earlier(fits.size() * steps_.size());
  for (size_t frame = 0; frame < fits.size(); frame++) {
    const auto scoreOf = [&](int step) {
      return step < 0 ? (frame == 0 ? 0 : kNever) : scores[size_t(step)];
    };
    for (size_t i = 0; i < steps_.size(); i++) {
      const Step& step = steps_[i];
      float best = scores[i];
      int from = int(i);
      for (const auto& [one, price] : step.earlier)
        if (const float score = scoreOf(one) - price; score > best) best = score, from = one;
      next[i] = std::max(best + fits[frame][step.sound] - step.lasting, kNever);
      earlier[frame * steps_.size() + i] = from;
    }
    std::swap(scores, next);
  }
  int at =
      *std::ranges::max_element(ends_, {}, [&](int end) { return end < 0 ? kNever : scores[size_t(end)]; });
  if (at < 0 || scores[size_t(at)] <= kNever) return {};
  std::vector<const Step*> said(fits.size());
  for (size_t frame = fits.size(); frame-- > 0; at = earlier[frame * steps_.size() + size_t(at)])
    said[frame] = &steps_[size_t(at)];
  return said;
}

/// The ways to say what was written. Behind the words counts what else a voice may say before each, and at
/// the end.
Ways waysOf(const WrittenSpeech& speech) {
  const qsizetype count = speech.words.size();
  Ways ways;
  for (qsizetype i = 0; i <= count; i++) {
    ways.addPause();
    ways.addPerhaps([&] { ways.addOther(count + i); });
    ways.addPerhaps([&] {
      ways.add(count + i, kHums, kPausePrice, kLastingPrice);
      ways.addPause();
    });
    if (i == count) break;
    std::vector<SaidWays> parts = saidFor(speech.words[i].text);
    if (parts.empty()) parts = {{"AH"}};
    for (size_t part = 0; part < parts.size(); part++) {
      if (part > 0) ways.addPause();  // "555" has two.
      ways.add(i, parts[part], 0, kLastingPrice);
    }
    if (parts.size() == 1) ways.addAgain();
  }
  return ways;
}

/// Where in a voice of the frames from `start` to `end` one would rather say `next` than `last`.
size_t borderWithin(size_t start, size_t end, const std::vector<SoundFits>& fits, const Step& last,
                    const Step& next) {
  float gain = 0, best = 0;
  size_t border = start;
  for (size_t frame = start; frame < end; frame++) {
    gain += fits[frame][last.sound] - fits[frame][next.sound];
    if (gain > best) best = gain, border = frame + 1;
  }
  return border;
}

QList<SpokenWord> placed(WrittenSpeech speech, const std::vector<SoundFits>& fits,
                         std::vector<UnwrittenVoice>* unwritten) {
  const qsizetype count = speech.words.size();
  static const size_t other = placeOfSound(kOther[0]), pause = placeOfSound(kPause[0]);
  const Ways ways = waysOf(speech);
  const std::vector<const Step*> best = ways.best(fits);
  QList<SpokenWord> said;
  std::vector<std::pair<double, qsizetype>> misfits;  ///< With the place among the written words.
  const Step* last = nullptr;
  for (size_t frame = 0; frame < best.size(); frame++) {
    const Step& step = *best[frame];
    if (step.word == kNoWord) continue;
    const bool isWritten = step.word < count, isAgain = isWritten && last && &step < last;
    if (isAgain) {  // The signs behind a word belong to the last try.
      QString& tried = said.last().text;
      while (tried.size() > 1 && !tried.back().isLetterOrNumber()) tried.chop(1);
    }
    if (isAgain || !last || step.word != last->word) {
      said.append(isWritten ? speech.words[step.word] : SpokenWord());
      said.last().start = qint64(frame) * kMsPerFrame;
      misfits.emplace_back(0, step.word);
    }
    last = &step;
    said.last().end = qint64(frame + 1) * kMsPerFrame;
    if (isWritten)
      misfits.back().first +=
          double(std::max(fits[frame][other], fits[frame][pause]) - fits[frame][step.sound]) *
          (speech.words[step.word].confidence < kSure ? 1 : kMisfitWhereSure);
  }
  if (best.empty()) misfits.emplace_back(std::numeric_limits<double>::max(), count - 1);
  const auto [misfit, unsaid] = misfits.empty() ? std::pair(0., kNoWord) : std::ranges::max(misfits);
  if (count > 0 && misfit > kUnsaid) {
    // Nobody said this word. It was squeezed in among the others, which get its place.
    speech.words.removeAt(unsaid);
    return placed(std::move(speech), fits, unwritten);
  }
  for (const SpokenWord& voice : unwritten ? said : QList<SpokenWord>()) {
    if (!voice.text.isEmpty()) continue;
    const auto start = size_t(voice.start / kMsPerFrame), end = size_t(voice.end / kMsPerFrame);
    const size_t border =
        start > 0 && end < best.size() ? borderWithin(start, end, fits, *best[start - 1], *best[end]) : start;
    unwritten->push_back({voice.start, voice.end, qint64(border) * kMsPerFrame});
  }
  said.removeIf([](const SpokenWord& word) { return word.text.isEmpty(); });
  return said;
}

}  // namespace

QList<SpokenWord> placedWords(SpeechView stretch, WrittenSpeech speech,
                              std::vector<UnwrittenVoice>* unwritten) {
  // A text that came from elsewhere has none.
  if (!speech.states) speech.states = Moonshine::installed()->statesOf(stretch);
  const std::vector<SoundFits> fits = soundFits(stretch, speech.states);
  return placed(std::move(speech), fits, unwritten);
}

std::vector<size_t> soundsSaid(const WrittenSpeech& speech, const std::vector<SoundFits>& fits) {
  std::vector<size_t> sounds;
  const Ways ways = waysOf(speech);
  for (const Step* step : ways.best(fits)) sounds.push_back(step->sound);
  return sounds;
}
