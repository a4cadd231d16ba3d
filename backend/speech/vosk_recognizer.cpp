#include "backend/speech/vosk_recognizer.h"

#include <algorithm>
#include <cmath>
#include <numeric>
#include <utility>

#include "backend/speech/hesitation.h"
#include "backend/speech/written_words.h"

namespace {

constexpr size_t kLevelStep = kSpeechRate / 50;
constexpr double kSpeechLevel = 3000, kMostGain = 10;
constexpr double kKept = 120;    // Seconds: its memory grows without end.
constexpr qint64 kAlone = 1000;  // ms
constexpr double kUnsure = 0.75;

/// In music a word is heard now and then, far from others, and it isn't sure. Beyond the stretch's ends there
/// may be some.
bool isMusic(SpeechView stretch, const QList<SpokenWord>& words, qsizetype index) {
  const qint64 before = index > 0 ? words[index - 1].end : 0,
               after = index + 1 < words.size() ? words[index + 1].start
                                                : qint64(stretch.size()) / kSpeechSamplesPerMs;
  return words[index].confidence < kUnsure && words[index].start - before > kAlone &&
         after - words[index].end > kAlone;
}

}  // namespace

SpeechSamples Leveller::levelled(SpeechView sound) {
  for (size_t at = 0; at + kLevelStep <= sound.size(); at += kLevelStep) {
    const SpeechView step = sound.subspan(at, kLevelStep);
    levels_.push_back(
        std::sqrt(std::inner_product(step.begin(), step.end(), step.begin(), 0.0) / kLevelStep));
  }
  const auto loud = levels_.begin() + std::ssize(levels_) * 95 / 100;
  std::ranges::nth_element(levels_, loud);
  const double gain = loud == levels_.end() ? 1 : std::min(kSpeechLevel / std::max(*loud, 1.0), kMostGain);
  SpeechSamples result;
  for (const qint16 sample : sound) result.push_back(qint16(std::clamp(sample * gain, -32768.0, 32767.0)));
  return result;
}

QList<SpokenWord> VoskRecognizer::words(SpeechView stretch) {
  if (heard_ >= kKept) {
    vosk_ = Vosk();
    heard_ = 0;
  }
  const double start = std::exchange(heard_, heard_ + double(stretch.size()) / kSpeechRate);
  vosk_.hear(Leveller().levelled(stretch));
  const Json last = vosk_.last();
  QList<SpokenWord> words;
  if (const Json* heard = optionalArray(last, "result")) {
    for (const Json& word : *heard) {
      const QString text = requiredString(word, "word");
      const auto at = [&](const char* border) {
        return std::llround((requiredDouble(word, border) - start) * 1000);
      };
      if (text != u"[unk]")
        words.append({text, at("start"), at("end"), 0, std::round(requiredDouble(word, "conf") * 100) / 100});
    }
  }
  const QList<SpokenWord> placed = borders_.placed(stretch, words);
  QList<SpokenWord> spoken;
  for (qsizetype i = 0; i < placed.size(); i++) {
    if (isMusic(stretch, placed, i) || isNobody(stretch, placed[i].start, placed[i].end)) continue;
    spoken.append(placed[i]);
    spoken.last().text = written(placed[i].text);
  }
  return spoken;
}

QString VoskDictation::hear(SpeechView sound) {
  if (vosk_.hear(leveller_.levelled(sound)))
    dictated_ = joined(dictated_, writtenText(requiredString(vosk_.phrase(), "text")));
  return joined(dictated_, writtenText(optionalString(vosk_.guess(), "partial").value_or(QString())));
}

QString VoskDictation::finish() {
  leveller_ = {};
  const QString last = writtenText(requiredString(vosk_.last(), "text"));
  return joined(std::exchange(dictated_, {}), last);
}
