/*
 * Turns what is done in a folder list into calls on the folder, navigation and recording cubits,
 * and counts the recordings in each folder. The selection is the folder that navigation shows plus
 * the additional ones in the folder cubit: click() changes it, targetsOf() reads it, and a change
 * of navigation drops the additional ones. Creating, changing and deleting run as coroutines,
 * which copy the shared cubits into locals because this object may be gone when they resume. Their
 * failures are told in a toast.
 */
#include "app/state/folders/folder_actions.h"

#include <QPointer>

#include "app/l10n/app_localizations.h"
#include "app/state/folders/folder_move.h"
#include "app/state/selection/multi_selection.h"
#include "app/state/selection/selection_modifiers.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
/// Nothing to tell: the account has closed meanwhile.
void tellFailure(const QString& message) {
  if (!message.isEmpty()) OrvoToast::show(message, {.type = OrvoToastType::Error});
}
}  // namespace

FolderActions::FolderActions(std::shared_ptr<FolderCubit> folders,
                             std::shared_ptr<NavigationCubit> navigation,
                             std::shared_ptr<RecordingCubit> recordings)
    : folders_(std::move(folders)), navigation_(std::move(navigation)), recordings_(std::move(recordings)) {
  connect(recordings_.get(), &CubitBase::stateChanged, this, &FolderActions::countRecordings);
  connect(navigation_.get(), &CubitBase::stateChanged, this,
          [this] { folders_->clearFolderMultiSelection(); });
  // The signal tells only of later changes, so what the library holds already is counted here.
  countRecordings();
}

void FolderActions::countRecordings() {
  const auto& recordings = recordings_->state().watchedPodcasts;
  // Stores the new revision while comparing it with the old one. State changes that leave the
  // recordings alone thus end here.
  if (recordings.revision() == std::exchange(countedRevision_, recordings.revision())) return;
  QHash<QString, int> counts;
  // Recordings without a folder are left out, and a folder without recordings gets no entry: two
  // in "a" and one in none give {a: 2}.
  for (const Recording& recording : recordings)
    if (recording.folderId) counts[*recording.folderId]++;
  QVariantMap shown;
  for (auto each = counts.cbegin(); each != counts.cend(); ++each) shown.insert(each.key(), each.value());
  // A new revision may bring the same numbers, for instance after a recording got another title.
  // Views needn't hear of that.
  if (shown == counts_) return;
  counts_ = std::move(shown);
  Q_EMIT countsChanged();
}

QString FolderActions::shownFolder() const {
  const QString id = navigation_->folderId();
  return folders_->getFolderById(id) ? id : QString();
}

void FolderActions::click(const QString& folderId) {
  const bool isAdditive = SelectionModifiers::isAdditive();
  const QString shown = shownFolder();
  // With no folder shown, a selection has nothing to start from, so a click opens the folder even
  // with Ctrl or Shift.
  if (shown.isEmpty() || !(isAdditive || SelectionModifiers::isRange())) {
    folders_->clearFolderMultiSelection();
    return navigation_->navigateToFolder(folderId);
  }
  folders_->toggleFolderMultiSelection(folderId, isAdditive, idsOf(folders_->state().folders), shown);
}

void FolderActions::create(const QString& title, const QString& recordingId) {
  launch(createWith(title, recordingId), "Creating a folder");
}

Task<> FolderActions::createWith(QString title, QString recordingId) {
  const auto recordings = recordings_;
  // Settled before the folder is made: a selection that changes during the wait doesn't alter what
  // is moved.
  const QStringList moved = recordingId.isEmpty() ? QStringList() : recordings->targetsOf(recordingId);
  const auto folders = folders_;
  const auto folder = co_await folders->createFolder(QStringLiteral("#8B5CF6"), title);
  if (folder)
    co_await moveToFolder(*recordings, moved, folder->id);
  else
    tellFailure(folders->errorMessage());
}

void FolderActions::rename(const QString& folderId, const QString& title) {
  const auto folder = folders_->getFolderById(folderId);
  // Spaces at the ends don't count: " Talks " is no new name for "Talks", and a blank title is
  // ignored.
  if (!folder || title.trimmed().isEmpty() || title.trimmed() == folder->title) return;
  launch(update(folderId, {.title = title.trimmed()}), "Renaming a folder");
}

