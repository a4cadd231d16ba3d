/*
 * Keeps one whole percent, which the application's value, the user's wish and the mute toggle all
 * change through show(), where the last level above zero is remembered too.
 */
#include "ui_kit/views/editor/player/volume/output_level.h"

#include <algorithm>
#include <cmath>

void OutputLevel::setSource(double percent) {
  if (percent == source_) return;
  source_ = percent;
  if (!held_) show(percent);
  Q_EMIT sourceChanged();
}

QString OutputLevel::icon() const {
  return percent_ > 50  ? QStringLiteral("volume_full")
         : percent_ > 0 ? QStringLiteral("volume_low")
                        : QStringLiteral("volume_mute");
}

void OutputLevel::set(double percent) {
  show(percent);
  Q_EMIT changed(percent_);
}

void OutputLevel::toggleMute() {
  set(percent_ > 0 ? 0 : lastHeard_);
  commit();
}

void OutputLevel::show(double percent) {
  // Finiteness is asked first, because a NaN can't be converted to int. Infinity gives 0 as well,
  // not 100.
  const int whole = std::isfinite(percent) ? int(std::round(std::clamp(percent, 0.0, 100.0))) : 0;
  if (whole > 0) lastHeard_ = whole;
  // The new value is in place before the signal, so listeners read it and not the old one.
  if (std::exchange(percent_, whole) != whole) Q_EMIT percentChanged();
}
