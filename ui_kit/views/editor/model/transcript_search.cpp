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
      isParagraph |= word.paragraphStart;
      if (word.text.isEmpty()) return;
      // A hit may go on behind a blank, but not into another paragraph.
      if (!text_.isEmpty()) text_ += isFirst || isParagraph ? u'\n' : u' ';
      isFirst = isParagraph = false;
      starts_.push_back({int(text_.size()), index});
      text_ += word.text;
    });
  }
  text_ = searchText(std::move(text_));
}

std::vector<SearchHit> TranscriptSearch::find(const QString& query) const {
  std::vector<SearchHit> hits;
  const QString wanted = searchText(query.trimmed());
  if (wanted.isEmpty()) return hits;
  size_t word = 0;
  const auto wordAt = [&](size_t from, qsizetype offset) {
    while (from + 1 < starts_.size() && starts_[from + 1].offset <= offset) ++from;
    return from;
  };
  for (qsizetype at = text_.indexOf(wanted); at >= 0; at = text_.indexOf(wanted, at + 1)) {
    word = wordAt(word, at);
    const size_t last = wordAt(word, at + wanted.size() - 1);
    hits.push_back({starts_[word].word, int(at - starts_[word].offset), starts_[last].word,
                    int(at + wanted.size() - starts_[last].offset)});
  }
  return hits;
}
