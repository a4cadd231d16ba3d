/*
 * Starts, follows, pauses and seeks playback in the engine, and mirrors it in the core's state.
 * `ask` stores a request that `startRequested` takes up; while it plays, a 50 ms timer runs
 * `follow`, which copies the engine's position and notices the end. Tickets are checked after
 * waits, so that a pause or a newer seek overrules steps begun before it.
 */
#include "app/state/multitrack/multitrack_playback.h"

#include <QScopeGuard>
#include <algorithm>

using namespace std::chrono_literals;

MultitrackPlayback::MultitrackPlayback(MultitrackCore& core) : core_(core) {
  connect(&core, &MultitrackCore::failed, this, [this] { request_.reset(); });
}

void MultitrackPlayback::forget() {
  playback_.invalidate();
  request_.reset();
  poll_.reset();
  seeks_.invalidate();
  isSeeking_ = false;
}

Task<bool> MultitrackPlayback::ask(std::optional<QString> trackId) {
  const auto self = core_.alive();
  co_await pause();
  if (!core_.service() || !core_.state().selected) co_return false;
  // What began while `pause` waited is outdated too. The request is set after that call, which
  // would drop it.
  playback_.invalidate();
  request_ = Request{std::move(trackId)};
  if (core_.state().tracks.isEmpty()) core_.waitFor(MultitrackTask::Opening);
  co_return true;
}

Task<> MultitrackPlayback::startRequested(OnChain, Generation::Ticket asked) {
  // The request is taken even when the ticket is old, so it can't start later.
  if (const auto request = std::exchange(request_, std::nullopt); request && asked.isCurrent())
    co_await start(request->trackId, asked);
}

Task<> MultitrackPlayback::start(std::optional<QString> trackId, Generation::Ticket playback) {
  if (!trackId) co_await core_.service()->prepareProcessing();
  if (!playback.isCurrent()) co_return;
  // Compared before the update overwrites it. Two empty ids are equal, so the mix can go on as
  // well.
  const bool goesOn = trackId == core_.state().playbackTrackId;
  core_.update([&](MultitrackState& state) {
    state.playbackTrackId = trackId;
    state.error.reset();
  });
  const double from = core_.position();
  // At 10 of 10 seconds, or with another track, it begins at 0.
  core_.setPosition(goesOn && from < core_.state().playbackDuration() ? from : 0);
  co_await core_.engine().play(core_.position(), trackId);
  // A pause may have reached the engine before `play` did, so the engine is paused again.
  if (!playback.isCurrent()) {
    co_await core_.engine().pause();
    co_return;
  }
  core_.update([](MultitrackState& state) { state.playing = true; });
  poll_ = core_.services().clock.every(50ms, [this] { launch(follow(), "Following playback"); });
}

Task<> MultitrackPlayback::follow() {
  // The timer may fire again before the engine has answered; such rounds are skipped.
  if (isPolling_) co_return;
  const auto self = core_.alive();
  const auto playback = playback_.current();
  const auto seek = seeks_.current();
  const MultitrackSession session = core_.engine();
  isPolling_ = true;
  const auto done = qScopeGuard([&] { isPolling_ = false; });
  std::exception_ptr failure;
  try {
    const double position = co_await session.position();
    const bool isPlaying = co_await session.isPlaying();
    // A position read before a seek would move the playhead back.
    if (!playback.isCurrent() || !seek.isCurrent() || isSeeking_) co_return;
    core_.setPosition(position);
    if (isPlaying) co_return;
    // Without an error the playback has come to its end, which is handled below like a failure,
    // but isn't reported.
    if (const auto error = co_await session.playbackError()) throw std::runtime_error(error->toStdString());
  } catch (...) {
    failure = std::current_exception();
  }
  // An exception skips the check above, and `playbackError` was another wait.
  if (!playback.isCurrent()) co_return;
  poll_.reset();
  core_.update([](MultitrackState& state) { state.playing = false; });
  if (failure) core_.fail(failure);
}

Task<> MultitrackPlayback::pause(bool clearTrack) {
  const auto self = core_.alive();
  playback_.invalidate();
  request_.reset();
  poll_.reset();
  // The mix doesn't go on where a track was left.
  if (clearTrack && core_.state().playbackTrackId) core_.setPosition(0);
  core_.update([&](MultitrackState& state) {
    state.playing = false;
    if (clearTrack) state.playbackTrackId.reset();
  });
  // Nobody waits for tracks that were only to be heard.
  if (!core_.isEditorOpen() && core_.service() && core_.service()->current() == core_.state().selected)
    core_.waitFor(MultitrackTask::None);
  if (const MultitrackSession session = core_.engine()) co_await session.pause();
}

void MultitrackPlayback::seek(double seconds) {
  const double target = std::clamp(seconds, 0.0, core_.state().playbackDuration());
  const auto newest = seeks_.next();
  isSeeking_ = true;
  core_.setPosition(target);
  // The new position shows at once, while the engine's seek waits its turn. `wasPlaying` is read
  // now, because `follow` may notice the end before that.
  core_.run([this, target, wasPlaying = core_.state().playing, newest](OnChain) {
    return seekNow(target, wasPlaying, newest);
  });
}

Task<> MultitrackPlayback::seekNow(double target, bool wasPlaying, Generation::Ticket seek) {
  // Of several seeks that wait, only the newest reaches the engine.
  if (!seek.isCurrent()) co_return;
  const auto playback = playback_.current();
  const MultitrackSession session = core_.engine();
  {
    // An older seek that ends must leave the flag to the newer one. The guard also clears it when
    // the engine's seek throws.
    const auto done = qScopeGuard([&] {
      if (seek.isCurrent()) isSeeking_ = false;
    });
    if (session) co_await session.seek(target);
  }
  if (!session || !wasPlaying || target >= core_.state().playbackDuration() || co_await session.isPlaying())
    co_return;
  // It had come to the end in the meantime.
  if (playback.isCurrent()) co_await start(core_.state().playbackTrackId, playback);
}
