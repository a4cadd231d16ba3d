/*
 * Builds the menus of recordings and carries out their entries. A menu fixes its targets when it
 * is built; entries that remove or reset something launch a coroutine, which asks and calls the
 * cubits only after a yes. The account's objects can go away while a question is open. So
 * coroutines that need this object afterwards watch it through a QPointer, while those for local
 * copies hold the storage by a shared pointer and check that it isn't closed.
 */
#include "app/state/recording/podcast_actions.h"

#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "app/l10n/byte_format.h"
#include "app/state/selection/multi_selection.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/overlay/create_view.h"

namespace {

const QString kDevice = QStringLiteral("PC");

}  // namespace

// ---- Menus

QStringList PodcastActions::targetsOf(const Recording& recording, const std::vector<Recording>& pool) const {
  const RecordingState& library = holders_.recordings->state();
  const auto targets = MultiSelection::bulkTargets(library.additionalSelectedPodcastIds, pool,
                                                   library.selectedPodcast, recording.id);
  QStringList ids;
  // If there are no bulk targets, the recording stands alone.
  for (const Recording& target : targets.value_or(std::vector{recording})) ids << target.id;
  return ids;
}

QVariant PodcastActions::menuActions(const Recording& recording, QQuickItem* anchor, PodcastRows* list,
                                     const QJSValue& onMoved) {
  // Without a list the menu concerns this recording alone, whatever else is selected, and
  // `visible` stays empty.
  const QStringList targets = list
                                  ? targetsOf(recording, holders_.recordings->state().watchedPodcasts.items())
                                  : QStringList(recording.id);
  const QStringList visible = list ? list->ids() : QStringList();
  std::vector<ActionItem> entries;
  // The anchor is held weakly, because its item may be destroyed before the entry is tapped.
  // `showMoveTo` then gets null and opens nothing.
  entries.push_back(
      {.icon = "arrow_right", .label = "Move to...", .onTap = [=, this, anchor = QPointer(anchor)] {
         showMoveTo(targets, anchor, onMoved);
       }});
  // These entries, and Reset below, concern only this recording, even where moving and deleting
  // take the whole selection.
  for (ActionItem& entry : removeLocalCopyActions(recording)) entries.push_back(std::move(entry));
  if (recording.status == RecordingStatus::Ready)
    entries.push_back({.icon = "undo", .label = "Reset", .onTap = [=, this] {
                         launch(confirmReset(recording), "Resetting a recording");
                       }});
  entries.push_back({.icon = "trash", .label = "Delete", .onTap = [=, this] {
                       // The number of targets decides, not whether there is a selection: with one
                       // target the question names a single recording, with three it gives their
                       // count.
                       launch(targets.size() > 1 ? confirmBulkDelete(targets, visible)
                                                 : confirmDelete(recording, visible),
                              "Deleting recordings");
                     }});
  return QVariant::fromValue(ActionGroups{entries});
}

QVariant PodcastActions::deletedMenuActions(const Recording& recording) {
  RecordingCubit* recordings = holders_.recordings.get();
  // The pool is the trash here, so the targets are limited to recordings that are still in it.
  const QStringList targets = targetsOf(recording, holders_.trash->state().recordings.items());
  const bool isBulk = targets.size() > 1;
  return QVariant::fromValue(ActionGroups{
      {{.icon = "undo",
        .label = "Recover",
        .onTap =
            [=] {
              if (isBulk)
                recordings->bulkRestoreRecordings(targets);
              else
                recordings->restoreRecording(recording.id);
            }},
       {.icon = "trash", .label = "Delete Permanently", .onTap = [=, this] {
          launch(isBulk ? confirmBulkPermanentDelete(targets) : confirmPermanentDelete(recording),
                 "Deleting recordings for good");
        }}}});
}

