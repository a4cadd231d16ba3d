#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/views/picture_item.h"

namespace KnobGlowLayers {
Q_NAMESPACE
QML_NAMED_ELEMENT(KnobGlowLayer)
enum Value { Behind, Spill };
Q_ENUM_NS(Value)
}  // namespace KnobGlowLayers

/// One of the two glowing layers of a knob: the ring behind its body, or the light that falls on its edge.
class KnobGlowPainter : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(KnobGlowLayers::Value glowLayer MEMBER layer_ NOTIFY changed)
  Q_PROPERTY(double value MEMBER value_ NOTIFY changed)
  Q_PROPERTY(double radius MEMBER radius_ NOTIFY changed)
  Q_PROPERTY(QColor glowColor MEMBER glowColor_ NOTIFY changed)
  Q_PROPERTY(QColor trackColor MEMBER trackColor_ NOTIFY changed)

 public:
  explicit KnobGlowPainter(QQuickItem* parent = nullptr) : PictureItem(parent) {
    connect(this, &KnobGlowPainter::changed, this, &KnobGlowPainter::repaint);
  }

  QImage picture(double scale) const override;

 Q_SIGNALS:
  void changed();

 protected:
  /// The blur reaches past the item.
  QRectF pictureBounds() const override {
    const double reach = std::min(width(), height()) / 3.6;
    return boundingRect().adjusted(-reach, -reach, reach, reach);
  }

 private:
  KnobGlowLayers::Value layer_ = KnobGlowLayers::Behind;
  double value_ = 0;
  double radius_ = 25.92;
  QColor glowColor_;
  QColor trackColor_;
};
