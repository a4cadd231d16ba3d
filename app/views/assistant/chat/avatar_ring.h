/*
 * Paints a filled circle with a thin gradient outline in the theme's colors, and repaints it when
 * the theme changes.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPainter>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/picture_item.h"

/// A circle with the ring of the assistant's controls.
class AvatarRing : public PictureItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  AvatarRing() {
    connect(&Theme::instance(), &Theme::changed, this, [this] { repaint(); });
  }

 protected:
  void paint(QPainter& painter) const override {
    const AppColorsExt& roles = Theme::instance().roles();
    painter.setRenderHint(QPainter::Antialiasing);
    painter.setPen(QPen(QBrush(roles.assistantRingGradient(boundingRect().center())), 1));
    painter.setBrush(roles.bg1);
    // Half a pixel inward on each side, so that the 1-wide pen stays within the bounds.
    painter.drawEllipse(boundingRect().adjusted(0.5, 0.5, -0.5, -0.5));
  }
};
