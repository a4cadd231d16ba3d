#pragma once

#include <QPainterPath>

#include "ui_kit/views/picture_item.h"

/// The product's mark, filled, with a band of light on its way across. `progress` moves the band from left of
/// the mark (0) to right of it (1).
class LoadingMark : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double progress MEMBER progress_ NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)

 public:
  explicit LoadingMark(QQuickItem* parent = nullptr);

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override;

 private:
  double progress_ = 0;
  QColor color_ = Qt::black;
};
