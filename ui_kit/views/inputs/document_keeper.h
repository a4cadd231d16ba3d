#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QQuickTextDocument>
#include <QTextCursor>
#include <QTextDocument>

/// Keeps the text of a TextEdit in a form that the TextEdit itself can't ask for, whatever gets into it.
class DocumentKeeper : public QObject {
  Q_OBJECT
  QML_ANONYMOUS
  Q_PROPERTY(QQuickTextDocument* document MEMBER document_ NOTIFY changed)

 public:
  DocumentKeeper() {
    connect(this, &DocumentKeeper::changed, this, [this] {
      if (!document_) return;
      connect(document_->textDocument(), &QTextDocument::contentsChanged, this, &DocumentKeeper::keep,
              Qt::UniqueConnection);
      keep();
    });
  }

 Q_SIGNALS:
  void changed();

 protected:
  /// Its own changes don't call it again.
  virtual void apply(QTextDocument* document) = 0;

 private:
  void keep() {
    if (std::exchange(busy_, true)) return;
    apply(document_->textDocument());
    busy_ = false;
  }

  QQuickTextDocument* document_ = nullptr;
  bool busy_ = false;
};
