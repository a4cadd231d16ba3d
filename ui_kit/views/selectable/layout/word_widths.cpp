#include "ui_kit/views/selectable/layout/word_widths.h"

#include <QTextBoundaryFinder>
#include <algorithm>

WordWidths::WordWidths(const QFont& font)
    : font_(font), metrics_(font), blank_(float(metrics_.horizontalAdvance(' '))) {}

std::shared_ptr<WordWidths> WordWidths::shared(const QFont& font) {
  static auto& last = *new std::shared_ptr<WordWidths>;  // Never destroyed: fonts end with the application.
  if (!last || last->font() != font) last = std::make_shared<WordWidths>(font);
  return last;
}

WordWidths::Part WordWidths::measure(const QString& text) const {
  return {int(text.size()), float(metrics_.horizontalAdvance(text)),
          float(std::max(0.0, -metrics_.rightBearing(text.back())))};
}

const WordWidths::Parts& WordWidths::of(QStringView word) {
  if (auto known = parts_.find(word); known != parts_.end()) return known->second;
  const QString text = word.toString();
  Parts parts;
  // Plain letters offer no place to break: the finder is only asked about the few others.
  const bool plain =
      std::all_of(text.begin(), text.end() - 1, [](QChar c) { return c.isLetter() && c.unicode() < 0x2e80; });
  if (plain) {
    parts.append(measure(text));
  } else {
    // Qt 6.4 breaks "3,000" behind its comma when the number stands at the very start: a blank goes first.
    QTextBoundaryFinder finder(QTextBoundaryFinder::Line, ' ' + text);
    finder.setPosition(1);
    QString before;
    for (qsizetype from = 0, to; from < text.size(); from = to) {
      to = finder.toNextBoundary() - 1;
      if (to < 0) to = text.size();
      const QString part = text.mid(from, to - from);
      parts.append(measure(part));
      // Letters are kerned also where a line may break.
      if (from > 0)
        parts.back().width =
            float(metrics_.horizontalAdvance(before + part) - metrics_.horizontalAdvance(before));
      before = part;
    }
  }
  return parts_.emplace(text, std::move(parts)).first->second;
}
