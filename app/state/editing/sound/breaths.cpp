/*
 * Reads the breaths with every refresh, scans the recording for them on request or when a treated
 * composition still needs it, and handles the selection, the preview and the treatment. There is
 * at most one current scan, in scan_. The coroutine that runs it shares its ownership, so a new
 * load can let go of an old scan while that one still winds down. Treatments go through
 * session_.edit(), and a reduction that needs the breaths first waits for a scan. Failures end up
 * as breathError in the state.
 */
#include "app/state/editing/sound/breaths.h"

#include <algorithm>
#include <cmath>

#include "bridge/wire/engine_failures.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kAround = 700ms;

/// The breath as the state knows it by now.
BreathOccurrence currentOf(const BreathState& state, const BreathOccurrence& breath) {
  // The caller's copy may come from an older read, while the known one has the present gains and
  // reasons. A breath that is in neither list is used as it came.
  for (const auto* breaths : {&state.breaths, &state.removedBreaths})
    for (const BreathOccurrence& known : *breaths)
      if (known.sameEvent(breath)) return known;
  return breath;
}

/// The list was read again: what was selected stays selected, if it is still there.
void showBreaths(BreathState& state, const QList<BreathOccurrence>& breaths) {
  // Needs the old list to count the copies, so it has to run before state.breaths is replaced
  // below.
  state.selectedBreath = reconcileSelectedBreath(breaths, state.breaths, state.selectedBreath);
  // Closes the review when the selection is gone, but doesn't open one that was closed.
  state.breathReviewOpen &= state.selectedBreath.has_value();
  state.breathSelectionReveal = false;
  state.breaths = breaths;
}

}  // namespace

Breaths::Breaths(EditSession& session, Transport& transport, Previews& previews)
    : SoundController(session),
      transport_(transport),
      previews_(previews),
      service_(session.services().assets),
      loaded_(session.loaded().listen([this](const EditScope&) {
        if (scan_ && !scan_->scope.isOver()) return;  // It began with the first state of this load.
        // The new load may start its own automatic scan, even for a composition with the same id.
        scannedFor_.reset();
        // scan_ is emptied first, so that the old scanBreaths sees on its return that it is no
        // longer the current one and leaves the state alone.
        if (const auto old = std::exchange(scan_, nullptr)) old->end();
      })),
      refreshed_(session.refreshed().listen([this] { scanIfTreatedButUndetected(); })),
      closing_(session.closing().listen([this](const EditScope&) {
        if (!scan_ || scan_->scope.isLate) return;  // What the user has asked for still comes.
        scan_->cancel.cancel();
        cancelInEngine(*scan_);
        scan_->end();
      })) {
  session.refreshes().add([this](const EditScope& scope) { return read(scope); });
}

void Breaths::showError(const QString& message, bool isScan) {
  updateBreaths([&](BreathState& breaths) {
    breaths.breathError = message;
    // Written with each error, so one from a treatment takes away the mark that an earlier failed
    // scan has left.
    breaths.breathScanFailed = isScan;
  });
}

// ---- What the engine knows

