#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/picture_item.h"

/// The measures of a playhead: its head, the line below it, and the halo that sets the line off.
struct TimelinePlayheadMarkerMetrics {
  double width, headHeight, tipY, tipHalfWidth, lineWidth, haloWidth, haloTop;
};

/// The playhead of a timeline, as high as this item.
class PlayheadShape : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(Look look READ look WRITE setLook NOTIFY lookChanged)

 public:
  enum Look { Editor, Preparation };
  Q_ENUM(Look)
  static constexpr TimelinePlayheadMarkerMetrics metrics[] = {{7, 6, 9, 0.5, 1, 3, 12},
                                                              {8, 8, 12, 0.571, 1, 4, 9}};

  explicit PlayheadShape(QQuickItem* parent = nullptr);

  Look look() const { return look_; }
  void setLook(Look look);

 Q_SIGNALS:
  void lookChanged();

 protected:
  void paint(QPainter& painter) const override;

 private:
  Look look_ = Editor;
};
