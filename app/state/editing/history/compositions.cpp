/*
 * Creates, copies, renames, deletes and switches compositions, and tells of such changes by
 * toasts. The changes run as turns of `session_.edit`, whose options name the failure text, the
 * kind of composition change and what is published with the result. Mix settings are flushed
 * before a composition is committed, copied, deleted or left, so that they end up in the one they
 * were made in. Switching also takes a ticket from `choices_`, by which a newer choice overtakes
 * those still waiting. The session's composition events come back to tell(), which decides whether
 * a toast is due.
 */
#include "app/state/editing/history/compositions.h"

#include <algorithm>

#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/treatments.h"
#include "core/reports/logger.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

// In milliseconds of the session's clock: after a notice at 10000 the next one can show from 11500
// on.
constexpr qint64 kSwitchNoticePause = 1500;

// Captures `source` by value, since the returned change runs after this call has ended.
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
      changed_(session.compositionChanged().listen(
          [this](const EditSession::CompositionEvent& event) { tell(event); })) {}

Task<QList<CommitInfo>> Compositions::getCommits(EditScope scope) {
  const auto self = alive();
  // Without an open project the list is empty, and the engine isn't asked.
  if (!session_.isOpen()) co_return {};
  co_return co_await session_.engine(scope).getCommits();
}

Task<EditResult> Compositions::createCommit(EditScope scope, QString name) {
  const auto self = alive();
  const auto outcome = co_await session_.edit(scope,
                                              {.name = "createCommit",
                                               .needs = EditNeeds::Open,
                                               .failure = QStringLiteral("Couldn't create a composition"),
                                               .composition = CompositionChange::Created},
                                              [&](EditTurn turn) -> Task<EditResult> {
                                                // Has to come before the commit, or the new
                                                // composition would lack the latest mix settings.
                                                co_await effects_.flushMixSettings(turn.scope);
                                                co_await session_.engine(turn.scope).commit(name);
                                                co_return EditResult::Applied;
                                              });
  co_return outcome.result;
}

