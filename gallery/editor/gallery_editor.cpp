/*
 * Connects the editor's views to a recording in the real engine. Opening runs as a coroutine
 * started by the constructor: it makes the recording, places two music clips, loads the transcript
 * and then announces that the editor is ready. Edits of the engine go through edit(), which waits
 * for the change and then fetches the transcript again. Samples and their levels live only in this
 * object, and an id that begins with "sample" keeps them apart from the engine's clips.
 */
#include "gallery/editor/gallery_editor.h"

#include "bridge/engine_functions.h"
#include "gallery/editor/sample_recording.h"

using namespace std::chrono_literals;

namespace {

/// A bed of music, softer and louder.
std::vector<TimelineWaveformSample> sampleWaveform(TimeRange window, int bucketCount) {
  std::vector<TimelineWaveformSample> samples;
  for (int i = 0; i < bucketCount; i++) {
    // The middle of each bucket: a window from 0 to 10 s in 5 buckets is sampled at 1, 3, 5, 7 and
    // 9 s. The height depends on the time alone, between 0.2 and 0.7.
    const double time = (window.start + (i + 0.5) * window.length() / bucketCount).count();
    const double reach = 0.2 + 0.5 * std::abs(std::sin(time * 2.1) * std::cos(time * 0.37));
    samples.push_back({time, -reach, reach});
  }
  return samples;
}

// Takes the player by value, so that it lives until the seek is done, even if the editor is
// destroyed meanwhile.
Task<> seekWith(std::shared_ptr<OrvoAudioPlayerState> player, Seconds position) {
  co_await player->seekTo(position);
}

Task<> setOutputLevel(double percent) {
  const AudioOutputStatusInfo status = co_await audioOutputStatus();
  // Without an active output device nothing is set.
  if (status.activeDevice) co_await setAudioOutputLevel(*status.activeDevice, float(percent));
}

bool isSample(const QString& clipId) { return clipId.startsWith(QLatin1String("sample")); }

}  // namespace

GalleryEditor::GalleryEditor(QObject* parent) : TimelineDelegate(parent) {
  samples_ = {{QStringLiteral("sample_noise"), {Seconds(0), Seconds(60)}, true},
              {QStringLiteral("sample_hum"), {Seconds(70), Seconds(130)}, true}};
  connect(player_.get(), &OrvoAudioPlayerState::positionChanged, this,
          [this](const OrvoAudioPlayerState::Position& at) { playhead_.set(at.time); });
  connect(player_.get(), &OrvoAudioPlayerState::playingChanged, this,
          [this](bool isPlaying) { playing_.set(isPlaying); });
  launch(open(), "opening the sample recording");
}

GalleryEditor::~GalleryEditor() {
  // A running seek may share the player and outlive the editor, so it is closed here and not left
  // to its destructor.
  player_->close();
  cacheChanges_.cancel();
}

Task<> GalleryEditor::open() {
  const QPointer self(this);
  const SampleRecording sample = co_await SampleRecording::open(folder_.path());
  if (!self) co_return;
  engine_ = sample.engine;
  cache_ = sample.waveforms;
  cacheChanges_ = cache_.changes();
  cacheChanges_.listen([self](quint64) {
    if (self) Q_EMIT self->waveformCacheChanged();
  });
  const QString opening =
      co_await engine_->importBackgroundMusicClip(sample.audioPath, 12, QStringLiteral("Opening"));
  // Seconds 30 to 50 of the recording's own sound, placed at 12, play from 0:12 to 0:32. The copy
  // is moved to 40 and plays from 0:40 to 1:00.
  co_await engine_->setBackgroundClipTrim(opening, 30, 50, 12);
  const QString closing = co_await engine_->duplicateBackgroundClip(opening);
  co_await engine_->repositionBackgroundClip(closing, 40);
  co_await refresh();
  player_->setTopics({{"Opening", 0s, 50s}, {"In the middle", 50s, 100s}, {"Closing", 100s, 1h}});
  player_->start();
  Q_EMIT readyChanged();
}

Task<> GalleryEditor::refresh() {
  const QPointer self(this);
  // The engine is told which blocks are known already; flags are set below only on those it sends
  // as new.
  ApiTranscriptBlocks blocks = co_await engine_->getTranscriptBlocks(transcript_.blockIds(), false);
  if (!self) co_return;
  // Music is chosen once, from the first transcript, by time. Afterwards the ids of the units
  // count, so the marks stay with their words when a cut moves them.
  if (transcript_.isEmpty()) chooseMusic(transcript_.updated(blocks));
  for (ApiTranscriptBlock& block : blocks.newBlocks) {
    // Gives each unit a flag, as the loop below writes by the unit's index.
    block.flags.resize(block.unitIds.size());
    for (qsizetype i = 0; i < block.unitIds.size(); i++)
      if (music_.contains(block.unitIds[i])) block.flags[i] |= quint16(TranscriptFlag::Music);
  }
  transcript_ = transcript_.updated(blocks);
  Q_EMIT dataChanged();
}

