#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/picture_item.h"

/// The shaded body of a knob, without its pointer mark.
class KnobBody : public PictureItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  explicit KnobBody(QQuickItem* parent = nullptr) : PictureItem(parent) {
    connect(&Theme::instance(), &Theme::changed, this, &KnobBody::repaint);
  }

 protected:
  void paint(QPainter& painter) const override;
};
