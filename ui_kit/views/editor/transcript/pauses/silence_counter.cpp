/*
 * Keeps a pause's length as text in seconds and reads it back in milliseconds; step() starts from
 * whatever the text says now.
 */
#include "ui_kit/views/editor/transcript/pauses/silence_counter.h"

#include <cmath>

void SilenceCounter::start(int milliseconds) {
  initial_ = milliseconds;
  show(milliseconds, milliseconds < 10'000 ? 1 : 0);
  initialText_ = text_;
}

void SilenceCounter::step(int steps) {
  constexpr int kStep = 100;
  // Text that is no number steps from the initial length.
  const int from = std::clamp(parsed().value_or(initial_), 0, longest());
  show(std::clamp(from + steps * kStep, 0, longest()));
}

std::optional<int> SilenceCounter::parsed() const {
  bool isNumber = false;
  const double seconds = text_.trimmed().toDouble(&isNumber);
  // Written as a negation so that NaN fails too; the bound keeps the milliseconds within an int.
  if (!isNumber || !(std::abs(seconds) < 1e6)) return std::nullopt;
  return int(std::lround(seconds * 1000));
}

void SilenceCounter::show(int milliseconds, int decimals) {
  text_ = QString::number(milliseconds / 1000., 'f', decimals);
  Q_EMIT changed();
}
