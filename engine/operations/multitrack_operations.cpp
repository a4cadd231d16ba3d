// Preparations of recordings with one microphone per person.
#include "engine/multitrack/multitrack.h"
#include "engine/multitrack/track_texts.h"
#include "engine/operations/operations.h"
#include "engine/operations/shared_peaks.h"
#include "engine/operations/waveform_buckets.h"

namespace engine {

namespace {

using namespace multitrack_operation;

// Connects the operations of the bridge to a Multitrack session, its TrackEditor and its player.
// Changes to the tracks go through session.edit on the Ordered lane, while quick readings and
// cancellations are Immediate. Importing, mixing and reducing reverb are called on the Immediate
// lane too, but do their work in the pool and answer through a Reply. What a cancellation needs is
// set up during the call itself, so one that arrives before the pool gets to the work still
// counts.
TrackEditor::Settings settingsFrom(double offset, bool isMuted, const QString& points,
                                   std::optional<float> gain) {
  return {offset, isMuted, volumePointsFrom(points), gain};
}

void fillInSession(EngineDispatch& engine) {
  engine.on<newInstance>(Lane::Pool,
                         [] { return newEngineHandle<::MultitrackSession>(makeFreedBeside<Multitrack>()); });
  // The bytes are parsed before the edit begins, so a project that can't be read fails while the
  // open tracks are untouched.
  engine.on<load>(Lane::Ordered, [](Multitrack& session, const QByteArray& project) {
    const TrackList tracks = tracksFrom(project);
    session.edit([&](TrackEditor& editor) { editor.open(tracks); });
  });
  engine.on<saveBytes>(Lane::Ordered, [](Multitrack& session) { return session.saved(); });
  engine.on<stateJson>(Lane::Ordered,
                       [](Multitrack& session) { return QString::fromUtf8(session.stateJson()); });
  // Known from the moment of the call, so that it can be cancelled before it has begun.
  engine.on<attachFile>(Lane::Immediate,
                        [](const std::shared_ptr<Multitrack>& session, const QString& id, const QString& name,
                           const QString& source, const QString& workingCopy, Reply<void> reply) {
                          // The capture starts the job while the call is being taken, not when the
                          // pool runs the lambda. [=] copies the strings and the shared session,
                          // because the references end with the call. The reply is given after
                          // attach has returned; if attach throws, it isn't reached.
                          inPool(reply, [=, job = session->startJob(Multitrack::Work::Import)] {
                            session->attach(id, name, pathOf(source), pathOf(workingCopy), *job);
                            reply();
                          });
                        });
  // Cancels by the kind of work: no track is named.
  engine.on<cancelImport>(Lane::Immediate,
                          [](Multitrack& session) { session.cancel(Multitrack::Work::Import); });
}
ENGINE_OPERATIONS(fillInSession)

void fillInTracks(EngineDispatch& engine) {
  engine.on<lockTiming>(Lane::Ordered, [](Multitrack& session) {
    session.edit([](TrackEditor& editor) { editor.lockTiming(); });
  });
  engine.on<editTrack>(Lane::Ordered, [](Multitrack& session, const QString& id, double offset, bool isMuted,
                                         const QString& points, std::optional<float> gain) {
    // The points are parsed before the editor is entered, so bad text fails without a half-made
    // change. A missing gain leaves the track's gain as it is.
    const auto settings = settingsFrom(offset, isMuted, points, gain);
    session.edit([&](TrackEditor& editor) { editor.edit(id, settings); });
  });
  // Takes the same values as editTrack but only tries them out: they are heard, yet make no step
  // to undo and aren't saved. resetPreview drops them.
  engine.on<previewTrack>(Lane::Ordered, [](Multitrack& session, const QString& id, double offset,
                                            bool isMuted, const QString& points, std::optional<float> gain) {
    const auto settings = settingsFrom(offset, isMuted, points, gain);
    session.edit([&](TrackEditor& editor) { editor.preview(id, settings); });
  });
  engine.on<resetPreview>(Lane::Ordered, [](Multitrack& session) {
    session.edit([](TrackEditor& editor) { editor.resetPreview(); });
  });
  engine.on<removeTrack>(Lane::Ordered, [](Multitrack& session, const QString& id) {
    session.edit([&](TrackEditor& editor) { editor.remove(id); });
  });
  engine.on<renameTrack>(Lane::Ordered, [](Multitrack& session, const QString& id, const QString& name) {
    session.edit([&](TrackEditor& editor) { editor.rename(id, name); });
  });
  // No id turns solo off. Solo isn't saved with the project.
  engine.on<setSoloTrack>(Lane::Ordered, [](Multitrack& session, const std::optional<QString>& id) {
    session.edit([&](TrackEditor& editor) { editor.setSolo(id); });
  });
  // Takes back offsets, volumes and muting but keeps names; once the timing is locked, offsets
  // stay too.
  engine.on<resetAdjustments>(
      Lane::Ordered, [](Multitrack& session) { session.edit([](TrackEditor& editor) { editor.reset(); }); });
  engine.on<undo>(Lane::Ordered,
                  [](Multitrack& session) { session.edit([](TrackEditor& editor) { editor.undo(); }); });
  engine.on<redo>(Lane::Ordered,
                  [](Multitrack& session) { session.edit([](TrackEditor& editor) { editor.redo(); }); });
}
ENGINE_OPERATIONS(fillInTracks)

void fillInAutoMix(EngineDispatch& engine) {
  // A factor of 0.1 is 20 dB down. Inactive tracks get it unless they are to be muted, which is a
  // factor of 0.
  constexpr float kTurnedDown = 0.1f;
  // The preparation and the mix are one piece of work: what is cancelled between them doesn't begin.
  engine.on<prepareAutoMix>(Lane::Immediate,
                            [](Multitrack& session) { session.startJob(Multitrack::Work::AutoMix); });
  engine.on<multitrack_operation::autoMix>(Lane::Immediate, [](const std::shared_ptr<Multitrack>& session,
                                                               bool mutesInactive, bool dropsShortReactions,
                                                               Reply<bool> reply) {
    // The job of prepareAutoMix is taken over even if it was cancelled meanwhile; the mix then
    // answers false and changes nothing. Starting a new one here regardless would lose that
    // cancellation.
    auto job = session->job(Multitrack::Work::AutoMix);
    // Without a preparation the mix starts its own job, so that cancelAutoMix has something to
    // cancel.
    if (!job) job = session->startJob(Multitrack::Work::AutoMix);
    inPool(reply,
           [=] { reply(session->autoMix({mutesInactive ? 0 : kTurnedDown, dropsShortReactions}, *job)); });
  });
  engine.on<cancelAutoMix>(Lane::Immediate,
                           [](Multitrack& session) { session.cancel(Multitrack::Work::AutoMix); });
}
ENGINE_OPERATIONS(fillInAutoMix)

void fillInPlayback(EngineDispatch& engine) {
  // With an id that track is played alone, and the position counts from its own start; without one
  // the mix is played, or the solo track.
  engine.on<play>(Lane::Ordered, [](Multitrack& session, double position, const std::optional<QString>& id) {
    session.play(position, id);
  });
  engine.on<multitrack_operation::pause>(Lane::Ordered,
                                         [](Multitrack& session) { session.player().pause(); });
  engine.on<seek>(Lane::Ordered, [](Multitrack& session, double position) {
    // The player counts frames and the bridge seconds. The position is turned into a frame here,
    // and the reading below divides by the rate again.
    session.player().seek(double(frameAt(position)));
  });
  engine.on<multitrack_operation::position>(
      Lane::Immediate, [](Multitrack& session) { return session.player().state().frame / kWorkingRate; });
  engine.on<isPlaying>(Lane::Immediate,
                       [](Multitrack& session) { return session.player().state().isPlaying; });
  // The player reports a failure as text, and an empty text means none.
  engine.on<playbackError>(Lane::Immediate, [](Multitrack& session) -> std::optional<QString> {
    const std::string failure = session.player().failure();
    if (failure.empty()) return std::nullopt;
    return QString::fromStdString(failure);
  });
  engine.on<mixMeter>(Lane::Immediate, [](Multitrack& session) {
    const PlaybackMeter meter = session.player().meter();
    // The levels are capped at 1, so a peak of 1.2 reads as 1. That it went over shows in the
    // clipped flag, which stays set until resetMixClip.
    return MixMeterReading{std::min(meter.left, 1.0f), std::min(meter.right, 1.0f),
                           session.player().isClipped()};
  });
  engine.on<resetMixClip>(Lane::Immediate, [](Multitrack& session) { session.player().resetClipped(); });
}
ENGINE_OPERATIONS(fillInPlayback)

void fillInRender(EngineDispatch& engine) {
  // Has to come before the mix is played or rendered: both fail without the compressor.
  engine.on<configureDravelor>(
      Lane::Pool, [](Multitrack& session, const QString& bundle) { session.loadCompressor(pathOf(bundle)); });
  engine.on<render>(Lane::Immediate,
                    [](const std::shared_ptr<Multitrack>& session, const QString& output, Reply<void> reply) {
                      // As with an import, the job exists from the call on, so renderProgress and
                      // cancelRender don't depend on when the pool begins.
                      inPool(reply, [=, job = session->startJob(Multitrack::Work::Render)] {
                        session->render(pathOf(output), *job);
                        reply();
                      });
                    });
  // Seconds of the mix that are done, not a fraction: a finished mix of 71 s reads 71. Before the
  // first render there is no job, which reads as 0.
  engine.on<renderProgress>(Lane::Immediate, [](Multitrack& session) {
    const auto job = session.job(Multitrack::Work::Render);
    return job ? secondsOf(job->done()) : 0;
  });
  engine.on<cancelRender>(Lane::Immediate, [](Multitrack& session) { session.cancelRender(); });
}
ENGINE_OPERATIONS(fillInRender)

void fillInReverb(EngineDispatch& engine) {
  // No id means every track. Level 0 turns the reduction off, and a level that is too high is
  // refused.
  engine.on<setTrackDereverb>(Lane::Ordered,
                              [](Multitrack& session, const std::optional<QString>& id, quint8 level) {
                                session.edit([&](TrackEditor& editor) { editor.setReverbLevel(id, level); });
                              });
  engine.on<renderDereverb>(Lane::Immediate,
                            [](const std::shared_ptr<Multitrack>& session, Reply<bool> reply) {
                              // The state of the cancellations is taken at the call and compared
                              // later by reduceReverb. A cancellation between the two is noticed,
                              // while one from before the call doesn't stop new work. The answer
                              // is false if it was cancelled.
                              inPool(reply, [=, cancellations = session->reverbCancellations()] {
                                reply(session->reduceReverb(cancellations));
                              });
                            });
  engine.on<cancelDereverb>(Lane::Immediate, [](Multitrack& session) { session.cancelReverb(); });
  engine.on<dereverbProgress>(Lane::Immediate, [](Multitrack& session) -> std::optional<::DereverbProgress> {
    const auto progress = session.reverbProgress();
    if (!progress) return std::nullopt;
    return ::DereverbProgress{progress->id, progress->fraction};
  });
  // Removes cached results that the tracks no longer use, such as that of a track set back to
  // level 0. The Ordered lane puts it after the change of level.
  engine.on<pruneDereverb>(Lane::Ordered, [](Multitrack& session) { session.pruneReverb(); });
}
ENGINE_OPERATIONS(fillInReverb)

void fillInWaveforms(EngineDispatch& engine) {
  engine.on<setWaveformCache>(Lane::Ordered, [](Multitrack& session, const ::WaveformCache& cache) {
    // The session gets the cache inside the handle, so several sessions can be given the same one.
    session.setPeaks(engineObject<SharedPeaks>(cache)->cache);
  });
  engine.on<setWaveformTracks>(Lane::Ordered, [](Multitrack& session, const WireList<QString>& ids) {
    session.setWaveformTracks(QList<QString>(ids.begin(), ids.end()));
  });
  engine.on<stopWaveforms>(Lane::Ordered, [](Multitrack& session) { session.stopWaveforms(); });
  // The count comes from the caller and sets the size of the answer, hence the cap. Buckets that
  // aren't read yet come back as pending, and the caller asks again.
  engine.on<waveform>(Lane::Pool,
                      [](Multitrack& session, const QString& id, double start, double end, quint32 count) {
                        return bucketsOf(session.waveform(id, start, end, std::min(count, kMostBuckets)));
                      });
}
ENGINE_OPERATIONS(fillInWaveforms)

}  // namespace

}  // namespace engine
