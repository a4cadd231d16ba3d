/*
 * Joins the words of a transcript into one folded string and looks for queries in it. The
 * constructor notes where each word begins in that string, and find uses these starts to turn a
 * match back into words and offsets. Words of one paragraph are divided by a blank and paragraphs
 * and segments by a line break, which endOfMatch doesn't cross.
 */
#include "ui_kit/views/editor/model/transcript_search.h"

#include <algorithm>

#include "core/values/search_text.h"

TranscriptSearch::TranscriptSearch(const ShownTranscript& transcript) {
  text_.reserve(transcript.wordCount() * 6);
  starts_.reserve(transcript.wordCount());
  for (const TranscriptSegment& segment : transcript.segments()) {
    if (segment.isImported) continue;
    bool isParagraph = false;
    bool isFirst = true;
    transcript.forEach(segment.words, [&](const TranscriptWord& word, int index) {
      // Noted before words without text are left, so that a break on a pause still counts for the
      // next word.
      isParagraph |= word.paragraphStart;
      if (word.text.isEmpty()) return;
      // A hit may go on behind a blank, but not into another paragraph.
      if (!text_.isEmpty()) text_ += isFirst || isParagraph ? u'\n' : u' ';
      isFirst = isParagraph = false;
      starts_.push_back({int(text_.size()), index});
      text_ += word.text;
    });
  }
  // The starts were taken before the folding, so searchText must leave every character at its
  // place.
  text_ = searchText(std::move(text_));
}

std::vector<SearchHit> TranscriptSearch::find(const QString& query) const {
  std::vector<SearchHit> hits;
  const QStringList words = searchText(query).simplified().split(u' ', Qt::SkipEmptyParts);
  if (words.isEmpty()) return hits;
  size_t word = 0;
  const auto wordAt = [&](size_t from, qsizetype offset) {
    while (from + 1 < starts_.size() && starts_[from + 1].offset <= offset) ++from;
    return from;
  };
  // Going on one character behind the last place lets hits overlap: "aa" is found three times in
  // "aaaa".
  for (qsizetype at = text_.indexOf(words.first()); at >= 0; at = text_.indexOf(words.first(), at + 1)) {
    const qsizetype end = endOfMatch(words, at);
    if (end < 0) continue;
    // Matches come in rising order, so the walk goes on from the last hit's word.
    word = wordAt(word, at);
    const size_t last = wordAt(word, end - 1);
    hits.push_back({starts_[word].word, int(at - starts_[word].offset), starts_[last].word,
                    int(end - starts_[last].offset)});
  }
  return hits;
}

qsizetype TranscriptSearch::endOfMatch(const QStringList& words, qsizetype at) const {
  const auto isMark = [&](qsizetype place) {
    return !text_[place].isLetterOrNumber() && !text_[place].isSpace();
  };
  qsizetype end = at + words.first().size();
  for (const QString& next : words.sliced(1)) {
    while (end < text_.size() && isMark(end)) ++end;
    if (end == text_.size() || text_[end] != u' ') return -1;
    // Marks are passed over only until the next word fits, so a query may also bring its own, as
    // in "(celik)".
    ++end;
    while (!QStringView(text_).sliced(end).startsWith(next) && end < text_.size() && isMark(end)) ++end;
    if (!QStringView(text_).sliced(end).startsWith(next)) return -1;
    end += next.size();
  }
  return end;
}
