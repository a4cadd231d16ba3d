#include "ui_kit/views/selectable/layout/line_breaks.h"

#include <QTextLayout>
#include <algorithm>

#include "ui_kit/views/selectable/layout/patches.h"

size_t LineBreaks::pieceFrom(int offset) const {
  return std::lower_bound(pieces_.begin(), pieces_.end(), offset,
                          [](const Piece& piece, int at) { return piece.start < at; }) -
         pieces_.begin();
}

void LineBreaks::setSpanWidth(int offset, float width) {
  const size_t piece = pieceFrom(offset);
  if (piece < pieces_.size() && pieces_[piece].start == offset) pieces_[piece].width = width;
}

void LineBreaks::update(const RenderedText& rendered, const std::vector<RenderedText::Change>& changes,
                        WordWidths& widths) {
  struct Stretch {
    size_t first, last;  // pieces before the change
    int movedBefore, movedBehind;
  };
  std::vector<Stretch> stretches;
  for (int moved = 0; const auto& [start, oldEnd, newEnd] : changes) {
    // The blanks and the break before a change belong to the piece before it.
    size_t first = pieceFrom(start - moved);
    while (first > 0 && !beginsWord(--first)) {
    }
    Stretch next = {first, std::max(first, pieceFrom(oldEnd - moved)), moved, moved + newEnd - oldEnd};
    moved = next.movedBehind;
    while (!stretches.empty() && next.first <= stretches.back().last) {
      next.first = std::min(next.first, stretches.back().first);
      next.movedBefore = stretches.back().movedBefore;
      stretches.pop_back();
    }
    stretches.push_back(next);
  }

  const QStringView text(rendered.text());
  std::vector<Piece> fresh;
  std::vector<Patch> patches;
  std::vector<int> moved = {0};  // behind this many stretches
  for (const auto& [first, last, movedBefore, movedBehind] : stretches) {
    const size_t before = fresh.size();
    const int from = first < pieces_.size() ? pieces_[first].start + movedBefore : 0;
    const int end = last < pieces_.size() ? pieces_[last].start + movedBehind : int(text.size());
    measure(rendered, from, end, widths, fresh);
    patches.push_back({first, last, fresh.size() - before});
    moved.push_back(movedBehind);
  }
  applyPatches(pieces_, patches, fresh, [&](Piece piece, size_t behind) {
    piece.start += moved[behind];
    return piece;
  });
}

void LineBreaks::measure(const RenderedText& rendered, int from, int end, WordWidths& widths,
                         std::vector<Piece>& pieces) {
  const QStringView text(rendered.text());
  const auto isWord = [&](int i) {
    return i < end && text[i] != u' ' && text[i] != u'\n' && text[i] != QChar::ObjectReplacementCharacter;
  };
  size_t span = rendered.spanFrom(from);
  for (int at = from; at < end;) {
    if (text[at] == QChar::ObjectReplacementCharacter) {
      pieces.push_back({at, rendered.spans()[span++].width, 0, 0, false, true});
      ++at;
    } else if (isWord(at)) {
      int wordEnd = at;
      while (isWord(wordEnd)) ++wordEnd;
      for (const auto& part : widths.of(text.mid(at, wordEnd - at))) {
        pieces.push_back({at, part.width, part.overhang, 0, false, false});
        at += part.length;
      }
    } else {
      pieces.push_back({at, 0, 0, 0, false, false});
    }
    for (; at < end && text[at] == u' '; ++at) pieces.back().blanks += widths.blank();
    if (at < end && text[at] == u'\n') {
      pieces.back().endsLine = true;
      ++at;
    }
  }
}

std::vector<int> LineBreaks::cutWord(const QString& word, float width, const QFont& font, float& last) {
  std::vector<int> cuts;
  QTextLayout layout(word, font);
  QTextOption option;
  option.setWrapMode(QTextOption::WrapAnywhere);
  layout.setTextOption(option);
  layout.beginLayout();
  for (QTextLine line = layout.createLine(); line.isValid(); line = layout.createLine()) {
    line.setLineWidth(width);
    if (line.textStart() > 0) cuts.push_back(line.textStart());
    last = float(line.naturalTextWidth());
  }
  layout.endLayout();
  return cuts;
}
