#include "ui_kit/views/editor/transcript/pauses/silence_counter.h"

#include <algorithm>
#include <cmath>

void SilenceCounter::start(int milliseconds) {
  initial_ = milliseconds;
  show(milliseconds);
  initialText_ = text_;
}

void SilenceCounter::step(int steps) {
  const int from = std::clamp(parsed().value_or(initial_), 0, longest);
  show(std::clamp(from + steps * stepLength, 0, longest));
}

std::optional<int> SilenceCounter::parsed() const {
  bool isNumber = false;
  const double seconds = text_.trimmed().toDouble(&isNumber);
  if (!isNumber || !(std::abs(seconds) < 1e6)) return std::nullopt;
  return int(std::lround(seconds * 1000));
}

void SilenceCounter::show(int milliseconds) {
  text_ = QString::number(milliseconds / 1000., 'f', milliseconds < 10'000 ? 1 : 0);
  Q_EMIT changed();
}
