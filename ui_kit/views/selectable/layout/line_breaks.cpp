#include "ui_kit/views/selectable/layout/line_breaks.h"

#include <QTextLayout>
#include <algorithm>

size_t LineBreaks::pieceFrom(int offset) const {
  return std::lower_bound(pieces_.begin(), pieces_.end(), offset,
                          [](const Piece& piece, int at) { return piece.start < at; }) -
         pieces_.begin();
}

void LineBreaks::setSpanWidth(int offset, float width) {
  const size_t piece = pieceFrom(offset);
  if (piece < pieces_.size() && pieces_[piece].start == offset) pieces_[piece].width = width;
}

void LineBreaks::update(const RenderedText& rendered, RenderedText::Change change, WordWidths& widths) {
  const QStringView text(rendered.text());
  const int moved = change.newEnd - change.oldEnd;
  // The blanks and the break before a change belong to the piece before it.
  size_t first = pieceFrom(change.start);
  while (first > 0) {
    const int start = pieces_[--first].start;
    if (start == 0 || text[start - 1].isSpace() || text[start - 1] == QChar::ObjectReplacementCharacter)
      break;
  }
  const size_t last = std::max(first, pieceFrom(change.oldEnd));
  const int from = first < pieces_.size() ? std::min(pieces_[first].start, change.start) : change.start;
  const int end = last < pieces_.size() ? pieces_[last].start + moved : int(text.size());

  const auto isWord = [&](int i) {
    return i < end && text[i] != u' ' && text[i] != u'\n' && text[i] != QChar::ObjectReplacementCharacter;
  };
  std::vector<Piece> fresh;
  size_t span = rendered.spanFrom(from);
  for (int at = from; at < end;) {
    if (text[at] == QChar::ObjectReplacementCharacter) {
      fresh.push_back({at, rendered.spans()[span++].width, 0, 0, false, true});
      ++at;
    } else if (isWord(at)) {
      int wordEnd = at;
      while (isWord(wordEnd)) ++wordEnd;
      for (const auto& part : widths.of(text.mid(at, wordEnd - at))) {
        fresh.push_back({at, part.width, part.overhang, 0, false, false});
        at += part.length;
      }
    } else {
      fresh.push_back({at, 0, 0, 0, false, false});
    }
    for (; at < end && text[at] == u' '; ++at) fresh.back().blanks += widths.blank();
    if (at < end && text[at] == u'\n') {
      fresh.back().endsLine = true;
      ++at;
    }
  }

  const size_t kept = std::min(last - first, fresh.size());
  std::copy_n(fresh.begin(), kept, pieces_.begin() + first);
  if (kept < last - first) {
    pieces_.erase(pieces_.begin() + first + kept, pieces_.begin() + last);
  } else {
    pieces_.insert(pieces_.begin() + last, fresh.begin() + kept, fresh.end());
  }
  for (size_t i = first + fresh.size(); i < pieces_.size(); ++i) pieces_[i].start += moved;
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
