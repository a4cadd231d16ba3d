#include "backend/hearing/moonshine_recognizer.h"

#include <utility>

#include "backend/hearing/hesitation.h"
#include "backend/text/written_words.h"

namespace {

// The wait for a phrase's text grows with its length.
constexpr StretchLength kPhrase = {4, 10};

}  // namespace

QList<SpokenWord> MoonshineRecognizer::words(SpeechView stretch) {
  QList<SpokenWord> words = placedWords(stretch, moonshine_.hear(stretch));
  words.removeIf([&](const SpokenWord& word) { return isNobody(stretch, word.start, word.end); });
  return words;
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
