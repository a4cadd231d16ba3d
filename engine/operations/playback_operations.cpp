// The transport. Nothing plays yet: the playhead rests at the beginning.
#include "engine/operations/operations.h"

namespace engine {

namespace {

void fillInPlayback(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getPlaybackPosition>(Lane::Immediate, [](Project&) { return 0.0; });
  engine.on<getPlaybackState>(Lane::Immediate, [](Project&) { return PlayingState(); });
  engine.on<playbackSnapshot>(Lane::Immediate, [](Project& project) {
    return PlaybackSnapshot{.durationSeconds = secondsOf(snapshotOf(project)->list.frames())};
  });
  engine.on<playAudio>(Lane::Immediate, [](Project&) { throw EngineError("Audio output not available"); });
  engine.on<stopAudio>(Lane::Immediate, [](Project&) {});
  engine.on<pauseAudio>(Lane::Immediate, [](Project&) {});
}
ENGINE_OPERATIONS(fillInPlayback)

}  // namespace

}  // namespace engine
