#include "app/state/editing/sound/treatments.h"

#include <algorithm>

#include "app/state/editing/session/history_step.h"
#include "app/state/editing/sound/auto_level_plan.h"
#include "app/state/editing/sound/word_volume_plan.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/worker.h"

using namespace std::chrono_literals;

namespace {

constexpr double kUsualAmount = 0.7;
constexpr double kSameAmount = 0.001;

bool isSameAmount(std::optional<double> a, std::optional<double> b) {
  return std::abs(a.value_or(kUsualAmount) - b.value_or(kUsualAmount)) < kSameAmount;
}

}  // namespace

Treatments::Treatments(EditSession& session, Transport& transport, Levels& levels)
    : SoundController(session), transport_(transport), levels_(levels) {}

// ---- Word levelling

Task<EditResult> Treatments::setWordVolumeCorrectionEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  if (!accepts(scope)) co_return EditResult::Refused;
  if (enabled == session_.state().sound.treatments.wordVolumeCorrectionEnabled)
    co_return EditResult::NothingToDo;
  if (!enabled) co_return co_await restoreWords(scope, false);
  updateTreatments([](TreatmentState& treatments) { treatments.wordVolumeCorrectionAmount.reset(); });
  co_return co_await levelWords(scope);
}

Task<EditResult> Treatments::setWordVolumeCorrectionAmount(EditScope scope, std::optional<double> amount) {
  const auto self = alive();
  if (!accepts(scope) || (amount && !(*amount >= 0 && *amount <= 1))) co_return EditResult::Refused;
  const TreatmentState before = session_.state().sound.treatments;
  const auto setAmount = [this](std::optional<double> amount) {
    updateTreatments([=](TreatmentState& treatments) { treatments.wordVolumeCorrectionAmount = amount; });
  };
  setAmount(amount);
  if (!before.wordVolumeCorrectionEnabled) co_return co_await levelWords(scope);
  if (isSameAmount(amount, before.wordVolumeCorrectionAmount)) co_return EditResult::Applied;

  const EditResult restored = co_await restoreWords(scope, true);
  if (restored != EditResult::Applied) {
    setAmount(before.wordVolumeCorrectionAmount);
    co_return restored;
  }
  const EditResult levelled = co_await levelWords(scope);
  if (levelled != EditResult::Applied)
    updateTreatments([](TreatmentState& treatments) { treatments.wordVolumeCorrectionEnabled = false; });
  co_return levelled;
}

Task<EditResult> Treatments::levelWords(EditScope scope) {
  const auto self = alive();
  auto originals = std::make_shared<OriginalUnits>();
  const EditPlan plan{.name = "Word volume correction",
                      .onlyWhenIdle = true,
                      .feature = QStringLiteral("word_volume_correction"),
                      .failure = QStringLiteral("Couldn't correct word volume"),
                      .publish = [](TranscriptEditState& next) { ++next.sound.mixVersion; }};
  const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
    const TranscriptSnapshot transcript = session_.state().transcript;
    if (transcript.isEmpty()) co_return EditResult::NothingToDo;
    const BusyMark busy = session_.busy().mark(BusyReason::correctingWordVolume);
    busy.setProgress(0);
    const auto poll = session_.clock().every(100ms, [&] {
      showProgress(busy, turn.scope,
                   [](const OrvoEditorHandle& engine) { return engine.getWordLevelingProgress(); });
    });
    co_await transport_.pausePlayback(turn.scope);
    const auto amount = session_.state().sound.treatments.wordVolumeCorrectionAmount;
    const ApiAutoMixResult proposed =
        co_await session_.engine(turn.scope)
            .applyLoudnessCorrection(0, transcript.size() - 1,
                                     amount ? std::optional(float(*amount)) : std::nullopt);
    const TranscriptSnapshot pending = transcript.updated(
        co_await session_.engine(turn.scope).getTranscriptBlocks(transcript.blockIds(), false));
    *originals = co_await onWorker([pending, groups = proposed.groupIds] {
      return pairLevelledWords(pending, QSet(groups.begin(), groups.end()));
    });
    co_await acceptGroups(turn, proposed.groupIds);
    co_return EditResult::Applied;
  });
  if (outcome.result == EditResult::Applied) {
    updateTreatments([&](TreatmentState& treatments) {
      treatments.wordVolumeCorrectionEnabled = true;
      treatments.wordVolumeCorrectionOriginals = *originals;
    });
  }
  co_return outcome.result;
}

/// One call for each word: the window has its turn between them.
Task<> Treatments::acceptGroups(EditTurn turn, QList<quint64> groups) {
  constexpr qsizetype kAtOnce = 200;
  if (groups.isEmpty()) co_return;
  const quint64 last = groups.takeLast();
  for (qsizetype first = 0; first < groups.size(); first += kAtOnce) {
    std::vector<Task<>> calls;
    for (const quint64 group : groups.sliced(first, std::min(kAtOnce, groups.size() - first)))
      calls.push_back(session_.engine(turn.scope).acceptGroup(group));
    for (Task<>& call : calls) co_await call;
  }
  co_await session_.engine(turn.scope).acceptGroupAndCommit(last, turn.compositionId);
}

