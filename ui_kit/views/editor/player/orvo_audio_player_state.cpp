/*
 * Drives the engine and polls it, as coroutines launched from timers, from the user's actions and
 * from edits. A check every 250 ms learns whether the engine plays and starts a follower, which
 * reads the position every 100 ms until playback ends. Each seek takes a new generation from
 * seeks_ and leaves its target in openSeek_ until the engine has answered; a poll that overlaps
 * with it reports no position. Work that resumes after a wait therefore compares generations
 * before it touches the shared position.
 */
#include "ui_kit/views/editor/player/orvo_audio_player_state.h"

#include <cmath>

#include "core/waiting/best_effort.h"
#include "core/waiting/failure.h"
#include "ui_kit/views/editor/model/audio_output_notice.h"

using namespace std::chrono_literals;

OrvoAudioPlayerState::OrvoAudioPlayerState(TimelineDelegate* editor, Clock& clock)
    : editor_(editor), clock_(clock) {
  // The duration may differ after an edit, hence stateChanged. While it plays, the follower reads
  // the position anyway; when paused nobody else would.
  connect(editor, &TimelineDelegate::dataChanged, this, [this] {
    Q_EMIT stateChanged();
    // The playhead has moved along with its sound.
    if (isReady_ && !isActive_) launch(updatePosition(), "reading the playhead after an edit");
  });
}

void OrvoAudioPlayerState::start() {
  if (stateChecks_ || isClosed()) return;
  stateChecks_ = clock_.every(250ms, [this] { launch(checkState(), "checking playback"); });
  // The first read doesn't wait for the timer's first 250 ms.
  launch(checkState(), "reading playback");
}

void OrvoAudioPlayerState::close() {
  CubitBase::close();
  stateChecks_.reset();
  following_.reset();
  seekDelay_.reset();
}

void OrvoAudioPlayerState::setStrings(const EditorStrings& strings) {
  strings_ = strings;
  Q_EMIT stringsChanged();
}

// Nothing once this is closed or the editor is gone. The handle can vanish during a wait, so
// toggle() asks again after one.
std::optional<OrvoEditorHandle> OrvoAudioPlayerState::engine() const {
  if (isClosed() || !editor_) return {};
  return editor_->engine();
}

double OrvoAudioPlayerState::duration() const {
  const Seconds known = editor_ ? editor_->duration() : Seconds(0);
  // The editor's duration wins as soon as it is above 0; the engine's is a stand-by from the first
  // read.
  return (known > Seconds(0) ? known : engineDuration_).count();
}

std::optional<TimeRange> OrvoAudioPlayerState::selectedRange() const {
  return editor_ ? editor_->mark().time() : std::nullopt;
}

// Following the engine

Task<> OrvoAudioPlayerState::checkState() {
  auto self = alive(this);
  // A check that takes longer than 250 ms makes the next ones return at once instead of piling up.
  if (std::exchange(isChecking_, true)) co_return;
  co_await bestEffort(readState(), isReady_ ? QStringLiteral("OrvoAudioPlayer: state check failed")
                                            : QStringLiteral("OrvoAudioPlayer: init failed"));
  isChecking_ = false;
}

Task<> OrvoAudioPlayerState::readState() {
  const auto project = engine();
  if (!project) co_return;
  if (!isReady_ && duration() <= 0) engineDuration_ = Seconds(co_await project->getTotalDuration());
  // Taken before the wait, so that a seek made meanwhile keeps its position against the older
  // snapshot.
  const auto seeks = seeks_.current();
  const PlaybackSnapshot playback = co_await project->playbackSnapshot();
  if (isClosed()) co_return;
  if (!isReady_ && seeks.isCurrent()) showPosition(Seconds(playback.positionSeconds));
  // isReady_ is set only here, after an answer. When the first read throws, the next check is a
  // first read again and still takes the position.
  const bool isNews = !std::exchange(isReady_, true) || speed_ != playback.speed;
  speed_ = playback.speed;
  if (isNews) Q_EMIT stateChanged();
  showPlaying(playback);
  // Also catches playback that was started elsewhere.
  if (isActive_ && !following_) follow();
}

