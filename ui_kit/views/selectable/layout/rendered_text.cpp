#include "ui_kit/views/selectable/layout/rendered_text.h"

#include <algorithm>

#include "ui_kit/views/selectable/layout/patches.h"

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

/// Writes stretches of words one after the other, looking at the neighbours on both sides.
class Writer {
 public:
  Writer(const ShownTranscript& transcript, const RenderedText::Widths& widths,
         const RenderedText::Field& field)
      : transcript_(transcript), widths_(widths), field_(field) {}

  void write(WordRange words, int offset) {
    // A long text that grows moves again and again.
    if (text.isEmpty()) {
      text.reserve(kUsualLetters * words.length());
      places.reserve(size_t(words.length()));
    }
    offset_ = offset - int(text.size());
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

std::vector<RenderedText::Change> RenderedText::update(const ShownTranscript& transcript,
                                                       const ShownTranscript::Differences& differences,
                                                       const Widths& widths, const Field& field) {
  struct Stretch {
    WordRange before, now;
  };
  std::vector<Stretch> stretches;
  int added = 0;
  for (const auto& [start, oldEnd, newEnd] : differences) {
    // Blanks and notes beside a word depend on its neighbours.
    const Stretch next = {{std::max(0, start - added - 1), std::min(wordCount(), oldEnd - added + 1)},
                          {std::max(0, start - 1), std::min(transcript.wordCount(), newEnd + 1)}};
    added += newEnd - oldEnd;
    if (stretches.empty() || next.now.start > stretches.back().now.end) {
      stretches.push_back(next);
    } else {
      Stretch& last = stretches.back();
      last = {last.before.united(next.before), last.now.united(next.now)};
    }
  }

  const auto characterOf = [this](int word) {
    return word < wordCount() ? places_[word].from : int(text_.size());
  };
  Writer writer(transcript, widths, field);
  std::vector<Change> changes;
  std::vector<Patch> characters, words, spans;
  std::vector<int> moved = {0}, movedWords = {0};  // behind this many stretches
  for (const auto& [before, now] : stretches) {
    const int from = characterOf(before.start), to = characterOf(before.end);
    const size_t written = size_t(writer.text.size()), writtenSpans = writer.spans.size();
    writer.write(now, from + moved.back());
    characters.push_back({size_t(from), size_t(to), size_t(writer.text.size()) - written});
    words.push_back({size_t(before.start), size_t(before.end), size_t(now.length())});
    spans.push_back({spanFrom(from), spanFrom(to), writer.spans.size() - writtenSpans});
    changes.push_back(
        {from + moved.back(), to + moved.back(), from + moved.back() + int(characters.back().count)});
    moved.push_back(moved.back() + changes.back().newEnd - changes.back().oldEnd);
    movedWords.push_back(movedWords.back() + now.length() - before.length());
  }
  applyPatches(text_, characters, writer.text, [](QChar c, size_t) { return c; });
  applyPatches(places_, words, writer.places, [&](const Place& place, size_t behind) {
    const int by = moved[behind];
    return Place{place.from + by, place.start + by, place.end + by};
  });
  applyPatches(spans_, spans, writer.spans, [&](InlineSpan span, size_t behind) {
    span.offset += moved[behind];
    span.word += movedWords[behind];
    return span;
  });
  return changes;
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
