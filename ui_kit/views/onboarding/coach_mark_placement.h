#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <QRectF>

/// Where a coach mark sits beside its target. Its caret points the other way, at the target.
namespace CoachMarkDirections {
Q_NAMESPACE
QML_NAMED_ELEMENT(CoachMarkDirection)
enum Value { Above, Below, Left, Right };
Q_ENUM_NS(Value)
}  // namespace CoachMarkDirections
using CoachMarkDirection = CoachMarkDirections::Value;

struct CoachMarkPlacement {
  Q_GADGET
  QML_VALUE_TYPE(coachMarkPlacement)
  Q_PROPERTY(QPointF offset MEMBER offset)
  Q_PROPERTY(CoachMarkDirections::Value direction MEMBER direction)
  Q_PROPERTY(double caretCenter MEMBER caretCenter)
  Q_PROPERTY(bool showCaret MEMBER showCaret)

 public:
  QPointF offset;  // The bubble's top left corner.
  CoachMarkDirection direction = CoachMarkDirection::Above;
  double caretCenter = 0;  // From the bubble's left or top edge.
  bool showCaret = true;   // Not when the bubble has to cover its target.

  bool operator==(const CoachMarkPlacement&) const = default;
};

/// Puts a bubble beside its target, on the preferred side if it fits there, and keeps it on the screen.
CoachMarkPlacement resolveCoachMarkPlacement(QRectF targetRect, QSizeF popoverSize,
                                             CoachMarkDirection preferred, QSizeF screenSize);

/// Lets views place a coach mark's bubble.
class CoachMarks : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON

 public:
  Q_INVOKABLE static CoachMarkPlacement place(QRectF targetRect, QSizeF popoverSize, int preferred,
                                              QSizeF screenSize) {
    return resolveCoachMarkPlacement(targetRect, popoverSize, CoachMarkDirection(preferred), screenSize);
  }
};
