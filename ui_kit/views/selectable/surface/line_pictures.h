#pragma once

#include <QImage>
#include <QQuickWindow>
#include <QSGNode>
#include <functional>
#include <vector>

#include "ui_kit/views/selectable/layout/line_look.h"

/// One small picture for each line on screen. Scrolling moves pictures; only a line that looks different is
/// painted.
class LinePictures {
 public:
  using Paint = std::function<void(QPainter&, const PlacedLine&)>;

  /// Call while polishing. `corner` is where the lines' origin lies in the window, `size` a line's size
  /// without its overhang.
  void show(std::vector<PlacedLine> lines, QPointF corner, qreal ratio,
            const std::function<QSizeF(int)>& size, const Paint& paint);
  /// Forgets how lines look, for another font.
  void invalidate();

  /// For updatePaintNode().
  QSGNode* updateNode(QSGNode* root, QQuickWindow* window);

 private:
  struct Picture {
    PlacedLine line;
    QImage image;  // kept: the scene graph forgets its textures when the window is hidden
    QRectF place;
    class QSGImageNode* node = nullptr;
  };

  std::vector<Picture> pictures_;
  std::vector<class QSGImageNode*> unused_;
  qreal ratio_ = 0;
};
