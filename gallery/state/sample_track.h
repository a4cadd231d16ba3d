/*
 * Computes a waveform from sines, so that each run gives the same picture without a sound file.
 * The constructor fills the plain peaks and the bars with their status from the same values; the
 * volume points are fixed and can be changed from QML.
 */
#pragma once

#include <QtQml/qqmlregistration.h>

#include <QObject>
#include <cmath>

#include "ui_kit/views/waveform/preparation/volume_envelope.h"
#include "ui_kit/views/waveform/timeline_waveform_slot.h"

/// Two minutes in which somebody speaks now and then.
class SampleTrack : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QList<double> peaks MEMBER peaks CONSTANT)
  Q_PROPERTY(WaveformSlots waveform MEMBER waveform CONSTANT)
  Q_PROPERTY(QList<OrvoVolumePoint> points MEMBER points NOTIFY pointsChanged)

 public:
  SampleTrack() {
    std::vector<TimelineWaveformSlot> bars;
    for (int i = 0; i < 800; i++) {
      // 800 bars of 0.15 s make 120 s. The time is a bar's middle, from 0.075 to 119.925. Where
      // the sum of the sines is negative, speech is 0 and only the floor of 0.004 remains.
      const double time = (i + 0.5) * 0.15,
                   speech = std::max(0.0, std::sin(time / 7) + 0.2 * std::sin(time * 3));
      const double peak = 0.004 + 0.8 * speech * std::abs(std::sin(i * 12.9898) * std::cos(i * 4.1));
      peaks << peak;
      using enum TimelineWaveformStatus;
      // By time: ready up to 60 s, failed from there to 75 s, pending after that.
      bars.push_back({time, -peak, peak, i < 400 ? Ready : i < 500 ? Failed : Pending});
    }
    waveform = WaveformSlots(std::move(bars));
  }

  QList<double> peaks;
  WaveformSlots waveform;
  OrvoVolumePoints points = {{OrvoVolumeCurves::Linear, 10, 1},
                             {OrvoVolumeCurves::Smooth, 30, 0.3},
                             {OrvoVolumeCurves::Linear, 65, 1.1},
                             {OrvoVolumeCurves::Linear, 90, 1.7}};

 Q_SIGNALS:
  void pointsChanged();
};
