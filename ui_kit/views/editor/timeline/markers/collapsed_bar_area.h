#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

/// What a hand does on the collapsed timeline: a press or a drag moves the playhead, a pointer over it asks
/// for the time there.
class CollapsedBarArea : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double durationSeconds MEMBER durationSeconds_ NOTIFY inputsChanged)
  Q_PROPERTY(double positionSeconds MEMBER positionSeconds_ NOTIFY inputsChanged)
  Q_PROPERTY(bool seekable MEMBER seekable_ NOTIFY inputsChanged)
  /// From 0 to 1.
  Q_PROPERTY(double progress READ progress NOTIFY inputsChanged)
  Q_PROPERTY(bool timeShown READ timeShown NOTIFY pointerChanged)
  /// Where the pointer is on the bar, and the time there.
  Q_PROPERTY(double pointerX READ pointerX NOTIFY pointerChanged)
  Q_PROPERTY(QString time READ time NOTIFY pointerChanged)

 public:
  explicit CollapsedBarArea(QQuickItem* parent = nullptr);

  double progress() const;
  bool timeShown() const { return isInteractive() && (isHovered_ || isScrubbing_); }
  double pointerX() const { return pointerX_; }
  QString time() const;
  /// The share of the bar at this place. The middle of the thumb keeps 6 pixels from both ends.
  static double fractionForDx(double x, double width);

 Q_SIGNALS:
  void seek(double seconds);
  void scrubStarted();
  void scrubEnded();
  void inputsChanged();
  void pointerChanged();

 protected:
  void hoverEnterEvent(QHoverEvent* event) override { point(event->position().x(), true); }
  void hoverMoveEvent(QHoverEvent* event) override { point(event->position().x(), true); }
  void hoverLeaveEvent(QHoverEvent*) override { point(pointerX_, false); }
  void mousePressEvent(QMouseEvent* event) override;
  void mouseMoveEvent(QMouseEvent* event) override;
  void mouseReleaseEvent(QMouseEvent*) override { endScrub(); }
  void mouseUngrabEvent() override { endScrub(); }

 private:
  bool isInteractive() const { return seekable_ && durationSeconds_ > 0; }
  double secondsAt(double x) const { return fractionForDx(x, width()) * durationSeconds_; }
  void point(double x, bool isHovered);
  void seekTo(double x);
  void endScrub();

  double durationSeconds_ = 0, positionSeconds_ = 0;
  bool seekable_ = true;
  double pointerX_ = 0;
  bool isHovered_ = false, isScrubbing_ = false;
};
