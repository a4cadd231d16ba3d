#include "app/state/editing/session/edit_session.h"

#include "app/state/editing/session/engine_reads.h"
#include "app/state/editing/session/history_step.h"
#include "app/state/editing/session/playback_pause.h"
#include "bridge/transcript/found_units.h"
#include "bridge/wire/bridge_errors.h"
#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

EditOutcome refused(const QString& reason) { return {.result = EditResult::Refused, .reason = reason}; }

/// Within a catch block.
void noteFailure(const char* name, EditOutcome& outcome) {
  outcome.result = EditResult::Failed;
  outcome.failure = std::current_exception();
  try {
    throw;
  } catch (const Cancelled& cancelled) {
    outcome = {.result = EditResult::Cancelled, .reason = QString::fromUtf8(cancelled.what())};
    return;
  } catch (const BridgeError& error) {
    outcome.reason = error.message;
  } catch (const std::exception& error) {
    outcome.reason = QString::fromUtf8(error.what());
  }
  AppLogger::warning(QString::fromLatin1(name) + QStringLiteral(" failed"), outcome.reason);
}

void showFailure(const EditScope& scope, const QString& message) {
  if (!message.isEmpty() && !scope.isOfAssistant())
    OrvoToast::show(message, {.type = OrvoToastType::Error, .autoCloseDuration = 3s});
}

}  // namespace

EditSession::EditSession(QString recordingId, Services services)
    : recordingId_(std::move(recordingId)),
      services_(services),
      deeds_(services.clock, [this] { Q_EMIT historyChanged(); }),
      busy_(services.clock,
            [this](const BusyState& busy) { update([&](TranscriptEditState& next) { next.busy = busy; }); }) {
  addEngineReads(*this);
}

EditScope EditSession::scope() const {
  EditScope scope;
  scope.load_ = load_;
  return scope;
}

const OrvoEditorHandle& EditSession::engine(const EditScope& scope) const {
  if (scope.isOver()) throw Cancelled(QStringLiteral("The recording was closed"));
  return scope.load_->engine;
}

EditScope EditSession::open(OrvoEditorHandle engine) {
  endLoad();
  isShown_ = false;
  deeds_.clear();
  load_ = std::make_shared<EditScope::Load>(EditScope::Load{std::move(engine)});
  return scope();
}

void EditSession::endLoad() {
  if (load_) load_->isOver = true;
  load_.reset();
}

void EditSession::beginClosing() {
  if (std::exchange(isClosing_, true)) return;
  closing_.emit(scope());
}

void EditSession::publish(TranscriptEditState next) {
  const TranscriptEditState before = state();
  Cubit::publish(std::move(next));
  const TranscriptEditState& now = state();
  if (before.busy != now.busy) Q_EMIT busyChanged();
  if (before.project != now.project) Q_EMIT projectChanged();
  if (before.text != now.text) Q_EMIT textChanged();
  if (before.history != now.history) Q_EMIT historyChanged();
  if (before.playback != now.playback) Q_EMIT playbackChanged();
  if (before.sound != now.sound) Q_EMIT soundChanged();
  if (before.exports != now.exports) Q_EMIT exportsChanged();
}

void EditSession::changed(const EditScope& scope, const QString& feature) {
  if (!feature.isEmpty() && !scope.assistant) services_.analytics.editMade(feature);
  unsaved_.emit();
}

std::optional<QString> EditSession::refusal(EditNeeds needs, const EditScope& scope) const {
  // What runs when the recording is left may still end its work, and what was asked for before comes.
  if (scope.isOver() || !isShown_ || (isClosing_ && !scope.holdsTurn() && !scope.isLate))
    return QStringLiteral("The editor is not ready.");
  if (needs >= EditNeeds::Analyzed && state().project.isAnalyzingAudio)
    return QStringLiteral("The editor is not accepting edits right now.");
  if (scope.holdsTurn()) return std::nullopt;
  if (needs >= EditNeeds::Idle && (busy_.isBusy() || state().project.isLoading))
    return QStringLiteral("The editor is busy.");
  if (needs >= EditNeeds::Alone && state().text.isImporting) return QStringLiteral("A file is being added.");
  return std::nullopt;
}

std::optional<QString> EditSession::refusalOf(const EditPlan& plan, const EditScope& scope) const {
  if (const auto reason = refusal(plan.needs, scope)) return reason;
  if (plan.units && (plan.units->isEmpty() || plan.units->end > state().transcript.size()))
    return QStringLiteral("These words are not part of the edit.");
  return std::nullopt;
}

