#include "app/views/home/multitrack/multitrack_actions.h"

#include <QPointer>

#include "app/views/multitrack/page/open_multitrack_editor.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

Task<> confirmDelete(QPointer<AccountHolders> account, MultitrackPreparation preparation) {
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Delete multitrack recording?"),
       .description = QStringLiteral("Move “%1” to Recently Deleted? You can restore it from Trash.")
                          .arg(preparation.title),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  if (agreed && account) account->multitrack()->deletePreparation(preparation);
}

Task<> openPage(AccountHolders* account) { co_await openMultitrackEditor(*account); }

/// Tells of a failure.
Task<> change(Task<> step) {
  try {
    co_await step;
  } catch (const std::exception& error) {
    AppLogger::warning("A deleted preparation couldn't be changed", error);
    OrvoToast::show(QStringLiteral("Could not update this multitrack recording. Please try again."),
                    {.type = OrvoToastType::Error});
  }
}

Task<> confirmRemoval(QPointer<AccountHolders> account, MultitrackPreparation preparation) {
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = QStringLiteral("Permanently delete multitrack recording?"),
       .description = QStringLiteral("Permanently delete “%1” and its tracks? This cannot be undone.")
                          .arg(preparation.title),
       .actionText = QStringLiteral("Delete"),
       .isDestructive = true});
  if (agreed && account) co_await change(account->trash()->permanentlyDeleteMultitrack(preparation));
}

}  // namespace

QVariant MultitrackActions::menuOf(AccountHolders* account, const MultitrackPreparation& preparation,
                                   bool isIdle) {
  const MultitrackState& state = account->multitrack()->state();
  ActionGroups groups;
  const bool isUnsaved = state.unsavedChanges && state.selected && state.selected->id == preparation.id;
  if (!isUnsaved)
    if (auto copies =
            account->podcastActions()->removeLocalCopyActions(preparation, isIdle && !state.waiting);
        !copies.empty())
      groups.push_back(std::move(copies));
  groups.push_back({{.icon = "trash",
                     .label = "Delete",
                     .isDestructive = true,
                     .onTap = [=] { launch(confirmDelete(account, preparation), "Deleting a preparation"); },
                     .enabled = isIdle}});
  return QVariant::fromValue(groups);
}

void MultitrackActions::show(AccountHolders* account, const MultitrackPreparation& preparation) {
  if (account->multitrack()->isBusy()) return;
  account->detailPane()->clear();
  account->recordings()->resetSelectedPodcast();
  account->navigation()->navigateToMultitrack();
  select(account, preparation);
}

void MultitrackActions::open(AccountHolders* account) { launch(openPage(account), "mixing a preparation"); }

void MultitrackActions::togglePlayback(AccountHolders* account, const QString& trackId) {
  MultitrackCubit& multitrack = *account->multitrack();
  const bool plays = multitrack.isPlaying() && multitrack.playbackTrackId() == trackId;
  launch(plays ? multitrack.pause() : multitrack.play(trackId), "playing a track");
}

QStringList MultitrackActions::sourceNames(const MultitrackPreparation& preparation) {
  QStringList names;
  for (const PreparationSource& source : preparation.sources) names << source.name;
  return names;
}

QVariant MultitrackActions::deletedMenuOf(AccountHolders* account, const MultitrackPreparation& preparation) {
  return QVariant::fromValue(ActionGroups{
      {{.icon = "undo",
        .label = "Restore",
        .onTap =
            [=] {
              launch(change(account->trash()->restoreMultitrack(preparation)), "Restoring a preparation");
            }},
       {.icon = "trash", .label = "Delete permanently", .isDestructive = true, .onTap = [=] {
          launch(confirmRemoval(account, preparation), "Deleting a preparation for good");
        }}}});
}
