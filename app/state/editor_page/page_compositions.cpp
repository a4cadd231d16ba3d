/*
 * Keeps copies of the history's compositions and of the active id for the views, and passes what
 * they ask for on to compositions(). follow() runs once at the start and then on each
 * historyChanged. The actions leave the copies alone, so their outcome shows when the history
 * reports it. Commit ids are numbers there and decimal strings here.
 */
#include "app/state/editor_page/page_compositions.h"

#include "app/services/editor/composition_namer.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/project/project_saver.h"

PageCompositions::PageCompositions(std::shared_ptr<TranscriptEditCubit> editing)
    : editing_(std::move(editing)) {
  connect(&editing_->session(), &EditSession::historyChanged, this, &PageCompositions::follow);
  follow();
}

void PageCompositions::follow() {
  const HistoryState& history = editing_->state().history;
  QList<EditorComposition> list;
  for (const CompositionInfo& each : history.compositions)
    list << EditorComposition{QString::number(each.commitId), each.displayName(), each.durationSeconds,
                              each.isRaw};
  const QString active = history.currentCommitId ? QString::number(*history.currentCommitId) : QString();
  // Read before list_ and activeId_ are replaced, since activeName() looks in both. This way a
  // rename of the active composition emits activeChanged() though its id stays the same.
  const std::pair before(activeId_, activeName());
  const bool listDiffers = list != list_;
  list_ = std::move(list);
  activeId_ = active;
  if (listDiffers) Q_EMIT listChanged();
  if (before != std::pair(activeId_, activeName())) Q_EMIT activeChanged();
}

QString PageCompositions::activeName() const {
  const auto active = std::ranges::find(list_, activeId_, &EditorComposition::id);
  return active == list_.end() ? QStringLiteral("Original") : active->name;
}

Task<EditResult> PageCompositions::select(QString id) {
  return editing_->compositions().restoreCommit(editing_->scope(), id.toULongLong());
}
Task<EditResult> PageCompositions::rename(QString id, QString name) {
  return editing_->compositions().renameCommit(editing_->scope(), id.toULongLong(), name);
}
Task<EditResult> PageCompositions::duplicate(QString id) {
  const auto original = std::ranges::find(list_, id, &EditorComposition::id);
  if (original == list_.end()) co_return EditResult::NothingToDo;
  // The coroutine holds its own pointer, as this object may be gone after the wait. The original's
  // name is read before the wait too, because follow() may replace list_ meanwhile.
  const auto editing = editing_;
  const auto copy = co_await editing->compositions().duplicateCommit(
      editing->scope(), id.toULongLong(), CompositionNamer::forDuplicate(original->name), false);
  if (!copy) co_return EditResult::Failed;
  // Not awaited: Applied means that the copy exists, not that it is saved.
  launch(editing->saver().save(), "saving a copied composition");
  co_return EditResult::Applied;
}
Task<EditResult> PageCompositions::remove(QString id) {
  return editing_->compositions().deleteCommit(editing_->scope(), id.toULongLong());
}
