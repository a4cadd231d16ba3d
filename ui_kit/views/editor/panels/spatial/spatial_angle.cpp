/*
 * Turns angles into presets and into points on the radar, and points back into presets. Both
 * directions measure from straight up, with the right side positive.
 */
#include "ui_kit/views/editor/panels/spatial/spatial_angle.h"

#include <QVariant>
#include <QtMath>
#include <algorithm>

int SpatialAngle::nearestPreset(int degrees) {
  // The difference is taken in 64 bits, as 45 minus the smallest int would overflow.
  return *std::ranges::min_element(presets, {},
                                   [&](int preset) { return std::abs(qint64(preset) - degrees); });
}

int SpatialAngle::neighbour(int degrees, int step) {
  const auto place = std::ranges::find(presets, nearestPreset(degrees)) - presets.begin();
  return presets[size_t(std::clamp<qint64>(place + step, 0, presets.size() - 1))];
}

QPointF SpatialAngle::positionForDegrees(int degrees) {
  using Layout = SpatialRadarLayout;
  // Angles between presets keep their place: only the ends are limited. 45 degrees gives about
  // (234.9, 65.1).
  const double angle = qDegreesToRadians(double(std::clamp(degrees, presets.front(), presets.back())));
  return {Layout::centre + Layout::orbit * std::sin(angle), Layout::centre - Layout::orbit * std::cos(angle)};
}

int SpatialAngle::degreesFromPosition(QPointF position) {
  using Layout = SpatialRadarLayout;
  // With x first, atan2 gives 0 for straight up. The centre itself also gives 0.
  const double angle = std::atan2(position.x() - Layout::centre, Layout::centre - position.y());
  return nearestPreset(int(std::round(qRadiansToDegrees(angle))));
}

QStringList SpatialAngle::labels() {
  QStringList labels;
  for (const int preset : presets) labels << formatLabel(preset);
  return labels;
}

QVariantList SpatialAngle::choices() {
  QVariantList choices;
  for (const int preset : presets) choices << QVariantMap{{"value", preset}, {"label", formatLabel(preset)}};
  return choices;
}
