/*
 * Shows Markdown in a text item's document in two stages: parse builds a styled copy in parsed_,
 * and fill puts the first shown_ characters of that copy into the visible document. A text that is
 * typed out is thus parsed once and only cut at another length each time. Every change of a
 * property or of the theme runs fill, which compares its inputs with those of the last parse to
 * see whether parse must run again.
 */
#include "app/views/assistant/chat/markdown_fill.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocumentFragment>
#include <QTextList>
#include <QTextTable>
#include <algorithm>

#include "ui_kit/theme/theme.h"

namespace {

constexpr double kParagraphGap = 8, kIndent = 16, kCellPadding = 4;

/// A stretch of one format.
struct Stretch {
  int position;
  int length;
  QTextCharFormat format;
};

/// In the order of the text.
QList<Stretch> stretchesOf(const QTextDocument& document) {
  QList<Stretch> stretches;
  for (QTextBlock block = document.begin(); block.isValid(); block = block.next())
    for (auto at = block.begin(); !at.atEnd(); ++at)
      stretches += {at.fragment().position(), at.fragment().length(), at.fragment().charFormat()};
  return stretches;
}

QTextCursor selecting(QTextDocument& document, int from, int length) {
  QTextCursor cursor(&document);
  cursor.setPosition(from);
  // The anchor stays at the start, so the selection covers the characters between the two
  // positions.
  cursor.setPosition(from + length, QTextCursor::KeepAnchor);
  return cursor;
}

// Shared by plainText and parse, so that a length taken from the one fits the other.
const QTextDocument::MarkdownFeatures kFeatures(QTextDocument::MarkdownDialectGitHub |
                                                QTextDocument::MarkdownNoHTML);

}  // namespace

QString MarkdownFill::plainText(const QString& markdown) {
  QTextDocument text;
  text.setMarkdown(markdown, kFeatures);
  return text.toPlainText();
}

MarkdownFill::MarkdownFill(QObject* parent) : QObject(parent) {
  connect(this, &MarkdownFill::changed, this, &MarkdownFill::fill);
  connect(&Theme::instance(), &Theme::changed, this, &MarkdownFill::fill);
}

void MarkdownFill::parse() {
  parsed_.setDefaultFont(document_->textDocument()->defaultFont());
  parsed_.setMarkdown(markdown_, kFeatures);
  // Collected before anything is changed, since the edits below would upset a walk through the
  // blocks.
  const QList<Stretch> stretches = stretchesOf(parsed_);
  for (qsizetype i = stretches.size() - 1; i >= 0; i--) {  // From the end: what comes before stays in place.
    const auto& [position, length, format] = stretches[i];
    QTextCursor cursor = selecting(parsed_, position, length);
    if (format.isImageFormat()) {
      cursor.removeSelectedText();
    } else if (format.isAnchor()) {
      // Only colour and underline are set, and a merge leaves the other properties of the stretch,
      // such as bold, alone.
      QTextCharFormat link;
      link.setForeground(linkColor_);
      link.setFontUnderline(true);
      cursor.mergeCharFormat(link);
    }
  }
  for (QTextBlock block = parsed_.begin(); block.isValid(); block = block.next()) {
    // List items, table cells and the last block get no gap. Of a paragraph, two list items and a
    // closing paragraph, only the first has 8 below it.
    const bool isClose = block.textList() || QTextCursor(block).currentTable() || !block.next().isValid();
    QTextBlockFormat format;
    format.setLineHeight(lineHeight_, QTextBlockFormat::FixedHeight);
    format.setTopMargin(0);
    format.setLayoutDirection(Qt::LeftToRight);  // Also of a sentence that begins with a Hebrew name.
    format.setBottomMargin(isClose ? 0 : kParagraphGap);
    QTextCursor(block).mergeBlockFormat(format);
  }
  for (QTextFrame* frame : parsed_.rootFrame()->childFrames()) {
    auto* table = qobject_cast<QTextTable*>(frame);
    if (!table) continue;
    QTextTableFormat format = table->format();
    format.setBorder(1);
    format.setBorderCollapse(true);
    format.setBorderStyle(QTextFrameFormat::BorderStyle_Solid);
    format.setBorderBrush(Theme::instance().borderDefault());
    format.setCellPadding(kCellPadding);
    format.setCellSpacing(0);
    format.setBottomMargin(kParagraphGap);
    table->setFormat(format);
  }
}

void MarkdownFill::fill() {
  // The properties arrive one by one, each with its own changed, so the first calls may come
  // before there is a document or a line height.
  if (!document_ || lineHeight_ <= 0) return;
  QTextDocument& target = *document_->textDocument();
  const QColor borderColor = Theme::instance().borderDefault();
  // The -2 stands for never filled and forces the first parse, even if all inputs equal their
  // defaults.
  const bool isNew = parsedMarkdown_ != markdown_ || parsedColor_ != linkColor_ ||
                     parsedBorder_ != borderColor || parsedFont_ != target.defaultFont() || filled_ == -2;
  if (isNew) {
    parsedMarkdown_ = markdown_;
    parsedColor_ = linkColor_;
    parsedBorder_ = borderColor;
    parsedFont_ = target.defaultFont();
    parse();
  }
  // The count includes the separator that ends the last block: "Hello" counts 6 and has 5 to show.
  // A shown_ of 9 or of -1 then both give 5.
  const int all = parsed_.characterCount() - 1;
  const int wanted = shown_ < 0 ? all : std::min(shown_, all);
  if (!isNew && wanted == filled_) return;
  filled_ = wanted;
  target.setIndentWidth(kIndent);
  QTextCursor cursor(&target);
  cursor.select(QTextCursor::Document);
  cursor.removeSelectedText();
  // Removing the text leaves one block with its old formats, which would otherwise carry over into
  // the new text.
  cursor.setBlockFormat({});
  cursor.setCharFormat({});
  if (wanted > 0) cursor.insertFragment(selecting(parsed_, 0, wanted).selection());
}
