/*
 * Switches word levelling, plosive repair and speaker levelling on and off. Each is a session edit
 * that calls the engine, with checks before it that refuse the request or find nothing to do. The
 * levelling switches are read back from the engine at every refresh, while the plosive switch is
 * shown at once and put back if the work fails. Progress comes from timers that live no longer
 * than the work they watch.
 */
#include "app/state/editing/sound/treatments.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

constexpr double kUsualAmount = 0.7;
constexpr double kSameAmount = 0.001;

// No amount stands for the usual one, so none and 0.7 are the same, and so are 0.7 and 0.7005.
bool isSameAmount(std::optional<double> a, std::optional<double> b) {
  return std::abs(a.value_or(kUsualAmount) - b.value_or(kUsualAmount)) < kSameAmount;
}

}  // namespace

Treatments::Treatments(EditSession& session, Transport& transport)
    : SoundController(session), transport_(transport) {
  session.refreshes().add([this](const EditScope& scope) { return readLevelling(scope); });
}

/// The project keeps what is levelled, and with it how loud the words and speakers were before.
Task<StateChange> Treatments::readLevelling(EditScope scope) {
  // Both reads are sent before either is waited for.
  auto readSpeakers = session_.engine(scope).getSpeakerLevelling();
  const WordLevelling words = co_await session_.engine(scope).getWordLevelling();
  const bool areSpeakersLevelled = co_await readSpeakers;
  // Captures by value: the session applies this change after the coroutine and its locals are
  // gone.
  co_return [=](TranscriptEditState& next) {
    TreatmentState& treatments = next.sound.treatments;
    treatments.autoLevelEnabled = areSpeakersLevelled;
    treatments.wordVolumeCorrectionEnabled = words.enabled;
    // The engine keeps a float, and 0.7 comes back as about 0.69999999. Rounding to thousandths
    // makes it 0.7 again, so that comparing states finds no false change.
    treatments.wordVolumeCorrectionAmount =
        words.amount ? std::optional(std::round(double(*words.amount) * 1000) / 1000) : std::nullopt;
  };
}

// ---- Word levelling

Task<EditResult> Treatments::setWordVolumeCorrectionEnabled(EditScope scope, bool enabled) {
  // A scope that isn't accepted goes on to levelWords(), where the edit gives the real answer
  // instead of NothingToDo.
  if (accepts(scope) && enabled == session_.state().sound.treatments.wordVolumeCorrectionEnabled)
    co_return EditResult::NothingToDo;
  co_return co_await levelWords(scope, enabled, {});
}

Task<EditResult> Treatments::setWordVolumeCorrectionAmount(EditScope scope, std::optional<double> amount) {
  // Put as a negation so that NaN is refused too: each comparison with it is false.
  if (amount && !(*amount >= 0 && *amount <= 1)) co_return EditResult::Refused;
  const TreatmentState& treatments = session_.state().sound.treatments;
  // Counts only while the correction is on. The same amount given while it is off still has to
  // switch it on.
  if (accepts(scope) && treatments.wordVolumeCorrectionEnabled &&
      isSameAmount(amount, treatments.wordVolumeCorrectionAmount))
    co_return EditResult::Applied;
  co_return co_await levelWords(scope, true, amount);
}

Task<EditResult> Treatments::levelWords(EditScope scope, bool enabled, std::optional<double> amount) {
  const auto self = alive();
  const EditPlan plan{.name = "Word volume correction",
                      .needs = EditNeeds::Idle,
                      .feature = QStringLiteral("word_volume_correction"),
                      .failure = enabled ? QStringLiteral("Couldn't correct word volume")
                                         : QStringLiteral("Couldn't restore the original word volumes"),
                      .publish = [](TranscriptEditState& next) { ++next.sound.mixVersion; }};
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    const BusyMark busy = session_.busy().mark(BusyReason::correctingWordVolume);
    // Only levelling has a progress to show; restoring the volumes is marked as busy without one.
    busy.setProgress(enabled ? std::optional(0.0) : std::nullopt);
    // Declared after busy and therefore destroyed before it, so no tick can reach a mark that is
    // gone.
    const auto poll = session_.clock().every(100ms, [&] {
      if (enabled)
        showProgress(busy, turn.scope,
                     [](const OrvoEditorHandle& engine) { return engine.getWordLevelingProgress(); });
    });
    co_await transport_.pausePlayback(turn.scope);
    const CommittedEdit levelled =
        co_await session_.engine(turn.scope)
            .setWordLevelling(enabled, amount ? std::optional(float(*amount)) : std::nullopt,
                              turn.compositionId);
    // A cancel during the engine's step is noticed only here, with the change already made. It is
    // taken back first, and then the throw keeps the edit from ending as Applied. Switching off
    // isn't taken back.
    if (enabled && turn.scope.cancellation.isCancelled()) {  // The engine levels all words in one step.
      co_await takeBack(turn, levelled.commitId);
      turn.throwIfCancelled();
    }
    co_return EditResult::Applied;
  });
  co_return outcome.result;
}

