/*
 * Controls playback in the engine and mirrors it in the session's playing state and playhead. User
 * actions first emit playbackTaken(), so that whoever had plans for playback, such as a preview,
 * gives them up. Then they call the engine, read a snapshot back and show() it. Once the state
 * says that something plays, a timer runs look() every 100 ms until playback ends. Tickets from
 * moves_ keep a slow answer from pulling the playhead back after a seek.
 */
#include "app/state/editing/playback/transport.h"

#include <algorithm>
#include <cmath>

#include "app/state/editing/attempt.h"
#include "core/waiting/best_effort.h"
#include "ui_kit/views/editor/model/audio_output_notice.h"

using namespace std::chrono_literals;

namespace {

// Speeds are floating point numbers, so a speed that was read back is compared with a tolerance.
constexpr double kSameSpeed = 1e-6;

bool isHeard(const PlaybackSnapshot& playback) { return playback.isPlaying && !playback.isPaused; }

bool isAlready(const PlaybackSnapshot& playback, PlaybackAction action) {
  // Playing at the end doesn't count as playing already, so the action goes through and can begin
  // again.
  if (action == PlaybackAction::Play) return isHeard(playback) && !EditorPlaybackService::isAtEnd(playback);
  // Silence is enough for a pause. A stop also needs position 0: paused at 3 s, it still has to go
  // back.
  return !isHeard(playback) && (action == PlaybackAction::Pause || playback.positionSeconds == 0);
}

bool hasWorked(const PlaybackSnapshot& playback, PlaybackAction action) {
  if (action == PlaybackAction::Stop && playback.positionSeconds != 0) return false;
  return isHeard(playback) == (action == PlaybackAction::Play);
}

}  // namespace

// Anything that sets isPlaying starts the polling through this connection, also a preview or a
// report of the editor's player. The connection has no receiver object, so the destructor has to
// cut it.
Transport::Transport(EditSession& session)
    : EditController(session),
      closing_(session.closing().listen([this](const EditScope&) { following_.reset(); })),
      playing_(QObject::connect(&session, &EditSession::playbackChanged, [this] {
        if (session_.state().playback.isPlaying && !following_) follow();
      })) {}

Task<EditResult> Transport::setPlayback(EditScope scope, PlaybackAction action) {
  const auto self = alive();
  // Only playing asks whether the editor is idle. Pausing and stopping must also work while it is
  // busy.
  if (!session_.isOpen() || (action == PlaybackAction::Play && session_.refusal(EditNeeds::Idle, scope)))
    co_return EditResult::Refused;
  co_return co_await control(scope, action);
}

Task<EditResult> Transport::playFromStart(EditScope scope) {
  const auto self = alive();
  co_await seekToTime(scope, Seconds(0));
  if (!session_.isOpen()) co_return EditResult::Refused;
  co_return co_await control(scope, PlaybackAction::Play);
}

Task<EditResult> Transport::control(EditScope scope, PlaybackAction action) {
  session_.playbackTaken().emit();
  co_return co_await attempt("Player control failed", [&]() -> Task<EditResult> {
    // The engine is asked, not the state, which can be up to a polling interval behind.
    if (isAlready(co_await session_.engine(scope).playbackSnapshot(), action))
      co_return EditResult::NothingToDo;
    try {
      co_await EditorPlaybackService::setPlayback(editor(scope), action);
    } catch (const std::exception& error) {
      explainSilence(error);
      throw;
    }
    const PlaybackSnapshot now = co_await session_.engine(scope).playbackSnapshot();
    if (scope.isOver()) co_return EditResult::Cancelled;
    // Dropping the timer before show() also makes a look that still waits for its answer throw
    // that answer away.
    if (!isHeard(now)) following_.reset();
    show(now, action == PlaybackAction::Stop);
    co_return hasWorked(now, action) ? EditResult::Applied : EditResult::Failed;
  });
}

Task<EditResult> Transport::setPlaybackSpeed(EditScope scope, double speed) {
  const auto self = alive();
  // Written as a negated range so that NaN, for which both comparisons are false, is refused too.
  if (!(speed >= 0.5 && speed <= 2) || session_.refusal(EditNeeds::Idle, scope))
    co_return EditResult::Refused;
  session_.playbackTaken().emit();
  const auto isSet = [=](const PlaybackSnapshot& playback) {
    return std::abs(playback.speed - speed) < kSameSpeed;
  };
  co_return co_await attempt("Playback speed change failed", [&]() -> Task<EditResult> {
    if (isSet(co_await session_.engine(scope).playbackSnapshot())) co_return EditResult::NothingToDo;
    co_await session_.engine(scope).setPlaybackSpeed(speed);
    // Applied means that the engine reports the new speed, not just that the call came back.
    co_return isSet(co_await session_.engine(scope).playbackSnapshot()) ? EditResult::Applied
                                                                        : EditResult::Failed;
  });
}

Task<> Transport::stopPlayback(EditScope scope) { return halt(scope, PlaybackAction::Stop); }
Task<> Transport::pausePlayback(EditScope scope) { return halt(scope, PlaybackAction::Pause); }

