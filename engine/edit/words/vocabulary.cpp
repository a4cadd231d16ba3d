/*
 * Turns the texts of a project into numbers that a search can compare, so that equal words match
 * whatever their case and outer punctuation. facts() reads the texts that are new since its last
 * call and gives each unseen word the next number; wordsOf() looks a phrase up in the same table
 * but adds nothing to it. Both hold the mutex while they use that table.
 */
#include "engine/edit/words/vocabulary.h"

#include <QStringList>

#include "core/values/sentence_end.h"

namespace engine {

namespace {

/// Sounds that people make while they think, with every letter once.
const QStringList& hesitations() {
  static const QStringList sounds = {
      QStringLiteral("um"),       QStringLiteral("uh"),      QStringLiteral("uhm"),
      QStringLiteral("er"),       QStringLiteral("erm"),     QStringLiteral("eh"),
      QStringLiteral("ah"),       QStringLiteral("hm"),      QStringLiteral("mhm"),
      QStringLiteral("mm"),       QStringLiteral("m"),       QStringLiteral("\u00e4h"),
      QStringLiteral("\u00e4hm"), QStringLiteral("\u00f6h"), QStringLiteral("\u00f6hm")};
  return sounds;
}

QString withoutRepeatedLetters(const QString& word) {
  QString result;
  for (const QChar letter : word) {
    if (!result.endsWith(letter)) result += letter;
  }
  return result;
}

// Letters beyond 16 bits arrive as two surrogates; counting both as spoken keeps a pair from being
// cut apart.
bool isSpoken(const QString& text, qsizetype at) {
  return text[at].isLetterOrNumber() || text[at].isSurrogate() || text[at].isMark();
}

}  // namespace

std::pair<qsizetype, qsizetype> spokenPart(const QString& text) {
  qsizetype first = 0;
  qsizetype end = text.size();
  while (first < end && !isSpoken(text, first)) ++first;
  while (end > first && !isSpoken(text, end - 1)) --end;
  return {first, end};
}

template <class NumberOf>
WordFacts Vocabulary::read(const QString& text, NumberOf numberOf) {
  const auto [first, end] = spokenPart(text);
  const qsizetype marks = first == end ? 0 : end;  // Punctuation that stands alone is all marks.
  WordFacts facts = {.opensWithMark = first > 0,
                     .endsWithMark = marks < text.size(),
                     .endsSentence = endsSentence(text),
                     .asks = text.indexOf(u'?', marks) >= 0};
  if (first == end) return facts;

  const QString word = text.mid(first, end - first).toCaseFolded().replace(QChar(u'\u2019'), QChar(u'\''));
  facts.word = numberOf(word);
  const QString sound = withoutRepeatedLetters(word);
  // "Ummm" shrinks to "um", the first in the list, and gets 1. A lone "m" may be an ordinary
  // letter, so that sound counts only when it was repeated, as in "mmm".
  if (sound.size() <= 3 && hesitations().contains(sound) && (sound.size() > 1 || word.size() > 1))
    facts.hesitation = uint32_t(hesitations().indexOf(sound)) + 1;
  return facts;
}

const AppendOnly<WordFacts>& Vocabulary::facts(uint32_t count) const {
  std::lock_guard lock(mutex_);
  while (facts_.size() < count) {
    // Numbers start at 1, since 0 stands for a text without a word.
    facts_.add(read(texts_[facts_.size()], [this](const QString& word) {
      const auto known = numbers_.constFind(word);
      return known != numbers_.cend() ? *known : *numbers_.insert(word, uint32_t(numbers_.size()) + 1);
    }));
  }
  return facts_;
}

// Knows only the words of texts that facts() has read, so that has to come first. "Well - yes"
// gives two entries: the dash holds no word and is dropped.
std::vector<WordFacts> Vocabulary::wordsOf(const QString& phrase) const {
  std::lock_guard lock(mutex_);
  std::vector<WordFacts> words;
  for (const QString& text : phrase.simplified().split(u' ', Qt::SkipEmptyParts)) {
    const WordFacts facts =
        read(text, [this](const QString& word) { return numbers_.value(word, kUnknown); });
    if (facts.word != 0) words.push_back(facts);
  }
  return words;
}

}  // namespace engine