Task<EditResult> Treatments::restoreWords(EditScope scope, bool keepEnabled) {
  const auto self = alive();
  const auto originals = session_.state().sound.treatments.wordVolumeCorrectionOriginals;
  const EditPlan plan{.name = "Word volume correction revert",
                      .busy = BusyReason::correctingWordVolume,
                      .onlyWhenIdle = true,
                      .feature = QStringLiteral("word_volume_correction"),
                      .failure = QStringLiteral("Couldn't restore the original word volumes"),
                      .publish = [](TranscriptEditState& next) { ++next.sound.mixVersion; }};
  EditResult result = EditResult::Applied;
  if (!originals.isEmpty()) {
    const EditOutcome outcome = co_await session_.edit(scope, plan, [&](EditTurn turn) -> Task<EditResult> {
      co_await transport_.pausePlayback(turn.scope);
      co_await putBack(turn, co_await onWorker([transcript = session_.state().transcript, originals] {
                         return planWordVolumeRevert(transcript, originals);
                       }));
      co_return EditResult::Applied;
    });
    result = outcome.result;
  }
  if (result == EditResult::Applied) {
    updateTreatments([=](TreatmentState& treatments) {
      treatments.wordVolumeCorrectionEnabled = keepEnabled;
      treatments.wordVolumeCorrectionOriginals.clear();
    });
  }
  co_return result;
}

/// From the end backwards, so that the places before stay right. One undo takes all of it back.
Task<> Treatments::putBack(EditTurn turn, std::vector<UnitRunReplacement> plan) {
  const HistoryStep step(session_, turn.scope);
  for (const UnitRunReplacement& run : plan | std::views::reverse) {
    const CommittedEdit edit =
        co_await session_.engine(turn.scope)
            .replaceWithUnitsAndCommit(run.units.first, run.units.last(), run.unitIds, turn.compositionId);
    turn.compositionId = edit.commitId.value_or(turn.compositionId);
  }
}

// ---- Plosive repair

Task<EditResult> Treatments::setPlosiveRepairEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  const bool wasEnabled = session_.state().sound.treatments.plosiveRepairEnabled;
  if (!session_.acceptsEdits() || plosives_) co_return EditResult::Refused;
  if (enabled == wasEnabled) co_return EditResult::NothingToDo;
  plosives_ = PlosiveChange{wasEnabled};
  showPlosiveSwitch(enabled);
  const auto cancelled = scope.cancellation.onCancel([this] { requestPlosiveRepairCancel(); });
  EditResult result = co_await attempt("Plosive repair failed", [&]() -> Task<EditResult> {
    co_await transport_.pausePlayback(scope);
    co_await showPlosiveRepair(scope, session_.engine(scope).setPlosiveRepairEnabled(enabled));
    co_return EditResult::Applied;
  });
  if (std::exchange(plosives_, std::nullopt)->isCancelled) result = EditResult::Cancelled;
  if (scope.isOver()) co_return EditResult::Cancelled;
  scope.cancellation = {};
  if (result == EditResult::Applied) {
    session_.changed(scope, QStringLiteral("plosive_repair"));
  } else {
    co_await bestEffort(session_.engine(scope).setPlosiveRepairEnabled(wasEnabled),
                        QStringLiteral("Plosive repair revert failed"));
    showPlosiveSwitch(wasEnabled);
  }
  // Breaths are heard in the repaired sound.
  co_await bestEffort(session_.refresh(scope),
                      QStringLiteral("Could not refresh breaths after source effect"));
  co_return result;
}

void Treatments::showPlosiveSwitch(bool enabled) {
  updateSound([=](SoundState& sound) {
    sound.treatments.plosiveRepairEnabled = enabled;
    ++sound.mixVersion;
  });
}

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
  const EditScope scope = session_.scope();
  if (!session_.isOpen() || !session_.busy().has(BusyReason::preparingPlosiveRepair)) return;
  try {
    session_.engine(scope).cancelPlosiveRepairRender();
  } catch (const std::exception& error) {  // The render's end decides.
    AppLogger::warning(QStringLiteral("cancelPlosiveRepairRender failed"), error);
  }
  if (!plosives_) return;
  plosives_->isCancelled = true;
  showPlosiveSwitch(plosives_->wasEnabled);
}

// ---- Auto level

Task<EditResult> Treatments::setAutoLevelEnabled(EditScope scope, bool enabled) {
  const auto self = alive();
  if (!accepts(scope)) co_return EditResult::Refused;
  const TreatmentState& treatments = session_.state().sound.treatments;
  if (enabled == treatments.autoLevelEnabled) co_return EditResult::NothingToDo;
  const BusyMark busy = session_.busy().mark(BusyReason::autoLeveling);
  co_return co_await attempt("Auto level failed", [&]() -> Task<EditResult> {
    if (!enabled) {
      const EditResult result = co_await writeGains(scope, treatments.autoLevelPreviousGains);
      // As long as some speakers aren't back, their gains are still needed.
      if (result == EditResult::Applied || result == EditResult::NothingToDo) showAutoLevel(false, {});
      co_return result;
    }
    const AutoLevelPlan plan = planAutoLevel(co_await session_.engine(scope).analyzeSpeakerLevels());
    if (scope.isOver()) co_return EditResult::Cancelled;
    showAutoLevel(true, plan.previousGains);
    co_return co_await writeGains(scope, plan.gains);
  });
}

void Treatments::showAutoLevel(bool enabled, const QMap<QString, double>& previousGains) {
  updateTreatments([&](TreatmentState& treatments) {
    treatments.autoLevelEnabled = enabled;
    treatments.autoLevelPreviousGains = previousGains;
  });
}

Task<EditResult> Treatments::writeGains(EditScope scope, QMap<QString, double> gains) {
  EditResult worst = EditResult::NothingToDo;
  for (const auto& [speaker, gain] : gains.asKeyValueRange())
    worst = worstOf({worst, co_await levels_.writeSpeakerGain(scope, speaker, {gain})});
  co_return worst;
}
