/*
 * Halts playback around an edit and settles where it goes on. The constructor keeps the transcript
 * as it was, so the object has to be made before the edit changes it. begin() notes the position
 * and pauses; end() plays again, or moves the playhead to the engine's position when nothing was
 * playing but something changed.
 */
#include "app/state/editing/session/playback_pause.h"

#include "app/state/editing/session/edit_session.h"
#include "core/reports/logger.h"

PlaybackPause::PlaybackPause(EditSession& session) : session_(session), before_(session.state().transcript) {}

Task<> PlaybackPause::begin(EditScope scope) {
  try {
    const PlaybackSnapshot playback = co_await session_.engine(scope).playbackSnapshot();
    position_ = Seconds(playback.positionSeconds);
    wasPlaying_ = playback.isPlaying && !playback.isPaused;
    if (!wasPlaying_) co_return;
    // Both listeners are set before the pause is awaited, so what happens meanwhile counts: the
    // first gives up resuming, the second moves the position that end() tests.
    taken_ = session_.playbackTaken().listen([this] { wasPlaying_ = false; });
    moved_ = session_.playhead().listen([this](const Playhead& playhead) {
      if (playhead.isSeek) position_ = playhead.position;
    });
    co_await session_.engine(scope).pauseAudio();
  } catch (const Cancelled&) {
    // Passed on so that the caller stops too; other failures only cost the pause.
    throw;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Playback couldn't be paused for an edit"), error);
  }
}

Task<> PlaybackPause::end(EditScope scope, const EditPlan& plan, UnitRange units, bool hasChanged) {
  if (session_.isClosing() || (!wasPlaying_ && !hasChanged)) co_return;
  try {
    if (wasPlaying_) {
      if (const auto place = hasChanged ? placeToGoOn(plan, units) : std::nullopt)
        co_await session_.engine(scope).seekAudio(place->count());
      co_await session_.engine(scope).playAudio();
      co_return;
    }
    const Seconds position(co_await session_.engine(scope).getPlaybackPosition());
    const Playhead playhead{position, session_.state().transcript.indexAt(position),
                            plan.choosesComposition()};
    // Another composition is shown at its playhead. Where the last one's stood too, nobody would be told.
    if (playhead.isSeek && playhead == session_.playhead().value())
      session_.playhead().set({position, playhead.stateIndex});
    session_.playhead().set(playhead);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Playback couldn't go on after an edit"), error);
  }
}

std::optional<Seconds> PlaybackPause::placeToGoOn(const EditPlan& plan, UnitRange units) const {
  const TimeRange changed = plan.time.value_or(before_.timeOf(units));
  if (!changed.contains(position_)) return std::nullopt;
  // When units 5 to 7 changed and playback stood in 6, it goes on at 5, or at 4 with
  // resumesOneUnitBefore.
  quint32 first = plan.time ? before_.indexAt(plan.time->start).value_or(0) : units.first;
  if (plan.resumesOneUnitBefore && first > 0) --first;
  const TranscriptSnapshot& now = session_.state().transcript;
  // The index comes from the old transcript. If nothing stands there any more, playback goes on at
  // the end.
  return first < now.size() ? now[first].time().start : now.duration();
}