void FolderActions::describe(const QString& folderId, const QString& description) {
  const auto folder = folders_->getFolderById(folderId);
  // A missing description equals an empty one. Unlike a title, it may be emptied and is stored
  // untrimmed.
  if (!folder || description == folder->description.value_or(QString())) return;
  launch(update(folderId, {.description = description}), "Describing a folder");
}

Task<> FolderActions::update(QString folderId, FolderChanges changes) {
  // Becomes null if this object is destroyed during the write. The toast needs only the cubit, but
  // the signal needs the object.
  const QPointer<FolderActions> self(this);
  const auto folders = folders_;
  if (co_await folders->updateFolder(folderId, changes)) co_return;
  tellFailure(folders->errorMessage());
  if (self) Q_EMIT updateFailed();
}

// Widens the dragged recording to its selection and leaves out those that are in the folder
// already. If "a" and "b" are dragged to the folder of "a", only "b" remains. When nothing
// remains, takes() refuses the drop.
QStringList FolderActions::notYetIn(const QString& folderId, const QString& draggedId) const {
  const QStringList targets = recordings_->targetsOf(draggedId);
  const QSet<QString> dragged(targets.begin(), targets.end());
  QStringList ids;
  for (const Recording& recording : recordings_->state().watchedPodcasts)
    if (dragged.contains(recording.id) && recording.folderId != folderId) ids << recording.id;
  return ids;
}

void FolderActions::moveHere(const QString& recordingId, const QString& folderId) {
  moveToFolder(*recordings_, notYetIn(folderId, recordingId), folderId);
}

// With "a" shown and "b" additionally selected, "b" gives both, while "c" gives an empty list.
// Empty means that the menu concerns the one folder alone.
QStringList FolderActions::targetsOf(const QString& folderId) const {
  const QString shown = shownFolder();
  const QStringList selected = QStringList(shown) + folders_->additionalSelectedFolderIds();
  return !shown.isEmpty() && selected.size() > 1 && selected.contains(folderId) ? selected : QStringList();
}

QVariant FolderActions::listItemActions(const Folder& folder, const QJSValue& rename) {
  const QStringList targets = targetsOf(folder.id);
  std::vector<ActionItem> entries;
  // A name belongs to one folder, so a selection of several gets no such entry.
  if (targets.isEmpty())
    entries.push_back({.icon = "edit", .label = "Rename", .onTap = [rename] { rename.call(); }});
  // The targets are copied into the action, so it deletes what was selected when the menu was
  // made.
  entries.push_back({.icon = "trash", .label = "Delete", .onTap = [this, folder, targets] {
                       launch(targets.isEmpty() ? confirmDelete(folder) : confirmBulkDelete(targets),
                              "Deleting folders");
                     }});
  return QVariant::fromValue(ActionGroups{entries});
}

Task<> FolderActions::confirmDelete(Folder folder) {
  const auto folders = folders_;
  const auto navigation = navigation_;
  if (!co_await UIHelpers::showConfirmBottomSheet(
          {.title = "Are you sure?",
           .description = AppLocalizations::folderDeleteConfirmDescription(folder.title),
           .actionText = "Delete",
           .isDestructive = true}))
    co_return;
  if (!co_await folders->deleteFolder(folder.id)) co_return tellFailure(folders->errorMessage());
  // Asked only now, since the user may have gone elsewhere during the question or the deletion.
  if (navigation->folderId() == folder.id) navigation->navigateToPodcasts();
}

Task<> FolderActions::confirmBulkDelete(QStringList ids) {
  const auto folders = folders_;
  const auto navigation = navigation_;
  if (!co_await UIHelpers::showConfirmBottomSheet(
          {.title = AppLocalizations::folderBulkDeleteTitle(int(ids.size())),
           .description = AppLocalizations::folderBulkDeleteConfirmDescription(int(ids.size())),
           .actionText = "Delete",
           .isDestructive = true}))
    co_return;
  const int failed = co_await folders->bulkDeleteFolders(ids);
  // The others are deleted even if some fail, so the message gives both numbers, as in "1 of 3
  // folders could not be deleted."
  if (failed > 0)
    tellFailure(QStringLiteral("%1 of %2 folders could not be deleted.").arg(failed).arg(ids.size()));
  if (ids.contains(navigation->folderId())) navigation->navigateToPodcasts();
}
