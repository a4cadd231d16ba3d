#pragma once

#include <QImage>
#include <QPainter>
#include <QQuickItem>

/// Base of small items whose look is computed: a picture is made when an input changed, never per frame.
class PictureItem : public QQuickItem {
  Q_OBJECT

 public:
  explicit PictureItem(QQuickItem* parent = nullptr) : QQuickItem(parent) { setFlag(ItemHasContents); }

  /// The picture at `scale` device pixels per pixel; it covers pictureBounds().
  virtual QImage picture(double scale) const;

 protected:
  virtual void paint(QPainter&) const {}
  /// May reach past the item's edges.
  virtual QRectF pictureBounds() const { return boundingRect(); }
  void repaint();

  QSGNode* updatePaintNode(QSGNode* old, UpdatePaintNodeData*) override;
  void geometryChange(const QRectF& now, const QRectF& before) override;
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  bool stale_ = true;
};
