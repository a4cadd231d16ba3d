#include "backend/hearing/moonshine_recognizer.h"

#include <algorithm>
#include <numeric>
#include <utility>

#include "backend/hearing/hesitation.h"
#include "backend/text/written_words.h"
#include "backend/voices/heard_voices.h"

namespace {

// The wait for a phrase's text grows with its length.
constexpr StretchLength kPhrase = {4, 10};
constexpr qint64 kShortestLost = 3000;                 // ms: its thirds are whole seconds
constexpr qint64 kShortestVoice = 160, kMargin = 150;  // ms
constexpr qint64 kShortestWord = 100;                  // ms, on average
constexpr double kBreak = 10, kSilence = 20;           // dB
// How clearly "uh" or "um" is heard. A steady voice between silences hardly says anything else. Any other may
// be part of a word, and who removes hesitations must not lose it.
constexpr double kHesitates = -5, kSurelyHesitates = -3;

SpeechView partOf(SpeechView stretch, qint64 start, qint64 end) {
  const auto sampleAt = [&](qint64 ms) { return std::min(size_t(ms) * kSpeechSamplesPerMs, stretch.size()); };
  return stretch.subspan(sampleAt(start), sampleAt(end) - sampleAt(start));
}

}  // namespace

QList<SpokenWord> MoonshineRecognizer::words(SpeechView stretch) {
  const WrittenSpeech speech = moonshine_.hear(stretch);
  std::vector<UnwrittenVoice> unwritten;
  QList<SpokenWord> words = placedWords(stretch, speech, &unwritten);
  const qint64 spoken =
      std::accumulate(words.begin(), words.end(), qint64(0),
                      [](qint64 sum, const auto& word) { return sum + word.end - word.start; });
  if (spoken < words.size() * kShortestWord) words.clear();  // They were squeezed into music, or noise.
  const qint64 length = std::ssize(stretch) / kSpeechSamplesPerMs;
  const auto wordsFrom = [&](qint64 start, qint64 end) {
    QList<SpokenWord> heard = this->words(partOf(stretch, start, end));
    for (SpokenWord& word : heard) word.start += start, word.end += start;
    return heard;
  };
  const auto isLong = [](const UnwrittenVoice& voice) { return voice.end - voice.start >= kShortestVoice; };
  const auto isAll = [&](const UnwrittenVoice& voice) {
    return voice.end - voice.start + 2 * kMargin > length * 9 / 10;
  };
  const bool isLost = std::ranges::any_of(unwritten, isAll) ||
                      (std::ranges::any_of(unwritten, isLong) && words.size() < speech.words.size() * 2 / 3);
  if (isLost && length >= kShortestLost) {
    // Somebody speaks, and it wrote nothing, or something else again and again.
    const int third = int(length / kShortestLost);
    const qint64 middle = qint64(endOfStretch(stretch, {third, 2 * third})) / kSpeechSamplesPerMs;
    words = wordsFrom(0, middle) + wordsFrom(middle, length);
    unwritten.clear();
  }
  for (const UnwrittenVoice& voice : unwritten) {
    const auto [start, end, border] = voice;
    const qsizetype next = std::ranges::lower_bound(words, end, {}, &SpokenWord::start) - words.begin();
    const qint64 from = std::max(start - kMargin, next > 0 ? words[next - 1].end : 0),
                 to = std::min(end + kMargin, next < words.size() ? words[next].start : length);
    const bool isEnd = next > 0 && from == start, isBeginning = next < words.size() && to == end;
    QList<SpokenWord> said;
    if (isLong(voice)) {
      const bool isSteady = staysOnOneSound(stretch, start, end);
      const double before = breakBefore(stretch, start, end), behind = breakBehind(stretch, start, end);
      if (isSteady && isEnd && before < kBreak) {
        words[next - 1].end = end;  // It is drawn out.
        continue;
      }
      const bool isAlone = std::min(before, behind) > kSilence;
      if (clarityOfHesitation(partOf(stretch, from, to)) >
          (isSteady && isAlone ? kHesitates : kSurelyHesitates))
        said = {{QStringLiteral("uh"), start, end}};
      // It passes over what it doesn't expect: another take, a spelled name, a stutter, another language. By
      // itself that is heard otherwise.
      else if (!isAll(voice))
        said = wordsFrom(from, to);
    }
    if (said.isEmpty()) {
      // The words beside it are said otherwise than in the dictionary.
      if (isBeginning) words[next].start = isEnd ? border : start;
      if (isEnd) words[next - 1].end = isBeginning ? border : end;
    }
    for (qsizetype i = 0; i < said.size(); i++) words.insert(next + i, said[i]);
  }
  voiceStates_ = speech.voiceStates;  // Only now: each part had its own.
  return words;
}

double MoonshineRecognizer::clarityOfHesitation(SpeechView voice) const {
  OnnxModel::Tensor states;
  return std::max(moonshine_.clarityOf(QStringLiteral("Uh"), voice, {}, states),
                  moonshine_.clarityOf(QStringLiteral("Um"), voice, {}, states));
}

std::vector<VoicePrint> MoonshineRecognizer::prints(SpeechView stretch,
                                                    const QList<SpokenWord>& words) const {
  std::vector<VoicePrint> prints = printsOfWords(stretch, words);
  addVoices(prints, words, voiceStates_);
  return prints;
}

QString MoonshineDictation::hear(SpeechView sound) {
  if (sound.empty()) return joined(dictated_, guess_);
  phrase_.insert(phrase_.end(), sound.begin(), sound.end());
  if (const size_t end = endOfStretch(phrase_, kPhrase); end < phrase_.size()) {
    dictated_ = joined(dictated_, textOf(SpeechView(phrase_).first(end)));
    phrase_.erase(phrase_.begin(), phrase_.begin() + ptrdiff_t(end));
  }
  guess_ = textOf(phrase_);
  return joined(dictated_, guess_);
}

QString MoonshineDictation::finish() {
  phrase_.clear();
  return joined(std::exchange(dictated_, {}), std::exchange(guess_, {}));
}

QString MoonshineDictation::textOf(SpeechView phrase) const {
  QString text;
  for (const SpokenWord& word : moonshine_.hear(phrase).words) text = joined(text, word.text);
  return text;
}
