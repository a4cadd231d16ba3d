#pragma once

#include "app/state/multitrack/multitrack_cubit.h"
#include "app/views/multitrack/panels/running_time.h"

/// What the Mix panel does and tells: the automatic mix, and the reduction of room reverb.
class MixTools : public QObject {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(MultitrackCubit* multitrack MEMBER multitrack_ WRITE setMultitrack REQUIRED)

  // The automatic mix
  Q_PROPERTY(bool mixing READ isMixing NOTIFY mixChanged)
  Q_PROPERTY(bool cancellingMix READ isCancellingMix NOTIFY mixChanged)
  Q_PROPERTY(QString elapsed READ elapsed NOTIFY mixChanged)
  /// Tracks that can be heard: without one there is nothing to mix.
  Q_PROPERTY(int audibleTracks READ audibleTracks NOTIFY tracksChanged)
  Q_PROPERTY(bool hasVolumePoints READ hasVolumePoints NOTIFY tracksChanged)
  /// How many tracks the last mix changed, as long as all are still as it left them. Otherwise 0.
  Q_PROPERTY(int appliedTracks READ appliedTracks NOTIFY tracksChanged)

  // Room reverb
  Q_PROPERTY(bool cancellingDereverb READ isCancellingDereverb NOTIFY dereverbChanged)
  Q_PROPERTY(QString dereverbTimeLeft READ dereverbTimeLeft NOTIFY dereverbChanged)
  /// Tracks whose reverb is still to be reduced, and by track why that failed.
  Q_PROPERTY(QStringList pendingDereverb READ pendingDereverb NOTIFY tracksChanged)
  Q_PROPERTY(QVariantMap dereverbFailures READ dereverbFailures NOTIFY tracksChanged)

 public:
  explicit MixTools(QObject* parent = nullptr) : MixTools(SystemClock::instance(), parent) {}
  explicit MixTools(Clock& clock, QObject* parent = nullptr) : QObject(parent), clock_(clock) {}
  void setMultitrack(MultitrackCubit* multitrack);

  bool isMixing() const { return mixingSince_.has_value(); }
  bool isCancellingMix() const { return isCancellingMix_; }
  QString elapsed() const;
  int audibleTracks() const;
  bool hasVolumePoints() const;
  int appliedTracks() const;
  Q_INVOKABLE void autoMix(bool muteInactive, bool keepShortReactions) {
    launch(mix(muteInactive, keepShortReactions), "mixing automatically");
  }
  Q_INVOKABLE void cancelAutoMix();

  bool isCancellingDereverb() const { return isCancellingDereverb_; }
  QString dereverbTimeLeft() const { return dereverbTimeLeft_; }
  /// Without an id all tracks.
  Q_INVOKABLE void setDereverb(const QString& trackId, int level);
  Q_INVOKABLE void cancelDereverb() { launch(endDereverb(), "keeping the room's reverb"); }
  QStringList pendingDereverb() const { return multitrack_->state().dereverbPending.values(); }
  QVariantMap dereverbFailures() const;

 Q_SIGNALS:
  void mixChanged();
  void tracksChanged();
  void dereverbChanged();

 private:
  using Envelopes = QHash<QString, OrvoVolumePoints>;
  Task<> mix(bool muteInactive, bool keepShortReactions);
  Task<> endDereverb();
  Envelopes envelopes() const;
  void followDereverb();

  Clock& clock_;
  MultitrackCubit* multitrack_ = nullptr;
  std::optional<QDateTime> mixingSince_;
  bool isCancellingMix_ = false;
  Clock::Timer ticker_;
  int changedTracks_ = 0;  ///< By the last mix, which left `mixed_`.
  Envelopes mixed_;
  bool isCancellingDereverb_ = false;
  TimeLeftEstimate timeLeft_;
  QString dereverbTimeLeft_;
};
