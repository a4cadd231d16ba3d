/*
 * Builds the menus of a preparation, kept or deleted, and starts the coroutines behind their
 * entries. The menu functions return at once with closures; a tap launches a coroutine that asks
 * first where something is deleted and then calls the cubit. Changes in the trash pass through one
 * helper that turns an exception into a toast.
 */
#include "app/views/home/multitrack/multitrack_actions.h"

#include <QPointer>

#include "app/views/multitrack/page/open_multitrack_editor.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

// The preparation is taken by value because the coroutine goes on after the call that launched it
// has returned. The cubit may be destroyed while the question is open; the QPointer is then null
// and a late “yes” does nothing.
Task<> confirmDelete(QPointer<MultitrackCubit> multitrack, MultitrackPreparation preparation) {
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete multitrack recording?"),
       .description = QStringLiteral("Move “%1” to Recently Deleted? You can restore it from Trash.")
                          .arg(preparation.title),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  if (agreed && multitrack) multitrack->deletePreparation(preparation);
}

Task<> openPage(AccountHolders* account) { co_await openMultitrackEditor(*account); }

/// Tells of a failure.
Task<> change(Task<> step) {
  // The step has to be awaited inside the try, or its exception would pass by this handler. After
  // the toast the coroutine ends normally, so its caller can't tell a failure from a success.
  try {
    co_await step;
  } catch (const std::exception& error) {
    AppLogger::warning("A deleted preparation couldn't be changed", error);
    OrvoToast::show(QStringLiteral("Could not update this multitrack recording. Please try again."),
                    {.type = OrvoToastType::Error});
  }
}

Task<> confirmRemoval(QPointer<TrashCubit> trash, MultitrackPreparation preparation) {
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Permanently delete multitrack recording?"),
       .description = QStringLiteral("Permanently delete “%1” and its tracks? This cannot be undone.")
                          .arg(preparation.title),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  if (agreed && trash) co_await change(trash->permanentlyDeleteMultitrack(preparation));
}

}  // namespace

QVariant MultitrackActions::menuOf(MultitrackCubit* multitrack, PodcastActions* copies,
                                   const MultitrackPreparation& preparation) {
  const MultitrackState& state = multitrack->state();
  const bool isIdle = !state.busy && !state.saving;
  ActionGroups groups;
  // Unsaved changes matter only if they belong to this preparation. With A selected and edited,
  // the menu of B still offers to remove its local copy, while that of A has Delete alone.
  const bool isUnsaved = state.unsavedChanges && state.selected && state.selected->id == preparation.id;
  if (!isUnsaved)
    if (auto removal = copies->removeLocalCopyActions(preparation, isIdle && !state.waiting);
        !removal.empty())
      groups.push_back(std::move(removal));
  // Waiting holds back only the removal above: if it is set while busy and saving are not, Delete
  // stays enabled.
  groups.push_back(
      {{.icon = "trash",
        .label = "Delete",
        .isDestructive = true,
        .onTap = [=] { launch(confirmDelete(multitrack, preparation), "Deleting a preparation"); },
        .enabled = isIdle}});
  return QVariant::fromValue(groups);
}

void MultitrackActions::select(MultitrackCubit* multitrack, const MultitrackPreparation& preparation) {
  if (!multitrack->isEditorOpen()) launch(multitrack->select(preparation), "opening a preparation");
}

void MultitrackActions::open(AccountHolders* account) { launch(openPage(account), "mixing a preparation"); }

void MultitrackActions::togglePlayback(MultitrackCubit* multitrack, const QString& trackId) {
  // Pauses only if this very track is heard. While A plays, a tap on B calls play for B.
  const bool plays = multitrack->isPlaying() && multitrack->playbackTrackId() == trackId;
  launch(plays ? multitrack->pause() : multitrack->play(trackId), "playing a track");
}

QStringList MultitrackActions::sourceNames(const MultitrackPreparation& preparation) {
  QStringList names;
  for (const PreparationSource& source : preparation.sources) names << source.name;
  return names;
}

QVariant MultitrackActions::deletedMenuOf(TrashCubit* trash, const MultitrackPreparation& preparation) {
  return QVariant::fromValue(ActionGroups{
      {{.icon = "undo",
        .label = "Restore",
        .onTap = [=] { launch(change(trash->restoreMultitrack(preparation)), "Restoring a preparation"); }},
       {.icon = "trash", .label = "Delete permanently", .isDestructive = true, .onTap = [=] {
          launch(confirmRemoval(trash, preparation), "Deleting a preparation for good");
        }}}});
}