Task<> Transport::playAtNormalSpeed(EditScope scope) {
  const auto self = alive();
  co_await session_.engine(scope).setPlaybackSpeed(1);
}

Task<> Transport::pauseForEdit(EditScope scope) {
  const auto self = alive();
  session_.playbackTaken().emit();  // What the edit itself has paused doesn't go on either.
  if (session_.state().playback.isPlaying)
    co_await bestEffort(pausePlayback(scope), QStringLiteral("Playback couldn't be paused for an edit"));
}

Task<> Transport::halt(EditScope scope, PlaybackAction action) {
  const auto self = alive();
  session_.playbackTaken().emit();
  if (!session_.isOpen()) co_return;
  co_await EditorPlaybackService::setPlayback(editor(scope), action);
  const PlaybackSnapshot now = co_await session_.engine(scope).playbackSnapshot();
  if (scope.isOver()) co_return;
  // Ends the polling here because look() doesn't end it for a pause: it takes that for an edit's
  // and waits for playback to go on.
  following_.reset();
  show(now, action == PlaybackAction::Stop);
}

Task<> Transport::seekToTime(EditScope scope, Seconds time) {
  const auto self = alive();
  if (!session_.isOpen() || !std::isfinite(time.count())) co_return;
  session_.playbackTaken().emit();
  co_await attempt("seekToTime failed", [&]() -> Task<EditResult> {
    co_await session_.engine(scope).seekAudio(time.count());
    if (scope.isOver()) co_return EditResult::Cancelled;
    // The playhead moves only after the engine has got there. Scrubbing does it the other way
    // round, so that the playhead keeps up with the drag.
    updatePosition(time, true);
    session_.update([](TranscriptEditState& next) {
      next.history.selectedGroupId.reset();
      next.playback.optimisticStateIndex.reset();
    });
    co_return EditResult::Applied;
  });
}

void Transport::scrubToTime(EditScope scope, Seconds time) {
  if (!session_.isOpen() || !std::isfinite(time.count())) return;
  session_.playbackTaken().emit();
  updatePosition(time, true);
  // Overwrites a target that the engine hasn't been given yet. If 2 s and 3 s arrive while it
  // seeks to 1 s, it goes to 3 s next and 2 s is skipped.
  scrubTarget_ = time;
  if (!isScrubbing_) launch(scrub(scope), "scrubToTime failed");
}

Task<> Transport::scrub(EditScope scope) {
  const auto self = alive();
  isScrubbing_ = true;
  // Taking the target empties it, so the loop ends once no newer one came in during the last seek.
  // The flag keeps it to one loop at a time.
  while (const auto target = std::exchange(scrubTarget_, std::nullopt)) {
    co_await attempt("scrubToTime failed", [&]() -> Task<EditResult> {
      co_await session_.engine(scope).seekAudio(target->count());
      co_return EditResult::Applied;
    });
  }
  isScrubbing_ = false;
}

// ---- Where playback is

void Transport::updatePlayingState(bool isPlaying) {
  if (!isPlaying) {
    // Previews listen to this and give up their timer, so it can't pause what is played later.
    silenced_.emit();
    following_.reset();
  }
  setPlaying(isPlaying);
}

void Transport::setPlaying(bool isPlaying) {
  // Polling comes through here many times a second. Without this check each look would publish a
  // new state although nothing changed.
  if (session_.state().playback.isPlaying == isPlaying) return;
  session_.update([=](TranscriptEditState& next) { next.playback.isPlaying = isPlaying; });
}

void Transport::updatePosition(Seconds position, bool isSeek, std::optional<quint64> stateIndex) {
  // Voids the tickets of looks under way, whose snapshots may be older than this move.
  if (isSeek) moves_.invalidate();
  if (!stateIndex) stateIndex = session_.state().transcript.indexAt(position);
  session_.playhead().set({position, stateIndex, isSeek});
}

void Transport::show(const PlaybackSnapshot& playback, bool isSeek) {
  updatePosition(Seconds(playback.positionSeconds), isSeek);
  setPlaying(isHeard(playback));
}

void Transport::follow() {
  following_ = session_.clock().every(
      100ms, [this, scope = session_.scope()] { launch(look(scope), "Playback polling error"); });
}

Task<> Transport::look(EditScope scope) {
  const auto self = alive();
  // Watches the timer that started this look. If it is reset or replaced during the wait, this
  // expires and the answer is dropped.
  const std::weak_ptr<void> following = following_;
  const auto move = moves_.current();
  if (scope.isOver()) {
    following_.reset();
    co_return;
  }
  const PlaybackSnapshot now = co_await session_.engine(scope).playbackSnapshot();
  // While scrubbing, the engine lags behind the target that the playhead already shows, so its
  // position would make the playhead jump back.
  if (isScrubbing_ || scope.isOver() || following.expired() || !move.isCurrent()) co_return;
  show(now, false);
  // While it is paused for an edit, it is about to go on. Who pauses it for good ends this himself.
  if (!now.isPlaying && !now.isPaused) following_.reset();
}
