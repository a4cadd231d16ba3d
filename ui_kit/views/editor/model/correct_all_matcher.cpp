/*
 * Finds the places in a transcript where given words follow each other, and prepares the text to
 * put there. targetCores() reduces the wanted text to bare lower-case words; scan() reduces the
 * transcript likewise and tries a run at each entry. A run becomes a match with a frame of marks
 * and capitals, or is only counted as skipped. replacements() then fits the new text into each
 * frame.
 */
#include "ui_kit/views/editor/model/correct_all_matcher.h"

#include <algorithm>

#include "core/values/sentence_end.h"

namespace CorrectAllMatcher {

namespace {

// A transcript word made ready for comparing. `index` is its place in the shown transcript, while
// `word.stateIndex` is what the matched range is built from; the two must not be mixed.
struct Entry {
  TranscriptWord word;
  int index;
  Affixes parts;
  bool isLocked;
};

// `end` is one past the last entry used, pauses between the words included.
struct Run {
  size_t end;
  bool isConsecutive;
};

bool isInside(const QString& text, qsizetype i) {
  // Apostrophes count, so "don't" stays whole, and surrogates do, so a character made of two
  // halves isn't cut.
  const QChar c = text[i];
  return c.isLetterOrNumber() || c.isMark() || c.isSurrogate() || c == u'\'' || c == u'’';
}

// Tries to match all cores from `at` on, passing over pauses between them but not before the
// first.
std::optional<Run> runAt(const std::vector<Entry>& entries, size_t at, const QStringList& cores) {
  const bool isPhrase = cores.size() > 1;
  Run run = {at, true};
  qint64 last = -1;
  for (qsizetype i = 0; i < cores.size(); ++i) {
    while (i > 0 && run.end < entries.size() && entries[run.end].word.isSilence) ++run.end;
    if (run.end == entries.size()) return {};
    const Entry& entry = entries[run.end++];
    // Marks inside a phrase break it: "hello, world" is no match for "hello world", though "hello
    // world!" is.
    const bool isTorn = isPhrase && ((i > 0 && !entry.parts.lead.isEmpty()) ||
                                     (i + 1 < cores.size() && !entry.parts.trail.isEmpty()));
    if (entry.word.isSilence || isTorn || entry.parts.core != cores[i]) return {};
    // A gap in the state indexes, such as 4 and then 6, means something stands between the words.
    // The run is still returned, so that scan() can count it.
    if (i > 0 && entry.word.stateIndex != last + 1) run.isConsecutive = false;
    last = entry.word.stateIndex;
  }
  return run;
}

}  // namespace

// The three parts always join up to the word again. A word of signs alone lands wholly in `lead`,
// with an empty core.
Affixes splitAffixes(const QString& word) {
  qsizetype start = 0;
  qsizetype end = word.size();
  while (start < end && !isInside(word, start)) ++start;
  while (end > start && !isInside(word, end - 1)) --end;
  // Quotation marks are apostrophes too: a pair of them belongs around the word.
  if (end - start > 2 && word[start] == u'\'' && word[end - 1] == u'\'') {
    ++start;
    --end;
  }
  // ’ also counts as an apostrophe and is still in the core. It is taken off only if ‘ opened the
  // word: ‘hello’ gives hello, but dogs’ keeps its mark.
  if (start > 0 && word[start - 1] == u'‘' && end - start > 1 && word[end - 1] == u'’') --end;
  return {word.left(start), word.mid(start, end - start), word.mid(end)};
}

QString Frame::around(const QString& text) const {
  // Nothing put in place of the words leaves no marks behind either.
  if (text.isEmpty()) return text;
  const Affixes own = splitAffixes(text);
  QString framed =
      own.core.isEmpty() || (own.lead.isEmpty() && own.trail.isEmpty()) ? lead + text + trail : text;
  const auto letter = std::ranges::find_if(framed, [](QChar each) { return each.isLetterOrNumber(); });
  // A text with any capital keeps its own case, as "iPhone" does. A digit counts as the first
  // letter, so "3 apples" stays as it is.
  if (beginsSentence && letter != framed.end() && text == text.toLower()) *letter = letter->toUpper();
  return framed;
}

Frame frameOf(const ShownTranscript& transcript, WordRange words) {
  const auto isSaid = [&](int index) {
    const TranscriptWord word = transcript.word(index);
    return !word.isPendingDelete && !word.text.isEmpty();
  };
  while (!words.isEmpty() && !isSaid(words.start)) ++words.start;
  while (!words.isEmpty() && !isSaid(words.end - 1)) --words.end;
  if (words.isEmpty()) return {};
  const QString first = transcript.word(words.start).text;
  Frame frame = {splitAffixes(first).lead, splitAffixes(transcript.word(words.end - 1).text).trail};
  // Looks back past pauses and deleted words to the last one still said.
  int before = words.start - 1;
  while (before >= 0 && !isSaid(before)) --before;
  // Texts without signs have no sentences.
  frame.beginsSentence = splitAffixes(first).core.left(1).isUpper() &&
                         (before < 0 || endsSentence(transcript.word(before).text));
  return frame;
}

QStringList targetCores(const QString& text) {
  QStringList cores;
  for (const QString& word : text.simplified().split(u' ', Qt::SkipEmptyParts))
    if (const QString core = splitAffixes(word).core.toLower(); !core.isEmpty()) cores << core;
  return cores;
}

Scan scan(const QStringList& cores, const ShownTranscript& transcript) {
  Scan result;
  // Without this an empty list would match everywhere with a run of no words.
  if (cores.isEmpty()) return result;
  std::vector<Entry> entries;
  entries.reserve(transcript.wordCount());
  for (const TranscriptSegment& segment : transcript.segments())
    transcript.forEach(segment.words, [&](const TranscriptWord& word, int index) {
      // Words to be deleted are left out, but the gap in the state indexes remains and marks the
      // run as interrupted.
      if (word.isPendingDelete || word.stateIndex < 0) return;
      Entry entry = {word, index, splitAffixes(word.text), segment.isMusicLocked};
      entry.parts.core = entry.parts.core.toLower();
      entries.push_back(std::move(entry));
    });
  for (size_t at = 0; at < entries.size();) {
    const auto run = runAt(entries, at, cores);
    if (!run) {
      ++at;
      continue;
    }
    const auto first = entries.begin() + at;
    const auto end = entries.begin() + run->end;
    // Each run is counted once, under the first reason that applies.
    if (!run->isConsecutive) {
      ++result.skippedInterrupted;
    } else if (std::any_of(first, end, [](const Entry& entry) { return entry.isLocked; })) {
      ++result.skippedLocked;
    } else if (std::any_of(first, end, [](const Entry& entry) { return entry.word.hasMusic; })) {
      ++result.skippedMusic;
    } else {
      Match match = {UnitRange::through(first->word.stateIndex, (end - 1)->word.stateIndex),
                     {},
                     frameOf(transcript, {first->index, (end - 1)->index + 1})};
      for (auto entry = first; entry != end; ++entry) match.units << entry->word.unitId;
      result.matches.push_back(std::move(match));
      // Matches don't overlap: "ha ha ha" holds "ha ha" once. After a skipped run the search moves
      // on by just one entry.
      at = run->end;
      continue;
    }
    ++at;
  }
  return result;
}

std::vector<Replacement> replacements(const Scan& scan, const QString& text) {
  std::vector<Replacement> result;
  // From the back, so that a text with more or fewer words doesn't shift the ranges still to be
  // replaced.
  for (auto match = scan.matches.rbegin(); match != scan.matches.rend(); ++match)
    result.push_back({*match, match->frame.around(text)});
  return result;
}

}  // namespace CorrectAllMatcher
