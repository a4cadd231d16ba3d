#pragma once

#include <QMouseEvent>
#include <QPointer>
#include <QQuickItem>
#include <QQuickWindow>
#include <optional>

/// Keeps a double click together: its second press reaches the views only while what the first one went to is
/// still there. Where that has brought another page, or closed a dialog or a menu, it was meant for nothing
/// that lies there now.
class DoubleClick : public QObject {
  Q_OBJECT

 public:
  explicit DoubleClick(QQuickWindow* window) : QObject(window) { window->installEventFilter(this); }

  /// Whether the press that arrives now, or has arrived last, is a second one.
  static bool isSecondPress(const QQuickWindow& window);

 protected:
  bool eventFilter(QObject* window, QEvent* event) override;

 private:
  /// Whether it comes so soon after the last one, and so near, that both are one double click.
  bool repeatsLast(const QMouseEvent& press) const;

  quint64 lastTime_ = 0;
  QPointF lastPlace_;
  std::optional<QPointer<QQuickItem>> pressed_;  ///< what took the last press, if a view did
  bool isSecond_ = false;
  bool isTaken_ = false;
};