/// Breaths are an extra: when they can't be read, the rest of the state still is.
Task<StateChange> Breaths::read(EditScope scope) {
  const auto self = alive();
  QList<BreathOccurrence> breaths, removed;
  BreathPreset preset;
  // Stays empty when the reads break off before this answer. The closure then judges by the
  // breaths and the earlier flag.
  std::optional<bool> isNeeded;
  try {
    const OrvoEditorHandle& engine = session_.engine(scope);
    auto readBreaths = EditorBreathService::getBreaths(engine);
    auto readRemoved = EditorBreathService::getRemovedBreaths(engine);
    auto readPreset = EditorBreathService::getPreset(engine);
    auto readNeeded = engine.breathScanNeeded();
    breaths = co_await readBreaths;
    removed = co_await readRemoved;
    preset = co_await readPreset;
    isNeeded = co_await readNeeded;
  } catch (const Cancelled&) {
    // A cancelled read has to end the refresh. Handled like the other errors, it would publish
    // empty lists.
    throw;
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Could not refresh breath annotations"), error);
  }
  // Without an answer no automatic scan is started.
  isScanNeeded_ = isNeeded.value_or(false);
  co_return [=, composition = session_.state().history.currentCommitId](TranscriptEditState& next) {
    BreathState& state = next.sound.breaths;
    // Tells a difference only if the history closure has run before this one, so addEngineReads
    // has to register its readers before this constructor adds read().
    const bool isOther = next.history.currentCommitId != composition;
    showBreaths(state, breaths);
    state.removedBreaths = removed;
    state.breathPreset = preset;
    // The engine's answer counts if there is one. Otherwise breaths in the list show that a scan
    // was made, and without them the earlier flag holds, but only for the same composition.
    state.breathScanCompleted =
        isNeeded ? !*isNeeded : !breaths.isEmpty() || (state.breathScanCompleted && !isOther);
    if (isOther) {
      state.breathError.reset();
      state.breathScanFailed = false;
    }
  };
}

void Breaths::scanIfTreatedButUndetected() {
  const BreathState& breaths = session_.state().sound.breaths;
  const auto composition = session_.state().history.currentCommitId;
  const bool isTreated =
      breaths.breathPreset.level != BreathReductionLevel::Off || !breaths.breaths.isEmpty();
  // The same composition isn't tried twice in a row, or a scan that failed would start again after
  // each refresh.
  if (!isScanNeeded_ || !isTreated || !session_.isOpen() || scannedFor_ == composition) return;
  scannedFor_ = composition;
  launch(scanWhenIdle(session_.scope()), "Automatic breath scan did not run");
}

Task<> Breaths::scanWhenIdle(EditScope scope) {
  const auto self = alive();
  const qint64 lastMoment = session_.clock().elapsed() + Milliseconds(120s).count();
  // Looks once a second whether the session is free, for two minutes at most.
  while (!scope.isOver() && !accepts(scope, EditNeeds::Alone)) {
    if (session_.clock().elapsed() >= lastMoment) throw TimedOut();
    co_await session_.clock().wait(1s);
  }
  // Somebody may have started a scan by hand during the wait, and then there is nothing left to
  // do.
  if (!scope.isOver() && !session_.state().sound.breaths.breathScanCompleted) co_await scanBreaths(scope);
}

// ---- The scan

Task<EditResult> Breaths::scanBreaths(EditScope scope) {
  const auto self = alive();
  if (scan_ || !accepts(scope, EditNeeds::Alone)) co_return EditResult::Refused;

  const auto scan = std::make_shared<Scan>();
  scan->scope = scope;
  scan->busy = session_.busy().mark(BusyReason::scanningBreaths);
  scan->startedAt = session_.clock().elapsed();
  // The timer belongs to the scan, so it gets a plain pointer: a shared one would keep the scan
  // alive through itself.
  scan->poll = session_.clock().every(400ms, [this, scan = scan.get()] { look(*scan); });
  scan_ = scan;
  progress_.set({});
  updateBreaths([](BreathState& breaths) {
    breaths.breathError.reset();
    breaths.breathScanFailed = breaths.breathScanCancelled = breaths.breathScanCancelling = false;
  });
  // A cancelled scope takes the same way as the user's cancel, which leaves a finalizing scan to
  // finish.
  const auto cancelled = scope.cancellation.onCancel([this] { requestBreathScanCancel(); });

  // run() only gets a reference. The local shared pointer keeps the scan alive when a new load
  // empties scan_ meanwhile.
  const EditResult result = co_await run(*scan);
  scan->end();
  if (scan_ != scan) co_return result;  // It belongs to a load that is over.
  scan_.reset();
  progress_.set({});
  updateBreaths([](BreathState& breaths) { breaths.breathScanCancelling = false; });
  co_return result;
}

