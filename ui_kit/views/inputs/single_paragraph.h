#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQuickTextDocument>
#include <QRegularExpression>
#include <QTextCursor>
#include <QTextDocument>

/// Puts a blank in place of each line break that gets into a TextEdit: pasted lines of text become one. The
/// cursor stays behind them, and one undo takes them away.
class SingleParagraph : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickTextDocument* document MEMBER document_ NOTIFY changed)
  Q_PROPERTY(bool enabled MEMBER enabled_ NOTIFY changed)

 public:
  SingleParagraph() {
    connect(this, &SingleParagraph::changed, this, [this] {
      if (!document_) return;
      connect(document_->textDocument(), &QTextDocument::contentsChanged, this, &SingleParagraph::apply,
              Qt::UniqueConnection);
      apply();
    });
  }

 Q_SIGNALS:
  void changed();

 private:
  void apply() {
    QTextDocument* document = document_->textDocument();
    if (!enabled_ || busy_) return;
    const QString text = document->toPlainText();
    if (!text.contains(u'\n')) return;
    busy_ = true;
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
    busy_ = false;
  }

  QQuickTextDocument* document_ = nullptr;
  bool enabled_ = false;
  bool busy_ = false;
};
