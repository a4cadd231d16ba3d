#pragma once

#include <QtQml/qqmlregistration.h>

#include <QList>
#include <QObject>
#include <vector>

#include "core/values/units.h"

namespace OrvoVolumeCurves {
Q_NAMESPACE
QML_NAMED_ELEMENT(OrvoVolumeCurve)
/// The shape of the line from a point to the next one.
enum Value { Linear, Smooth };
Q_ENUM_NS(Value)
}  // namespace OrvoVolumeCurves
using OrvoVolumeCurve = OrvoVolumeCurves::Value;

/// A point of a track's volume: seconds from the track's start, and a factor from 0 to 2.
struct OrvoVolumePoint {
  Q_GADGET
  QML_VALUE_TYPE(orvoVolumePoint)
  Q_PROPERTY(OrvoVolumeCurves::Value curve MEMBER curve)
  Q_PROPERTY(double time MEMBER time)
  Q_PROPERTY(double gain MEMBER gain)

 public:
  OrvoVolumeCurve curve = OrvoVolumeCurves::Linear;
  double time = 0;
  double gain = 1;

  bool operator==(const OrvoVolumePoint&) const = default;
};

/// Sorted by time.
using OrvoVolumePoints = QList<OrvoVolumePoint>;

/// The volume at a moment of the track. Without points it is 1.
double envelopeGainAt(const OrvoVolumePoints& points, double time);

/// The volume at moments that follow each other, as bars of a waveform do: one walk over the points for all.
class EnvelopeWalk {
 public:
  explicit EnvelopeWalk(const OrvoVolumePoints& points) : points_(points) {}
  double gainAt(double time);

 private:
  OrvoVolumePoints points_;
  qsizetype next_ = 0;
  double last_ = 0;
};

/// Adds a point. Others within a millisecond of it give way.
OrvoVolumePoints withPoint(OrvoVolumePoints points, OrvoVolumePoint point);
/// Moves a point to where `wanted` is, between its neighbours and inside the track. Its curve stays. Nothing
/// when its neighbours leave no room.
std::optional<OrvoVolumePoints> withPointMoved(OrvoVolumePoints points, qsizetype index,
                                               OrvoVolumePoint wanted, double duration);
/// Brings the volume at `time` to `level` by moving the points before and after it up or down together.
OrvoVolumePoints withStretchAt(OrvoVolumePoints points, double time, double level);

/// Where a track carries speech, in seconds of the track. `activity` is spread evenly over `span`.
std::vector<TimeRange> preparationActivityBlocks(const QList<double>& activity, TimeRange span);

/// "+6.0 dB", "-∞ dB".
QString gainText(double gain);
