#pragma once

#include <QImage>
#include <QPainter>
#include <QQuickItem>

/// Pictures lie this much beside their place. Exactly between two pixels of the screen, some of their rows
/// would otherwise go to the one and some to the other.
constexpr QPointF pixelNudge{1 / 64.0, 1 / 64.0};

/// Base of small items whose look is computed: a picture is made when an input changed, never per frame. It
/// is sharp wherever the item stands; one that is turned or scaled sets `smooth: true`.
class PictureItem : public QQuickItem {
  Q_OBJECT

 public:
  explicit PictureItem(QQuickItem* parent = nullptr) : QQuickItem(parent) {
    setFlag(ItemHasContents);
    setSmooth(false);
  }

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
