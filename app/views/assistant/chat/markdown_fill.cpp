#include "app/views/assistant/chat/markdown_fill.h"

#include <QTextBlock>
#include <QTextCursor>
#include <QTextDocumentFragment>
#include <algorithm>

namespace {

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
  cursor.setPosition(from + length, QTextCursor::KeepAnchor);
  return cursor;
}

}  // namespace

MarkdownFill::MarkdownFill(QObject* parent) : QObject(parent) {
  connect(this, &MarkdownFill::changed, this, &MarkdownFill::fill);
}

void MarkdownFill::parse() {
  parsed_.setDefaultFont(document_->textDocument()->defaultFont());
  parsed_.setMarkdown(markdown_, QTextDocument::MarkdownFeatures(QTextDocument::MarkdownDialectGitHub) |
                                     QTextDocument::MarkdownNoHTML);
  const QList<Stretch> stretches = stretchesOf(parsed_);
  for (qsizetype i = stretches.size() - 1; i >= 0; i--) {  // From the end: what comes before stays in place.
    const auto& [position, length, format] = stretches[i];
    QTextCursor cursor = selecting(parsed_, position, length);
    if (format.isImageFormat()) {
      cursor.removeSelectedText();
    } else if (format.isAnchor()) {
      QTextCharFormat link;
      link.setForeground(linkColor_);
      link.setFontUnderline(true);
      cursor.mergeCharFormat(link);
    }
  }
  QTextBlockFormat lines;
  lines.setLineHeight(lineHeight_, QTextBlockFormat::FixedHeight);
  selecting(parsed_, 0, parsed_.characterCount() - 1).mergeBlockFormat(lines);
}

void MarkdownFill::fill() {
  if (!document_ || lineHeight_ <= 0) return;
  QTextDocument& target = *document_->textDocument();
  const bool isNew = parsedMarkdown_ != markdown_ || parsedColor_ != linkColor_ ||
                     parsedFont_ != target.defaultFont() || filled_ == -2;
  if (isNew) {
    parsedMarkdown_ = markdown_;
    parsedColor_ = linkColor_;
    parsedFont_ = target.defaultFont();
    parse();
  }
  const int all = parsed_.characterCount() - 1;
  const int wanted = shown_ < 0 ? all : std::min(shown_, all);
  if (!isNew && wanted == filled_) return;
  filled_ = wanted;
  QTextCursor cursor(&target);
  cursor.select(QTextCursor::Document);
  cursor.removeSelectedText();
  cursor.setBlockFormat({});
  cursor.setCharFormat({});
  if (wanted > 0) cursor.insertFragment(selecting(parsed_, 0, wanted).selection());
}
