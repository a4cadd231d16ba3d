#pragma once

#include "ui_kit/views/waveform/preparation/lane_geometry.h"
#include "ui_kit/views/waveform/waveform_painting.h"

// The layers of a track's lane, from the lowest. Each needs an empty picture of its own, and costs what the
// lane shows, not what the track holds.

/// The track's band, and on it the stretches that carry speech.
void paintLaneGround(QPainter& painter, const LaneGeometry& lane, std::span<const TimeRange> speech,
                     QColor color, bool muted);

/// The slots of a waveform that the lane shows, with one more on each side.
std::vector<TimelineWaveformSlot> slotsInLane(const LaneGeometry& lane, const WaveformSlots& waveform);
/// Those of peaks that are spread evenly over `span`, as far as the lane shows them.
std::vector<TimelineWaveformSlot> slotsInLane(const LaneGeometry& lane, const QList<double>& peaks,
                                              TimeRange span);
/// The bars, as loud as the volume's points and `gain` make them.
void paintLaneBars(QPainter& painter, const LaneGeometry& lane, std::vector<TimelineWaveformSlot> slots,
                   const OrvoVolumePoints& points, double gain, QColor color,
                   const WaveformPresentation& presentation);

/// The volume's line and its points. Without points the line is faint unless the pointer is over the lane.
void paintVolumeLine(QPainter& painter, const LaneGeometry& lane, const OrvoVolumePoints& points,
                     bool underPointer);

/// What the hand is on.
struct VolumeMarks {
  /// The time whose stretch of the line stands out.
  std::optional<double> stretch;
  /// The time at which a click would add a point.
  std::optional<double> adding;
  /// The point that is hovered or dragged.
  std::optional<qsizetype> point;
  bool dragged = false;
};
void paintVolumeMarks(QPainter& painter, const LaneGeometry& lane, const OrvoVolumePoints& points,
                      const VolumeMarks& marks);