void OrvoAudioPlayerState::showPlaying(const PlaybackSnapshot& playback) {
  const bool isActive = playback.isPlaying && !playback.isPaused;
  if (std::exchange(isActive_, isActive) != isActive) Q_EMIT stateChanged();
  // toldPlaying_ starts empty, so the first read tells even that nothing plays, while isActive_
  // stays false without a signal.
  if (std::exchange(toldPlaying_, isActive) != isActive) Q_EMIT playingChanged(isActive);
}

void OrvoAudioPlayerState::showPosition(Seconds position) {
  if (std::exchange(position_, position) != position) Q_EMIT moved();
}

void OrvoAudioPlayerState::follow() {
  if (!isClosed())
    following_ = clock_.every(100ms, [this] { launch(updatePosition(), "following playback"); });
}

Task<> OrvoAudioPlayerState::updatePosition() {
  auto self = alive(this);
  if (std::exchange(isUpdating_, true)) co_return;
  co_await bestEffort(readPosition(), QStringLiteral("OrvoAudioPlayer: position update failed"));
  isUpdating_ = false;
}

Task<> OrvoAudioPlayerState::readPosition() {
  const auto project = engine();
  if (!project) co_return;
  const auto seeks = seeks_.current();
  // Both are noted before the wait. A seek that is open now may be answered before the snapshot
  // arrives, yet the snapshot can be older; a seek made during the wait shows in the generation.
  const bool mayCount = !openSeek_;
  const PlaybackSnapshot playback = co_await project->playbackSnapshot();
  if (isClosed()) co_return;
  const bool counts = mayCount && seeks.isCurrent();
  if (counts) {
    const Seconds time(playback.positionSeconds);
    showPosition(duration() > 0 ? std::clamp(time, Seconds(0), Seconds(duration())) : time);
    // The shown position is kept inside the recording; the signal carries the engine's own time.
    Q_EMIT positionChanged({time, playback.currentUnitIndex, false, playback.videoSourcePosition});
  }
  showPlaying(playback);
  const auto range = selectedRange();
  // Goes on while it plays and has not reached the end of the range. For a range up to 40 the
  // limit is 39.95: 39.9 plays on, 39.96 pauses. A position that doesn't count can't stop it.
  if (isActive_ && !(counts && range && position_ >= range->end - nearEnd)) co_return;
  following_.reset();
  // isActive_ stays true until the next state check has read the pause.
  if (isActive_) co_await project->pauseAudio();
}

// Playing

Task<> OrvoAudioPlayerState::togglePlayback() {
  auto self = alive(this);
  // A second press waits until it is known what the first one did.
  try {
    co_await toggles_.run([this] { return toggle(); });
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("OrvoAudioPlayer: play/pause failed"), error);
    explainSilence(error, strings_);
  }
}

Task<> OrvoAudioPlayerState::toggle() {
  auto project = engine();
  if (!project) co_return;
  if (isActive_) {
    Task<> silence = project->pauseAudio();  // Before those who hear of it ask the engine for anything.
    Q_EMIT toggled();
    co_await silence;
    following_.reset();
  } else {
    Q_EMIT toggled();
    co_await editor_->catchUp();
    project = engine();
    if (!project) co_return;
    const auto range = selectedRange();
    // Whoever took the request also chose the place, so there is no seek here and only the
    // following starts.
    if (!range && playRequested && playRequested()) {
      follow();
      co_return;
    }
    const Seconds from = here();
    // With a range of 30 to 40, playback from 12 or 39.96 begins at 30 and from 35 stays. Without
    // a range, 99.96 of 100 seconds begins at 0.
    const bool isOutside = range && (from < range->start || from >= range->end - nearEnd);
    const bool isAtEnd = duration() > 0 && from >= Seconds(duration()) - nearEnd;
    co_await playFrom(*project, isOutside ? range->start : isAtEnd ? Seconds(0) : from);
  }
  // A poll that still runs may not know of it yet.
  co_await bestEffort(readPosition(), QStringLiteral("OrvoAudioPlayer: position update failed"));
}

