/*
 * Works out how each line in sight looks: its text, the coloured stretches behind and on its
 * words, and the labels of its spans. linesBetween picks the lines, and describe builds each one
 * from the selection, edits, hits and playhead held here. It adds the inks in passes from back to
 * front, so the order of the passes decides what covers what. The passes work with places in the
 * whole text; Inks cuts them to the line and counts them from its start.
 */
#include "ui_kit/views/selectable/transcript_colors.h"

#include <algorithm>

#include "ui_kit/views/editor/model/pause_label.h"
#include "ui_kit/views/editor/model/transcript_utils.h"

namespace {

constexpr QRgb kActiveHit = 0xfff0ce0e;
constexpr QRgb kHit = 0xfff6e26e;
constexpr QRgb kInkOnBright = 0xff121212;

// The opacity replaces the colour's own alpha. Adding 0.5 rounds it: 0.5 becomes 128.
QRgb faded(const QColor& color, double opacity) {
  return qRgba(color.red(), color.green(), color.blue(), int(opacity * 255 + 0.5));
}

/// Collects the inks of one line. Neighbours of one colour become one stretch.
class Inks {
 public:
  Inks(int lineStart, int lineEnd) : start_(lineStart), end_(lineEnd) {}

  // In a line from 100 to 140, a stretch from 95 to 110 is kept as 0 to 10. One that lies wholly
  // outside comes out empty and is dropped.
  void add(Ink::Kind kind, int from, int to, QRgb color, float shift = 0) {
    from = std::max(from, start_) - start_;
    to = std::min(to, end_) - start_;
    if (from < to) inks_.push_back({from, to, kind, color, shift});
  }
  /// A band that goes on from the word before.
  void extend(Ink::Kind kind, int from, int to, QRgb color, bool continues) {
    // The latest ink of this kind and colour is stretched, which also covers the blank between the
    // two words. If the word before left none in this line, a new one begins.
    to = std::min(to, end_) - start_;
    if (continues)
      for (auto ink = inks_.rbegin(); ink != inks_.rend(); ++ink)
        if (ink->kind == kind && ink->color == color) {
          ink->end = std::max(ink->end, to);
          return;
        }
    // The start is added again because add takes it off.
    add(kind, from, to + start_, color);
  }
  // Empties the collection, so it comes last.
  std::vector<Ink> take() { return std::move(inks_); }

 private:
  int start_;
  int end_;
  std::vector<Ink> inks_;
};

// A word with its places in the whole text: its letters go from start to end, its wide band from
// `from` to `to`. The two differ only for a pending insertion.
struct ShownWord {
  TranscriptWord word;
  int index;
  int from;  // with the blanks that an insertion has
  int start;
  int end;
  int to;
};

}  // namespace

std::vector<PlacedLine> TranscriptColors::linesBetween(TranscriptFlow& flow, qreal top, qreal bottom,
                                                       const AppColorsExt& roles) const {
  std::vector<PlacedLine> visible;
  const auto& lines = flow.lines();
  if (lines.empty()) return visible;
  for (int i = flow.lineAt(top); i < int(lines.size()) && lines[i].top < bottom; ++i)
    if (lines[i].top + flow.style().lineHeight > top) {
      visible.push_back(describe(flow, i, roles));
      visible.back().position = {0, lines[i].top - top};
    }
  return visible;
}