// Gives no entry or one. If the recording has a copy and also tracks that can be removed by
// themselves, the entry opens a submenu with "Everything" first; otherwise a tap goes straight to
// the question about the whole copy.
std::vector<ActionItem> PodcastActions::removeLocalCopyActions(const Recording& recording) {
  const auto storage = holders_.session->state().storage;
  if (!storage) return {};
  const PodcastStorageSnapshot& snapshot = *storage->state().snapshot;
  const bool hasCopy = snapshot.copies.value(recording.id).isPresent();
  bool hasTracks = false;
  std::vector<ActionItem> onlyTracks;
  for (const MultitrackPreparation& preparation : snapshot.preparations) {
    if (preparation.recordingId != recording.id) continue;
    // Bytes of a preparation with a single source count here too, although it gets no "Multitrack
    // only" entry below.
    hasTracks |= snapshot.multitrackBytes.value(preparation.id) > 0;
    if (preparation.sources.size() > 1 && snapshot.canRemoveMultitrack(preparation.id))
      onlyTracks.push_back({.icon = "media_library", .label = "Multitrack only", .onTap = [=, this] {
                              launch(confirmRemoveMultitrackCopy(preparation), "Removing local copies");
                            }});
  }
  if (!hasCopy && !hasTracks) return {};
  // While the storage is busy the entry stays visible but disabled, so the menu keeps its shape.
  ActionItem remove{.icon = "local_drive", .label = "Remove local copy", .enabled = !storage->isBusy()};
  const auto removeAll = [=, this] { launch(confirmRemoveCopy(recording), "Removing local copies"); };
  // With nothing but tracks, or no tracks that can go alone, there is no choice to offer.
  if (!hasCopy || onlyTracks.empty()) {
    remove.onTap = removeAll;
  } else {
    onlyTracks.insert(onlyTracks.begin(), {.icon = "local_drive", .label = "Everything", .onTap = removeAll});
    remove.subItems = {onlyTracks};
  }
  return {remove};
}

std::vector<ActionItem> PodcastActions::removeLocalCopyActions(const MultitrackPreparation& preparation,
                                                               bool enabled) {
  // Two different answers: a preparation that can't be removed has no entry at all, while a busy
  // storage or the caller's `enabled` only disables it.
  const auto storage = holders_.session->state().storage;
  if (!storage || !storage->state().snapshot->canRemoveMultitrack(preparation.id)) return {};
  return {{.icon = "local_drive",
           .label = "Remove local copy",
           .onTap = [=, this] { launch(confirmRemoveMultitrackCopy(preparation), "Removing local copies"); },
           .enabled = enabled && !storage->isBusy()}};
}

// ---- Moving and deleting

void PodcastActions::showMoveTo(QStringList recordingIds, QQuickItem* anchor, const QJSValue& onMoved) {
  // The anchor can be null here if its item went away while the menu was open.
  if (!anchor || recordingIds.isEmpty()) return;
  UIHelpers::showAdaptivePicker(viewFile("HomeViews", "MoveToFolderSheet"),
                                {{"recordings", QVariant::fromValue(holders_.recordings.get())},
                                 {"folders", QVariant::fromValue(holders_.folders.get())},
                                 {"recordingIds", recordingIds},
                                 {"afterMove", QVariant::fromValue(onMoved)}},
                                anchor, 300);
}