Task<> OrvoAudioPlayerState::playFrom(OrvoEditorHandle engine, Seconds target) {
  const auto newest = seeks_.current();
  // Shows the target before the engine is there and keeps polls from moving it back.
  openSeek_ = target;
  showPosition(target);
  const auto failure = co_await failureOf([&]() -> Task<> {
    co_await engine.playAudio();
    // A newer seek during the start of playback makes this target stale. openSeek_ then belongs to
    // that seek and is left alone below too.
    if (newest.isCurrent()) co_await engine.seekAudio(target.count());
  });
  // Cleared before the failure is passed on; otherwise polls would stay ignored.
  if (newest.isCurrent()) openSeek_.reset();
  if (failure) std::rethrow_exception(failure);
  follow();
}

Task<> OrvoAudioPlayerState::setNextSpeed() {
  auto self = alive(this);
  const auto project = engine();
  if (!project) co_return;
  // Goes 1, 1.5, 2, 0.5 and back to 1; a speed outside this row leads to 1 as well.
  const double next = speed_ == 1 ? 1.5 : speed_ == 1.5 ? 2 : speed_ == 2 ? 0.5 : 1;
  if (!co_await bestEffort(project->setPlaybackSpeed(next),
                           QStringLiteral("OrvoAudioPlayer: speed change failed")))
    co_return;
  speed_ = next;
  Q_EMIT stateChanged();
}

QString OrvoAudioPlayerState::speedLabel() const {
  return QString::number(std::round(speed_ * 100) / 100, 'g', 6) + u'x';
}

// Seeking

Task<bool> OrvoAudioPlayerState::seek(Seconds target, bool immediate) {
  auto self = alive(this);
  const auto project = engine();
  // NaN has to be turned away here, as clamp would let it through.
  if (!project || !std::isfinite(target.count())) co_return false;
  if (duration() > 0) target = std::clamp(target, Seconds(0), Seconds(duration()));
  const auto newest = seeks_.next();
  openSeek_ = target;
  setBrowsedTime({});
  Position reached{target, {}, true, {}};
  try {
    if (isActive_ && !immediate) {
      delayedSeek_ = target;
      // Later seeks replace the target but don't restart the timer, so the engine gets one seek
      // per 60 ms even while the user keeps dragging. 40, 50 and 60 in quick order send just 60.
      if (!seekDelay_)
        seekDelay_ = clock_.startTimer(60ms, [this] { launch(flushSeek(), "seeking while playing"); });
    } else {
      // A target still waiting would otherwise take the engine away from this one.
      seekDelay_.reset();
      delayedSeek_.reset();
      co_await placeEngine(*project, target);
    }
    reached.stateIndex = co_await project->getUnitIndexAtPosition(target.count());
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("OrvoAudioPlayer: seek failed"), error);
    co_return false;
  }
  try {
    reached.video = co_await project->resolveVideoPosition(target.count());
  } catch (const std::exception&) {  // There may be no video.
  }
  // A newer seek tells its own position, so this one stays silent.
  if (isClosed() || !newest.isCurrent()) co_return false;
  showPosition(target);
  Q_EMIT positionChanged(reached);
  co_return true;
}

void OrvoAudioPlayerState::showSeek(Seconds position) {
  // Polls and seeks under way lose their say, as the position given here is newer. The engine
  // itself isn't asked.
  seeks_.invalidate();
  seekDelay_.reset();
  delayedSeek_.reset();
  openSeek_.reset();
  setBrowsedTime({});
  showPosition(position);
}

