/*
 * Settles proposed groups singly or all at once, moves proposed deletions, and keeps a group
 * selected while the user goes through them. Decisions run inside session_.edit: its body commits
 * in the engine and fills locals, which the publish callback then reads to tag the history step or
 * select the next group. arrival_ keeps a selection alive while playback runs up to its group, and
 * toolsOfSteps_ remembers which tools a step accepted, so that an undo of it can be counted.
 */
#include "app/state/editing/history/pending_edits.h"

#include <algorithm>

#include "app/state/editing/session/history_step.h"
#include "app/state/editing/text/text_edits.h"
#include "core/reports/logger.h"
#include "core/waiting/failure.h"

namespace {

/// How many spoken words are heard before a group.
constexpr int kWordsBefore = 3;

struct UsageEvent {
  QString name;
  Json params;
};

/// Thousands at once don't hold up the window.
Task<> count(AnalyticsService& analytics, QList<UsageEvent> events) {
  // The events are held by value, as this coroutine may go on after the method that launched it
  // has returned. The service is held by reference and must live as long as the sending does.
  constexpr qsizetype kAtOnce = 50;
  for (qsizetype i = 0; i < events.size(); ++i) {
    // Waits between batches, not before the first: 120 events go out as 50, 50 and 20.
    if (i > 0 && i % kAtOnce == 0) co_await nextTurn();
    analytics.record(events[i].name, events[i].params);
  }
}

/// The groups of the transcript, each once, in its order.
QList<quint64> groupsIn(const TranscriptSnapshot& transcript) {
  QList<quint64> groups;
  QSet<quint64> known;
  for (const auto& run : transcript.pendingRuns()) {
    // A group can have several runs and takes the place of its first: runs of the groups 7, 9, 7
    // give 7, 9.
    if (known.contains(run.groupId)) continue;
    known.insert(run.groupId);
    groups.append(run.groupId);
  }
  return groups;
}

/// The unit from which three spoken words are heard before the one at `first`.
quint32 leadIn(const TranscriptSnapshot& transcript, quint32 first) {
  quint32 target = first;
  int words = kWordsBefore;
  // Pending deletions are passed over, silences move the target without being counted, and words
  // do both. For word, silence, word, word, deleted word and `first` = 5, the target moves to 3,
  // 2, 1 and then 0, where the third word is found. With fewer words before it, the walk ends at
  // the start; the test of index comes before the decrement, so the unsigned value can't wrap.
  for (quint32 index = first; index > 0 && words > 0;) {
    const TranscriptUnit unit = transcript[--index];
    if (unit.isPendingDelete()) continue;
    target = index;
    if (!unit.isSilence()) --words;
  }
  return target;
}

}  // namespace

// Selecting a group also ends any selection or review of a breath. isAwaited is copied here, so a
// caller that changes it has to do so first, as decideGroup() does.
void selectGroupIn(TranscriptEditState& next, quint64 groupId) {
  next.history.selectedGroupId = groupId;
  next.history.isGroupAwaited = next.isAwaited;
  next.sound.breaths.selectedBreath.reset();
  next.sound.breaths.breathReviewOpen = false;
  next.sound.breaths.breathSelectionReveal = false;
}

// The subscriptions are the last members, so the fields that their callbacks use are built before
// them and destroyed after them.
PendingEdits::PendingEdits(EditSession& session, TextEdits& text)
    : EditController(session),
      text_(text),
      loaded_(session.loaded().listen([this](const EditScope&) { recordingLoaded(); })),
      playhead_(session.playhead().listen([this](const Playhead& playhead) { playheadMoved(playhead); })) {}

// Older words win when there are some, unless the newest have arrived and are awaited. The
// reference points into olderWords_ or the session's state, so it must not be kept across a wait
// or a change of either.
const TranscriptSnapshot& PendingEdits::seenWords() const {
  const TranscriptEditState& state = session_.state();
  const bool areExpected = state.hasArrived && state.isAwaited;
  return olderWords_.value() && !areExpected ? *olderWords_.value() : state.transcript;
}

// Deciding.

Task<EditResult> PendingEdits::acceptGroup(EditScope scope, quint64 groupId) {
  return decideGroup(scope, groupId, Decision::Accepted);
}

