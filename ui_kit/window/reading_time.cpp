#include "ui_kit/window/reading_time.h"

#include <algorithm>

namespace {
constexpr qint64 kReading = 500, kRest = 250, kLongestWay = 2000;
}  // namespace

void ReadingTime::begin() {
  const qint64 now = clock_.elapsed();
  if (isOver()) {
    ++running_;
    began_ = now;
  }
  lastUntil(now + kReading);
  Q_EMIT changed();
}

void ReadingTime::handMoves() {
  const qint64 rested = std::min(clock_.elapsed() + kRest, began_ + kLongestWay);
  if (!isOver() && rested > until_) lastUntil(rested);
}

void ReadingTime::lastUntil(qint64 time) {
  until_ = time;
  left_ = clock_.startTimer(Clock::Milliseconds(time - clock_.elapsed()), [this] { end(); });
}

void ReadingTime::end() {
  stop();
  Q_EMIT changed();
}

void ReadingTime::stop() {
  if (!isOver()) --running_;
  left_.reset();
}
