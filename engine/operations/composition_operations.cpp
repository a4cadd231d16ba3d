// Pending groups, compositions and the history.
#include "bridge/records/composition_records.h"
#include "engine/operations/operations.h"

namespace engine {

namespace {

WireList<HistoryEntryFfi> entriesOf(const std::deque<History::Step>& steps) {
  WireList<HistoryEntryFfi> entries;
  entries.reserve(qsizetype(steps.size()));
  // Backwards, so the step added last comes first, as the journal is told.
  for (auto step = steps.rbegin(); step != steps.rend(); ++step) {
    // The kind is cast by its number, so both enumerations must keep the same order.
    entries.append({.kind = HistoryEntryKind(step->kind), .count = step->count, .entryId = step->id});
  }
  return entries;
}

void fillInCompositions(EngineDispatch& engine) {
  using namespace editor_operation;
  // Everything here reads or changes the editor and therefore runs in the ordered lane, in turn
  // with the other edits.
  engine.on<getPendingGroups>(Lane::Ordered, [](Project& project) {
    WireList<GroupInfo> groups;
    for (const Editor::PendingGroup& group : project.editor().pendingGroups()) {
      groups.append({group.id, group.tool, group.inserts, group.deletes});
    }
    return groups;
  });
  engine.on<hasPendingEdits>(Lane::Ordered,
                             [](Project& project) { return project.editor().hasPendingGroups(); });

  engine.on<getActiveCommitId>(Lane::Ordered, [](Project& project) {
    return std::optional<quint64>(project.editor().state().active);
  });
  engine.on<getCommits>(Lane::Ordered, [](Project& project) {
    WireList<CommitInfo> commits;
    for (const Composition& composition : project.editor().state().compositions) {
      const bool isRaw = composition.id == Editor::kRaw;
      // The original is as old as the recording, not as its first opening.
      commits.append({composition.id, composition.name, secondsOf(composition.frames()), isRaw,
                      isRaw ? 0 : quint64(composition.createdAt)});
    }
    return commits;
  });
  engine.on<commit>(Lane::Ordered, [](Project& project, const std::optional<QString>& name) -> quint64 {
    return project.edit([&](Editor& editor) { return editor.createComposition(name); });
  });
  // Unlike the two operations below, this leaves the active composition as it is and answers with
  // the id of the copy alone.
  engine.on<duplicateCommit>(Lane::Ordered, [](Project& project, quint64 id, const QString& name) -> quint64 {
    return project.edit([&](Editor& editor) { return editor.duplicate(id, name, false); });
  });
  const auto copyAndActivate = [](Project& project, quint64 id, const QString& name) {
    return project.edit([&](Editor& editor) {
      // The copy must be made active before the length is read: the answer pairs the id of the
      // copy with the length of whatever is active then.
      const uint64_t copy = editor.duplicate(id, name, true);
      return DuplicatedCommit{copy, secondsOf(editor.active().frames())};
    });
  };
  engine.on<duplicateCommitInPlace>(Lane::Ordered, copyAndActivate);
  // Does the same as duplicateCommitInPlace; the second number is accepted but has no effect.
  engine.on<duplicateAndRestore>(Lane::Ordered,
                                 [=](Project& project, quint64 id, quint64, const QString& name) {
                                   return copyAndActivate(project, id, name);
                                 });
  engine.on<renameCommit>(Lane::Ordered, [](Project& project, quint64 id, const QString& name) {
    project.edit([&](Editor& editor) { editor.rename(id, name); });
  });
  // Saved as an edit, it would take the place of what is edited meanwhile on another computer.
  engine.on<restoreCommit>(Lane::Ordered, [](Project& project, quint64 id, quint64) {
    // Goes through note rather than edit, unlike the other changes here.
    project.note([&](Editor& editor) { editor.activate(id); });
  });
  engine.on<deleteAndFallback>(Lane::Ordered, [](Project& project, quint64 id, quint64) {
    return project.edit([&](Editor& editor) {
      // Removing answers with the composition that is active afterwards, which the caller has to
      // show next. Its length is read after the removal for the same reason.
      const uint64_t active = editor.remove(id);
      return FallbackCommit{active, secondsOf(editor.active().frames())};
    });
  });

  // The answer is empty whether or not there was a step to undo. What is active now has to be
  // asked for with getActiveCommitId, and the remaining steps with getHistoryJournal. The same
  // holds for redo.
  engine.on<undo>(Lane::Ordered, [](Project& project) -> std::optional<quint64> {
    project.edit([](Editor& editor) { editor.undo(); });
    return std::nullopt;
  });
  // The id is the entryId that the journal gives for a step.
  engine.on<undoStep>(Lane::Ordered, [](Project& project, qint64 id) {
    project.edit([=](Editor& editor) { editor.undo(id); });
  });
  engine.on<redo>(Lane::Ordered, [](Project& project) -> std::optional<quint64> {
    project.edit([](Editor& editor) { editor.redo(); });
    return std::nullopt;
  });
  engine.on<getHistoryJournal>(Lane::Ordered, [](Project& project) {
    // Both lists are read in the same turn, so a step can't be missing from both or appear in
    // both.
    const History& history = project.editor().history();
    return HistoryJournalFfi{entriesOf(history.undoSteps()), entriesOf(history.redoSteps())};
  });
}
ENGINE_OPERATIONS(fillInCompositions)

}  // namespace

}  // namespace engine
