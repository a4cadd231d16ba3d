#include "backend/speech/speech_recognizer.h"

#include <algorithm>
#include <cmath>

#include "backend/speech/moonshine_recognizer.h"
#include "backend/speech/sphinx_recognizer.h"

namespace {

// Of English words the recogniser is sure of more than half, and of four in ten over a telephone or in a car.
// Of what it takes for words in other languages it is mostly sure of less. Few words may be an exception: the
// fewer they are, the less of them it may be sure of.
constexpr double kSure = 0.98, kSureInEnglish = 0.45;
constexpr qsizetype kEnoughWords = 40;

}  // namespace

std::unique_ptr<SpeechRecognizer> SpeechRecognizer::create() {
  if (const Moonshine* const moonshine = Moonshine::installed())
    return std::make_unique<MoonshineRecognizer>(*moonshine);
  return std::make_unique<SphinxRecognizer>();
}

StretchLength SpeechRecognizer::stretchLength() {
  return Moonshine::installed() ? StretchLength{10, 30} : StretchLength{8, 15};
}

bool SpeechRecognizer::writesSigns() { return Moonshine::installed(); }

QString SpeechRecognizer::languageOf(const QList<SpokenWord>& words) {
  const QString english = QStringLiteral("en");
  // Pocketsphinx doubts English as much as any other.
  if (!Moonshine::installed() || words.size() < kEnoughWords) return english;
  const auto sure =
      std::ranges::count_if(words, [](const SpokenWord& word) { return word.confidence >= kSure; });
  const auto count = double(words.size());
  return double(sure) < kSureInEnglish * count - std::sqrt(count) ? QStringLiteral("und") : english;
}

std::unique_ptr<Dictation> Dictation::create() {
  if (const Moonshine* const moonshine = Moonshine::installed())
    return std::make_unique<MoonshineDictation>(*moonshine);
  return std::make_unique<SphinxRecognizer>();
}
