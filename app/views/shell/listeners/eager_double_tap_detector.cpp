/*
 * Compares each tap with the remembered one and forgets it after a pair: taps at 0, 200 and 400 ms
 * give one double tap, at 200.
 */
#include "app/views/shell/listeners/eager_double_tap_detector.h"

namespace {
constexpr qint64 longestPause = 300;
}

void EagerDoubleTapDetector::handle() {
  const qint64 now = clock_.elapsed();
  const bool isSecond = lastTap_ && now - *lastTap_ <= longestPause;
  lastTap_ = isSecond ? std::nullopt : std::optional(now);
  Q_EMIT tap();
  if (isSecond) Q_EMIT doubleTap();
}
