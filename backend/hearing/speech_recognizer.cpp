#include "backend/hearing/speech_recognizer.h"

#include <QSet>
#include <algorithm>
#include <cmath>

#include "backend/hearing/moonshine_recognizer.h"
#include "backend/hearing/sphinx_recognizer.h"

namespace {

// How much the recogniser doubts its words, as the mean of -ln(confidence): in English 0.05 to 0.3, also over
// a telephone or with an accent, and in what it makes of other languages 0.6 to 1.3. A few words may be an
// exception.
constexpr double kMostDoubt = 0.45, kLeastConfidence = 0.01;
constexpr qsizetype kEnoughWords = 12;

}  // namespace

std::unique_ptr<SpeechRecognizer> SpeechRecognizer::create() {
  if (const Moonshine* const moonshine = Moonshine::installed())
    return std::make_unique<MoonshineRecognizer>(*moonshine);
  return std::make_unique<SphinxRecognizer>();
}

StretchLength SpeechRecognizer::stretchLength() {
  return Moonshine::installed() ? StretchLength{10, 25} : StretchLength{8, 15};
}

QString SpeechRecognizer::languageOf(const QList<SpokenWord>& words) {
  const QString english = QStringLiteral("en");
  // Pocketsphinx doubts English as much as any other.
  if (!Moonshine::installed() || words.size() < kEnoughWords) return english;
  // What it says again it doubts less: only the first time tells.
  QSet<QString> said;
  double doubt = 0, count = 0;
  for (qsizetype i = 0; i < words.size(); i++) {
    const QString pair = words.value(i - 1).text + u' ' + words[i].text;
    if (said.contains(pair) || words[i].text == u"uh") continue;
    said.insert(pair);
    doubt -= std::log(std::max(words[i].confidence, kLeastConfidence));
    count++;
  }
  return doubt / count > kMostDoubt + 1 / std::sqrt(count) ? QStringLiteral("und") : english;
}

std::unique_ptr<Dictation> Dictation::create() {
  if (const Moonshine* const moonshine = Moonshine::installed())
    return std::make_unique<MoonshineDictation>(*moonshine);
  return std::make_unique<SphinxRecognizer>();
}
