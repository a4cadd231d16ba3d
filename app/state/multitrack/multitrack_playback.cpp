// Playing the mix or one of its tracks.
#include <QScopeGuard>
#include <algorithm>

#include "app/state/multitrack/multitrack_cubit.h"

using namespace std::chrono_literals;

Task<> MultitrackCubit::play(std::optional<QString> trackId) {
  const auto self = alive(this);
  co_await pause();
  if (!service_ || !hasSelected()) co_return;
  playback_.invalidate();
  playRequest_ = PlayRequest{std::move(trackId)};
  if (tracks().isEmpty()) waitFor(MultitrackTask::Opening);
  co_await tryOpen();
}

Task<> MultitrackCubit::startPlayback(std::optional<QString> trackId, Generation::Ticket playback) {
  if (!trackId) co_await service_->prepareProcessing();
  if (!playback.isCurrent()) co_return;
  const bool goesOn = trackId == state().playbackTrackId;
  update([&](MultitrackState& state) {
    state.playbackTrackId = trackId;
    state.error.reset();
  });
  setPosition(goesOn && position_ < state().playbackDuration() ? position_ : 0);
  co_await engine().play(position_, trackId);
  if (!playback.isCurrent()) {
    co_await engine().pause();
    co_return;
  }
  update([](MultitrackState& state) { state.playing = true; });
  playbackPoll_ = services_.clock.every(50ms, [this] { launch(pollPlayback(), "Following playback"); });
}

Task<> MultitrackCubit::pollPlayback() {
  if (isPolling_) co_return;
  const auto self = alive(this);
  const auto playback = playback_.current();
  const auto seek = seeks_.current();
  const MultitrackSession session = engine();
  isPolling_ = true;
  const auto done = qScopeGuard([&] { isPolling_ = false; });
  std::exception_ptr failure;
  try {
    const double position = co_await session.position();
    const bool isPlaying = co_await session.isPlaying();
    if (!playback.isCurrent() || !seek.isCurrent() || isSeeking_) co_return;
    setPosition(position);
    if (isPlaying) co_return;
    if (const auto error = co_await session.playbackError()) throw std::runtime_error(error->toStdString());
  } catch (...) {
    failure = std::current_exception();
  }
  if (!playback.isCurrent()) co_return;
  playbackPoll_.reset();
  update([](MultitrackState& state) { state.playing = false; });
  if (failure) fail(failure);
}

Task<> MultitrackCubit::pause(bool clearTrack) {
  const auto self = alive(this);
  playback_.invalidate();
  playRequest_.reset();
  playbackPoll_.reset();
  update([&](MultitrackState& state) {
    state.playing = false;
    if (clearTrack) state.playbackTrackId.reset();
  });
  // Nobody waits for tracks that were only to be heard.
  if (!isEditorOpen_ && service_ && service_->current() == state().selected) waitFor(MultitrackTask::None);
  if (const MultitrackSession session = engine()) co_await session.pause();
}

void MultitrackCubit::seek(double seconds) {
  const double target = std::clamp(seconds, 0.0, state().playbackDuration());
  const auto newest = seeks_.next();
  isSeeking_ = true;
  setPosition(target);
  run([self = alive(this), target, wasPlaying = isPlaying(), newest] {
    return self->seekNow(target, wasPlaying, newest);
  });
}

Task<> MultitrackCubit::seekNow(double target, bool wasPlaying, Generation::Ticket seek) {
  if (!seek.isCurrent()) co_return;
  const auto playback = playback_.current();
  const MultitrackSession session = engine();
  {
    const auto done = qScopeGuard([&] {
      if (seek.isCurrent()) isSeeking_ = false;
    });
    if (session) co_await session.seek(target);
  }
  if (!session || !wasPlaying || target >= state().playbackDuration() || co_await session.isPlaying())
    co_return;
  // It had come to the end in the meantime.
  if (playback.isCurrent()) co_await startPlayback(state().playbackTrackId, playback);
}

Task<std::optional<MixMeterReading>> MultitrackCubit::readMixMeter() {
  const MultitrackSession session = engine();
  if (!session) co_return std::nullopt;
  co_return co_await session.mixMeter();
}

void MultitrackCubit::resetMixClip() {
  if (const MultitrackSession session = engine()) launch(session.resetMixClip(), "Resetting the clip mark");
}
