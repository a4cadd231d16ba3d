/*
 * Has the text of a field checked when it changes and draws wavy lines under the spans that come
 * back. A check carries its own copy of the text, and its answer is kept only if the field still
 * reads the same, with that text in `checked_`. The positions in the spans fit no other text, so
 * painting, replacing and the menu compare it with the document first.
 */
#include "app/views/assistant/composer/spelling_marks.h"

#include <QAbstractTextDocumentLayout>
#include <QGuiApplication>
#include <QInputMethod>
#include <QPainterPath>
#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextLayout>

#include "core/waiting/best_effort.h"
#include "ui_kit/views/inputs/field_menu.h"

namespace {

constexpr QRgb kMark = 0xFFE54248;
constexpr double kThickness = 1.5, kWave = 4;

// Half waves of kWave / 2 = 2, in turn above and below the line; the last is cut at the end, so a
// line of 5 gets pieces of 2, 2 and 1. A quadratic curve gets only half way to its control point,
// so the wave swings by 0.75, not 1.5.
QPainterPath waveAlong(const QLineF& line) {
  QPainterPath wave(line.p1());
  double x = line.x1();
  for (bool up = true; x < line.x2(); up = !up) {
    const double next = std::min(x + kWave / 2, line.x2());
    wave.quadTo((x + next) / 2, line.y1() + (up ? -kThickness : kThickness), next, line.y1());
    x = next;
  }
  return wave;
}

}  // namespace

QTextDocument* SpellingMarks::document() const {
  const auto* document = field_ ? field_->property("textDocument").value<QQuickTextDocument*>() : nullptr;
  return document ? document->textDocument() : nullptr;
}

void SpellingMarks::setField(QQuickItem* field) {
  field_ = field;
  connect(document(), &QTextDocument::contentsChanged, this, &SpellingMarks::textChanged);
  // The rows can move while the text stays, as when the field gets narrower.
  connect(document()->documentLayout(), &QAbstractTextDocumentLayout::documentSizeChanged, this,
          [this] { repaint(); });
  // The field may hold text already, which no signal will report.
  textChanged();
  Q_EMIT fieldChanged();
}

void SpellingMarks::textChanged() {
  // The signal also comes when only the format changes. A field that is empty from the start
  // equals the empty `checked_` and needs no check.
  if (document()->toPlainText() == checked_) return;
  launch(check(this, document()->toPlainText()), "Checking the spelling");
  // Takes the old marks away at once, since paint() draws nothing until the new text is checked.
  repaint();
}

// Static and with a QPointer, because the item can go while the service works; the copied shared
// pointer keeps the service until then.
Task<> SpellingMarks::check(QPointer<SpellingMarks> marks, QString text) {
  const auto service = marks->service_;
  std::optional<QList<SuggestionSpan>> spans;
  try {
    spans = co_await service->fetchSpellCheckSuggestions(QLocale(), text);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("SpellingMarks: the text couldn't be checked"), error);
  }
  // Several checks can be under way. An answer to a text that has left the field is dropped, so a
  // late one can't replace a newer one.
  if (!marks || marks->document() == nullptr || marks->document()->toPlainText() != text) co_return;
  // A failed check counts, too: the text has no marks and isn't tried again until it changes.
  marks->checked_ = text;
  marks->spans_ = spans.value_or(QList<SuggestionSpan>());
  marks->repaint();
}

QList<QLineF> SpellingMarks::linesUnder(const SuggestionSpan& span) const {
  QList<QLineF> lines;
  const QPointF origin(field_->property("leftPadding").toReal(), field_->property("topPadding").toReal());
  for (QTextBlock block = document()->findBlock(int(span.start));
       block.isValid() && block.position() < span.end; block = block.next()) {
    // The layout counts from the corner of the text, so the padding is added. The wave runs 2.5
    // below the baseline; with its swing and half the pen, 1.5 together, a gap of 1 remains.
    const QPointF corner = origin + document()->documentLayout()->blockBoundingRect(block).topLeft() +
                           QPointF(0, kThickness + 1);
    for (int i = 0; i < block.layout()->lineCount(); i++) {
      const QTextLine line = block.layout()->lineAt(i);
      // The span counts from the start of the document, a row from the start of its block. A span
      // of 15 to 40 in a block at 10 with a row of 0 to 20 gives 5 to 20; a row that it misses
      // gives an empty range.
      const int from = std::max(int(span.start) - block.position(), line.textStart());
      const int to = std::min(int(span.end) - block.position(), line.textStart() + line.textLength());
      if (from >= to) continue;
      const double y = corner.y() + line.y() + line.ascent();
      lines += QLineF(corner.x() + line.cursorToX(from), y, corner.x() + line.cursorToX(to), y);
    }
  }
  return lines;
}

void SpellingMarks::paint(QPainter& painter) const {
  if (!document() || document()->toPlainText() != checked_) return;
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(QColor::fromRgba(kMark), kThickness));
  for (const SuggestionSpan& span : spans_)
    for (const QLineF& line : linesUnder(span)) painter.drawPath(waveAlong(line));
}

// The menu may have stood open while the text changed; then the positions no longer fit and
// nothing is replaced.
void SpellingMarks::replace(const SuggestionSpan& span, const QString& suggestion) {
  if (!document() || document()->toPlainText() != checked_) return;
  QTextCursor cursor(document());
  cursor.setPosition(int(span.start));
  cursor.setPosition(int(span.end), QTextCursor::KeepAnchor);
  cursor.insertText(suggestion);
  field_->forceActiveFocus();  // The press on the menu took it.
}

void SpellingMarks::openMenu(QPointF at) {
  int position = 0;
  QMetaObject::invokeMethod(field_, "positionAt", Q_RETURN_ARG(int, position), Q_ARG(double, at.x()),
                            Q_ARG(double, at.y()));
  ActionGroups groups;
  if (document()->toPlainText() == checked_)
    for (const SuggestionSpan& span : spans_) {
      // The end is not part of a span: one of 4 to 8 answers for the positions 4 to 7.
      if (position < span.start || position >= span.end || span.suggestions.isEmpty()) continue;
      groups.emplace_back();
      for (const QString& suggestion : span.suggestions)
        groups.back().push_back({.label = suggestion, .onTap = [marks = QPointer(this), span, suggestion] {
                                   // The span was copied, as a later check replaces `spans_`; the
                                   // item itself may be gone.
                                   if (marks) marks->replace(span, suggestion);
                                 }});
      break;
    }
  FieldMenu::open(field_, at, std::move(groups));
}
