/*
 * Authors music and noise regions as session edits, and copies the engine's stem cache status into
 * the sound state while the cache fills. Session events drive much of it: a load sends the pause
 * flag and starts polling, the end of analysis starts a music pass, and a close drops the timer. A
 * correction goes another way: it requests its own windows and waits for them for a limited time.
 */
#include "app/state/editing/sound/separation.h"

#include <cmath>

#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

namespace {

/// Around a correction, in seconds.
constexpr double kCorrectionContext = 6.5;

// Lists the states that aren't blocked, so a state added later counts as blocked and ends a
// correction's wait.
bool isBlocked(StemCacheState state) {
  return state != StemCacheState::filling && state != StemCacheState::idle &&
         state != StemCacheState::complete;
}

}  // namespace

Separation::Separation(EditSession& session)
    : SoundController(session),
      loaded_(session.loaded().listen([this](const EditScope& scope) {
        // The flag outlives a recording, so each load sends it again. It starts as true: the
        // engine is parked until setStemFillPaused() gets false.
        launch(setStemFillPaused(scope, isFillPaused_), "Separation");
        follow(scope);
      })),
      analyzed_(session.analyzed().listen(
          [this](const EditScope& scope) { launch(separateOnOpen(scope), "Separation"); })),
      closing_(session.closing().listen([this](const EditScope&) { poll_.reset(); })) {}

// ---- Separating

Task<SeparationResult> Separation::applySeparation(EditScope scope, bool music, bool noise) {
  return separate(scope, music, noise, {});
}
Task<SeparationResult> Separation::separateMusic(EditScope scope, UnitRange units) {
  return separate(scope, true, false, units);
}

Task<SeparationResult> Separation::separate(EditScope scope, bool music, bool noise,
                                            std::optional<UnitRange> units) {
  const auto self = alive();
  if (!accepts(scope)) co_return {EditResult::Refused};
  const quint32 size = session_.state().transcript.size();
  // Clamped before the test for emptiness: with 10 units, {5, 100} becomes {5, 10}.
  if (units) units->end = std::min(units->end, size);
  if ((!music && !noise) || size == 0 || (units && units->isEmpty())) co_return {};

  SeparationResult found;
  const EditPlan plan{.name = "Separation authoring",
                      .units = units,
                      .busy = noise ? BusyReason::separatingNoise : BusyReason::separatingMusic,
                      .needs = EditNeeds::Idle,
                      .feature = QStringLiteral("separation"),
                      .failure = units ? QStringLiteral("Couldn't separate the music")
                                       : QStringLiteral("Couldn't separate music and noise")};
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    co_await session_.engine(turn.scope).awaitDetectors();
    // The turn's units and the present size count, not those checked above: the transcript may
    // have changed before the turn came.
    const quint64 first = units ? turn.units.first : 0;
    const quint64 end = units ? turn.units.end : session_.state().transcript.size();
    // The counts go straight into found, outside the edit, so music that was found is still
    // reported when the noise step throws.
    if (music)
      found.musicRegionsAuthored =
          (co_await session_.engine(turn.scope).authorMusicSeparation(first, end)).regionsAuthored;
    if (noise)
      found.noiseRegionsAuthored =
          (co_await session_.engine(turn.scope).authorNoiseSeparation(first, end)).regionsAuthored;
    co_return found.musicRegionsAuthored + found.noiseRegionsAuthored > 0 ? EditResult::Applied
                                                                          : EditResult::NothingToDo;
  });
  found.result = outcome.result;
  if (scope.isOver()) co_return found;
  // Polling ends once the cache is complete. New noise regions give the engine more to fill, so it
  // starts again.
  if (found.noiseRegionsAuthored > 0) follow(scope);
  if (outcome.result == EditResult::Failed) found.error = outcome.reason;
  // A failed or cancelled run leaves the flags alone: its zero counts don't prove that nothing is
  // there.
  if (outcome.result == EditResult::Applied || outcome.result == EditResult::NothingToDo) {
    if (noise)
      updateSound([&](SoundState& sound) {
        sound.background.lastSeparationFoundNoNoise = found.noiseRegionsAuthored == 0;
      });
    // A stretch without music says nothing about the rest, so only a run over the whole recording
    // sets this flag.
    if (music && !units) showFoundMusic(found.musicRegionsAuthored > 0);
  }
  if (outcome.result == EditResult::Applied && music)
    session_.services().analytics.musicSeparationTriggered();
  co_return found;
}

void Separation::showFoundMusic(bool hasFound) {
  updateSound([=](SoundState& sound) { sound.background.lastSeparationFoundNoMusic = !hasFound; });
}

