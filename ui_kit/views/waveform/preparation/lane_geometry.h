#pragma once

#include <QPointF>
#include <optional>

#include "ui_kit/views/waveform/preparation/volume_envelope.h"

/// Between places in a track's lane and times and gains of the track. Times are seconds; a track's own count
/// from its start.
struct LaneGeometry {
  static constexpr double height = 104;

  double width = 0;
  /// Where the track begins on the timeline, and how long it is.
  double offset = 0, duration = 0;
  /// The part of the timeline that the lane shows.
  double start = 0, end = 1;

  /// It shows no time at all, and nothing else here has a meaning.
  bool isEmpty() const { return !(width > 0 && end > start); }

  double xOf(double trackTime) const { return (offset + trackTime - start) / (end - start) * width; }
  static double yOf(double gain) { return height - 8 - gain / 2 * (height - 16); }
  QPointF placeOf(const OrvoVolumePoint& point) const { return {xOf(point.time), yOf(point.gain)}; }

  double timelineTimeAt(double x) const { return start + x / width * (end - start); }
  double trackTimeAt(double x) const { return timelineTimeAt(x) - offset; }
  /// From 0 to 2.
  static double gainAt(double y);
  /// The nearest time that belongs to the track.
  double withinTrack(double trackTime) const;
  /// A new point at this place, or as near to it as the track reaches.
  OrvoVolumePoint pointAt(QPointF place) const;

  /// The first of the points that a pointer at this place touches.
  std::optional<qsizetype> pointHit(const OrvoVolumePoints& points, QPointF place) const;
  /// The track's time at which a pointer at this place touches the line through the points.
  std::optional<double> lineHit(const OrvoVolumePoints& points, QPointF place) const;
};
