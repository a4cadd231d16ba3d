#include "ui_kit/window/window_zoom_tap_recognizer.h"

#include <QLineF>

namespace {
constexpr qint64 longestPause = 300;
constexpr double reach = 100;
}  // namespace

void WindowZoomTapRecognizer::tapUp(QPointF position) {
  const Tap tap{position, clock_.elapsed()};
  const auto first = std::exchange(first_, std::nullopt);
  if (first && tap.time - first->time <= longestPause && QLineF(first->position, position).length() < reach)
    Q_EMIT zoom();
  else
    first_ = tap;
}