void GalleryEditor::chooseMusic(const TranscriptSnapshot& all) {
  for (const TranscriptUnit& unit : all) {
    const double time = unit.time().start.count();
    // Only the start of a unit counts: one that starts at 89.9 s is music to its end, one that
    // starts at 90 is not.
    if ((time >= 64 && time < 90) || time >= 125) music_ << unit.id();
  }
}

Task<EditResult> GalleryEditor::edit(Task<> change) {
  const QPointer self(this);
  co_await change;
  // Only the refresh needs the editor. If it was destroyed during the change, the result is still
  // returned.
  if (self) co_await refresh();
  co_return EditResult::Applied;
}

// Zoom

TimelineZoomBounds GalleryEditor::zoomBounds(double width) const {
  const double length = duration().count();
  if (!(length > 0) || !(width > 0)) return {};
  // At the smallest scale the whole recording fills the width, or one hour of a longer one. 150 s
  // in 1200 pixels give 8 to 100 pixels per second; 20 s in 3000 pixels give 150 for both bounds.
  const double min = width / std::min(length, 3600.0);
  return {min, std::max(min, 100.0)};
}
double GalleryEditor::pixelsPerSecondAt(double percent, double width) const {
  return timelinePixelsPerSecondAtPercent(zoomBounds(width), percent);
}
double GalleryEditor::zoomPercent(double pixelsPerSecond, double width) const {
  return timelineZoomPercent(zoomBounds(width), pixelsPerSecond);
}
double GalleryEditor::firstPixelsPerSecond(double width) const {
  return initialTimelineZoom(zoomBounds(width), duration().count(), width);
}

// Speakers

Task<QHash<QString, SpeakerContact>> GalleryEditor::loadSpeakerContacts(QSet<QString> speakerIds) {
  // Speakers that were deleted are left out, and so have no contact. The set is this call's own
  // copy.
  co_return SampleRecording::contactsOf(speakerIds.subtract(unlinked_));
}

QColor GalleryEditor::getSpeakerColor(const QString& speakerId, const std::optional<SpeakerContact>&) const {
  return SampleRecording::colorOf(speakerId);
}

void GalleryEditor::changeSpeaker(QString speakerId, Seconds, QQuickItem*) {
  unlinked_.remove(speakerId);
  Q_EMIT dataChanged();
}

// Takes away only the speaker's contact; the transcript stays as it is. changeSpeaker() gives the
// contact back.
Task<EditResult> GalleryEditor::deleteSpeaker(QString speakerId) {
  unlinked_ << speakerId;
  Q_EMIT dataChanged();
  co_return EditResult::Applied;
}

// Playback

void GalleryEditor::seek(Seconds position) { launch(seekWith(player_, position), "seeking"); }

void GalleryEditor::playRange() {
  if (!mark().time()) return;
  seek(mark().time()->start);
  // playPause() toggles, so it would stop a player that is already playing.
  if (!playing_.value()) player_->playPause();
}

void GalleryEditor::setVolume(double percent) {
  volume_ = percent;
  Q_EMIT volumeChanged();
  launch(setOutputLevel(percent), "setting the volume");
}

// Edits

Task<EditResult> GalleryEditor::cutTimeRange(TimeRange range) {
  // The lambda is gone before its coroutine ends. It captures nothing and takes its arguments by
  // value, since only parameters are kept in the coroutine's frame; captures would dangle. The
  // same holds for the other lambdas here that return a task.
  const auto cut = [](OrvoEditorHandle engine, TimeRange stretch) -> Task<> {
    const auto active = co_await engine.getActiveCommitId();
    co_await engine.cutTimeRangeAndCommit(stretch.start.count(), stretch.end.count(), active.value_or(0));
  };
  return edit(cut(*engine_, range));
}

Task<EditResult> GalleryEditor::separateMusic(TimeRange range) {
  // Numbered by the count of samples, from which none is ever removed: the first is
  // sample_music_2, after the two of the constructor. The prefix is what isSample() looks for.
  samples_.push_back({QStringLiteral("sample_music_%1").arg(samples_.size()), range});
  Q_EMIT dataChanged();
  co_return EditResult::Applied;
}

