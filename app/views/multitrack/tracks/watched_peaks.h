#pragma once

#include "app/state/multitrack/multitrack_peaks.h"

/// The waveform of one track, for its lane. It tells of changes of this track only.
class WatchedPeaks : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MultitrackPeaks* peaks MEMBER peaks_ WRITE setPeaks REQUIRED)
  Q_PROPERTY(QString trackId MEMBER trackId_ WRITE setTrackId REQUIRED)
  /// Makes `activity` louder.
  Q_PROPERTY(double gain MEMBER gain_ WRITE setGain)
  Q_PROPERTY(WaveformSlots waveform READ waveform NOTIFY changed)
  Q_PROPERTY(QList<double> activity READ activity NOTIFY changed)
  /// What `activity` covers, in seconds of the track.
  Q_PROPERTY(double start READ start NOTIFY changed)
  Q_PROPERTY(double end READ end NOTIFY changed)

 public:
  void setPeaks(MultitrackPeaks* peaks);
  void setTrackId(const QString& id);
  void setGain(double gain);

  const WaveformSlots& waveform() const { return now_.waveform; }
  const QList<double>& activity() const { return activity_; }
  double start() const { return now_.start; }
  double end() const { return now_.end; }

 Q_SIGNALS:
  void changed();

 private:
  void look();

  MultitrackPeaks* peaks_ = nullptr;
  QString trackId_;
  double gain_ = 1;
  TrackPeaks now_;
  QList<double> activity_;
};