Task<std::optional<quint64>> Compositions::duplicateCommit(EditScope scope, quint64 commitId, QString name,
                                                           bool showCreatedToast) {
  const auto self = alive();
  // Both are set in the turn and read outside it, by `publish` and by the toast. `copy` stays
  // empty if the turn never gets to the copying, and the caller then gets nullopt and no toast is
  // shown.
  std::optional<quint64> copy;
  bool isCurrent = false;
  co_await session_.edit(scope,
                         {.name = "duplicateCommit",
                          .failure = QStringLiteral("Couldn't duplicate this composition"),
                          .composition = CompositionChange::Created,
                          .publish =
                              [&](TranscriptEditState& next) {
                                // With 3 being edited, a copy of 3 takes its place and goes on
                                // from it, so the marker is set to 3. A copy of 5 leaves 3
                                // current, and the marker alone.
                                if (copy && isCurrent) continues(commitId)(next);
                              }},
                         [&](EditTurn turn) -> Task<EditResult> {
                           co_await effects_.flushMixSettings(turn.scope);  // The copy has it too.
                           const OrvoEditorHandle& engine = session_.engine(turn.scope);
                           // Asked within the turn, because the current composition may have
                           // changed while this edit waited.
                           isCurrent = turn.compositionId == commitId;
                           // A copy of another composition leaves the current one in place. The
                           // current one is copied in place when it has pending edits, so that
                           // they go along, and is otherwise copied and the copy opened.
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
  const auto outcome = co_await session_.edit(
      scope, {.name = "renameCommit", .failure = QStringLiteral("Couldn't rename this composition")},
      [&](EditTurn turn) -> Task<EditResult> {
        // Compares with the engine's own list, not with the published state. The same name is no
        // edit at all, while an id that isn't listed still goes on to the engine, which has to
        // answer for it.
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
      scope,
      {.name = "deleteCommit",
       .failure = QStringLiteral("Couldn't delete this composition"),
       .composition = CompositionChange::Chosen},
      [&](EditTurn turn) -> Task<EditResult> {
        co_await effects_.flushMixSettings(turn.scope);  // They belong to the one that goes.
        // The engine also gets the composition of this turn, which may be the very one that goes.
        // The original, 0, can't be deleted: the edit then fails.
        co_await session_.engine(turn.scope).deleteAndFallback(commitId, turn.compositionId);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

// Choosing another one.

Task<EditResult> Compositions::restoreCommit(EditScope scope, quint64 commitId) {
  const auto self = alive();
  // Comes before the checks, so it is also emitted for a choice that is refused or already
  // current.
  session_.playbackTaken().emit();
  if (!session_.isOpen()) co_return EditResult::Refused;
  // While another switch is under way the current id may be about to change. If 0 is current and 2
  // is being opened, choosing 0 again has to queue up, or 2 would win although it was chosen
  // earlier.
  if (restoring_ == 0 && session_.state().history.currentCommitId == commitId)
    co_return EditResult::NothingToDo;

  // From here on the tickets of earlier choices are no longer current.
  const auto choice = choices_.next();
  ++restoring_;
  EditOutcome outcome;
  do {  // A choice that was carried out meanwhile cancels what waited for its turn, but not the newest
        // choice.
    outcome = co_await restoreInTurn(scope, commitId, choice);
  } while (outcome.result == EditResult::Cancelled && choice.isCurrent() && session_.isOpen() &&
           !scope.isOver() && !scope.cancellation.isCancelled());
  --restoring_;
  // Needed for turns that set the flag and then ended without publishing. If the scope is over,
  // another load may have set the flag for itself, so it is left alone.
  if (!scope.isOver()) session_.update([](TranscriptEditState& next) { next.project.isLoading = false; });
  co_return outcome.result;
}

Task<EditOutcome> Compositions::restoreInTurn(EditScope scope, quint64 commitId, Generation::Ticket choice) {
  co_return co_await session_.edit(
      scope,
      {.name = "restoreCommit",
       .needs = EditNeeds::Open,
       .feature = QStringLiteral("restore_version"),
       .failure = QStringLiteral("Couldn't open this composition"),
       .composition = CompositionChange::Chosen,
       .publish =
           [&](TranscriptEditState& next) {
             next.project.isLoading = false;
             ++next.speakerLinksVersion;
           }},
      [&](EditTurn turn) -> Task<EditResult> {
        // A newer choice may have come while this one waited for its turn. It stops here, before
        // anything is flushed or shown as loading.
        if (!choice.isCurrent()) co_return EditResult::Cancelled;
        if (turn.compositionId == commitId) co_return EditResult::NothingToDo;
        session_.update([](TranscriptEditState& next) { next.project.isLoading = true; });
        // What was turned on the old composition belongs to it.
        co_await effects_.flushMixSettings(turn.scope);
        // The restoring isn't awaited by itself but handed to the treatments, which are awaited as
        // a whole.
        co_await treatments_.showPlosiveRepair(
            turn.scope, session_.engine(turn.scope).restoreCommit(commitId, turn.compositionId));
        co_return EditResult::Applied;
      });
}

Task<> Compositions::playComposition(EditScope scope, quint64 commitId) {
  const auto self = alive();
  if (!session_.isOpen()) co_return;
  // Nothing derived from std::exception reaches the caller: a cancellation ends quietly, other
  // errors are logged.
  try {
    co_await transport_.pausePlayback(scope);
    co_await restoreCommit(scope, commitId);
    // Goes by the state, not by the result: a composition that was already current gives
    // NothingToDo and should still play, while an overtaken choice must not start playback of
    // another one.
    if (session_.state().history.currentCommitId != commitId) co_return;
    co_await transport_.playFromStart(scope);
  } catch (const Cancelled&) {
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("playComposition failed"), error);
  }
}

// Notices.

/// The user sees what they have chosen themselves.
void Compositions::tell(const EditSession::CompositionEvent& event) {
  // The pause counts from the last notice that was shown, not from one that was held back. Jumps
  // at 0, 1000 and 1600 show the first and the third.
  const auto jumped = [&](const char* how) {
    const qint64 now = session_.clock().elapsed();
    if (switchShownAt_ && now - *switchShownAt_ < kSwitchNoticePause) return;
    switchShownAt_ = now;
    OrvoToast::show(QString::fromLatin1(how) + nameOf(event.composition, QStringLiteral("Original")),
                    {.autoCloseDuration = 2s, .dedupeKey = QStringLiteral("composition-switch")});
  };
  // Undone and Redone are told whoever asked, Created and Chosen only if the assistant did. Made
  // has its own toast, which the pause doesn't hold back.
  switch (event.change) {
    case CompositionChange::Made:
      return showCreated(event.composition);
    case CompositionChange::Created:
      if (event.isOfAssistant) jumped("Created new composition: ");
      return;
    case CompositionChange::Chosen:
      if (event.isOfAssistant) jumped("Switched to ");
      return;
    case CompositionChange::Undone:
      return jumped("Undone, jumped to ");
    case CompositionChange::Redone:
      return jumped("Redone, jumped to ");
  }
}

void Compositions::showCreated(quint64 commitId) const {
  OrvoToast::show(QStringLiteral("Created '%1'").arg(nameOf(commitId, QStringLiteral("composition"))),
                  {.type = OrvoToastType::Success, .autoCloseDuration = 2s});
}

// An id that the published state doesn't list gets the caller's fallback.
QString Compositions::nameOf(quint64 commitId, const QString& otherwise) const {
  const CompositionInfo* composition = session_.state().history.composition(commitId);
  return composition ? composition->displayName() : otherwise;
}
