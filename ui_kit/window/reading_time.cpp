#include "ui_kit/window/reading_time.h"

void ReadingTime::begin() {
  if (isOver()) ++running_;
  left_ = clock_.startTimer(Clock::Milliseconds(500), [this] { end(); });
  Q_EMIT changed();
}

void ReadingTime::end() {
  stop();
  Q_EMIT changed();
}

void ReadingTime::stop() {
  if (!isOver()) --running_;
  left_.reset();
}
