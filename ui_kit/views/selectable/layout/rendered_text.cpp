#include "ui_kit/views/selectable/layout/rendered_text.h"

#include <algorithm>

namespace {

constexpr int kUsualLetters = 8;  ///< of a word, with its blank

/// A word's own line breaks and placeholders would be taken for ours.
void appendWord(QString& text, const QString& word) {
  const qsizetype from = text.size();
  text += word;
  for (qsizetype i = from; i < text.size(); ++i) {
    const QChar c = text[i];
    if (c == QChar::ObjectReplacementCharacter || c == u'\n' || c == u'\r' || c == QChar::LineSeparator ||
        c == QChar::ParagraphSeparator || c == u'\t')
      text[i] = u' ';
  }
}

bool areOneInsertion(const TranscriptWord& a, const TranscriptWord& b) {
  return a.isPendingInsert && b.isPendingInsert && a.edit == b.edit;
}

/// Writes a stretch of words, looking at the neighbours on both sides.
class Writer {
 public:
  Writer(const ShownTranscript& transcript, const RenderedText::Widths& widths,
         const RenderedText::Field& field)
      : transcript_(transcript), widths_(widths), field_(field) {}

  void write(WordRange words, int offset) {
    // A long text that grows moves again and again.
    text.reserve(kUsualLetters * words.length());
    places.reserve(size_t(words.length()));
    offset_ = offset;
    segment_ = words.isEmpty() ? 0 : transcript_.segmentOf(words.start);
    std::optional<TranscriptWord> before, now;
    if (words.start > 0) before = transcript_.word(words.start - 1);
    // Each word is written once the one behind it is known.
    transcript_.forEach({words.start, std::min(words.end + 1, transcript_.wordCount())},
                        [&](const TranscriptWord& next, int index) {
                          if (now) {
                            writeWord(before ? &*before : nullptr, *now, &next, index - 1);
                            before = std::move(now);
                          }
                          now = next;
                        });
    if (now && words.end == transcript_.wordCount())
      writeWord(before ? &*before : nullptr, *now, nullptr, words.end - 1);
  }

  QString text;
  std::vector<RenderedText::Place> places;
  std::vector<InlineSpan> spans;

 private:
  int at() const { return offset_ + int(text.size()); }
  void addSpan(InlineSpan::Kind kind, float width, int word) {
    spans.push_back({at(), width, word, kind});
    text += QChar::ObjectReplacementCharacter;
  }

  void writeWord(const TranscriptWord* before, const TranscriptWord& word, const TranscriptWord* next,
                 int index) {
    const auto& segments = transcript_.segments();
    while (segment_ + 1 < int(segments.size()) && segments[segment_ + 1].words.start <= index) ++segment_;
    const TranscriptSegment& segment = segments[segment_];
    const bool isFirst = index == segment.words.start;
    const bool isLast = index + 1 == segment.words.end;
    const int from = at();
    const auto stand = [&] { places.push_back({from, at(), at()}); };

    if (isFirst && index > 0) text += u'\n';
    if (segment.isImported) return stand();
    if (field_.words.contains(index) && index > field_.words.start) return stand();
    if (!isFirst) text += word.paragraphStart ? QStringLiteral("\n\n") : QStringLiteral(" ");
    if (field_.words.contains(index)) {
      places.push_back({from, at(), at() + 1});
      return addSpan(InlineSpan::Field, field_.width, index);
    }

    const bool beginsInsertion = word.isPendingInsert && (isFirst || !areOneInsertion(*before, word));
    const bool endsInsertion = word.isPendingInsert && (isLast || !areOneInsertion(word, *next));
    if (beginsInsertion) text += u' ';
    if (word.hasMusic && !word.isPendingDelete &&
        (isFirst || word.paragraphStart || !before->hasMusic || before->isPendingDelete))
      addSpan(InlineSpan::Note, widths_.note, index);

    const auto marker = widths_.markers.constFind(word.unitId);
    const bool isMarked =
        marker != widths_.markers.constEnd() && word.stateIndex >= 0 && !word.isPendingDelete;
    const int start = at();
    if (!word.isSilence) {
      appendWord(text, word.text);
    } else if (isMarked) {
      addSpan(InlineSpan::Marker, *marker, index);
    } else {
      addSpan(InlineSpan::Pause, widths_.pause(word), index);
    }
    places.push_back({from, start, at()});
    if (isMarked && !word.isSilence) addSpan(InlineSpan::Marker, *marker, index);
    if (endsInsertion) text += u' ';
  }

  const ShownTranscript& transcript_;
  const RenderedText::Widths& widths_;
  const RenderedText::Field& field_;
  int offset_ = 0;
  int segment_ = 0;
};

}  // namespace

RenderedText::Change RenderedText::update(const ShownTranscript& transcript,
                                          ShownTranscript::Difference difference, const Widths& widths,
                                          const Field& field) {
  // Blanks and notes beside a word depend on its neighbours.
  const int start = std::max(0, difference.start - 1);
  const int oldEnd = std::min(wordCount(), difference.oldEnd + 1);
  const int newEnd = std::min(transcript.wordCount(), difference.newEnd + 1);

  const int from = start < wordCount() ? places_[start].from : int(text_.size());
  const int to = oldEnd < wordCount() ? places_[oldEnd].from : int(text_.size());
  Writer writer(transcript, widths, field);
  writer.write({start, newEnd}, from);

  const int moved = int(writer.text.size()) - (to - from);
  const int movedWords = newEnd - oldEnd;
  text_.replace(from, to - from, writer.text);

  const auto splice = [](auto& all, size_t first, size_t last, const auto& fresh) {
    const size_t kept = std::min(last - first, fresh.size());
    std::copy_n(fresh.begin(), kept, all.begin() + first);
    if (kept < last - first) {
      all.erase(all.begin() + first + kept, all.begin() + last);
    } else {
      all.insert(all.begin() + last, fresh.begin() + kept, fresh.end());
    }
    return first + fresh.size();
  };
  size_t rest = splice(places_, start, oldEnd, writer.places);
  for (; rest < places_.size(); ++rest) {
    places_[rest].from += moved;
    places_[rest].start += moved;
    places_[rest].end += moved;
  }
  rest = splice(spans_, spanFrom(from), spanFrom(to), writer.spans);
  for (; rest < spans_.size(); ++rest) {
    spans_[rest].offset += moved;
    spans_[rest].word += movedWords;
  }
  return {from, to, from + int(writer.text.size())};
}

int RenderedText::wordAt(int offset) const {
  const auto next = std::upper_bound(places_.begin(), places_.end(), offset,
                                     [](int at, const Place& place) { return at < place.from; });
  const int word = std::max(0, int(next - places_.begin()) - 1);
  const bool isBefore = word > 0 && offset == places_[word].from && offset < places_[word].start;
  return isBefore ? word - 1 : word;
}

size_t RenderedText::spanFrom(int offset) const {
  return std::lower_bound(spans_.begin(), spans_.end(), offset,
                          [](const InlineSpan& span, int at) { return span.offset < at; }) -
         spans_.begin();
}
