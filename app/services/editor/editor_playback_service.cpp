/*
 * Steers the engine's audio and works out where it has to play from.
 */
#include "app/services/editor/editor_playback_service.h"

#include <stdexcept>

namespace {
constexpr double kEndSeconds = 0.05;
}

Task<> EditorPlaybackService::setPlayback(OpenEditor editor, PlaybackAction action) {
  if (action == PlaybackAction::Pause) co_return co_await editor().pauseAudio();
  if (action == PlaybackAction::Stop) co_return co_await editor().stopAudio();

  const PlaybackSnapshot playback = co_await editor().playbackSnapshot();
  // The negation also refuses a duration of NaN, which `<= 0` would let through.
  if (!(playback.durationSeconds > 0)) throw std::runtime_error("There is no audio to play");
  co_await editor().playAudio();
  // With 10 s of audio, a position of 9.96 lies past 9.95 and starts again at 0, while 9.9 is
  // kept.
  co_await editor().seekAudio(isAtEnd(playback) ? 0 : playback.positionSeconds);
}

Task<PlaybackPosition> EditorPlaybackService::goToStateIndex(OpenEditor editor, quint64 stateIndex,
                                                             bool play) {
  if (play) co_await editor().playAudioFromUnitIndex(stateIndex);
  const double start = co_await editor().getUnitCumulativeStartTime(stateIndex);
  // Playing has already started from the unit above, so only the silent jump needs a seek.
  if (!play) co_await editor().seekAudio(start);
  co_return PlaybackPosition{start, stateIndex};
}

bool EditorPlaybackService::isAtEnd(const PlaybackSnapshot& playback) {
  return playback.durationSeconds > 0 && playback.positionSeconds >= playback.durationSeconds - kEndSeconds;
}
