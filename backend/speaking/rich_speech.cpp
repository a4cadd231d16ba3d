/*
 * Cuts the words into phrases, turns the sounds of each into numbered sequences and picks phrases
 * greedily by worth per millisecond until they last long enough. The more often a sequence was
 * taken, the less it is worth, so each pick can lower the worth of those still waiting. The picked
 * phrases come back in the order in which they were spoken.
 */
#include "backend/speaking/rich_speech.h"

#include <cmath>
#include <queue>
#include <unordered_map>

#include "backend/speaking/spoken_sounds.h"
#include "core/values/sentence_end.h"

namespace {

constexpr qint64 kBreak = 250, kLongBreak = 1000;  // ms
constexpr qsizetype kFewestWords = 4;
constexpr double kKnown = 1.5;  // The higher, the less is a sequence worth that was taken before.

struct Phrase {
  qsizetype first, end;
  std::vector<int> sequences;  ///< Of two and of three sounds.
};

std::vector<Phrase> phrasesOf(const QList<SpokenWord>& words) {
  std::vector<Phrase> phrases;
  for (qsizetype i = 0; i < words.size(); i++) {
    // The first word gets a pause of 1001 ms, so it opens a phrase before words[i - 1] or
    // phrases.back() could be read.
    const qint64 pause = i > 0 ? words[i].start - words[i - 1].end : kLongBreak + 1;
    // After three words a pause of 300 ms doesn't cut, after four it does. One of 1001 ms cuts
    // anywhere.
    if (pause > kLongBreak ||
        ((pause > kBreak || endsSentence(words[i - 1].text)) && i - phrases.back().first >= kFewestWords))
      phrases.push_back({i, i, {}});
    phrases.back().end = i + 1;
  }
  for (Phrase& phrase : phrases) {
    QStringList texts;
    for (const SpokenWord& word : words.mid(phrase.first, phrase.end - phrase.first)) texts += word.text;
    constexpr int kSounds = kSoundNames / 2 + 1;
    int before = kSounds - 1, last = kSounds - 1;  // A pause.
    for (const SpokenSound& sound : soundsOf(texts)) {
      const int now = sound.name / 2, two = last * kSounds + now;
      phrase.sequences.push_back(two);
      // before + 1 lifts these to kSounds * kSounds and above, where no sequence of two sounds
      // lies.
      phrase.sequences.push_back((before + 1) * kSounds * kSounds + two);
      before = last, last = now;
    }
  }
  return phrases;
}

}  // namespace

QList<SpokenWord> richSpeech(const QList<SpokenWord>& words, qint64 most) {
  const std::vector<Phrase> phrases = phrasesOf(words);
  const auto lengthOf = [&](const Phrase& phrase) {
    return words[phrase.end - 1].end - words[phrase.first].start;
  };
  std::unordered_map<int, int> taken;
  const auto worthOf = [&](const Phrase& phrase) {
    double worth = 0;
    // A new sequence counts 1, one taken once 2^-1.5, about 0.35, one taken twice about 0.19.
    for (const int sequence : phrase.sequences) worth += std::pow(1 + taken[sequence], -kKnown);
    return worth / double(std::max<qint64>(lengthOf(phrase), 1));
  };
  std::priority_queue<std::pair<double, size_t>> best;
  for (size_t i = 0; i < phrases.size(); i++) best.emplace(worthOf(phrases[i]), i);
  std::vector<bool> isTaken(phrases.size());
  for (qint64 length = 0; length < most && !best.empty();) {
    const size_t next = best.top().second;
    best.pop();
    // What was taken since made it worth less, and never more.
    if (const double worth = worthOf(phrases[next]); !best.empty() && worth < best.top().first) {
      best.emplace(worth, next);
      continue;
    }
    isTaken[next] = true;
    // The phrase that reaches `most` is kept whole, so the result can be longer.
    length += lengthOf(phrases[next]);
    for (const int sequence : phrases[next].sequences) taken[sequence]++;
  }
  QList<SpokenWord> rich;
  for (size_t i = 0; i < phrases.size(); i++)
    if (isTaken[i]) rich += words.mid(phrases[i].first, phrases[i].end - phrases[i].first);
  return rich;
}
