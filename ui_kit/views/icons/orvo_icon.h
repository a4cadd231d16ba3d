#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/views/picture_item.h"

namespace OrvoIconSizes {
Q_NAMESPACE
QML_NAMED_ELEMENT(OrvoIconSize)
/// 14, 16, 24 and 56 pixels.
enum Value { XSmall, Small, Regular, Large };
Q_ENUM_NS(Value)
}  // namespace OrvoIconSizes
using OrvoIconSize = OrvoIconSizes::Value;

/// One icon of the set, by its name: `OrvoIcon { name: "copy"; color: Theme.iconPrimary }`. Tables that hold
/// the asset's path ("assets/icons/icon_copy.svg") may give that.
/// It is drawn in one colour, or in its own colours while `color` is transparent. A width and height of the
/// caller's fit the drawing into that box.
class OrvoIcon : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString name READ name WRITE setName NOTIFY changed)
  Q_PROPERTY(OrvoIconSizes::Value size MEMBER size_ NOTIFY changed)
  Q_PROPERTY(QColor color READ color WRITE setColor NOTIFY changed)
  /// Makes the lines of the drawing thicker or thinner.
  Q_PROPERTY(double strokeScale MEMBER strokeScale_ NOTIFY changed)

 public:
  explicit OrvoIcon(QQuickItem* parent = nullptr);

  QString name() const { return name_; }
  void setName(const QString& name);
  QColor color() const { return color_; }
  void setColor(const QColor& color);

  static int pixels(OrvoIconSize size);
  /// Every name that can be drawn, in alphabetical order.
  static QStringList names();
  /// The drawing with the width of every line multiplied.
  static QByteArray withScaledStrokes(const QByteArray& svg, double scale);
  /// The drawing in a square of `side` device pixels, in one colour or in its own. Pictures are cached.
  static QImage picture(const QString& name, double strokeScale, int side,
                        const QColor& color = Qt::transparent);

 Q_SIGNALS:
  void changed();

 protected:
  QImage picture(double scale) const override;
  QRectF pictureBounds() const override;

 private:
  QString name_;
  OrvoIconSize size_ = OrvoIconSize::Regular;
  QColor color_ = Qt::transparent;
  double strokeScale_ = 1;
};
