#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>

#include "core/state/shared_list.h"

enum class TimelineWaveformStatus { Ready, Pending, Failed };

/// One bar of a waveform: what the sound reaches around one moment.
struct TimelineWaveformSlot {
  double timelineSeconds = 0;
  double minAmplitude = 0;
  double maxAmplitude = 0;
  TimelineWaveformStatus status = TimelineWaveformStatus::Ready;

  bool operator==(const TimelineWaveformSlot&) const = default;
};

/// Slots in ascending time, shared and never changed. Views take them as one value.
class WaveformSlots {
  Q_GADGET
  QML_VALUE_TYPE(waveformSlots)

 public:
  WaveformSlots() = default;
  WaveformSlots(std::vector<TimelineWaveformSlot> slots) : list_(std::move(slots)) {}

  const std::vector<TimelineWaveformSlot>& items() const { return list_.items(); }
  bool isEmpty() const { return list_.isEmpty(); }
  auto begin() const { return list_.begin(); }
  auto end() const { return list_.end(); }
  /// Whether both are the same version, which costs nothing to find out.
  bool operator==(const WaveformSlots&) const = default;

 private:
  SharedList<TimelineWaveformSlot> list_;
};