/// With the composition that the step made. All is sent before the first wait: a close in between must not
/// leave half of it.
Task<> Treatments::takeBack(EditTurn turn, std::optional<quint64> made) {
  const OrvoEditorHandle& engine = session_.engine(turn.scope);
  // Without a commit there is nothing to delete by its id, so the engine's own undo has to do.
  if (!made) {
    co_await engine.undo();
    co_return;
  }
  const auto chosen = engine.restoreCommit(turn.compositionId, *made);
  co_await engine.deleteAndFallback(*made, turn.compositionId);
  co_await chosen;
}

// ---- Plosive repair

Task<EditResult> Treatments::setPlosiveRepairEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  const bool wasEnabled = session_.state().sound.treatments.plosiveRepairEnabled;
  // A non-null plosives_ means that another switch is still under way; a second one is refused,
  // not queued.
  if (!accepts(scope, EditNeeds::Analyzed) || plosives_) co_return EditResult::Refused;
  if (enabled == wasEnabled) co_return EditResult::NothingToDo;
  Deeds::Request request(session_.deeds(), scope);
  plosives_ = &request;
  // A cancel puts the switch back at once, without waiting for the render to end.
  const auto cancelled = scope.cancellation.onCancel([=, this] {
    cancelPlosiveRender();
    showPlosiveSwitch(wasEnabled);
  });
  // Shown before the work is done, which is why wasEnabled was read above: the state no longer
  // tells it.
  showPlosiveSwitch(enabled);
  const EditResult result = co_await attempt("Plosive repair failed", [&]() -> Task<EditResult> {
    co_await transport_.pausePlayback(scope);
    if (enabled) co_await showPlosiveRepair(scope, session_.engine(scope).preparePlosiveRepair());
    scope.isLate = true;
    const EditOutcome outcome =
        co_await session_.edit(scope, valuePlan("setPlosiveRepairEnabled", "plosive_repair"),
                               [&](EditTurn turn) -> Task<EditResult> {
                                 co_await session_.engine(turn.scope).setPlosiveRepairEnabled(enabled);
                                 co_return EditResult::Applied;
                               });
    co_return outcome.result;
  });
  // It points to a local of this coroutine, so it must be cleared before any of the returns below.
  plosives_ = nullptr;
  if (result == EditResult::Applied || result == EditResult::NothingToDo) co_return result;
  // Once the scope is over, the state may belong to another recording and is left alone.
  if (!scope.isOver()) showPlosiveSwitch(wasEnabled);
  co_return scope.cancellation.isCancelled() ? EditResult::Cancelled : result;
}

void Treatments::showPlosiveSwitch(bool enabled) {
  updateSound([=](SoundState& sound) {
    sound.treatments.plosiveRepairEnabled = enabled;
    ++sound.mixVersion;
  });
}

// The caller has already started the render. One that ends within 500 ms shows no busy mark; a
// longer one gets a mark and is polled every 100 ms. When the render ends or throws, the locals
// go, and the timers and the mark with them.
Task<> Treatments::showPlosiveRepair(EditScope scope, Task<> render) {
  const auto self = alive();
  BusyMark busy;
  Clock::Timer poll;
  const auto isLong = session_.clock().startTimer(500ms, [&] {
    busy = session_.busy().mark(BusyReason::preparingPlosiveRepair);
    busy.setProgress(0);
    poll = session_.clock().every(100ms, [&] {
      showProgress(busy, scope,
                   [](const OrvoEditorHandle& engine) { return engine.getPlosiveRepairRenderProgress(); });
    });
  });
  co_await render;
}

void Treatments::requestPlosiveRepairCancel() {
  // The mark appears 500 ms into a render, so a younger one can't be cancelled from here.
  if (!session_.isOpen() || !session_.busy().has(BusyReason::preparingPlosiveRepair)) return;
  plosives_ ? plosives_->cancel() : cancelPlosiveRender();
}

// Also runs as a cancel callback, so an exception is logged here and goes no further.
void Treatments::cancelPlosiveRender() {
  try {
    session_.engine(session_.scope()).cancelPlosiveRepairRender();
  } catch (const std::exception& error) {  // The render's end decides.
    AppLogger::warning(QStringLiteral("cancelPlosiveRepairRender failed"), error);
  }
}

// ---- Auto level

Task<EditResult> Treatments::setAutoLevelEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  // change() asks only for an open session, so idleness has to be checked here, before this method
  // sets its own busy mark.
  if (!accepts(scope)) co_return EditResult::Refused;
  if (enabled == session_.state().sound.treatments.autoLevelEnabled) co_return EditResult::NothingToDo;
  const BusyMark busy = session_.busy().mark(BusyReason::autoLeveling);
  EditPlan plan = valuePlan("setAutoLevelEnabled", "auto_level");
  plan.failure = enabled ? QStringLiteral("Couldn't balance the speakers")
                         : QStringLiteral("Couldn't restore the speakers' levels");
  bool hasMoved = false;
  const EditResult result = co_await change(scope, plan, [&](const OrvoEditorHandle& engine) -> Task<> {
    hasMoved = co_await engine.setSpeakerLevelling(enabled);
  });
  // The edit counts as applied whenever the engine doesn't throw. If it reports that no level
  // moved, the caller gets NothingToDo.
  co_return result == EditResult::Applied && !hasMoved ? EditResult::NothingToDo : result;
}
