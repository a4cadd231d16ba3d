/*
 * Writes byte counts as text in binary units. Both functions choose a row of one table and let it
 * do the rounding: formatBytes by the size itself, formatBytePair by how the total would look once
 * written.
 */
#include "app/l10n/byte_format.h"

#include <algorithm>
#include <cmath>

namespace {

struct Unit {
  qint64 size;
  int decimals;
  const char* label;

  QString number(qint64 bytes) const {
    const double factor = std::pow(10, decimals);  // Rounded here: QString rounds halves to even.
    return QString::number(std::round(double(bytes) / double(size) * factor) / factor, 'f', decimals);
  }
  QString withLabel(qint64 bytes) const { return number(bytes) + QLatin1Char(' ') + QLatin1String(label); }
};

// Must stay in ascending order and begin with size 1, because both searches walk along it and stop
// at its ends.
constexpr Unit units[] = {{1, 0, "B"}, {1 << 10, 0, "KB"}, {1 << 20, 1, "MB"}, {1 << 30, 2, "GB"}};

}  // namespace

QString ByteFormat::formatBytes(qint64 bytes) {
  const Unit* unit = std::end(units) - 1;
  while (unit != units && bytes < unit->size) unit--;
  return unit->withLabel(bytes);
}

// Moves on while the total would show 1000 or more, so 1000 bytes become "1 KB". The total must
// not be negative, as std::clamp needs its bounds in order.
QString ByteFormat::formatBytePair(qint64 done, qint64 total, const QString& totalPrefix) {
  const Unit* unit = units;
  while (unit != std::end(units) - 1 && unit->number(total).toDouble() >= 1000) unit++;
  return unit->number(std::clamp<qint64>(done, 0, total)) + QStringLiteral(" of ") + totalPrefix +
         unit->withLabel(total);
}
