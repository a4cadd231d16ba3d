#include "backend/hearing/word_borders.h"

#include <algorithm>
#include <limits>
#include <utility>

#include "backend/speech/cepstra.h"
#include "backend/speech/pronunciation.h"
#include "backend/speech/speech_sounds.h"
#include "backend/voices/voice_print.h"

namespace {

/// Else a word of a phrase would be found in the one before, wherever that sounds a little like it.
constexpr float kPausePrice = 50;
constexpr qint64 kShortestHesitation = 240, kLongestHesitation = 1500;  // ms
constexpr ptrdiff_t kMostInARow = 2;
constexpr double kMostVariety = 95;  // Of "um"; a word has more.
constexpr qsizetype kNoWord = -1;
constexpr float kNever = std::numeric_limits<float>::lowest() / 2;

constexpr size_t kFramesOfPart = 2;  // Hardly anybody speaks faster.

/// A part of a sound, or what is no word.
struct Step {
  size_t sound;              ///< Its place in `SoundFits`.
  qsizetype word;            ///< Or `kNoWord`.
  float price;               ///< Of coming here.
  std::vector<int> earlier;  ///< The steps from which one comes here; -1 for the beginning.
};

/// All ways in which words can follow each other.
class Ways {
 public:
  void add(size_t sound, qsizetype word, float price = 0) {
    steps_.push_back({sound, word, price, std::exchange(ends_, {int(steps_.size())})});
  }
  void addWord(qsizetype word, const QByteArray& sounds) {
    for (const QByteArray& name : sounds.split(' '))
      for (size_t part = 0; part < kPartsOfSound; part++) add(placeOfSound(name) + part, word);
  }
  /// What may be there, or not.
  template <class Add>
  void addPerhaps(const Add& adds) {
    const std::vector<int> without = ends_;
    adds();
    ends_.insert(ends_.end(), without.begin(), without.end());
  }

  size_t leastFrames() const { return steps_.size() * kFramesOfPart; }
  /// Which word is said in each frame on the best way. Nothing where the sound is too short for any.
  std::vector<qsizetype> best(const std::vector<SoundFits>& fits) const;

 private:
  std::vector<Step> steps_;
  std::vector<int> ends_ = {-1};
};

std::vector<qsizetype> Ways::best(const std::vector<SoundFits>& fits) const {
  std::vector<float> scores(steps_.size(), kNever), next(steps_.size());
  std::vector<int> earlier(fits.size() * steps_.size());
  for (size_t frame = 0; frame < fits.size(); frame++) {
    for (size_t i = 0; i < steps_.size(); i++) {
      const Step& step = steps_[i];
      float best = scores[i];
      int from = int(i);
      for (const int one : step.earlier)
        if (const float score = one < 0 ? (frame == 0 ? 0 : kNever) : scores[size_t(one)] - step.price;
            score > best)
          best = score, from = one;
      next[i] = std::max(best + fits[frame][step.sound], kNever);
      earlier[frame * steps_.size() + i] = from;
    }
    std::swap(scores, next);
  }
  int at =
      *std::ranges::max_element(ends_, {}, [&](int end) { return end < 0 ? kNever : scores[size_t(end)]; });
  if (at < 0 || scores[size_t(at)] <= kNever) return {};
  std::vector<qsizetype> words(fits.size());
  for (size_t frame = fits.size(); frame-- > 0; at = earlier[frame * steps_.size() + size_t(at)])
    words[frame] = steps_[size_t(at)].word;
  return words;
}

/// When nothing better is known.
QList<SpokenWord> evenlySpread(QList<SpokenWord> words, qint64 length) {
  for (qsizetype i = 0; i < words.size(); i++) {
    words[i].start = length * i / words.size();
    words[i].end = length * (i + 1) / words.size();
  }
  return words;
}

/// Hesitations that are too short or too long, and many in a row: they are music, or a noise. What changes
/// its sound is a word that was missed, or placed elsewhere.
void removeOthers(QList<SpokenWord>& words, SpeechView stretch) {
  const auto hesitates = [](const SpokenWord& word) { return word.text == u"uh"; };
  words.removeIf([&](const SpokenWord& word) {
    const qint64 length = word.end - word.start;
    return hesitates(word) && (length < kShortestHesitation || length > kLongestHesitation);
  });
  for (auto at = words.begin(); (at = std::find_if(at, words.end(), hesitates)) != words.end();) {
    const auto end = std::find_if_not(at, words.end(), hesitates);
    at = end - at > kMostInARow ? words.erase(at, end) : end;
  }
  words.removeIf([&](const SpokenWord& word) {
    return hesitates(word) && printsOfWords(stretch, {word}).front().variety() > kMostVariety;
  });
}

}  // namespace

QList<SpokenWord> placedWords(SpeechView stretch, const WrittenSpeech& speech) {
  QList<SpokenWord> words;
  Ways ways;
  const qsizetype count = speech.words.size();
  for (qsizetype i = 0; i <= count; i++) {
    // Music and noise stand only where somebody would write a sign. Anywhere else they would tear a sentence
    // apart.
    const bool isWithinPhrase = i > 0 && i < count && speech.words[i - 1].text.back().isLetterOrNumber();
    const auto addPause = [&] {
      ways.add(isWithinPhrase ? kPause : kBreak, kNoWord, isWithinPhrase ? kPausePrice : 0);
    };
    ways.addPerhaps(addPause);
    if (std::ranges::find(speech.hesitations, i) != speech.hesitations.end())
      ways.addPerhaps([&] {
        ways.add(kHesitation, words.size());
        ways.addPerhaps(addPause);
        words.append({QStringLiteral("uh")});
      });
    if (i == count) break;
    const QByteArray sounds = saidFor(speech.words[i].text).sounds;
    ways.addWord(words.size(), sounds.isEmpty() ? "AH" : sounds);
    words.append(speech.words[i]);
  }
  const std::vector<qsizetype> said = ways.best(soundFits(stretch, ways.leastFrames()));
  if (said.empty()) return evenlySpread(speech.words, std::ssize(stretch) / kSpeechSamplesPerMs);
  for (qsizetype frame = 0; frame < std::ssize(said); frame++) {
    if (said[size_t(frame)] == kNoWord) continue;
    SpokenWord& word = words[said[size_t(frame)]];
    if (word.end == 0) word.start = frame * kMsPerFrame;
    word.end = (frame + 1) * kMsPerFrame;
  }
  removeOthers(words, stretch);
  return words;
}
