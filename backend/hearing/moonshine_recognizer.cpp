#include "backend/hearing/moonshine_recognizer.h"

#include <algorithm>
#include <utility>

#include "backend/text/written_words.h"
#include "backend/voices/heard_voices.h"

namespace {

// The wait for a phrase's text grows with its length.
constexpr StretchLength kPhrase = {4, 10};
constexpr qint64 kShortestLost = 3000;  // ms: its thirds are whole seconds

SpeechView partOf(SpeechView stretch, const SpokenWord& voice) {
  const auto sampleAt = [&](qint64 ms) { return std::min(size_t(ms) * kSpeechSamplesPerMs, stretch.size()); };
  return stretch.subspan(sampleAt(voice.start), sampleAt(voice.end) - sampleAt(voice.start));
}

}  // namespace

QList<SpokenWord> MoonshineRecognizer::words(SpeechView stretch) {
  const WrittenSpeech speech = moonshine_.hear(stretch);
  QList<SpokenWord> unwritten, words = placedWords(stretch, speech, &unwritten);
  const qint64 length = std::ssize(stretch) / kSpeechSamplesPerMs;
  const auto isAll = [&](const SpokenWord& voice) { return voice.end - voice.start > length * 9 / 10; };
  const bool isLost = std::ranges::any_of(unwritten, isAll) ||
                      (!unwritten.isEmpty() && words.size() < speech.words.size() * 2 / 3);
  if (isLost && length >= kShortestLost) {
    // Somebody speaks, and it wrote nothing, or something else again and again.
    const int third = int(length / kShortestLost);
    const qint64 middle = qint64(endOfStretch(stretch, {third, 2 * third})) / kSpeechSamplesPerMs;
    words.clear();
    unwritten = {{{}, 0, middle}, {{}, middle, length}};
  }
  // It passes over what it doesn't expect: another take, a spelled name, a stutter, another language. By
  // itself that is heard otherwise.
  unwritten.removeIf(isAll);
  for (const SpokenWord& voice : unwritten)
    for (SpokenWord& word : this->words(partOf(stretch, voice))) {
      word.start += voice.start, word.end += voice.start;
      words.append(word);
    }
  voiceStates_ = speech.voiceStates;  // Only now: each part had its own.
  std::ranges::sort(words, {}, &SpokenWord::start);
  return words;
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
