#pragma once

#include <QPointer>

#include "app/views/import_progress/import_steps.h"
#include "app/views/import_progress/time_left_builder.h"
#include "app/views/import_progress/watched_recording.h"

/// What the card of one running import says: its step with the time that is left of the whole import, a
/// calming word when that takes long, and a percentage that climbs slowly and falls at once.
class RunningImport : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(WatchedRecording* watched READ watched WRITE setWatched REQUIRED)
  Q_PROPERTY(QString eyebrow READ eyebrow NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString description READ description NOTIFY changed)
  /// From 0 to 1 over all steps.
  Q_PROPERTY(double progress READ progress NOTIFY changed)
  /// From 0 to 1 within the step. Not a number where nobody can measure it.
  Q_PROPERTY(double activeProgress READ activeProgress NOTIFY changed)
  /// These two are empty unless the upload runs in this program.
  Q_PROPERTY(QString bytesText READ bytesText NOTIFY changed)
  Q_PROPERTY(QString speedText READ speedText NOTIFY changed)

 public:
  explicit RunningImport(QObject* parent = nullptr, Clock& clock = SystemClock::instance());

  WatchedRecording* watched() const { return watched_; }
  void setWatched(WatchedRecording* watched);
  void show(const ImportStanding& standing);

  QString eyebrow() const;
  QString title() const;
  QString description() const;
  double progress() const { return shown_; }
  double activeProgress() const;
  QString bytesText() const;
  QString speedText() const;

 Q_SIGNALS:
  void changed();

 private:
  bool reassures() const;
  void awaitLongStep();
  double partOfStep() const;
  void climb();

  Clock& clock_;
  QPointer<WatchedRecording> watched_;
  RecordingImportProgress steps_;
  std::optional<UploadBytes> upload_;
  std::optional<double> measured_;  ///< The part of the step that is done.
  QDateTime stepStartedAt_;
  std::optional<std::chrono::seconds> expected_;  ///< of the step
  TimeLeftBuilder timeLeft_;

  bool takesLong_ = false;
  Clock::Timer longFrom_, longUntil_;
  double shown_ = 0, target_ = 0;
  Clock::Timer climb_;
};
