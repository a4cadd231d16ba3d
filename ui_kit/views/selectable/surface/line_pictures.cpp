#include "ui_kit/views/selectable/surface/line_pictures.h"

#include <QSGImageNode>
#include <cmath>
#include <unordered_map>

#include "ui_kit/views/selectable/surface/line_painter.h"

void LinePictures::invalidate() {
  for (Picture& picture : pictures_) picture.line.look.color = 1;  // No text has this colour.
}

void LinePictures::show(std::vector<PlacedLine> lines, QPointF corner, qreal ratio,
                        const std::function<QSizeF(int)>& size, const Paint& paint) {
  if (ratio != ratio_) invalidate();
  ratio_ = ratio;
  std::unordered_multimap<size_t, Picture> old;
  for (Picture& picture : pictures_) {
    const size_t key = qHash(picture.line.look.text);
    old.emplace(key, std::move(picture));
  }
  pictures_.clear();
  for (PlacedLine& line : lines) {
    auto [from, to] = old.equal_range(qHash(line.look.text));
    while (from != to && from->second.line.look != line.look) ++from;
    if (from != to) {
      pictures_.push_back(std::move(from->second));
      old.erase(from);
      pictures_.back().line.position = line.position;
    } else {
      const QSizeF room = size(line.line) + QSizeF(2 * lineOverhang, 2 * lineOverhang);
      Picture& fresh = pictures_.emplace_back(Picture{std::move(line), {}, {}});
      fresh.image = QImage((room * ratio).toSize(), QImage::Format_ARGB32_Premultiplied);
      fresh.image.setDevicePixelRatio(ratio);
      fresh.image.fill(Qt::transparent);
      fresh.place = QRectF({}, QSizeF(fresh.image.size()) / ratio);
      QPainter painter(&fresh.image);
      painter.setRenderHint(QPainter::Antialiasing);
      paint(painter, fresh.line);
    }
    Picture& picture = pictures_.back();
    // Pictures stand on whole pixels of the window.
    const QPointF at = (corner + picture.line.position - QPointF(lineOverhang, lineOverhang)) * ratio;
    picture.place.moveTopLeft(QPointF(std::round(at.x()), std::round(at.y())) / ratio - corner);
  }
  for (auto& [key, picture] : old)
    if (picture.node) unused_.push_back(picture.node);
}

QSGNode* LinePictures::updateNode(QSGNode* root, QQuickWindow* window) {
  if (!root) {
    // First time, or the window was hidden and its nodes are gone.
    // Not a plain QSGNode: the software renderer of Qt 6.4 forgets the item's position below one.
    root = new QSGTransformNode;
    for (Picture& picture : pictures_) picture.node = nullptr;
    unused_.clear();
  }
  for (auto* node : unused_) {
    root->removeChildNode(node);
    delete node;
  }
  unused_.clear();
  for (Picture& picture : pictures_) {
    if (!picture.node) {
      picture.node = window->createImageNode();
      picture.node->setOwnsTexture(true);
      picture.node->setFiltering(QSGTexture::Nearest);
      picture.node->setTexture(
          window->createTextureFromImage(picture.image, QQuickWindow::TextureHasAlphaChannel));
      picture.node->setSourceRect(QRectF({}, picture.image.size()));
      picture.node->setRect(picture.place);
      // The software renderer reads the texture at once: a node joins the tree when it is complete.
      root->appendChildNode(picture.node);
    }
    if (picture.node->rect() != picture.place) picture.node->setRect(picture.place);
  }
  return root;
}
