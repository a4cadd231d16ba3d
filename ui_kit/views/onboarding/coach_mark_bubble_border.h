#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPainterPath>

#include "ui_kit/views/onboarding/coach_mark_placement.h"
#include "ui_kit/views/picture_item.h"

/// The outline of a speech bubble whose caret points at its target.
struct CoachMarkBubbleBorder {
  CoachMarkDirection direction = CoachMarkDirection::Above;
  double caretCenter = 0;
  bool showCaret = true;
  double caretWidth = 14;
  double caretHeight = 8;
  double radius = 12;
  double sideWidth = 1;

  /// The rounded box, with the caret that reaches out of it.
  QPainterPath outerPath(QRectF box) const;
  bool operator==(const CoachMarkBubbleBorder&) const = default;
};

/// A bubble filled with the surface colour. The caret lies outside the item.
class CoachMarkBubble : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(CoachMarkDirections::Value direction MEMBER direction_ NOTIFY changed)
  Q_PROPERTY(double caretCenter MEMBER caretCenter_ NOTIFY changed)
  Q_PROPERTY(bool showCaret MEMBER showCaret_ NOTIFY changed)
  Q_PROPERTY(QColor borderColor MEMBER borderColor_ NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)

 public:
  CoachMarkBubble();

 Q_SIGNALS:
  void changed();

 protected:
  void paint(QPainter& painter) const override;
  QRectF pictureBounds() const override { return boundingRect().adjusted(-10, -10, 10, 10); }

 private:
  CoachMarkDirection direction_ = CoachMarkDirection::Above;
  double caretCenter_ = 0;
  bool showCaret_ = false;
  QColor borderColor_, color_;
};