Task<EditResult> GalleryEditor::moveBackgroundClips(ClipStarts starts) {
  // All clips are moved in one task, so the transcript is refreshed once, after the last of them.
  const auto move = [](OrvoEditorHandle engine, ClipStarts starts) -> Task<> {
    for (const auto& [clipId, start] : starts)
      co_await engine.repositionBackgroundClip(clipId, start.count());
  };
  return edit(move(*engine_, std::move(starts)));
}

Task<EditResult> GalleryEditor::trimBackgroundClip(QString clipId, TimeRange source, Seconds start) {
  return edit(
      engine_->setBackgroundClipTrim(clipId, source.start.count(), source.end.count(), start.count()));
}

Task<EditResult> GalleryEditor::duplicateBackgroundClip(QString clipId) {
  // Drops the id of the new clip, as edit() takes a task without a result.
  const auto duplicate = [](OrvoEditorHandle engine, QString id) -> Task<> {
    co_await engine.duplicateBackgroundClip(id);
  };
  return edit(duplicate(*engine_, clipId));
}

Task<EditResult> GalleryEditor::deleteBackgroundClip(QString clipId) {
  return edit(engine_->removeBackgroundClip(clipId));
}

// Clips and levels

std::vector<NoiseAdjustment> GalleryEditor::noiseAdjustments() const {
  return {{QStringLiteral("sample_section"), {Seconds(24), Seconds(36)}, sampleLevels_.value({}, {-12})}};
}

Task<TimelineClips> GalleryEditor::loadClips(TimelineClips previous) {
  // The previous clips contain the samples added last time. They are taken out before the engine's
  // source sees them, and would otherwise appear twice.
  std::erase_if(previous.separated, [](const auto& clip) { return isSample(clip.clipId); });
  // Copied before waiting, as separateMusic() may add to the list in the meantime.
  const auto samples = samples_;
  TimelineClips clips = co_await engineSource_.loadClips(std::move(previous));
  clips.separated.insert(clips.separated.end(), samples.begin(), samples.end());
  co_return clips;
}

Task<std::vector<TimelineWaveformSample>> GalleryEditor::loadWaveform(TimelineSound sound, TimeRange window,
                                                                      int bucketCount) {
  if (isSample(sound.id)) co_return sampleWaveform(window, bucketCount);
  co_return co_await engineSource_.loadWaveform(sound, window, bucketCount);
}

Task<std::optional<Decibels>> GalleryEditor::readLevel(LevelTarget target) {
  const QPointer self(this);
  if (target.kind == LevelTarget::Speaker) co_return Decibels{co_await engine_->getSpeakerGain(target.id)};
  if (target.kind == LevelTarget::BackgroundClip)
    co_return Decibels{co_await engine_->getBackgroundClipGainDb(target.id)};
  // A sample without a kept level gives a default Decibels, not an empty optional.
  co_return sampleLevels_.value(target.id);
}

void GalleryEditor::previewLevel(LevelTarget target, Decibels level) {
  launch(tryLevel(std::move(target), level), "trying a level");
}

// Uses the engine's live setters and skips edit(): no transcript is fetched while a level is
// tried, the waveforms are only reported as outdated.
Task<> GalleryEditor::tryLevel(LevelTarget target, Decibels level) {
  const QPointer self(this);
  if (target.kind == LevelTarget::Speaker)
    co_await engine_->setSpeakerGainLive(target.id, level.value);
  else if (target.kind == LevelTarget::BackgroundClip)
    co_await engine_->setBackgroundClipGainDbLive(target.id, level.value);
  else
    sampleLevels_[target.id] = level;
  if (self) Q_EMIT waveformsOutdated();
}

Task<EditResult> GalleryEditor::commitLevel(LevelTarget target, Decibels level) {
  if (target.kind == LevelTarget::BackgroundClip)
    return edit(engine_->setBackgroundClipGainDb(target.id, level.value));
  const auto setSpeaker = [](OrvoEditorHandle engine, QString id, double gain) -> Task<> {
    co_await engine.setSpeakerGain(id, gain);
  };
  if (target.kind == LevelTarget::Speaker) return edit(setSpeaker(*engine_, target.id, level.value));
  sampleLevels_[target.id] = level;
  Q_EMIT levelChanged(target);
  // This method is no coroutine but hands on the tasks of others, so a finished result must be
  // wrapped in a task of its own.
  return [](EditResult result) -> Task<EditResult> { co_return result; }(EditResult::Applied);
}
