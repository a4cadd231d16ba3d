/*
 * Paints an item's look into an image and shows that as a texture in the scene graph. A new size
 * or another device pixel ratio marks the picture stale and asks for an update. updatePaintNode()
 * then paints it anew; as long as nothing is stale, it hands back the node it already had.
 */
#include "ui_kit/views/picture_item.h"

#include <QQuickWindow>
#include <QSGImageNode>

QImage PictureItem::picture(double scale) const {
  const QRectF bounds = pictureBounds();
  QImage image(qCeil(bounds.width() * scale), qCeil(bounds.height() * scale),
               QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setRenderHint(QPainter::SmoothPixmapTransform);
  painter.scale(scale, scale);
  painter.translate(-bounds.topLeft());
  paint(painter);
  return image;
}

void PictureItem::repaint() {
  stale_ = true;
  update();
}

QSGNode* PictureItem::updatePaintNode(QSGNode* old, UpdatePaintNodeData*) {
  auto* node = static_cast<QSGImageNode*>(old);
  const QRectF bounds = pictureBounds();
  if (stale_ || !node) {
    stale_ = false;
    const double scale = window()->effectiveDevicePixelRatio();
    const QImage image = bounds.isEmpty() ? QImage() : picture(scale);
    if (image.isNull()) {
      delete node;
      return nullptr;
    }
    if (!node) {
      node = window()->createImageNode();
      node->setOwnsTexture(true);
    }
    node->setFiltering(smooth() ? QSGTexture::Linear : QSGTexture::Nearest);
    node->setTexture(window()->createTextureFromImage(image, QQuickWindow::TextureCanUseAtlas));
    node->setSourceRect(QRectF(QPointF(), QSizeF(image.size())));
    // The image was rounded up to whole device pixels, so the place follows its size, not the
    // bounds: 10.5 wide at scale 1.5 makes 16 pixels, shown 10.67 wide. At 10.5 they would be
    // squeezed and blur.
    node->setRect({bounds.topLeft() + pixelNudge, QSizeF(image.size()) / scale});
  }
  return node;
}

void PictureItem::geometryChange(const QRectF& now, const QRectF& before) {
  QQuickItem::geometryChange(now, before);
  if (now.size() != before.size()) repaint();
}

void PictureItem::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change == ItemDevicePixelRatioHasChanged) repaint();
}
