/*
 * Interpolates a span or rectangle so that its leading edge arrives at 0.8 of the time and its
 * trailing edge starts at 0.2; rect() runs span() once for each axis.
 */
#include "ui_kit/views/choice/selection_glide.h"

#include <QEasingCurve>
#include <algorithm>

QVector2D SelectionGlide::span(QVector2D from, QVector2D to, double t) {
  static const QEasingCurve easing = [] {
    QEasingCurve bezier(QEasingCurve::BezierSpline);
    bezier.addCubicBezierSegment({0.645, 0.045}, {0.355, 1}, {1, 1});
    return bezier;
  }();
  const auto curve = [t](double begin, double end) {
    // The clamp holds an edge still outside its window: at t = 0.2 the leading edge has 0.25 of
    // its time behind it, the trailing one 0.
    return easing.valueForProgress(std::clamp((t - begin) / (end - begin), 0., 1.));
  };
  const double leading = curve(0, 0.8), trailing = curve(0.2, 1);
  // Comparing the sums compares the midpoints, and a tie counts as forward.
  const bool forward = to.x() + to.y() >= from.x() + from.y();
  const auto between = [](float a, float b, double at) { return float(a + (b - a) * at); };
  return {between(from.x(), to.x(), forward ? trailing : leading),
          between(from.y(), to.y(), forward ? leading : trailing)};
}

QRectF SelectionGlide::rect(QRectF from, QRectF to, double t) {
  const auto side = [](double start, double end) { return QVector2D(float(start), float(end)); };
  const QVector2D x = span(side(from.left(), from.right()), side(to.left(), to.right()), t);
  const QVector2D y = span(side(from.top(), from.bottom()), side(to.top(), to.bottom()), t);
  return {QPointF(x.x(), y.x()), QPointF(x.y(), y.y())};
}