Task<EditResult> Breaths::run(Scan& scan) {
  const Cancellation cancellation = scan.cancel.token();
  const EditScope scope = scan.scope;
  // Each call checks the scan's own cancellation and, through session_.engine(), that the load
  // isn't over.
  const OpenEditor wanted = [=, this] {
    cancellation.throwIfCancelled();
    return session_.engine(scope);
  };
  try {
    co_await transport_.pausePlayback(scope);
    // The generation arrives while the scan is running. Until then look() can't ask for progress,
    // and cancelInEngine() can't name the scan to cancel.
    const QList<BreathOccurrence> found =
        co_await service_.scan(wanted, [&](quint64 generation) { scan.generation = generation; });
    // The state belongs to another load by now, so nothing is written to it.
    if (scope.isOver()) co_return EditResult::Cancelled;
    updateBreaths([&](BreathState& breaths) {
      showBreaths(breaths, found);
      breaths.breathScanCompleted = true;
    });
    session_.changed(scope);
    // A cancel that comes too late doesn't throw the breaths away: they are shown. The answer is
    // still Cancelled, so reduce() doesn't go on to its edit.
    co_return cancellation.isCancelled() ? EditResult::Cancelled : EditResult::Applied;
  } catch (const std::exception& error) {
    if (scope.isOver()) co_return EditResult::Cancelled;
    const QString message = EditorBreathService::errorMessage(error);
    // Either this side asked for the cancel, or the engine reports one by its own kind of failure.
    // Neither is shown as an error.
    if (cancellation.isCancelled() || isFailure(error, kBreathScanCancelled)) {
      updateBreaths([](BreathState& breaths) { breaths.breathScanCancelled = true; });
      co_return EditResult::Cancelled;
    }
    AppLogger::warning(QStringLiteral("Breath scan failed"), error);
    showError("Breath detection failed: " + message, true);
  }
  co_return EditResult::Failed;
}

void Breaths::look(Scan& scan) {
  // Starts from the last progress, so the fraction stays when this reading fails.
  BreathScanProgress progress = progress_.value();
  const auto elapsed =
      std::chrono::floor<std::chrono::seconds>(Milliseconds(session_.clock().elapsed() - scan.startedAt));
  progress.elapsedSeconds = int(elapsed.count());
  if (scan.generation && !scan.scope.isOver()) {
    // The cancel may have been asked for before the generation was known, when it couldn't reach
    // the engine. It is sent again with each look.
    if (scan.cancel.token().isCancelled()) cancelInEngine(scan);
    try {
      const double fraction = session_.engine(scan.scope).getBreathScanProgress();
      // A reading of 1 or more, or one that isn't finite, leaves the last fraction in place. A
      // negative one counts as 0.
      if (std::isfinite(fraction) && fraction < 1) progress.fraction = std::max(fraction, 0.0);
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("Could not read breath scan progress"), error);
    }
  }
  // An earlier estimate would be out of date, so without a new one none is shown.
  progress.remainingSeconds.reset();
  if (progress.fraction && !progress.isFinalizing())
    if (const auto left = scan.timeLeft.update(elapsed, *progress.fraction))
      progress.remainingSeconds = int(std::chrono::round<std::chrono::seconds>(*left).count());
  scan.busy.setProgress(progress.fraction);
  progress_.set(progress);
}

void Breaths::requestBreathScanCancel() {
  if (!scan_ || scan_->cancel.token().isCancelled() || progress_.value().isFinalizing()) return;
  // Comes before the call to the engine: even if that can't be made or fails, the next request for
  // the engine in run() throws.
  scan_->cancel.cancel();
  updateBreaths([](BreathState& breaths) { breaths.breathScanCancelling = true; });
  cancelInEngine(*scan_);
}

