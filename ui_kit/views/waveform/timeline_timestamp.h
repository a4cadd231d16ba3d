/*
 * Formats a time by rounding it once to whole milliseconds and taking every part from that count,
 * so 59.9996 becomes "01:00.000".
 */
#pragma once

#include <QString>
#include <cmath>

/// "03:07.250", from one hour on "1:03:07.250".
inline QString timelineTimestamp(double seconds) {
  // Negative, infinite and NaN times read "00:00.000".
  const qint64 all = std::isfinite(seconds) && seconds > 0 ? qint64(std::round(seconds * 1000)) : 0;
  const auto digits = [](qint64 number, int width) {
    return QString::number(number).rightJustified(width, QLatin1Char('0'));
  };
  const QString time = digits(all / 60000 % 60, 2) + QLatin1Char(':') + digits(all / 1000 % 60, 2) +
                       QLatin1Char('.') + digits(all % 1000, 3);
  const qint64 hours = all / 3600000;
  return hours > 0 ? QString::number(hours) + QLatin1Char(':') + time : time;
}
