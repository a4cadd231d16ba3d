/*
 * Declares an editor that serves the timeline in two roles: as the delegate that carries out its
 * edits and playback, and as the source of its clips and waveforms. Until the recording is open
 * there is no engine handle and the transcript is empty, so the timeline has a duration of zero.
 * What the engine knows is held as a copy that refresh() renews, while samples, their levels and
 * unlinked speakers exist only here. Edits return tasks, and what they changed is announced by
 * signals.
 */
#pragma once

#include <QTemporaryDir>

#include "bridge/change_stream.h"
#include "bridge/handles/waveform_cache.h"
#include "ui_kit/views/editor/model/editor_scroll_sync.h"
#include "ui_kit/views/editor/player/orvo_audio_player_state.h"
#include "ui_kit/views/editor/timeline/lanes/timeline_source.h"
#include "ui_kit/views/editor/timeline/zoom/timeline_zoom.h"

/// A recording in the real engine, as the editor's views see it: no more than passes their wishes on. What
/// the engine can't find yet, music and noise, is added as samples.
class GalleryEditor : public TimelineDelegate, public TimelineSource {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(EditorScrollSync* scrollSync READ scrollSync CONSTANT)
  Q_PROPERTY(bool ready READ isReady NOTIFY readyChanged)
  Q_PROPERTY(OrvoAudioPlayerState* player READ player CONSTANT)
  /// In percent.
  Q_PROPERTY(double volume READ volume WRITE setVolume NOTIFY volumeChanged)

 public:
  explicit GalleryEditor(QObject* parent = nullptr);
  ~GalleryEditor() override;

  EditorScrollSync* scrollSync() { return &sync_; }
  // True from the moment the engine's handle is stored. readyChanged() follows later, when the
  // clips, the transcript and the player are set up.
  bool isReady() const { return engine_.has_value(); }
  OrvoAudioPlayerState* player() { return player_.get(); }
  double volume() const { return volume_; }
  void setVolume(double percent);

  // How far the timeline can be zoomed in a view of this width.
  Q_INVOKABLE double pixelsPerSecondAt(double percent, double width) const;
  Q_INVOKABLE double zoomPercent(double pixelsPerSecond, double width) const;
  Q_INVOKABLE double firstPixelsPerSecond(double width) const;

  std::optional<OrvoEditorHandle> engine() const override { return engine_; }
  TranscriptSnapshot transcript() const override { return transcript_; }
  // Follows the transcript, so it changes with a refresh and not yet when the engine has cut.
  Seconds duration() const override { return transcript_.duration(); }
  bool hasBackgroundNoise() const override { return true; }
  std::vector<NoiseAdjustment> noiseAdjustments() const override;
  Task<QHash<QString, SpeakerContact>> loadSpeakerContacts(QSet<QString> speakerIds) override;
  QColor getSpeakerColor(const QString& speakerId,
                         const std::optional<SpeakerContact>& contact) const override;

  Observable<Seconds>& playhead() override { return playhead_; }
  Observable<bool>& playing() override { return playing_; }
  void seek(Seconds position) override;
  void playRange() override;

  Task<EditResult> cutTimeRange(TimeRange range) override;
  Task<EditResult> separateMusic(TimeRange range) override;
  Task<EditResult> moveBackgroundClips(ClipStarts starts) override;
  Task<EditResult> trimBackgroundClip(QString clipId, TimeRange source, Seconds start) override;
  Task<EditResult> duplicateBackgroundClip(QString clipId) override;
  Task<EditResult> deleteBackgroundClip(QString clipId) override;
  void changeSpeaker(QString speakerId, Seconds time, QQuickItem* beside) override;
  Task<EditResult> deleteSpeaker(QString speakerId) override;

  Task<std::optional<Decibels>> readLevel(LevelTarget target) override;
  void previewLevel(LevelTarget target, Decibels level) override;
  Task<EditResult> commitLevel(LevelTarget target, Decibels level) override;

  bool isOpen() const override { return isReady(); }
  Task<TimelineClips> loadClips(TimelineClips previous) override;
  Task<std::vector<TimelineWaveformSample>> loadWaveform(TimelineSound sound, TimeRange window,
                                                         int bucketCount) override;

 Q_SIGNALS:
  void readyChanged();
  void volumeChanged();

 private:
  Task<> open();
  Task<> refresh();
  /// The units under which music counts as detected.
  void chooseMusic(const TranscriptSnapshot& all);
  // Takes the target by value, as it is read after previewLevel() has returned.
  Task<> tryLevel(LevelTarget target, Decibels level);
  /// Runs an edit of the engine, and shows what it made.
  Task<EditResult> edit(Task<> change);
  TimelineZoomBounds zoomBounds(double width) const;

  // Deletes its files when destroyed. As the first member it goes last, after the engine's handle
  // and the cache that work with them.
  QTemporaryDir folder_;
  EditorScrollSync sync_;
  std::optional<OrvoEditorHandle> engine_;
  WaveformCache cache_;
  ChangeStream cacheChanges_;
  EngineTimelineSource engineSource_{this};
  // Empty until the first refresh, which is how refresh() knows that music has still to be chosen.
  TranscriptSnapshot transcript_;
  // Ids of units, not times, since cuts shift the times.
  QSet<quint64> music_;
  QSet<QString> unlinked_;
  // Only grows: separateMusic() makes ids from its size, and removing one could give the same id
  // twice.
  std::vector<VideoTimelineSeparatedClip> samples_;
  // By target id, for targets that are neither a speaker nor a background clip.
  QHash<QString, Decibels> sampleLevels_;

  Observable<Seconds> playhead_;
  Observable<bool> playing_;
  // Shared, because a seek in progress holds it too.
  std::shared_ptr<OrvoAudioPlayerState> player_ = std::make_shared<OrvoAudioPlayerState>(this);
  // Assumed at the start, not read from the device, which is first touched by setVolume().
  double volume_ = 100;
};
