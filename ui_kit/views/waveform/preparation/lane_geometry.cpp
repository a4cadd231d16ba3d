/*
 * Turns places in a lane into times and gains of the track, and finds the point or line under a
 * pointer.
 */
#include "ui_kit/views/waveform/preparation/lane_geometry.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double pointReach = 12, lineReach = 6;

}  // namespace

// The inverse of yOf(), with 8 pixels of margin: y 8 gives 2, y 52 gives 1 and y 96 gives 0.
double LaneGeometry::gainAt(double y) { return std::clamp((height - 8 - y) / (height - 16) * 2, 0.0, 2.0); }

double LaneGeometry::withinTrack(double trackTime) const {
  return std::clamp(trackTime, 0.0, std::max(0.0, duration));
}

OrvoVolumePoint LaneGeometry::pointAt(QPointF place) const {
  return {OrvoVolumeCurves::Linear, withinTrack(trackTimeAt(place.x())), gainAt(place.y())};
}

std::optional<qsizetype> LaneGeometry::pointHit(const OrvoVolumePoints& points, QPointF place) const {
  for (qsizetype i = 0; i < points.size(); i++) {
    const QPointF away = placeOf(points[i]) - place;
    // Squared distances spare the root. The first point in reach wins, even if a later one is
    // nearer.
    if (QPointF::dotProduct(away, away) <= pointReach * pointReach) return i;
  }
  return std::nullopt;
}

std::optional<double> LaneGeometry::lineHit(const OrvoVolumePoints& points, QPointF place) const {
  const double time = trackTimeAt(place.x());
  if (!(time >= 0 && time <= duration)) return std::nullopt;
  // Measured straight up or down, not at right angles to the line.
  if (std::abs(yOf(envelopeGainAt(points, time)) - place.y()) > lineReach) return std::nullopt;
  return time;
}