void Breaths::cancelInEngine(const Scan& scan) const {
  if (!scan.generation || scan.scope.isOver()) return;
  try {
    session_.engine(scan.scope).cancelBreathScan(*scan.generation);
  } catch (const std::exception& error) {  // A close goes on all the same: it still has to save.
    AppLogger::warning(QStringLiteral("The breath scan couldn't be cancelled"), error);
  }
}

// ---- The review

void Breaths::selectBreath(const BreathOccurrence& breath, bool reveal) {
  const QList<BreathOccurrence> shown = session_.state().sound.breaths.visibleBreaths();
  const auto found = std::ranges::find_if(shown, std::bind_front(&BreathOccurrence::sameEvent, breath));
  // Only what is shown can be selected, and the state gets the listed breath, not the caller's
  // copy.
  if (found == shown.end()) return;
  session_.update([&](TranscriptEditState& next) {
    BreathState& breaths = next.sound.breaths;
    next.history.selectedGroupId.reset();
    breaths.selectedBreath = *found;
    // Adds 1 when reveal is true, so revealing the breath that is already selected still changes
    // the state.
    breaths.breathSelectionRevision += reveal;
    breaths.breathSelectionReveal = reveal;
    breaths.breathReviewOpen = true;
  });
}

void Breaths::stepBreath(int step) {
  const BreathState& breaths = session_.state().sound.breaths;
  const QList<BreathOccurrence> shown = breaths.visibleBreaths();
  if (shown.isEmpty() || !session_.accepts(EditNeeds::Idle)) return;
  qsizetype target = step;  // Without a selection the first one counts as selected.
  if (breaths.selectedBreath) {
    const auto selected =
        std::ranges::find_if(shown, std::bind_front(&BreathOccurrence::sameEvent, *breaths.selectedBreath));
    // With the third of five selected, a step of -1 goes to the second. A selection that isn't
    // shown any more counts like none: a step of 1 goes to the second breath, and -1 is clamped to
    // the first.
    if (selected != shown.end()) target = selected - shown.begin() + step;
  }
  selectBreath(shown[std::clamp<qsizetype>(target, 0, shown.size() - 1)]);
}

void Breaths::dismissBreathReview() {
  // Only the review closes; the selected breath stays in the state.
  updateBreaths(
      [](BreathState& breaths) { breaths.breathReviewOpen = breaths.breathSelectionReveal = false; });
}

Task<> Breaths::previewBreath(EditScope scope, BreathOccurrence breath) {
  const auto self = alive();
  if (!accepts(scope, EditNeeds::Alone)) co_return;
  const Seconds start(breath.timelineStart);
  try {
    // A breath of 200 ms at 10 s is played from 9.3 s to 10.9 s.
    co_await previews_.play(scope, {start - kAround, start + Milliseconds(breath.durationMs) + kAround});
    session_.update([](TranscriptEditState& next) {
      next.history.selectedGroupId.reset();
      next.sound.breaths.breathError.reset();
      next.sound.breaths.breathScanFailed = false;
    });
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Breath preview failed"), error);
    showError("Could not preview this breath: " + EditorBreathService::errorMessage(error));
  }
}

// ---- The treatment

Task<EditResult> Breaths::treatBreath(EditScope scope, BreathOccurrence breath, QString action) {
  const auto self = alive();
  if (!accepts(scope, EditNeeds::Alone)) co_return EditResult::Refused;
  breath = currentOf(session_.state().sound.breaths, breath);
  if (!breath.allows(action)) {
    showError(breathRefusal(breath, action));
    co_return EditResult::Refused;
  }
  EditPlan plan = treatmentPlan("Breath treatment");
  // A breath whose index lies past the last unit is treated without a range of units.
  if (breath.stateIndex < session_.state().transcript.size()) plan.units = UnitRange::at(breath.stateIndex);
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    co_await transport_.pauseForEdit(turn.scope);
    // Taken from the turn and not from the call, as the units may have shifted before the edit
    // gets its turn.
    if (plan.units) breath.stateIndex = turn.units.first;
    co_await EditorBreathService::treat(session_.engine(turn.scope), breath, action, turn.compositionId);
    co_return EditResult::Applied;
  });
  // Only a failure gets a message here; other results are just returned.
  if (outcome.result == EditResult::Failed)
    showError("Could not " + breathVerb(action) + " this breath: " + outcome.reason);
  co_return outcome.result;
}