Task<EditResult> PendingEdits::discardGroup(EditScope scope, quint64 groupId) {
  return decideGroup(scope, groupId, Decision::Discarded);
}

Task<EditResult> PendingEdits::decideGroup(EditScope scope, quint64 groupId, Decision decision) {
  const auto self = alive();
  const bool isAccepted = decision == Decision::Accepted;
  // Filled by the body of the edit and read by showNext, which captures them by reference: they
  // must live until the edit is over.
  QList<GroupInfo> group;
  qsizetype place = 0;
  const auto showNext = [&](TranscriptEditState& next) {
    if (isAccepted) tagNewestStep(scope, next, group);
    const QList<quint64> left = groupsIn(next.transcript);
    next.isAwaited = false;  // The next one comes up by itself.
    if (left.isEmpty()) return next.history.selectedGroupId.reset();
    // The settled group has left the list, so its old place now holds the one after it. Of A, B,
    // C, settling B (place 1) selects C; settling C (place 2) is clamped to 1 and selects B. This
    // needs the engine and the transcript to list the groups in the same order.
    selectGroupIn(next, left[std::min(place, left.size() - 1)]);
    // The range belonged to the group before and must not keep this one selected during playback.
    arrival_.reset();
  };
  const auto outcome = co_await session_.edit(
      scope,
      {.name = isAccepted ? "acceptGroup" : "discardGroup",
       .busy = isAccepted ? BusyReason::applyingGroup : BusyReason::discardingGroup,
       .feature = isAccepted ? QStringLiteral("ai_accept") : QStringLiteral("ai_discard"),
       .failure = isAccepted ? QStringLiteral("Couldn't apply this edit")
                             : QStringLiteral("Couldn't discard this edit"),
       .publish = showNext},
      [&](EditTurn turn) -> Task<EditResult> {
        const QList<GroupInfo> before = co_await session_.engine(turn.scope).getPendingGroups();
        // Looked up inside the edit, as the group may have been settled since it was asked for;
        // that is no failure.
        const auto found = std::ranges::find(before, groupId, &GroupInfo::groupId);
        if (found == before.end()) co_return EditResult::NothingToDo;
        place = found - before.begin();
        group = {*found};
        const OrvoEditorHandle& engine = session_.engine(turn.scope);
        co_await (isAccepted ? engine.acceptGroupAndCommit(groupId, turn.compositionId)
                             : engine.rejectGroupAndCommit(groupId, turn.compositionId));
        // Comes after the commit, so a decision that throws is not counted.
        record(scope, group, decision);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<EditResult> PendingEdits::acceptPendingEdits(EditScope scope) {
  return decideAll(scope, Decision::Accepted);
}

Task<EditResult> PendingEdits::rejectPendingEdits(EditScope scope) {
  return decideAll(scope, Decision::Discarded);
}

Task<EditResult> PendingEdits::decideAll(EditScope scope, Decision decision) {
  const auto self = alive();
  const bool isAccepted = decision == Decision::Accepted;
  // Taken before the edit begins, so that groups which arrive in the meantime are not decided
  // without the user having seen them.
  const QList<quint64> ids = groupIds();
  const QSet<quint64> seen(ids.begin(), ids.end());
  QList<GroupInfo> groups;
  const auto outcome = co_await session_.edit(
      scope,
      {.name = isAccepted ? "acceptPendingEdits" : "rejectPendingEdits",
       .busy = isAccepted ? BusyReason::applyingEdits : BusyReason::discardingEdits,
       .feature = isAccepted ? QStringLiteral("ai_apply_all") : QStringLiteral("ai_undo_all"),
       .failure = isAccepted ? QStringLiteral("Couldn't apply these edits")
                             : QStringLiteral("Couldn't discard these edits"),
       .publish =
           [&](TranscriptEditState& next) {
             if (isAccepted) tagNewestStep(scope, next, groups);
           }},
      [&](EditTurn turn) -> Task<EditResult> {
        if (!session_.state().history.hasPendingEdits) co_return EditResult::NothingToDo;
        const OrvoEditorHandle engine = session_.engine(turn.scope);
        groups = co_await engine.getPendingGroups();
        const auto isUnseen = [&](const GroupInfo& group) { return !seen.contains(group.groupId); };
        // removeIf() drops the unseen groups and tells how many they were. If 1 and 2 were seen
        // and 3 has arrived since, one is dropped and 1 and 2 are settled singly; if none is
        // dropped, a single call settles all. For the assistant the test stops early, so its list
        // stays whole.
        if (scope.isOfAssistant() || groups.removeIf(isUnseen) == 0) {
          co_await (isAccepted ? engine.acceptAllAndCommit(turn.compositionId)
                               : engine.rejectAllAndCommit(turn.compositionId));
        } else {
          // Lives to the end of the block and so spans all the commits of the loop.
          // tagNewestStep() puts the tools of all these groups on the newest step alone, which
          // fits only if they form one step.
          const HistoryStep step(session_, turn.scope);
          for (const GroupInfo& group : groups)
            co_await (isAccepted ? engine.acceptGroupAndCommit(group.groupId, turn.compositionId)
                                 : engine.rejectGroupAndCommit(group.groupId, turn.compositionId));
        }
        record(scope, groups, decision);
        co_return EditResult::Applied;
      });
  co_return outcome.result;
}

Task<std::optional<quint64>> PendingEdits::retargetPendingDelete(EditScope scope, quint64 groupId,
                                                                 UnitRange units) {
  const auto self = alive();
  const auto runs = session_.state().transcript.pendingRuns(groupId);
  // Only a pure deletion can be moved: a group with an inserted run, or with no runs left, is
  // turned down before an edit begins.
  if (runs.empty() || std::ranges::any_of(runs, &TranscriptSnapshot::PendingRun::isInsert))
    co_return std::nullopt;
  std::optional<quint64> moved;
  co_await session_.edit(scope,
                         {.name = "retargetPendingDelete",
                          .units = units,
                          .needs = EditNeeds::Idle,
                          .feature = QStringLiteral("ai_trim"),
                          .failure = QStringLiteral("Couldn't change this edit"),
                          .publish =
                              [&](TranscriptEditState& next) {
                                // Without a new group, the selection and its arrival range stay as
                                // they are.
                                if (!moved) return;
                                selectGroupIn(next, *moved);
                                arrival_.reset();
                              }},
                         [&](EditTurn turn) -> Task<EditResult> {
                           // Settled meanwhile: there is nothing to move, and nothing to take back.
                           if (session_.state().transcript.pendingRuns(groupId).empty())
                             co_return EditResult::NothingToDo;
                           moved = co_await moveDeletion(turn, groupId);
                           co_return moved ? EditResult::Applied : EditResult::NothingToDo;
                         });
  co_return moved;
}

/// As one step of the history. All is sent before the first wait: a close in between must not leave half of
/// it.
Task<std::optional<quint64>> PendingEdits::moveDeletion(EditTurn turn, quint64 groupId) {
  const OrvoEditorHandle engine = session_.engine(turn.scope);
  const auto begun = engine.beginCompound();
  const auto discarded = engine.rejectGroup(groupId);
  const auto proposed = engine.deleteRange(turn.units.first, turn.units.last());
  const auto ended = engine.endCompound();
  std::optional<quint64> moved;
  // A failure is held back here so that the end of the compound is still awaited and the undo can
  // run before it is rethrown. If the discarding fails, `proposed` is not awaited and `moved`
  // stays empty, so that case is undone too.
  const auto failure = co_await failureOf([&]() -> Task<> {
    co_await discarded;
    moved = co_await proposed;
  });
  co_await ended;
  if (!moved) co_await session_.engine(turn.scope).undo();  // The old deletion comes back.
  if (failure) std::rethrow_exception(failure);
  co_return moved;
}

// Going through them.

Task<QList<GroupInfo>> PendingEdits::getPendingGroups(EditScope scope) {
  const auto self = alive();
  if (!session_.isOpen()) co_return {};
  co_return co_await session_.engine(scope).getPendingGroups();
}

QList<quint64> PendingEdits::groupIds() const { return groupsIn(seenWords()); }

void PendingEdits::selectGroup(quint64 groupId, std::optional<UnitRange> arrival) {
  // Without an `arrival`, this clears the range of the group selected before.
  arrival_ = arrival;
  session_.update([=](TranscriptEditState& next) { selectGroupIn(next, groupId); });
}

void PendingEdits::selectFirstGroup() {
  const QList<quint64> groups = groupsIn(session_.state().transcript);
  if (!groups.isEmpty()) selectGroup(groups.first());
}

Task<> PendingEdits::navigateToGroupAtIndex(EditScope scope, int index, bool seekPlayer) {
  const auto self = alive();
  // Kept as a local list, so the index still means the same group after the wait for the seek.
  const QList<quint64> groups = groupIds();
  if (index < 0 || index >= groups.size()) co_return;
  std::optional<UnitRange> arrival;
  if (seekPlayer) arrival = co_await seekBeforeGroup(scope, groups[index]);
  selectGroup(groups[index], arrival);
}

Task<std::optional<UnitRange>> PendingEdits::seekBeforeGroup(EditScope scope, quint64 groupId) {
  const TranscriptSnapshot transcript = session_.state().transcript;
  const auto runs = transcript.pendingRuns(groupId);
  if (runs.empty()) co_return std::nullopt;  // Settled, but still shown.
  // Reaches from the lead-in to the end of the last run, with the gaps between runs included, so
  // playback across a gap doesn't deselect the group.
  const UnitRange arrival{leadIn(transcript, runs.front().units.first), runs.back().units.end};
  co_await text_.goToStateIndex(scope, arrival.first);
  co_return arrival;
}

void PendingEdits::recordingLoaded() {
  // The keys are bare step ids that say nothing of the recording, so tags from before the load
  // must not remain.
  toolsOfSteps_.clear();
  const QList<quint64> groups = groupIds();
  if (!groups.isEmpty()) selectGroup(groups.last());
}

/// Playback that leaves the selected group deselects it.
void PendingEdits::playheadMoved(const Playhead& playhead) {
  const TranscriptEditState& state = session_.state();
  // Only running playback deselects; a seek or a move while paused leaves the selection alone.
  if (playhead.isSeek || !state.playback.isPlaying || !state.history.selectedGroupId) return;
  const auto index = playhead.stateIndex;
  // With an arrival range of units 0 to 9, unit 4 keeps the selection and unit 12 ends it. A
  // playhead without an index ends it too, as does any playback when no range was set.
  if (arrival_ && index && arrival_->contains(quint32(*index))) return;
  arrival_.reset();
  session_.update([](TranscriptEditState& next) { next.history.selectedGroupId.reset(); });
}

// For the usage statistics. What the assistant does isn't counted.

void PendingEdits::record(const EditScope& scope, const QList<GroupInfo>& groups, Decision decision) {
  if (scope.assistant) return;
  const QString suffix =
      decision == Decision::Accepted ? QStringLiteral("accepted") : QStringLiteral("discarded");
  QList<UsageEvent> events;
  for (const GroupInfo& group : groups) {
    // remove() tests and forgets the id at once, so a spoken group is counted as inpainting and
    // not under its tool as well.
    if (spokenGroups_.remove(group.groupId))
      events.append({QStringLiteral("inpainting_") + suffix, Json::object()});
    else
      events.append({QStringLiteral("ai_edit_") + suffix, {{"command_type", group.toolName}}});
  }
  launch(count(session_.services().analytics, events), "Usage statistics");
}

void PendingEdits::tagNewestStep(const EditScope& scope, const TranscriptEditState& state,
                                 const QList<GroupInfo>& groups) {
  // Called while the new state is being published, when the step just committed is already the
  // first of undoList.
  if (scope.assistant || groups.isEmpty() || state.history.undoList.isEmpty()) return;
  QStringList& tools = toolsOfSteps_[state.history.undoList.first().entryId];
  // Tags replace those already held under the same id; they are not added to them.
  tools.clear();
  for (const GroupInfo& group : groups) tools.append(group.toolName);
}

void PendingEdits::noteUndone(const EditScope& scope, qint64 step) {
  if (scope.assistant) return;
  QList<UsageEvent> events;
  // take() also forgets the step, so its tools are counted once. A step without tags gives an
  // empty list and no events.
  for (const QString& tool : toolsOfSteps_.take(step))
    events.append({QStringLiteral("ai_edit_undone"), {{"command_type", tool}}});
  launch(count(session_.services().analytics, events), "Usage statistics");
}