// The parameters are taken by value, since the coroutine goes on after the caller's own objects
// may be gone. `deletion` sets the wording and also chooses between moving to the trash and
// cancelling the import.
Task<> PodcastActions::confirmDelete(Recording recording, QStringList visible, RecordingDeletion deletion) {
  const QPointer<PodcastActions> self(this);
  // Worked out while the recording still has its place in the list, and applied only once it is
  // gone.
  const HomeSelection::Removal removal = selection_.removalOf({recording.id}, visible);
  // Whoever stops an import doesn't mean a recording that is ready: then the question goes.
  CancellationSource ready;
  // The context of the connection below. It lives in the coroutine's frame, so the connection ends
  // with the coroutine, on each way out.
  const QObject asking;
  if (deletion.cancelCreation) {
    const RecordingCubit* const library = holders_.recordings.get();
    connect(library, &CubitBase::stateChanged, &asking, [library, ready, id = recording.id]() mutable {
      const Recording* const now = library->state().find(id);
      // A recording that is no longer found leaves the question open; only one that became ready
      // withdraws it.
      if (now && now->status == RecordingStatus::Ready) ready.cancel();
    });
  }
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet({.title = deletion.title,
                                                                  .description = deletion.description,
                                                                  .actionText = deletion.actionText,
                                                                  .isDestructive = true,
                                                                  .retract = ready.token()});
  // The token is checked even after a yes: the import may have finished just as the user agreed,
  // and a finished recording must not be removed by a question about stopping it.
  if (!agreed || !self || ready.token().isCancelled()) co_return;
  bool isGone = false;
  try {
    if (deletion.cancelCreation) co_await holders_.recordings->cancelCreation(recording.id);
    // After a cancellation the right side isn't run, so nothing is deleted twice. Getting here
    // without an exception counts as success there, whereas `deleteRecording` tells by its result.
    isGone = deletion.cancelCreation || co_await holders_.recordings->deleteRecording(recording.id);
  } catch (const std::exception& error) {
    AppLogger::error("Failed to cancel a recording", error);
    UIHelpers::showErrorSnackBar("Could not finish cancelling the recording. Please try again.");
  }
  // This object may have gone during the deletion, hence the second check. After a failure the
  // selection stays where it was.
  if (isGone && self) selection_.removed(removal);
}

Task<> PodcastActions::confirmBulkDelete(QStringList recordingIds, QStringList visible) {
  const QPointer<PodcastActions> self(this);
  const int count = int(recordingIds.size());
  // Without this, an empty list would lead to a question about 0 recordings.
  if (count == 0) co_return;
  // Needs all the ids at once, so that the selection doesn't pass to a recording that is deleted
  // along with the open one.
  const HomeSelection::Removal removal = selection_.removalOf(recordingIds, visible);
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = AppLocalizations::podcastBulkDeleteTitle(count),
       .description = AppLocalizations::podcastBulkDeleteDescription(count),
       .actionText = "Delete",
       .isDestructive = true});
  if (!agreed || !self) co_return;
  co_await holders_.recordings->bulkDeleteRecordings(recordingIds);
  if (self) selection_.removed(removal);
}

Task<> PodcastActions::confirmReset(Recording recording) {
  const QPointer<PodcastActions> self(this);
  // The title goes in by a single `arg`, which doesn't search the inserted text again, so a title
  // that contains "%1" is shown unchanged.
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Reset Recording?",
       .description =
           QStringLiteral("This will remove all edits and restore “%1” to its original version. It "
                          "will reopen as the original recording, ready to edit again.")
               .arg(recording.title),
       .actionText = "Reset",
       .isDestructive = true});
  if (agreed && self) co_await holders_.recordings->resetRecording(recording.id);
}

// Both questions set `cancelCreation` and so lead to the same cancellation; only the wording
// differs. In both cases the question goes away by itself if the recording becomes ready
// meanwhile.
void PodcastActions::cancelImport(const Recording& recording, bool hasFailed) {
  const RecordingDeletion removal{
      .title = "Are you sure?",
      .description =
          "If you continue, this recording will be permanently removed and cannot be restored later.",
      .actionText = "Delete",
      .cancelCreation = true};
  const RecordingDeletion stop{.title = "Are you sure?",
                               .description =
                                   "This will stop the current processing and remove the recording. This "
                                   "action cannot be undone.",
                               .actionText = "Stop Processing",
                               .cancelCreation = true};
  launch(confirmDelete(recording, {}, hasFailed ? removal : stop), "Cancelling an import");
}

// ---- Local copies

std::shared_ptr<PodcastStorageCubit> PodcastActions::idleStorage() const {
  // Returned as a shared pointer, so that the caller's copy keeps the cubit alive during a
  // question, even if the session lets go of its own.
  const auto storage = holders_.session->state().storage;
  return storage && !storage->isBusy() ? storage : nullptr;
}

