#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>
#include <QPointer>
#include <QQuickTextDocument>
#include <QTextDocument>

/// Fills a read-only TextEdit with a stranger's Markdown. HTML in it is text, and it loads no image.
class MarkdownFill : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickTextDocument* document MEMBER document_ NOTIFY changed)
  Q_PROPERTY(QString markdown MEMBER markdown_ NOTIFY changed REQUIRED)
  Q_PROPERTY(QColor linkColor MEMBER linkColor_ NOTIFY changed REQUIRED)
  Q_PROPERTY(double lineHeight MEMBER lineHeight_ NOTIFY changed REQUIRED)
  /// So many characters show; -1 is all.
  Q_PROPERTY(int shown MEMBER shown_ NOTIFY changed)

 public:
  explicit MarkdownFill(QObject* parent = nullptr);
  /// What is read of it.
  static QString plainText(const QString& markdown);

 Q_SIGNALS:
  void changed();

 private:
  void parse();
  void fill();

  QPointer<QQuickTextDocument> document_;
  QString markdown_;
  QColor linkColor_;
  double lineHeight_ = 0;
  int shown_ = -1;

  QTextDocument parsed_;
  QString parsedMarkdown_;
  QColor parsedColor_, parsedBorder_;
  QFont parsedFont_;
  int filled_ = -2;
};
