/*
 * Runs a reading time that ends when its timer does, or, if something is aimed at by then, once
 * that stops.
 */
#include "ui_kit/window/reading_time.h"

#include "ui_kit/window/hand.h"

void ReadingTime::begin(bool isAskedFor) {
  // Beginning again while it runs must not count twice, as stop takes off one.
  if (!std::exchange(isRunning_, true)) ++running_;
  left_ = clock_.startTimer(isAskedFor ? Hand::kNewAim : Hand::kReaction, [this] {
    left_.reset();
    if (!isAimedAt_) end();
  });
  Q_EMIT changed();
}

void ReadingTime::setAimedAt(bool isAimedAt) {
  if (std::exchange(isAimedAt_, isAimedAt) == isAimedAt) return;
  Q_EMIT aimedAtChanged();
  if (isRunning_ && !left_ && !isAimedAt) end();
}

void ReadingTime::end() {
  stop();
  Q_EMIT changed();
}

void ReadingTime::stop() {
  if (std::exchange(isRunning_, false)) --running_;
  left_.reset();
}