Task<> PodcastActions::confirmRemoveCopy(Recording recording) {
  const auto storage = idleStorage();
  if (!storage) co_return;
  // Kept in a variable of its own, because `entry` points into it until the question's text is
  // made.
  const auto entries = storage->state().snapshot->localEntries();
  const auto entry = std::ranges::find(entries, recording.id, &LocalStorageEntry::id);
  // Nothing of this recording is stored here, so there is nothing to ask about.
  if (entry == entries.end()) co_return;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Remove local copy?",
       .description = AppLocalizations::storageRemoveCopyDescription(ByteFormat::formatBytes(entry->bytes),
                                                                     kDevice, recording.title),
       .actionText = "Remove local copy"});
  // The shared pointer keeps the object alive but not open: the session may have closed it while
  // the question was shown.
  if (agreed && !storage->isClosed()) co_await storage->remove(recording.id);
}

// Doesn't check whether the tracks can be removed. Both menus that lead here have asked
// `canRemoveMultitrack` before they offer the entry.
Task<> PodcastActions::confirmRemoveMultitrackCopy(MultitrackPreparation preparation) {
  const auto storage = idleStorage();
  if (!storage) co_return;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Remove multitrack copy?",
       .description = QStringLiteral("Remove the downloaded source tracks for “%1” from this device? Your "
                                     "cloud copy and any downloaded recording are kept.")
                          .arg(preparation.title),
       .actionText = "Remove multitrack"});
  if (agreed && !storage->isClosed()) co_await storage->removeMultitrackCopy(preparation.id);
}

Task<> PodcastActions::confirmRemoveAllCopies() {
  const auto storage = idleStorage();
  if (!storage) co_return;
  // One snapshot serves for the count and the bytes, so the two figures in the question belong
  // together.
  const auto snapshot = storage->state().snapshot;
  const int count = int(snapshot->localEntries().size());
  if (count == 0) co_return;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Remove all local copies?",
       .description = AppLocalizations::storageRemoveAllDescription(
           ByteFormat::formatBytes(snapshot->localBytes()), kDevice, count),
       .actionText = "Remove All"});
  if (agreed && !storage->isClosed()) co_await storage->removeAll();
}

// ---- The trash

Task<> PodcastActions::confirmPermanentDelete(Recording recording) {
  const QPointer<PodcastActions> self(this);
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Delete Permanently",
       .description =
           QStringLiteral("Are you sure you want to permanently delete \"%1\"? This action cannot be undone.")
               .arg(recording.title),
       .actionText = "Delete Permanently",
       .isDestructive = true});
  if (!agreed || !self) co_return;
  const bool isGone = co_await holders_.recordings->permanentlyDeleteRecording(recording.id);
  // Only after a real deletion: if the cubit reports that the recording didn't go, its page stays
  // open.
  if (isGone && self) selection_.leftTrash(recording.id);
}

Task<> PodcastActions::confirmBulkPermanentDelete(QStringList recordingIds) {
  const QPointer<PodcastActions> self(this);
  // Checked before the question, which would otherwise speak of 0 recordings.
  if (recordingIds.isEmpty()) co_return;
  const bool agreed = co_await UIHelpers::showConfirmBottomSheet(
      {.title = "Delete Permanently",
       .description = AppLocalizations::trashBulkDeletePermanentlyDescription(int(recordingIds.size())),
       .actionText = "Delete Permanently",
       .isDestructive = true});
  if (agreed && self) co_await holders_.recordings->bulkPermanentlyDeleteRecordings(recordingIds);
}

// Asks nothing, as a recovered recording can be deleted again. The QPointer covers the wait for
// the restoring itself.
Task<> PodcastActions::recoverNow(Recording recording) {
  const QPointer<PodcastActions> self(this);
  const bool isBack = co_await holders_.recordings->restoreRecording(recording.id);
  if (isBack && self) selection_.leftTrash(recording.id);
}
