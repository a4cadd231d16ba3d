#pragma once

#include <QObject>
#include <QPointF>
#include <QWindow>
#include <functional>

/// Finds bursts of rapid clicks on one spot: somebody gets no answer from it.
class RageClickDetector {
 public:
  explicit RageClickDetector(std::function<void(int clicks)> onRageClick)
      : onRageClick_(std::move(onRageClick)) {}
  void click(QPointF position, qint64 milliseconds);

 private:
  std::function<void(int)> onRageClick_;
  QPointF firstPosition_;
  qint64 firstTime_ = 0;
  int count_ = 0;
};

/// Watches a window's mouse for them, and takes no click away.
class RageClickListener : public QObject {
  Q_OBJECT

 public:
  RageClickListener(QWindow& window, std::function<void(int clicks)> onRageClick);

 protected:
  bool eventFilter(QObject*, QEvent* event) override;

 private:
  RageClickDetector detector_;
};