/// Music is set apart by itself; noise only when somebody asks.
Task<> Separation::separateOnOpen(EditScope scope) {
  const auto self = alive();
  const StemCacheStatus status = co_await session_.engine(scope).getStemCacheStatus();
  // Leaves before the edit, so the flag for missing music doesn't claim a search that never ran.
  if (status.state == StemCacheState::blockedNoModel) co_return;
  quint32 found = 0;
  const EditOutcome outcome = co_await session_.edit(
      scope, {.name = "Separating music on opening"}, [&](EditTurn turn) -> Task<EditResult> {
        const quint64 end = session_.state().transcript.size();
        if (end > 0)
          found = (co_await session_.engine(turn.scope).authorMusicSeparation(0, end)).regionsAuthored;
        co_return found > 0 ? EditResult::Applied : EditResult::NothingToDo;
      });
  if (outcome.result == EditResult::Applied || outcome.result == EditResult::NothingToDo)
    showFoundMusic(found > 0);
}

// ---- The separated sound

Task<> Separation::setStemFillPaused(EditScope scope, bool paused) {
  const auto self = alive();
  // Kept even when no recording is open: the next load sends it.
  isFillPaused_ = paused;
  if (!session_.isOpen()) co_return;
  co_await bestEffort(session_.engine(scope).setStemWorkerPaused(paused),
                      QStringLiteral("setStemFillPaused failed"));
}

/// Until all is there that has been asked for.
void Separation::follow(EditScope scope) {
  poll_ = session_.clock().every(500ms, [=, this] { launch(look(scope), "Separation"); });
}

Task<> Separation::look(EditScope scope) {
  const auto self = alive();
  // A look can outlast the 500 ms between two ticks. If follow() or a close replaces the timer
  // meanwhile, this pointer expires and the late answer is dropped; otherwise it could overwrite
  // newer state or stop the new timer.
  const std::weak_ptr<void> poll = poll_;
  StemCacheStatus status;
  try {
    status = co_await session_.engine(scope).getStemCacheStatus();
  } catch (const std::exception&) {  // The next look may tell.
    co_return;
  }
  if (poll.expired() || scope.isOver()) co_return;
  show(status);
  if (status.state == StemCacheState::complete) poll_.reset();
}

/// Views fetch waveforms anew with every epoch: not more than every two seconds, but the last one at once.
void Separation::show(const StemCacheStatus& status) {
  const StemState& shown = session_.state().sound.stems;
  const qint64 now = session_.clock().elapsed();
  // With epoch 1 shown at 1000 ms, epoch 2 seen at 1500 is held back until the look at 3000. A
  // complete status skips the limit, because look() then stops polling and no later look would
  // show the last epoch.
  const bool hasNewEpoch =
      status.coverageEpoch != shown.stemCoverageEpoch &&
      (status.state == StemCacheState::complete || !epochShownAt_ || now - *epochShownAt_ >= 2000);
  const bool isOther = status.state != shown.stemCacheState ||
                       status.blockedReason != shown.stemBlockedReason ||
                       std::abs(status.filledSecs - shown.stemFilledSecs) >= 0.5;
  if (!hasNewEpoch && !isOther) return;
  if (hasNewEpoch) epochShownAt_ = now;
  updateSound([&](SoundState& sound) {
    sound.stems.stemCacheState = status.state;
    sound.stems.stemFilledSecs = status.filledSecs;
    sound.stems.stemBlockedReason = status.blockedReason;
    // An epoch that is held back isn't stored, so the next look still finds it different.
    if (hasNewEpoch) sound.stems.stemCoverageEpoch = status.coverageEpoch;
  });
}

Task<> Separation::ensureInpaintStemCoverage(EditScope scope, UnitRange units) {
  // A status that was never read doesn't count as blocked; waitForStems() then asks the engine
  // itself.
  const auto known = session_.state().sound.stems.stemCacheState;
  if (known && isBlocked(*known)) co_return;
  try {
    co_await waitForStems(scope, units);
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {  // The correction comes without it too.
    AppLogger::warning(QStringLiteral("The separated sound isn't ready"), error);
  }
}

Task<> Separation::waitForStems(EditScope scope, UnitRange units) {
  const auto self = alive();
  const auto windows = co_await session_.engine(scope).computeInpaintStemWindows(units.first, units.last(),
                                                                                 kCorrectionContext);
  if (windows.isEmpty()) co_return;
  const quint64 ticket = co_await session_.engine(scope).requestStemWindows(windows);
  const qint64 lastMoment = session_.clock().elapsed() + Milliseconds(30s).count();
  // Readiness is asked first, so windows that are already there cost no wait. A block or the 30
  // second limit ends the loop without an error.
  while (!co_await session_.engine(scope).stemWindowsReady(ticket)) {
    if (isBlocked((co_await session_.engine(scope).getStemCacheStatus()).state)) co_return;
    if (session_.clock().elapsed() >= lastMoment) co_return;
    co_await session_.clock().wait(200ms, scope.cancellation);
  }
}
