/*
 * Works out which units are spoken anew and with what text, either for a range or for words put
 * behind a place. In the second case neighbouring words are spoken along, and the result replaces
 * them too. Both ways count words against a cap that depends on the range, and throw when there
 * are too many.
 */
#include "app/state/editing/text/speech_paste.h"

#include <QStringList>
#include <algorithm>
#include <deque>

#include "core/values/sentence_end.h"
#include "ui_kit/views/editor/model/correct_validation.h"

namespace {

struct Word {
  quint32 index = 0;
  QString text;
};

int wordsIn(const TranscriptSnapshot& transcript, UnitRange range) {
  int words = 0;
  for (const TranscriptUnit& unit : transcript.units(range))
    if (!unit.isSilence()) words += countSelectionWords(unit.text().toString());
  return words;
}

/// What is heard there as a word.
std::optional<Word> wordAt(const TranscriptSnapshot& transcript, quint32 index) {
  const TranscriptUnit unit = transcript[index];
  const QString text = unit.text().toString().trimmed();
  if (unit.isSilence() || unit.isPendingDelete() || text.isEmpty()) return std::nullopt;
  return Word{index, text};
}

}  // namespace

SpeechPaste SpeechPaste::replacing(const TranscriptSnapshot& transcript, UnitRange range,
                                   const QString& text) {
  const int most = inpaintWordCapFor(wordsIn(transcript, range));
  if (countSelectionWords(text) > most) throw InpaintPasteTooLongException(most);
  return {range, text.trimmed()};
}

// With "a b. c", the index of "b." and the text "x y z", the search stops at "b.", then adds "a"
// in front, and "a b x y z." replaces those two units.
SpeechPaste SpeechPaste::after(const TranscriptSnapshot& transcript, quint64 index, const QString& text) {
  const int words = countSelectionWords(text);
  if (words > kMaxInpaintPasteWords) throw InpaintPasteTooLongException(kMaxInpaintPasteWords);
  // One or two new words take one neighbour, four take up to four.
  const size_t wanted = words < 3 ? 1 : size_t(words);

  // The words from the place on, up to the end of their sentence, then those before it.
  std::deque<Word> context;
  for (quint64 i = index; i < transcript.size() && context.size() < wanted; ++i) {
    const auto word = wordAt(transcript, quint32(i));
    if (!word) continue;
    context.push_back(*word);
    if (endsSentence(word->text)) break;
  }
  size_t anchor = 0;
  const bool isAtEnd = context.empty();
  for (quint64 i = std::min<quint64>(index, transcript.size()); i > 0 && context.size() < wanted; --i) {
    const auto word = wordAt(transcript, quint32(i - 1));
    if (!word) continue;
    // Behind the last word there is none but that to go on from.
    if (endsSentence(word->text) && !(isAtEnd && context.empty())) break;
    context.push_front(*word);
    ++anchor;
  }
  if (context.empty())
    throw std::runtime_error("No anchor word found at or after index " + std::to_string(index));
  // The loop above counted one step per word, so after three words it says 3, while the last is at
  // 2.
  if (isAtEnd) anchor = context.size() - 1;

  QString pasted = text.trimmed();
  QString& before = context[anchor].text;
  const QString end = sentenceEnd(before).toString();
  if (!endsSentence(pasted)) pasted += end;
  before.remove(before.lastIndexOf(end), end.size());
  QStringList spoken;
  for (size_t i = 0; i < context.size(); ++i) {
    spoken << context[i].text;
    if (i == anchor) spoken << pasted;
  }
  const SpeechPaste paste{{context.front().index, context.back().index + 1}, spoken.join(' ')};
  const int most = inpaintWordCapFor(wordsIn(transcript, paste.units));
  // With a cap of 6, four neighbours and four new words make 8, so 6 + 4 - 8 = 2 new words would
  // fit.
  if (const int all = countSelectionWords(paste.text); all > most)
    throw InpaintPasteTooLongException(std::clamp(most + words - all, 0, kMaxInpaintPasteWords));
  return paste;
}