Task<> OrvoAudioPlayerState::placeEngine(OrvoEditorHandle engine, Seconds target) {
  const auto newest = seeks_.current();
  const auto failure = co_await failureOf(engine.seekAudio(target.count()));
  if (newest.isCurrent()) openSeek_.reset();
  if (failure) std::rethrow_exception(failure);
}

Task<> OrvoAudioPlayerState::flushSeek() {
  auto self = alive(this);
  // Lets the next seek start a new timer.
  seekDelay_.reset();
  const auto target = std::exchange(delayedSeek_, std::nullopt);
  const auto project = engine();
  if (!project) openSeek_.reset();  // No answer will come.
  if (project && target)
    co_await bestEffort(placeEngine(*project, *target),
                        QStringLiteral("OrvoAudioPlayer: throttled seek failed"));
}

Task<> OrvoAudioPlayerState::skipTo(Seconds target) { co_await seekTo(target); }

void OrvoAudioPlayerState::skipBack() {
  const auto range = selectedRange();
  const TimeRange whole{Seconds(0), Seconds(duration())};
  // From outside the range the way back is free: at 5 with a range of 30 to 40 it goes to 0, not
  // to 30.
  const TimeRange bounds = range && range->contains(here()) ? *range : whole;
  launch(skipTo(std::clamp(here() - skip, bounds.start, bounds.end)), "skipping");
}

void OrvoAudioPlayerState::skipForward() {
  const TimeRange bounds = selectedRange().value_or(TimeRange{Seconds(0), Seconds(duration())});
  // The range holds even from outside: from 5, 20 is raised to 30. As here() prefers the open
  // seek's target, quick presses add up.
  launch(skipTo(std::clamp(here() + skip, bounds.start, bounds.end)), "skipping");
}

// Topics

void OrvoAudioPlayerState::setTopics(std::vector<TranscriptTopic> topics) {
  topics_ = std::move(topics);
  Q_EMIT stateChanged();
  // The buttons for the previous and next topic listen to moved, hasTopics to stateChanged.
  Q_EMIT moved();
}

void OrvoAudioPlayerState::setBrowsedTime(std::optional<Milliseconds> time) {
  if (std::exchange(browsed_, time) != time) Q_EMIT moved();
}

int OrvoAudioPlayerState::currentTopic() const {
  // The topic asked for last comes first, so that repeated presses count on from it before the
  // engine has arrived. Then comes what the user looked at, then playback.
  const Milliseconds here = queuedTopic_  ? queuedTopic_->start
                            : headingFor_ ? headingFor_->start
                                          : browsed_.value_or(std::chrono::round<Milliseconds>(position_));
  // The last topic that starts at or before this time. With starts at 5, 20 and 50, 21 gives index
  // 1; 0 lies before them all and gives 0, as does an empty list.
  const auto after = std::ranges::upper_bound(topics_, here, {}, &TranscriptTopic::start);
  return std::max(0, int(after - topics_.begin()) - 1);
}

void OrvoAudioPlayerState::goToNextTopic() {
  if (hasNextTopic()) launch(navigateTo(topics_[size_t(currentTopic()) + 1]), "going to a topic");
}

void OrvoAudioPlayerState::goToPreviousTopic() {
  if (hasPreviousTopic()) launch(navigateTo(topics_[size_t(currentTopic()) - 1]), "going to a topic");
}

Task<> OrvoAudioPlayerState::navigateTo(TranscriptTopic topic) {
  auto self = alive(this);
  queuedTopic_ = std::move(topic);
  Q_EMIT moved();
  // The call that already runs picks up the queued topic when its seek ends. Of several presses
  // meanwhile only the last is left.
  if (headingFor_) co_return;
  while (queuedTopic_ && !isClosed()) {
    headingFor_ = std::exchange(queuedTopic_, std::nullopt);
    const TranscriptTopic target = *headingFor_;
    if (co_await seek(target.start, true)) Q_EMIT topicReached(target);
  }
  headingFor_.reset();
  // currentTopic() now goes by the position again, also when the seek failed.
  Q_EMIT moved();
}
