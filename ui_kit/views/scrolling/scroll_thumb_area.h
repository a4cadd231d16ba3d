#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>
#include <QWheelEvent>

/// The track of a scroll bar: where its thumb lies, and what dragging it and pressing beside it ask for.
class ScrollThumbArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool horizontal MEMBER horizontal_ NOTIFY horizontalChanged)
  Q_PROPERTY(double contentLength MEMBER contentLength_ NOTIFY lengthsChanged)
  Q_PROPERTY(double viewLength MEMBER viewLength_ NOTIFY lengthsChanged)
  /// How much of the content lies before the view.
  Q_PROPERTY(double position MEMBER position_ NOTIFY lengthsChanged)
  Q_PROPERTY(double thumbStart READ thumbStart NOTIFY thumbChanged)
  Q_PROPERTY(double thumbLength READ thumbLength NOTIFY thumbChanged)
  Q_PROPERTY(bool dragging READ dragging NOTIFY draggingChanged)
  Q_PROPERTY(bool underPointer READ underPointer NOTIFY underPointerChanged)

 public:
  explicit ScrollThumbArea(QQuickItem* parent = nullptr);

  double thumbStart() const;
  double thumbLength() const;
  bool dragging() const { return grabbedAt_ >= 0; }
  bool underPointer() const { return underPointer_; }

 Q_SIGNALS:
  void horizontalChanged();
  void lengthsChanged();
  void thumbChanged();
  void draggingChanged();
  void underPointerChanged();
  /// The person asks for this position, which lies within the content.
  void moved(double position);

 protected:
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { release(); }
  void mouseUngrabEvent() override { release(); }
  void hoverEnterEvent(QHoverEvent*) override { setUnderPointer(true); }
  void hoverLeaveEvent(QHoverEvent*) override { setUnderPointer(false); }
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  double trackLength() const { return horizontal_ ? width() : height(); }
  double along(QPointF point) const { return horizontal_ ? point.x() : point.y(); }
  double furthest() const { return std::max(0., contentLength_ - viewLength_); }
  void moveTo(double position);
  void release();
  void setUnderPointer(bool underPointer);

  bool horizontal_ = false;
  double contentLength_ = 0, viewLength_ = 0, position_ = 0;
  double grabbedAt_ = -1;  // From the thumb's start.
  bool underPointer_ = false;
};

/// Lets a Flickable scroll as desktop views do: by the wheel, never by dragging its content.
class WheelScrolling : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQuickItem* view READ view WRITE setView NOTIFY viewChanged)

 public:
  /// What one notch of a mouse wheel scrolls, in pixels.
  static constexpr double notch = 100;
  /// How far a turn of the wheel scrolls: up and to the left are positive.
  static QPointF distanceOf(const QWheelEvent& event) {
    return event.pixelDelta().isNull() ? QPointF(event.angleDelta()) * (notch / 120)
                                       : QPointF(event.pixelDelta());
  }

  QQuickItem* view() const { return view_; }
  void setView(QQuickItem* view);

 Q_SIGNALS:
  void viewChanged();
  void scrolled();

 protected:
  bool eventFilter(QObject* target, QEvent* event) override;

 private:
  bool scroll(bool horizontal, double distance);

  QPointer<QQuickItem> view_;
};
