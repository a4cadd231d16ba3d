#pragma once

#include <QtQml/qqmlregistration.h>

#include <vector>

#include "core/values/units.h"
#include "ui_kit/views/picture_item.h"

/// The times along the top of a timeline. It is as wide as what it lies over, not as the recording.
class TimelineRuler : public PictureItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double pixelsPerSecond MEMBER pixelsPerSecond_ NOTIFY changed)
  /// Nothing is drawn past it.
  Q_PROPERTY(double durationSeconds MEMBER durationSeconds_ NOTIFY changed)
  /// Where time 0 lies in this item; left of it after scrolling.
  Q_PROPERTY(double originX MEMBER originX_ NOTIFY changed)
  /// Where another time lies on it, from x to y: a label that would be cut there isn't drawn.
  Q_PROPERTY(QPointF covered READ covered WRITE setCovered NOTIFY coveredChanged)

 public:
  explicit TimelineRuler(QQuickItem* parent = nullptr);

  /// All three at once.
  void show(double pixelsPerSecond, Seconds duration, double originX);

  QPointF covered() const { return covered_; }
  void setCovered(QPointF covered);

  /// Whole seconds between two places for a label, and between two ticks.
  struct Steps {
    int label, tick;
    bool operator==(const Steps&) const = default;
  };
  static Steps tickSteps(double pixelsPerSecond);
  /// "75:00": minutes are not split into hours.
  static QString label(qint64 seconds);

 Q_SIGNALS:
  void changed();
  void coveredChanged();

 protected:
  void paint(QPainter& painter) const override;
  /// The label of a time at the left edge reaches past it.
  QRectF pictureBounds() const override { return boundingRect().adjusted(-24, 0, 0, 0); }

 private:
  struct Label {
    qint64 time;
    double left, width;
  };
  /// Those that may reach into a part of it. Each is measured, which takes time.
  std::vector<Label> labels(double left, double right) const;
  bool isCovered(const Label& label) const;
  double timeAt(double x) const;

  double pixelsPerSecond_ = 0, durationSeconds_ = 0, originX_ = 0;
  QPointF covered_;
};
