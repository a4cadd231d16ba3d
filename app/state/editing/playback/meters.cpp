/*
 * Polls the engine for each speaker's level while somebody watches, and hands output meter calls
 * on to it. Watchers share one subscription. Its timer runs look(), which publishes the levels and
 * sets the pace of the next looks.
 */
#include "app/state/editing/playback/meters.h"

using namespace std::chrono_literals;

Meters::Meters(EditSession& session)
    : EditController(session), closing_(session.closing().listen([this](const EditScope&) { stop(); })) {}

Subscription Meters::watchSpeakerAmplitudes() {
  if (auto watch = watch_.lock()) return watch;
  // All holders share this one deleter, so stop() runs when the last of them lets go. The weak
  // owner keeps it from touching a Meters that is already gone.
  const Subscription watch(this, [owner = std::weak_ptr(alive())](Meters* meters) {
    if (owner.lock()) meters->stop();
  });
  watch_ = watch;
  if (!session_.isClosing()) lookOften(true);
  return watch;
}

void Meters::lookOften(bool often) {
  if (timer_ && often == looksOften_) return;
  looksOften_ = often;
  timer_ = session_.clock().every(often ? 16ms : 100ms, [this] { launch(look(), "Meters"); });
}

void Meters::stop() {
  timer_.reset();
  amplitudes_.set({});
}

Task<> Meters::look() {
  if (isLooking_ || !session_.isOpen()) co_return;
  const auto self = alive();
  isLooking_ = true;
  Amplitudes amplitudes;
  try {
    for (const ApiSpeakerAmplitude& speaker :
         co_await session_.engine(session_.scope()).getSpeakerAmplitudes())
      amplitudes[speaker.speakerId] = speaker.amplitude;
    // stop() may have run during the wait. Without this check a late answer would fill the levels
    // again and restart the timer.
    if (timer_) {
      const auto isHeard = [](float amplitude) { return amplitude > 0.001f; };
      lookOften(session_.state().playback.isPlaying || std::ranges::any_of(amplitudes, isHeard));
      amplitudes_.set(std::move(amplitudes));
    }
  } catch (const std::exception&) {  // The next look may tell.
  }
  isLooking_ = false;
}

Task<std::optional<ApiOutputMeter>> Meters::readOutputMeter(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return std::nullopt;
  co_return co_await session_.engine(scope).getOutputMeter();
}

Task<> Meters::resetOutputClip(EditScope scope) {
  const auto self = alive();
  if (session_.isOpen()) co_await session_.engine(scope).resetOutputClip();
}
