#pragma once

#include "ui_kit/views/picture_item.h"

/// Where a recording was found: who speaks, and the words around the hits, which are marked. At most two
/// lines. Everything in it is text, never markup.
class SearchSnippet : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  /// Hits stand between "【" and "】". A name that begins it ends with ": ".
  Q_PROPERTY(QString snippet READ snippet WRITE setSnippet NOTIFY snippetChanged)

 public:
  explicit SearchSnippet(QQuickItem* parent = nullptr);

  struct Piece {
    enum Kind { Plain, Speaker, Hit };
    QString text;
    Kind kind = Plain;
    bool operator==(const Piece&) const = default;
  };
  static QList<Piece> piecesOf(const QString& snippet);

  const QString& snippet() const { return snippet_; }
  void setSnippet(const QString& snippet);

 Q_SIGNALS:
  void snippetChanged();

 protected:
  void paint(QPainter& painter) const override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  void fit();

  QString snippet_;
  QList<Piece> pieces_;
};
