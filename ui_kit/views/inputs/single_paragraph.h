#pragma once

#include <QRegularExpression>

#include "ui_kit/views/inputs/document_keeper.h"

/// Puts a blank in place of each line break that gets into a TextEdit: pasted lines of text become one. The
/// cursor stays behind them, and one undo takes them away.
class SingleParagraph : public DocumentKeeper {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool enabled MEMBER enabled_ NOTIFY changed)

 protected:
  void apply(QTextDocument* document) override {
    if (!enabled_) return;
    const QString text = document->toPlainText();
    if (!text.contains(u'\n')) return;
    static const QRegularExpression breaks(QStringLiteral("\\s*\\n\\s*"));
    QTextCursor cursor(document);
    cursor.joinPreviousEditBlock();
    int shift = 0;
    for (auto found = breaks.globalMatch(text); found.hasNext();) {
      const auto match = found.next();
      cursor.setPosition(int(match.capturedStart()) - shift);
      cursor.setPosition(int(match.capturedEnd()) - shift, QTextCursor::KeepAnchor);
      cursor.insertText(QStringLiteral(" "));
      shift += int(match.capturedLength()) - 1;
    }
    cursor.endEditBlock();
  }

 private:
  bool enabled_ = false;
};
