/*
 * Starts the animations for a page's arrival and returns at once, while the event loop plays them.
 */
#include "ui_kit/theme/page_transition.h"

#include <QPropertyAnimation>
#include <QQuickItem>

#include "ui_kit/theme/motion.h"

namespace {

constexpr int zoomTime = 300, fadeTime = 125, switchTime = 240;

/// It takes the place of an animation of the same property that still runs.
void animate(QQuickItem* page, const char* property, double from, int milliseconds) {
  // The page owns its animation, so a page that is destroyed midway takes it along.
  auto* animation = new QPropertyAnimation(page, property, page);
  animation->setStartValue(from);
  animation->setEndValue(1.);
  animation->setDuration(milliseconds);
  animation->setEasingCurve(QEasingCurve::OutCubic);
  animation->start(QAbstractAnimation::DeleteWhenStopped);
}

}  // namespace

void animatePageArrival(QQuickItem* page, PageArrival arrival) {
  if (Motion::instance().reduced()) return;
  if (arrival == PageArrival::Switched) return animate(page, "opacity", 0, switchTime);
  // An opened page grows from 0.85 to 1, an uncovered one shrinks from 1.1. The fade runs
  // alongside and ends first, after 125 of the 300 milliseconds.
  animate(page, "scale", arrival == PageArrival::Opened ? 0.85 : 1.1, zoomTime);
  animate(page, "opacity", 0, fadeTime);
}
