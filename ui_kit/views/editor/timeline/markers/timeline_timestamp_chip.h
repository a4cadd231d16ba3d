#pragma once

#include <QtQml/qqmlregistration.h>

#include "ui_kit/views/picture_item.h"

/// A moment of the timeline, to the millisecond, on a small plate.
class TimelineTimestampChip : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double seconds READ seconds WRITE setSeconds NOTIFY secondsChanged)

 public:
  explicit TimelineTimestampChip(QQuickItem* parent = nullptr);

  double seconds() const { return seconds_; }
  void setSeconds(double seconds);

 Q_SIGNALS:
  void secondsChanged();

 protected:
  void paint(QPainter& painter) const override;

 private:
  double seconds_ = 0;
  QString text_;
};
