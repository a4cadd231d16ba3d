#pragma once

#include <QMap>
#include <QSet>

#include "ui_kit/views/waveform/preparation/volume_envelope.h"

/// One track of the open preparation, as the engine has it. Times are seconds.
struct PreparationTrack {
  Q_GADGET
  QML_VALUE_TYPE(preparationTrack)
  Q_PROPERTY(QString id MEMBER id)
  Q_PROPERTY(QString name MEMBER name)
  Q_PROPERTY(double duration MEMBER duration)
  Q_PROPERTY(double offset MEMBER offset)
  Q_PROPERTY(bool muted MEMBER muted)
  Q_PROPERTY(double gain MEMBER gain)
  Q_PROPERTY(int dereverb MEMBER dereverb)
  Q_PROPERTY(QList<OrvoVolumePoint> points MEMBER points)

 public:
  QString id;  ///< Of its source, too.
  QString name;
  double duration = 0;
  double offset = 0;  ///< Where it starts on the shared timeline.
  bool muted = false;
  double gain = 1;   ///< A factor: 1 leaves the track as it is.
  int dereverb = 0;  ///< How much of the room's reverb is taken out: 0 (off) to 4.
  OrvoVolumePoints points;

  bool operator==(const PreparationTrack&) const = default;
};

/// What the engine says of the open preparation after a change.
struct PreparationSnapshot {
  QList<PreparationTrack> tracks;  ///< In the order of their lanes.
  double duration = 0;             ///< Of the mix, in seconds.
  std::optional<QString> soloTrackId;
  std::optional<bool> canUndo, canRedo;   ///< None: as before.
  QSet<QString> dereverbPending;          ///< Tracks whose reverb is still to be reduced.
  QMap<QString, QString> dereverbFailed;  ///< Why that failed, by track.

  /// Throws std::invalid_argument for a text that isn't the engine's state.
  static PreparationSnapshot fromJson(const QString& state);
};

/// As the engine reads them.
QString volumePointsJson(const OrvoVolumePoints& points);
