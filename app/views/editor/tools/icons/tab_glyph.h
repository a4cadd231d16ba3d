#pragma once

#include <QtQml/qqmlregistration.h>

#include <QColor>

#include "ui_kit/views/picture_item.h"

namespace TabGlyphs {
Q_NAMESPACE
QML_NAMED_ELEMENT(TabGlyph)
enum Value { Sparkle, Sliders, Aperture, SpeakerWaves, Headphones };
Q_ENUM_NS(Value)
}  // namespace TabGlyphs

/// The sign of a tool. It moves once when `progress` runs from 0 to 1, and rests at both ends.
class TabGlyphArea : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(TabGlyphs::Value glyph MEMBER glyph_ NOTIFY changed)
  Q_PROPERTY(QColor color MEMBER color_ NOTIFY changed)
  Q_PROPERTY(double progress MEMBER progress_ NOTIFY changed)

 public:
  explicit TabGlyphArea(QQuickItem* parent = nullptr);

  static QImage draw(TabGlyphs::Value glyph, double progress, const QColor& color, int side);

 Q_SIGNALS:
  void changed();

 protected:
  QImage picture(double scale) const override;

 private:
  TabGlyphs::Value glyph_ = TabGlyphs::Sparkle;
  QColor color_;
  double progress_ = 0;
};
