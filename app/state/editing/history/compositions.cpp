#include "app/state/editing/history/compositions.h"

#include <algorithm>

#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/treatments.h"
#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

constexpr qint64 kSwitchNoticePause = 1500;

StateChange continues(quint64 source) {
  return [=](TranscriptEditState& next) {
    next.history.inheritMarkerFrom = source;
    next.history.keepSourceMarker = true;
  };
}

}  // namespace

Compositions::Compositions(EditSession& session, Transport& transport, Effects& effects,
                           Treatments& treatments)
    : EditController(session),
      transport_(transport),
      effects_(effects),
      treatments_(treatments),
      created_(session.compositionCreated().listen([this](quint64 id) { showCreated(id); })) {}

Task<QList<CommitInfo>> Compositions::getCommits(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return {};
  co_return co_await session_.engine(scope).getCommits();
}

Task<EditResult> Compositions::createCommit(EditScope scope, QString name) {
  const auto self = alive();
  const auto outcome = co_await session_.edit(
      scope, {.name = "createCommit", .whileAnalyzing = true, .switchesComposition = true},
      [&](EditTurn turn) -> Task<EditResult> {
        co_await effects_.flushMixSettings(turn.scope);
        co_await session_.engine(turn.scope).commit(name);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<std::optional<quint64>> Compositions::duplicateCommit(EditScope scope, quint64 commitId, QString name,
                                                           bool showCreatedToast) {
  const auto self = alive();
  std::optional<quint64> copy;
  bool isCurrent = false;
  co_await session_.edit(scope,
                         {.name = "duplicateCommit",
                          .switchesComposition = true,
                          .publish =
                              [&](TranscriptEditState& next) {
                                if (copy && isCurrent) continues(commitId)(next);
                              }},
                         [&](EditTurn turn) -> Task<EditResult> {
                           co_await effects_.flushMixSettings(turn.scope);  // The copy has it too.
                           const OrvoEditorHandle& engine = session_.engine(turn.scope);
                           isCurrent = turn.compositionId == commitId;
                           if (!isCurrent)
                             copy = co_await engine.duplicateCommit(commitId, name);
                           else if (session_.state().history.hasPendingEdits)
                             copy = (co_await engine.duplicateCommitInPlace(commitId, name)).commitId;
                           else
                             copy = (co_await engine.duplicateAndRestore(commitId, commitId, name)).commitId;
                           co_return EditResult::Applied;
                         });
  if (copy && showCreatedToast) showCreated(*copy);
  co_return copy;
}

Task<EditResult> Compositions::renameCommit(EditScope scope, quint64 commitId, QString name) {
  const auto self = alive();
  const auto outcome =
      co_await session_.edit(scope, {.name = "renameCommit"}, [&](EditTurn turn) -> Task<EditResult> {
        const QList<CommitInfo> commits = co_await session_.engine(turn.scope).getCommits();
        const auto commit = std::ranges::find(commits, commitId, &CommitInfo::commitId);
        if (commit != commits.end() && commit->name == name) co_return EditResult::NothingToDo;
        co_await session_.engine(turn.scope).renameCommit(commitId, name);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<EditResult> Compositions::deleteCommit(EditScope scope, quint64 commitId) {
  const auto self = alive();
  const auto outcome = co_await session_.edit(
      scope, {.name = "deleteCommit", .switchesComposition = true}, [&](EditTurn turn) -> Task<EditResult> {
        co_await effects_.flushMixSettings(turn.scope);  // They belong to the one that goes.
        co_await session_.engine(turn.scope).deleteAndFallback(commitId, turn.compositionId);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

// Choosing another one.

Task<EditResult> Compositions::restoreCommit(EditScope scope, quint64 commitId) {
  const auto self = alive();
  session_.playbackTaken().emit();
  if (!session_.isOpen()) co_return EditResult::Refused;
  if (restoring_ == 0 && session_.state().history.currentCommitId == commitId)
    co_return EditResult::NothingToDo;

  const auto choice = choices_.next();
  ++restoring_;
  EditOutcome outcome;
  do {  // A choice that was carried out meanwhile cancels what waited for its turn, but not the newest
        // choice.
    outcome = co_await restoreInTurn(scope, commitId, choice);
  } while (outcome.result == EditResult::Cancelled && choice.isCurrent() && session_.isOpen() &&
           !scope.isOver() && !scope.cancellation.isCancelled());
  --restoring_;
  session_.update([](TranscriptEditState& next) { next.project.isLoading = false; });
  co_return outcome.result;
}

Task<EditOutcome> Compositions::restoreInTurn(EditScope scope, quint64 commitId, Generation::Ticket choice) {
  co_return co_await session_.edit(
      scope,
      {.name = "restoreCommit",
       .whileAnalyzing = true,
       .feature = QStringLiteral("restore_version"),
       .switchesComposition = true,
       .publish =
           [&](TranscriptEditState& next) {
             next.project.isLoading = false;
             ++next.speakerLinksVersion;
             next.sound.treatments.wordVolumeCorrectionEnabled = false;
             next.sound.treatments.wordVolumeCorrectionOriginals.clear();
             next.sound.treatments.autoLevelEnabled = false;
             next.sound.treatments.autoLevelPreviousGains.clear();
           }},
      [&](EditTurn turn) -> Task<EditResult> {
        if (!choice.isCurrent()) co_return EditResult::Cancelled;
        if (turn.compositionId == commitId) co_return EditResult::NothingToDo;
        session_.update([](TranscriptEditState& next) { next.project.isLoading = true; });
        // What was turned on the old composition belongs to it.
        co_await effects_.flushMixSettings(turn.scope);
        co_await treatments_.showPlosiveRepair(
            turn.scope, session_.engine(turn.scope).restoreCommit(commitId, turn.compositionId));
        co_return EditResult::Applied;
      });
}

Task<> Compositions::playComposition(EditScope scope, quint64 commitId) {
  const auto self = alive();
  if (!session_.isOpen()) co_return;
  try {
    co_await transport_.pausePlayback(scope);
    co_await restoreCommit(scope, commitId);
    if (session_.state().history.currentCommitId != commitId) co_return;
    co_await transport_.playFromStart(scope);
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("playComposition failed"), error);
  }
}

// Notices.

void Compositions::showSwitch(std::optional<quint64> previous, const QString& whatHappened,
                              const QString& dedupeKey) {
  const HistoryState& history = session_.state().history;
  const qint64 now = session_.clock().elapsed();
  if (!previous || !history.currentCommitId || previous == history.currentCommitId) return;
  if (switchShownAt_ && now - *switchShownAt_ < kSwitchNoticePause) return;
  switchShownAt_ = now;
  const CompositionInfo* current = history.composition(*history.currentCommitId);
  const QString name = current ? current->displayName() : QStringLiteral("Original");
  OrvoToast::show(whatHappened + name, {.autoCloseDuration = 2s, .dedupeKey = dedupeKey});
}

void Compositions::notifyAssistantCompositionSwitch(quint64 previous) {
  showSwitch(previous, QStringLiteral("Created new composition: "));
}

void Compositions::showCreated(quint64 commitId) const {
  const CompositionInfo* created = session_.state().history.composition(commitId);
  const QString name = created ? created->displayName() : QStringLiteral("composition");
  OrvoToast::show(QStringLiteral("Created '%1'").arg(name),
                  {.type = OrvoToastType::Success, .autoCloseDuration = 2s});
}