EditPlan Breaths::treatmentPlan(const char* name) {
  // Clears the last error at once, so a plan should be made only when its treatment is really
  // about to start.
  updateBreaths([](BreathState& breaths) {
    breaths.breathError.reset();
    breaths.breathScanFailed = false;
  });
  return {.name = name,
          .busy = BusyReason::treatingBreaths,
          .needs = EditNeeds::Idle,
          .feature = QStringLiteral("breath"),
          .publish = [](TranscriptEditState& next) { ++next.sound.mixVersion; }};
}

Task<EditResult> Breaths::setBreathReduction(EditScope scope, BreathReductionLevel level) {
  const BreathPreset& preset = session_.state().sound.breaths.breathPreset;
  // Mixed can be the state of a preset but not a choice.
  if (level == BreathReductionLevel::Mixed) co_return EditResult::Refused;
  if (level != BreathReductionLevel::Custom) {
    // Turning the reduction off needs no scan, as no breaths have to be known for it.
    co_return co_await reduce(scope, level != BreathReductionLevel::Off,
                              [=](const OrvoEditorHandle& engine, quint64 compositionId) {
                                return EditorBreathService::setReduction(engine, level, compositionId);
                              });
  }
  if (preset.level == BreathReductionLevel::Custom) co_return EditResult::NothingToDo;
  // Begins with the sound of the present choice: a level with -12 dB starts the custom one at -12,
  // Off starts it at -9.
  co_return co_await setBreathCustom(scope, {firstBreathGainDb(preset)}, preset.minConfidence);
}

Task<EditResult> Breaths::setBreathCustom(EditScope scope, Decibels gain, double minConfidence) {
  // Captures by value, since a scan may come first and this call has returned long before the
  // lambda runs.
  return reduce(scope, true, [=](const OrvoEditorHandle& engine, quint64 compositionId) {
    return engine.setBreathReductionCustom(float(gain.value), float(minConfidence), compositionId);
  });
}

Task<EditResult> Breaths::reduce(EditScope scope, bool needsScan, Apply apply) {
  const auto self = alive();
  const TranscriptEditState& state = session_.state();
  if (!accepts(scope, EditNeeds::Alone)) co_return EditResult::Refused;
  Deeds::Request request(session_.deeds(), scope);
  // An edit of the original makes another one, too, and that goes on with it.
  const auto chosen = session_.compositionChanged().listen([&](const EditSession::CompositionEvent& event) {
    // Only a composition that somebody chose cancels the request.
    if (event.isChoice()) request.cancel();
  });
  EditPlan plan = treatmentPlan("General breath reduction");
  if (needsScan && !state.sound.breaths.breathScanCompleted) {
    // Has to be set before scanBreaths copies the scope: the closing listener lets a late scan run
    // on instead of cancelling it.
    scope.isLate = true;
    plan.needs = EditNeeds::Analyzed;  // Other things may go on by then.
    const EditResult scanned = co_await scanBreaths(scope);
    // A scan that was cancelled, refused or failed ends the reduction with the same result, and
    // scanBreaths has shown its own error.
    if (scanned != EditResult::Applied) co_return scanned;
  }
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    co_await transport_.pausePlayback(turn.scope);
    // Goes to the composition of the turn, which need not be the one that was current before the
    // scan.
    co_await apply(session_.engine(turn.scope), turn.compositionId);
    co_return EditResult::Applied;
  });
  if (outcome.result == EditResult::Failed) showError("Breath reduction failed: " + outcome.reason);
  co_return outcome.result;
}
