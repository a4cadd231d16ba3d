/*
 * Answers questions about the words of a ShownTranscript: their text, their places in it, the
 * edits they belong to, and the paragraph or music around them. Nothing is stored or changed, so
 * the calls need no order. Word ranges are half-open. Both offset functions walk through
 * forEachOffset and so agree with each other, and editsIn and editFor get their runs from
 * editAround. correctedWords compares normalized words, so that case and outer marks don't count
 * as a difference.
 */
#include "ui_kit/views/editor/model/transcript_utils.h"

#include <algorithm>

namespace TranscriptUtils {

namespace {

/// How many equal words two lists begin and end with.
std::pair<int, int> commonEnds(const QStringList& a, const QStringList& b) {
  const int shorter = int(std::min(a.size(), b.size()));
  int start = 0;
  while (start < shorter && a[start] == b[start]) ++start;
  // The end may take only what the start has left over, so no word counts twice: "a a a" against
  // "a a" gives 2 and 0.
  int end = 0;
  while (end < shorter - start && a[a.size() - 1 - end] == b[b.size() - 1 - end]) ++end;
  return {start, end};
}

QStringList normalizedWords(const QString& text) {
  QStringList words;
  // A word of marks alone becomes an empty string but keeps its place in the list.
  for (const QString& word : text.simplified().split(u' ', Qt::SkipEmptyParts)) words << normalized(word);
  return words;
}

/// Calls use(word, index, offset) with each word's place in its segment's text, until it answers false.
template <class Use>
void forEachOffset(const ShownTranscript& transcript, int segment, Use use) {
  const WordRange words = transcript.segments()[segment].words;
  int offset = 0;
  bool goesOn = true;
  transcript.forEach(words, [&](const TranscriptWord& word, int index) {
    if (!goesOn) return;
    // A paragraph's break counts as two characters, like the empty line in textOf, and a blank as
    // one. Nothing stands before the segment's first word.
    if (index > words.start) offset += word.paragraphStart ? 2 : 1;
    goesOn = use(word, index, offset);
    offset += word.isSilence ? 1 : int(word.text.size());
  });
}

}  // namespace

QString normalized(const QString& word) {
  qsizetype start = 0;
  qsizetype end = word.size();
  // A character beyond the basic plane is stored as two surrogates, which aren't letters by
  // themselves. They are kept, or such letters would be cut off as marks.
  const auto isMark = [&](qsizetype i) { return !word[i].isLetterOrNumber() && !word[i].isSurrogate(); };
  while (start < end && isMark(start)) ++start;
  while (end > start && isMark(end - 1)) --end;
  // Marks inside a word stay: "(Don't)," becomes "don't". A word of marks alone becomes empty.
  return word.mid(start, end - start).toLower();
}

QString textOf(const ShownTranscript& transcript, WordRange words) {
  QString text;
  bool isParagraph = false;
  transcript.forEach(words, [&](const TranscriptWord& word, int) {
    // Noted before the word may be passed over: a break that stands on a pause or on a pending
    // deletion still divides the words around it.
    isParagraph |= word.paragraphStart;
    if (word.text.isEmpty() || word.isPendingDelete) return;
    if (!text.isEmpty()) text += isParagraph ? QStringLiteral("\n\n") : QStringLiteral(" ");
    isParagraph = false;
    text += word.text;
  });
  return text;
}

QString correctionText(const ShownTranscript& transcript, WordRange words) {
  QStringList kept;
  transcript.forEach(words, [&](const TranscriptWord& word, int) {
    // A word stays if it has no edit, or if an applied change has put it in. What an applied
    // change took out is dropped, like all words of pending edits.
    const bool isKept = !word.edit || (word.isAppliedChange() && word.isPendingInsert);
    if (isKept && !word.text.isEmpty()) kept << word.text;
  });
  return kept.join(u' ').simplified();
}

int charOffsetOf(const ShownTranscript& transcript, int word) {
  int found = 0;
  forEachOffset(transcript, transcript.segmentOf(word), [&](const TranscriptWord&, int index, int offset) {
    // The offset is noted before the walk is ended, so the last one noted is that of the word
    // itself.
    found = offset;
    return index < word;
  });
  return found;
}

int wordAtCharOffset(const ShownTranscript& transcript, int segment, int charOffset) {
  int found = transcript.segments()[segment].words.start;
  forEachOffset(transcript, segment, [&](const TranscriptWord&, int index, int offset) {
    // The last word that begins at or before the place is the answer. The blank behind a word
    // therefore belongs to that word, and a place beyond the end gives the last word.
    if (offset > charOffset) return false;
    found = index;
    return true;
  });
  return found;
}

TextEdit editAround(const ShownTranscript& transcript, int word) {
  const TranscriptWord at = transcript.word(word);
  // The word must have an edit, since its id is read here unasked.
  TextEdit edit = {*at.edit, {word, word + 1}, at.isPendingDelete};
  const WordRange segment = transcript.segments()[transcript.segmentOf(word)].words;
  const auto belongs = [&](int index) {
    const TranscriptWord other = transcript.word(index);
    // What an edit takes out and what it puts in share one id, but they are two runs and must not
    // flow together.
    return other.edit == at.edit && other.isPendingDelete == at.isPendingDelete;
  };
  while (edit.words.start > segment.start && belongs(edit.words.start - 1)) --edit.words.start;
  while (edit.words.end < segment.end && belongs(edit.words.end)) ++edit.words.end;
  return edit;
}

std::vector<TextEdit> editsIn(const ShownTranscript& transcript, WordRange words) {
  std::vector<TextEdit> edits;
  for (int word = words.start; word < words.end; ++word) {
    if (!transcript.word(word).edit) continue;
    edits.push_back(editAround(transcript, word));
    // Goes to the run's last word, and the loop steps beyond it, so the run isn't added again. A
    // run is given whole, even where it reaches out of the words asked for.
    word = edits.back().words.end - 1;
  }
  return edits;
}

std::optional<TextEdit> editFor(const ShownTranscript& transcript, EditId id) {
  std::optional<TextEdit> best;
  for (const WordRange& words : transcript.wordsOf(id))
    for (const TextEdit& edit : editsIn(transcript, words)) {
      // The first insertion wins at once. A deletion is only remembered, for an edit that inserts
      // nothing.
      if (!edit.isDeletion) return edit;
      if (!best) best = edit;
    }
  return best;
}

WordRange withWholeEdits(const ShownTranscript& transcript, WordRange words) {
  if (words.isEmpty()) return words;
  WordRange all = words;
  // Only the edits at the two ends can reach out of the range.
  for (const int end : {words.start, words.end - 1}) {
    const auto group = transcript.word(end).groupId();
    if (!group) continue;
    // What it takes out stands beside what it puts there; its other places are left alone.
    const std::vector<WordRange> runs = transcript.wordsOf(*group);
    WordRange whole{end, end + 1};
    const auto join = [&](WordRange run) {
      // Runs that only touch are joined as well: {2, 4} and {4, 6} become {2, 6}.
      if (run.start <= whole.end && run.end >= whole.start) whole = whole.united(run);
    };
    // With the runs in rising order, one pass forwards grows the range to the right and one
    // backwards to the left. From word 5 among {0, 2}, {2, 4} and {4, 6}, the first pass gives {4,
    // 6} and the second {0, 6}.
    std::ranges::for_each(runs, join);
    std::for_each(runs.rbegin(), runs.rend(), join);
    all = all.united(whole);
  }
  return all;
}

bool hasPendingEdit(const ShownTranscript& transcript, WordRange words) {
  bool found = false;
  transcript.forEach(words, [&](const TranscriptWord& word, int) { found |= word.groupId().has_value(); });
  return found;
}

WordRange correctedWords(const ShownTranscript& transcript, const TextEdit& insertion,
                         const std::optional<EditorPreviewState>& takes) {
  if (insertion.isDeletion) return {};
  QStringList replaced;
  for (const WordRange& words : transcript.wordsOf(insertion.id))
    transcript.forEach(words, [&](const TranscriptWord& word, int) {
      if (word.isPendingDelete && !word.text.isEmpty()) replaced << normalizedWords(word.text);
    });
  // An edit that only adds has nothing to compare with.
  if (replaced.isEmpty()) return {};

  QStringList inserted;
  std::vector<int> indices;
  transcript.forEach(insertion.words, [&](const TranscriptWord& word, int index) {
    for (const QString& part : normalizedWords(word.text)) {
      inserted << part;
      // One transcript word may hold several words of text. They all point back to it, so a range
      // always covers whole transcript words.
      indices.push_back(index);
    }
  });
  const auto rangeOf = [&](int first, int last) { return WordRange{indices[first], indices[last] + 1}; };
  const int count = int(inserted.size());
  const auto [before, after] = commonEnds(inserted, replaced);
  WordRange corrected;
  // Without a common word at either end everything is new, and the range stays empty. It also does
  // when nothing is left between the ends. For a b c in place of a x c, one word is equal at each
  // end, which leaves the range from 1 to 1.
  if ((before > 0 || after > 0) && count - after - 1 >= before)
    corrected = rangeOf(before, count - after - 1);

  // What the user asked for is more exact, where it stands there once.
  const QStringList requested =
      takes && takes->correctionText ? normalizedWords(*takes->correctionText) : QStringList();
  // A request as long as the whole insertion would narrow nothing down.
  if (requested.isEmpty() || requested.size() >= count) return corrected;
  std::optional<WordRange> found;
  for (int at = 0; at + requested.size() <= count; ++at) {
    const WordRange window = rangeOf(at, at + int(requested.size()) - 1);
    // Where the comparison has found a range, the request may only narrow it, not lead out of it.
    const bool isInside = corrected.isEmpty() || window.united(corrected) == corrected;
    if (!isInside || inserted.mid(at, requested.size()) != requested) continue;
    // It stands there twice, so nobody can tell which is meant, and the comparison's answer is
    // kept.
    if (found) return corrected;
    found = window;
  }
  return found.value_or(corrected);
}

WordRange paragraphAround(const ShownTranscript& transcript, int word) {
  const WordRange segment = transcript.segments()[transcript.segmentOf(word)].words;
  WordRange paragraph = {word, word + 1};
  // Stops at the word that begins the paragraph, which may be the given one, or at the segment's
  // first word.
  while (paragraph.start > segment.start && !transcript.word(paragraph.start).paragraphStart)
    --paragraph.start;
  while (paragraph.end < segment.end && !transcript.word(paragraph.end).paragraphStart) ++paragraph.end;
  return paragraph;
}

std::optional<int> musicCutBy(const ShownTranscript& transcript, WordRange words) {
  // The next word that stands in the text, if it has music.
  const auto musicFrom = [&](int word, int step) -> std::optional<int> {
    // A search that runs off either end of the transcript finds no music, so a selection of
    // everything cuts through none.
    const auto isInside = [&] { return word >= 0 && word < transcript.wordCount(); };
    while (isInside() && transcript.word(word).isPendingDelete) word += step;
    return isInside() && transcript.word(word).hasMusic ? std::optional(word) : std::nullopt;
  };
  if (words.isEmpty()) return {};
  // An end cuts music when the nearest words on both sides of it have some. If both ends do, the
  // first is named.
  if (const auto first = musicFrom(words.start, 1); first && musicFrom(words.start - 1, -1)) return first;
  if (const auto last = musicFrom(words.end - 1, -1); last && musicFrom(words.end, 1)) return last;
  return {};
}

}  // namespace TranscriptUtils