Task<EditOutcome> EditSession::edit(EditScope scope, EditPlan plan, EditBody body) {
  const auto self = alive(this);
  if (const auto reason = refusalOf(plan, scope)) co_return refused(*reason);
  const TranscriptSnapshot asked = state().transcript;
  plan.asked = scope.asked != 0 ? scope.asked : deeds_.now();
  EditOutcome outcome;
  try {
    outcome = co_await queue_.run(scope, [&](EditScope held) { return editInTurn(held, plan, asked, body); });
  } catch (const Cancelled& cancelled) {
    outcome = {.result = EditResult::Cancelled, .reason = QString::fromUtf8(cancelled.what())};
  }
  if (outcome.result == EditResult::Failed) showFailure(scope, plan.failure);
  co_return outcome;
}

/// The edit in its turn. Throws only Cancelled, and only before anything was done.
Task<EditOutcome> EditSession::editInTurn(EditScope scope, const EditPlan& plan, TranscriptSnapshot asked,
                                          const EditBody& body) {
  EditTurn turn{.scope = scope};
  EditOutcome outcome;
  std::optional<quint64> version;
  try {
    version = co_await engine(scope).getStateVersion();
    // What an earlier load left running may have moved the project on since it was read.
    if (version != state().transcript.version()) co_await refresh(scope);
  } catch (...) {
    noteFailure(plan.name, outcome);
  }
  if (outcome.result != EditResult::Applied) co_return outcome;

  if (plan.units) {
    const auto found = findAgain(asked, state().transcript, *plan.units);
    if (!found) co_return refused(QStringLiteral("These words have changed meanwhile."));
    turn.units = *found;
  }
  if (plan.time && !state().transcript.changeSince(asked).isEmpty())
    co_return refused(QStringLiteral("The edit has changed meanwhile."));
  const HistoryState before = state().history;
  if (!before.currentCommitId) co_return refused(QStringLiteral("No composition is active yet."));
  turn.compositionId = *before.currentCommitId;

  const BusyMark busy = plan.busy ? busy_.mark(*plan.busy) : BusyMark();
  PlaybackPause pause(*this);
  try {
    if (plan.units || plan.time) co_await pause.begin(scope);
    std::optional<HistoryStep> step;
    if (scope.asked != 0) step.emplace(*this, scope, deeds_.continuedBy(scope.asked));
    outcome.result = co_await body(turn);
  } catch (...) {
    noteFailure(plan.name, outcome);
  }
  // Whatever became of it, also when it was cancelled: what the project is now must be saved and seen.
  if (!scope.isOver()) co_await show(scope, plan, before, *version, outcome);
  if (!scope.isOver()) co_await pause.end(scope, plan, turn.units, outcome.hasChanged);
  co_return outcome;
}

Task<> EditSession::show(EditScope scope, const EditPlan& plan, const HistoryState& before, quint64 version,
                         EditOutcome& outcome) {
  const quint64 composition = *before.currentCommitId;
  try {
    outcome.hasChanged = co_await engine(scope).getStateVersion() != version;
    if (!outcome.hasChanged) {
      if (outcome.result == EditResult::Applied) outcome.result = EditResult::NothingToDo;
      co_return;
    }
    changed(scope, outcome.result == EditResult::Applied ? plan.feature : QString());
    co_await refresh(scope, [&](TranscriptEditState& next) {
      HistoryState& history = next.history;
      const bool isNew = history.currentCommitId != composition && history.currentCommitId &&
                         !before.composition(*history.currentCommitId);
      if (isNew && plan.composition == CompositionChange::Made) history.inheritMarkerFrom = composition;
      if (!scope.arrives()) next.hasArrived = false;
      deeds_.file(scope, plan.asked);
      next.isAwaited = !scope.isOfAssistant() && deeds_.isLatest(plan.asked);
      if (plan.publish) plan.publish(next);
    });
  } catch (const std::exception& error) {
    outcome.isShown = false;
    AppLogger::warning(QString::fromLatin1(plan.name) + QStringLiteral(": the state couldn't be read again"),
                       error);
  }
  if (plan.choosesComposition() && state().history.currentCommitId != composition)
    queue_.compositionSwitched();
  tellComposition(scope, plan.composition, composition);
}

/// An edit and what it called tell of one composition once.
void EditSession::tellComposition(const EditScope& scope, CompositionChange change, quint64 before) {
  const auto now = state().history.currentCommitId;
  if (!now || now == before || now == std::exchange(toldComposition_, now)) return;
  compositionChanged_.emit({change, *now, scope.isOfAssistant()});
}
