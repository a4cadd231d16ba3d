// The transport, its meters, and what the player draws.
#include <cmath>

#include "engine/operations/operations.h"

namespace engine {

namespace {

/// For what the user asks of it: that ends a take that is listened to.
Player& playerOf(Project& project) {
  project.endListening();
  return project.player();
}

void fillInTransport(EngineDispatch& engine) {
  using namespace editor_operation;
  // In turn with the edits: what is played after an edit is the edited sound.
  engine.on<playAudio>(Lane::Ordered, [](Project& project) { project.play(); });
  engine.on<playAudioFromUnitIndex>(Lane::Ordered, [](Project& project, quint64 index) {
    const EditList& list = project.editor().list();
    project.play(double(list.frameOf(list.checked(index))));
  });
  engine.on<pauseAudio>(Lane::Ordered, [](Project& project) { playerOf(project).pause(); });
  engine.on<stopAudio>(Lane::Ordered, [](Project& project) { playerOf(project).stop(); });
  engine.on<seekAudio>(Lane::Ordered,
                       [](Project& project, double position) { project.seek(double(frameAt(position))); });
  engine.on<setPlaybackSpeed>(Lane::Ordered,
                              [](Project& project, double speed) { project.player().setSpeed(speed); });
}
ENGINE_OPERATIONS(fillInTransport)

void fillInPlaybackState(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getPlaybackPosition>(Lane::Immediate,
                                 [](Project& project) { return project.transport().frame / kWorkingRate; });
  engine.on<getPlaybackState>(Lane::Immediate, [](Project& project) {
    const Player::State state = project.transport();
    return PlayingState{state.isPlaying, state.isPaused};
  });
  engine.on<playbackSnapshot>(Lane::Immediate, [](Project& project) {
    const Player::State state = project.transport();
    const EditList* const list = Project::playedList(state);
    if (list == nullptr) throw EngineError("The project is closed");
    PlaybackSnapshot snapshot = {.isPlaying = state.isPlaying,
                                 .isPaused = state.isPaused,
                                 .positionSeconds = state.frame / kWorkingRate,
                                 .durationSeconds = secondsOf(state.sound->frames()),
                                 .speed = state.speed};
    if (const auto index = list->indexAt(uint64_t(state.frame))) snapshot.currentUnitIndex = *index;
    return snapshot;
  });
  // No project has a video of its own: only an export refers to one.
  engine.on<resolveVideoPosition>(Lane::Immediate,
                                  [](Project&, double) { return std::optional<VideoSourcePosition>(); });
}
ENGINE_OPERATIONS(fillInPlaybackState)

void fillInMeters(EngineDispatch& engine) {
  using namespace editor_operation;
  engine.on<getOutputMeter>(Lane::Immediate, [](Project& project) {
    const PlaybackMeter meter = project.player().meter();
    const auto known = [](double lufs) { return std::isfinite(lufs) ? std::optional(lufs) : std::nullopt; };
    return ApiOutputMeter{std::min(meter.left, 1.0f), std::min(meter.right, 1.0f),
                          project.player().isClipped(), known(meter.shortTermLufs),
                          known(meter.integratedLufs)};
  });
  engine.on<resetOutputClip>(Lane::Immediate, [](Project& project) { project.player().resetClipped(); });
  engine.on<getSpeakerAmplitudes>(Lane::Immediate, [](Project& project) {
    // Speech is one unit after the other: never more than one speaker is heard.
    WireList<ApiSpeakerAmplitude> amplitudes;
    const PlaybackMeter meter = project.player().meter();
    const auto material = snapshotOf(project)->material;
    // What was heard last may belong to the project that this one replaced.
    if (meter.speakerLevel == 0 || meter.speaker >= material->speakerCount()) return amplitudes;
    if (const auto speaker = material->speaker(meter.speaker))
      amplitudes.append({*speaker, std::min(meter.speakerLevel, 1.0f)});
    return amplitudes;
  });
}
ENGINE_OPERATIONS(fillInMeters)

/// One segment for each stretch of the recording and for each added sound, with the turns of the speakers.
WireList<ApiTimelineSegment> playerTimeline(const Snapshot& snapshot) {
  WireList<ApiTimelineSegment> segments;
  uint32_t importedFrom = 0;
  uint16_t speaker = 0;
  snapshot.list.forEach(0, snapshot.list.size(), [&](const Unit& unit, uint32_t, uint64_t frame) {
    if (unit.heardFrames() == 0) return;
    const double start = secondsOf(frame);
    const double end = secondsOf(frame + unit.heardFrames());
    const uint32_t imported = unit.is(kImported) ? unit.source : 0;
    if (segments.isEmpty() || imported != importedFrom) {
      ApiTimelineSegment segment = {.segmentKey = QString::number(unit.id), .start = start};
      segment.isImported = imported != 0;
      if (segment.isImported) segment.importFilename = snapshot.material->source(imported).name;
      segments.append(std::move(segment));
    }
    ApiTimelineSegment& segment = segments.last();
    segment.end = end;
    if (imported == 0) {
      if (segment.speakerSpans.isEmpty() || unit.speaker != speaker)
        segment.speakerSpans.append({snapshot.material->speaker(unit.speaker), start, end});
      segment.speakerSpans.last().end = end;
    }
    unit.forEachPart([&](const Unit& part, uint32_t offset) {
      const PlaceRange sound = soundOf(part);
      for (const PlaceRange& heard : inside({&sound, 1}, snapshot.parts->music)) {
        const double from = secondsOf(frame + offset + framesTo(part, heard.start));
        const double to = secondsOf(frame + offset + framesTo(part, heard.end));
        if (segment.musicRanges.isEmpty() || segment.musicRanges.constLast().end != from)
          segment.musicRanges.append({from, from});
        segment.musicRanges.last().end = to;
      }
    });
    importedFrom = imported;
    speaker = unit.speaker;
  });
  return segments;
}

void fillInPlayerTimeline(EngineDispatch& engine) {
  engine.on<editor_operation::getPlayerTimeline>(
      Lane::Pool, [](Project& project) { return playerTimeline(*snapshotOf(project)); });
}
ENGINE_OPERATIONS(fillInPlayerTimeline)

}  // namespace

}  // namespace engine