PlacedLine TranscriptColors::describe(const TranscriptFlow& flow, int line, const AppColorsExt& roles) const {
  const RenderedText& text = flow.rendered();
  const ShownTranscript& transcript = flow.transcript();
  const int lineStart = flow.lines()[line].start;
  const int lineEnd = flow.lineEnd(line);
  PlacedLine placed = {.line = line};
  LineLook& look = placed.look;
  look.text = text.text().mid(lineStart, lineEnd - lineStart);
  look.color = roles.textPrimary.rgba();

  std::vector<ShownWord> words;
  for (int i = text.wordAt(lineStart); i < text.wordCount() && text.place(i).from < lineEnd; ++i) {
    const auto [from, start, end] = text.place(i);
    if (end <= lineStart || start >= lineEnd || start == end) continue;
    ShownWord shown = {transcript.word(i), i, start, start, end, end};
    if (shown.word.isPendingInsert) {
      // The separator before the word stays outside its band: two characters for a paragraph
      // break, otherwise one, and none for the first word. If the place begins at 10, the band
      // begins at 12 after a paragraph break and at 11 after a blank.
      shown.from = from + (i == 0 ? 0 : text.text()[from] == u'\n' && text.text()[from + 1] == u'\n' ? 2 : 1);
      shown.to = text.roomEnd(i);
    }
    words.push_back(std::move(shown));
  }

  // From back to front: selection, edits, what stands out of them, the playing word, search hits.
  Inks inks(lineStart, lineEnd);
  // Colour 0 means no band, and it also ends the one before. If words 4, 5 and 7 are selected, 4
  // and 5 share a band and 7 has its own. A wide band also ends where the edit changes, so that
  // two edits side by side stay apart.
  const auto bands = [&](Ink::Kind kind, auto colorOf) {
    QRgb before = 0;
    const ShownWord* last = nullptr;
    for (const ShownWord& shown : words) {
      const QRgb color = colorOf(shown);
      const bool continues = last && color == before && last->index + 1 == shown.index &&
                             (kind == Ink::Band || last->word.edit == shown.word.edit);
      if (color) inks.extend(kind, shown.from, shown.to, color, continues);
      before = color;
      last = &shown;
    }
  };
  const auto plays = [&](const ShownWord& shown) { return isPlaying && shown.index == playhead; };
  const auto isIn = [](const std::optional<Emphasis>& emphasis, const TranscriptWord& word) {
    return emphasis && word.edit == emphasis->edit;
  };
  bands(Ink::Band, [&](const ShownWord& shown) {
    // Edited words show their selection in a later pass, over the band of the edit, and the
    // playing word has a band of its own.
    const bool isShown = selection.contains(shown.index) && !shown.word.edit && !plays(shown);
    return isShown ? roles.brandSelection.rgba() : 0;
  });
  bands(Ink::WideBand, [&](const ShownWord& shown) {
    if (!shown.word.edit) return QRgb(0);
    return (shown.word.isAppliedChange() ? roles.editBandBg : roles.editHighlight).rgba();
  });
  bands(Ink::WideBand, [&](const ShownWord& shown) {
    return selection.contains(shown.index) && shown.word.groupId() ? roles.processingHighlight.rgba() : 0;
  });
  // The active edit comes second, so it covers the hovered one.
  for (const auto* emphasis : {&hovered, &active}) {
    if (!*emphasis) continue;
    bands(Ink::WideBand, [&](const ShownWord& shown) {
      if (!isIn(*emphasis, shown.word)) return QRgb(0);
      const auto& [edit, corrected, isCorrection, run] = **emphasis;
      if (!run.isEmpty() && !run.contains(shown.index)) return QRgb(0);
      // In a correction the new words stand out and the struck ones don't; otherwise the struck
      // ones do. Without a corrected range all the words that aren't struck stand out.
      const bool standsOut =
          shown.word.isPendingDelete ? !isCorrection : corrected.isEmpty() || corrected.contains(shown.index);
      return standsOut ? roles.processingHighlight.rgba() : 0;
    });
  }
  const auto isHeld = [this](const TranscriptWord& word, int index) {
    return word.isSilence && (index == hoveredPause || word.unitId == adjustedPause);
  };
  for (const ShownWord& shown : words)
    if (plays(shown) || isHeld(shown.word, shown.index))
      inks.add(Ink::WideBand, shown.start, shown.end,
               (plays(shown) ? roles.brandPrimary() : roles.hoverBg).rgba());

  // The search needs the hits in the order of the text. A hit over words 5 to 7 is still found for
  // a line that begins with word 6, as only hits that end before the line are passed over.
  const auto firstHit = std::lower_bound(hits.begin(), hits.end(), words.empty() ? 0 : words.front().index,
                                         [](const SearchHit& hit, int word) { return hit.endWord < word; });
  const int lastWord = words.empty() ? -1 : words.back().index;
  std::vector<std::pair<int, int>> found;
  for (auto hit = firstHit; hit != hits.end() && hit->word <= lastWord; ++hit) {
    const int from = text.place(hit->word).start + hit->start;
    const int to = text.place(hit->endWord).start + hit->end;
    inks.add(Ink::Band, from, to, hit - hits.begin() == activeHit ? kActiveHit : kHit);
    // Kept for the pass over the letters, which need dark ink on a bright hit.
    found.emplace_back(from, to);
  }

  const auto isProcessing = [&](const ShownWord& shown) {
    return shown.word.isProcessing ||
           std::ranges::any_of(processing, [&](WordRange words) { return words.contains(shown.index); });
  };
  bands(Ink::Band, [&](const ShownWord& shown) {
    // Processing goes before undone, so a word that is both shows only the former. Its band pulses
    // unless the word is edited.
    if (isProcessing(shown)) return faded(roles.processingHighlight, shown.word.edit ? 0.3 : 0.2 * pulse);
    if (!undone.contains(shown.index) || shown.word.edit || undoneOpacity <= 0) return QRgb(0);
    return faded(roles.dark ? roles.editHighlight : roles.processingHighlight, undoneOpacity);
  });

  for (const ShownWord& shown : words) {
    const TranscriptWord& word = shown.word;
    if (shown.index == shaken) {
      // This ink is needed even in the line's own colour, because it carries the shift. The word
      // gets no other text ink, which would draw it a second time in its old place.
      inks.add(Ink::Text, shown.start, shown.end, look.color, shakeDistance);
      continue;
    }
    placed.pulses |= isProcessing(shown);
    QRgb color = look.color;
    if (word.edit) {
      const bool isStrong = word.isAppliedChange() || (word.isPendingDelete && roles.dark);
      color = (isStrong ? roles.struckTextStrong : roles.struckText).rgba();
    } else if (isProcessing(shown)) {
      color = faded(roles.struckText, 0.5 + 0.5 * pulse);
    } else if (word.hasMusic) {
      color = roles.textSecondary.rgba();
    }
    if (plays(shown)) color = kInkOnBright;
    int at = shown.start;
    // Cuts the word at its hits: a word from 10 to 20 with a hit from 12 to 14 gives 10 to 12, 12
    // to 14 in dark ink, and 14 to 20. Clamping to `at` keeps hits that overlap from being inked
    // twice. Stretches in the line's own colour need no ink.
    for (const auto& [from, to] : found) {
      const int hitStart = std::clamp(from, at, shown.end);
      const int hitEnd = std::clamp(to, at, shown.end);
      if (hitStart >= hitEnd) continue;
      if (color != look.color) inks.add(Ink::Text, at, hitStart, color);
      inks.add(Ink::Text, hitStart, hitEnd, kInkOnBright);
      at = hitEnd;
    }
    if (color != look.color) inks.add(Ink::Text, at, shown.end, color);
  }

  const ShownWord* last = nullptr;
  for (const ShownWord& shown : words) {
    const bool goesOn = last && last->index + 1 == shown.index && last->word.edit == shown.word.edit;
    if (shown.word.isPendingDelete) {
      const bool isStrong = shown.word.isAppliedChange() || roles.dark;
      inks.extend(Ink::Strike, shown.start, shown.end,
                  (isStrong ? roles.struckTextStrong : roles.struckText).rgba(),
                  goesOn && last->word.isPendingDelete);
    }
    // The playhead at rest underlines its word; while playing, the word has a band instead.
    if (!isPlaying && shown.index == playhead && !shown.word.isSilence && !shown.word.isPendingDelete)
      inks.add(Ink::Underline, shown.start, shown.end, roles.brandPrimary().rgba());
    // Inserted words of the active edit that lie outside its corrected range get dots. If words 10
    // to 13 are inserted and only 12 was corrected, dots go under 10 and 11 together, and under 13
    // apart.
    const bool isRevoiced = isIn(active, shown.word) && shown.word.isPendingInsert &&
                            !active->corrected.isEmpty() && !active->corrected.contains(shown.index);
    if (isRevoiced)
      inks.extend(Ink::Dots, shown.start, shown.end, roles.revoicedUnderline.rgba(),
                  goesOn && !active->corrected.contains(last->index));
    last = &shown;
  }

  // At half its strength it can still be read.
  const QColor quiet = roles.dark ? roles.textSecondary : roles.textPrimary;
  for (const InlineSpan& span : flow.spansOf(line)) {
    SpanLook shown = {span.kind, span.offset, span.width, {}, roles.textSecondary.rgba()};
    if (span.kind == InlineSpan::Pause && span.width > 0) {
      const TranscriptWord word = transcript.word(span.word);
      // While a pause is being resized its label shows the length in the hand, not the one the
      // transcript still has.
      shown.label = pauseLabel(word.unitId == resizedPause ? resizedLength : word.silence);
      // On a band it has the colour of the words there.
      shown.color = isPlaying && span.word == playhead ? kInkOnBright
                    : word.edit                        ? roles.struckText.rgba()
                                                       : faded(quiet, isHeld(word, span.word) ? 1 : 0.5);
    }
    look.spans.push_back(std::move(shown));
  }
  look.inks = inks.take();
  return placed;
}
