#pragma once

#include <QHash>
#include <QSet>
#include <map>

#include "app/services/multitrack/preparation_track.h"
#include "bridge/handles/multitrack_session.h"
#include "core/state/cubit.h"
#include "core/waiting/clock.h"
#include "ui_kit/views/waveform/audio_timeline_waveform_provider.h"

/// What a lane draws of its track's sound, before gain and volume points. All times are seconds of the track.
struct TrackPeaks {
  Q_GADGET
  QML_VALUE_TYPE(trackPeaks)
  Q_PROPERTY(WaveformSlots waveform MEMBER waveform)
  Q_PROPERTY(QList<double> peaks MEMBER peaks)
  Q_PROPERTY(QList<double> activityPeaks MEMBER activityPeaks)
  Q_PROPERTY(double start MEMBER start)
  Q_PROPERTY(double end MEMBER end)

 public:
  WaveformSlots waveform;
  QList<double> peaks;          ///< What each slot of `waveform` reaches.
  QList<double> activityPeaks;  ///< What each half second from `start` to `end` reaches.
  double start = 0;
  double end = 0;

  bool operator==(const TrackPeaks&) const = default;
};

/// The waveforms of the tracks that the editor page shows. It loads what it was asked for last, one load at a
/// time; what the engine hasn't computed yet follows by itself.
class MultitrackPeaks : public CubitBase {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the multitrack state")

 public:
  /// What is open. Nothing: no waveforms can be loaded now.
  struct Source {
    MultitrackSession session;
    QList<PreparationTrack> tracks;
  };
  using OpenSource = std::function<std::optional<Source>()>;
  using Failed = std::function<void(std::exception_ptr)>;
  MultitrackPeaks(OpenSource source, Failed failed, Clock& clock);

  /// The part of the timeline that is in view. The page calls it at each scroll and zoom.
  Q_INVOKABLE void loadPeaks(double start, double end);
  /// How many slots a second of `waveform` has.
  Q_INVOKABLE void setWaveformResolution(double slotsPerSecond);
  /// The lanes in view. Until this is called, all.
  Q_INVOKABLE void setVisibleTracks(const QStringList& trackIds);
  /// Empty for a track that isn't in view, or has no waveform yet.
  Q_INVOKABLE TrackPeaks peaksOf(const QString& trackId) const { return published_.value(trackId); }

  // ---- For the multitrack state

  /// The engine may have computed more.
  void waveformsChanged();
  /// What is open can be read again, or has changed: loads what the page asked for last.
  void reload();
  /// Other sound: forgets all waveforms.
  void clear();
  /// The page is gone.
  void stop();

 Q_SIGNALS:
  void peaksChanged();

 private:
  struct Range {
    double start, end;
  };
  Task<> load(Source source, Range range);
  Task<> loadAll(Source source, Range range, Generation::Ticket ticket);
  Task<TrackPeaks> peaksOfTrack(MultitrackSession session, PreparationTrack track, Range range);
  bool isVisible(const QString& trackId) const { return !visible_ || visible_->contains(trackId); }
  void refreshSoon();

  OpenSource source_;
  Failed failed_;
  Clock& clock_;
  double resolution_ = 24;
  std::optional<QSet<QString>> visible_;
  bool isListSent_ = false;  ///< The engine knows which tracks are in view.
  std::map<QString, std::shared_ptr<AudioTimelineWaveformProvider>> providers_;
  std::optional<Range> wanted_;
  bool isLoading_ = false;
  bool loadAgain_ = false;
  Clock::Timer refresh_;
  Generation generation_;
  QHash<QString, TrackPeaks> published_;
  bool isComplete_ = true;  ///< No slot of `published_` is still to be computed.
};
