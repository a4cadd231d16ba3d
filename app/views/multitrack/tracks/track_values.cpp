/*
 * Converts between the numbers of a track and what its controls show: gain and slider place, level
 * and name, typed text and seconds. The functions keep no state; startProblem() judges what
 * startOf() has read.
 */
#include "app/views/multitrack/tracks/track_values.h"

#include <algorithm>
#include <cmath>

#include "app/state/selection/selection_modifiers.h"
#include "ui_kit/views/waveform/preparation/volume_envelope.h"

namespace {
constexpr double reach = 20;             // Decibels to both sides.
constexpr double longestStart = 604800;  // A week.
}  // namespace

double TrackValues::sliderOf(double gain) {
  // Silence has no logarithm and goes to the left end.
  const double decibels = gain > 0 ? 20 * std::log10(gain) : -reach;
  // A gain of 1 is 0 dB: (0 + 20) / 40 = 0.5.
  return (std::clamp(decibels, -reach, reach) + reach) / (2 * reach);
}

// The left end gives 0.1, which is -20 dB and not silence.
double TrackValues::gainAt(double slider) { return std::pow(10, (slider * 2 * reach - reach) / 20); }

QString TrackValues::gainText(double gain) { return gain > 0 ? ::gainText(gain) : QStringLiteral("−∞ dB"); }

QString TrackValues::dereverbName(int level) {
  static const char* const names[] = {"Off", "Light", "Medium", "Strong", "Max"};
  return QString::fromLatin1(names[level >= 0 && level < int(std::size(names)) ? level : 0]);
}

double TrackValues::startOf(const QString& typed) {
  bool isNumber = false;
  const double seconds = QString(typed).replace(u',', u'.').trimmed().toDouble(&isNumber);
  return isNumber ? seconds : qQNaN();
}

QString TrackValues::startProblem(const QString& typed) {
  const double seconds = startOf(typed);
  // "nan" and "inf" can be read as numbers, hence the test for a finite one.
  if (!std::isfinite(seconds) || seconds < 0) return QStringLiteral("Enter a time in seconds");
  return seconds < longestStart ? QString() : QStringLiteral("Must be under 604800 s");
}

double TrackValues::nudged(double seconds, int direction) {
  const double step = SelectionModifiers::isRange() ? 0.1 : 0.01;
  // Stopped at 0 before rounding: 0.004 - 0.01 gives 0.
  return std::round(std::max(seconds + direction * step, 0.0) * 1000) / 1000;
}
