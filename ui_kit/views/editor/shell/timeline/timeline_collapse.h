#pragma once

#include <QtQml/qqmlregistration.h>

#include <QVariantAnimation>

/// How far the timeline is open: 0 is a thin bar, 1 all lanes. A hand may leave it anywhere between; it then
/// goes on to the end that the hand meant.
class TimelineCollapse : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(double progress READ progress NOTIFY progressChanged)
  /// What the application knows. Another value counts at once.
  Q_PROPERTY(bool expanded READ isExpanded WRITE setExpanded NOTIFY expandedChanged)

 public:
  explicit TimelineCollapse(QObject* parent = nullptr);

  double progress() const { return progress_; }
  bool isExpanded() const { return expanded_; }
  void setExpanded(bool expanded);

  Q_INVOKABLE void toggle() { slideTo(progress_ < 0.5); }
  Q_INVOKABLE void beginDrag(double y);
  Q_INVOKABLE void dragTo(double y);
  /// `velocity` in pixels a second, downwards.
  Q_INVOKABLE void endDrag(double velocity);

 Q_SIGNALS:
  void progressChanged();
  void expandedChanged();
  /// By the user.
  void userExpanded(bool expanded);

 private:
  void slideTo(bool expanded);
  void setProgress(double progress);

  QVariantAnimation slide_;
  double progress_ = 1;
  double dragStart_ = 0, dragStartY_ = 0;
  bool expanded_ = true;
};
