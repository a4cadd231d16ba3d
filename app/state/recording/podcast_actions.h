#pragma once

#include <QJSValue>
#include <QQuickItem>

#include "app/state/folders/folder_cubit.h"
#include "app/state/home/home_selection.h"
#include "app/state/storage/podcast_storage_cubit.h"
#include "ui_kit/views/menus/action_item.h"

/// How the deletion of a recording is asked about.
struct RecordingDeletion {
  QString title = QStringLiteral("Delete Recording");
  QString description = QStringLiteral(
      "Are you sure you want to delete this recording? It will be moved to Recently Deleted and can be "
      "restored later.");
  QString actionText = QStringLiteral("Delete");
  bool cancelCreation = false;  ///< Stops its import and removes it for good.
};

/// The menus of recordings, and what their entries do: move, free up room, reset, delete. What can't be taken
/// back is asked about first.
class PodcastActions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made with the account's state holders")

 public:
  struct Holders {
    std::shared_ptr<PowerSyncCubit> session;
    std::shared_ptr<RecordingCubit> recordings;
    std::shared_ptr<FolderCubit> folders;
    std::shared_ptr<TrashCubit> trash;
  };
  PodcastActions(Holders holders, HomeSelection& selection)
      : holders_(std::move(holders)), selection_(selection) {}

  // ---- Menus

  /// From a card's `list`, moving and deleting concern the whole selection if the recording belongs to it.
  /// Pickers open at `anchor`; `onMoved` is called after every move.
  Q_INVOKABLE QVariant menuActions(const Recording& recording, QQuickItem* anchor,
                                   PodcastRows* list = nullptr, const QJSValue& onMoved = {});
  /// Of a recording in the trash, with the selection to which it belongs.
  Q_INVOKABLE QVariant deletedMenuActions(const Recording& recording);
  /// Empty when there is nothing to remove.
  std::vector<ActionItem> removeLocalCopyActions(const Recording& recording);
  std::vector<ActionItem> removeLocalCopyActions(const MultitrackPreparation& preparation,
                                                 bool enabled = true);

  // ---- What the entries do. Each asks first, where it says so.

  void showMoveTo(QStringList recordingIds, QQuickItem* anchor, const QJSValue& onMoved = {});

  /// `visible` are the ids in the list from which it goes. Without them, those of the shown section.
  Task<> confirmDelete(Recording recording, QStringList visible = {}, RecordingDeletion deletion = {});
  Task<> confirmBulkDelete(QStringList recordingIds, QStringList visible = {});
  Task<> confirmReset(Recording recording);
  /// Stops an import that runs, or removes one that has failed; the question says which.
  Q_INVOKABLE void cancelImport(const Recording& recording, bool hasFailed);

  Task<> confirmRemoveCopy(Recording recording);
  Task<> confirmRemoveMultitrackCopy(MultitrackPreparation preparation);
  Task<> confirmRemoveAllCopies();

  Task<> confirmPermanentDelete(Recording recording);
  /// The buttons above the page of a recording in the trash. The page closes when nothing takes its place.
  Q_INVOKABLE void recover(const Recording& recording) {
    launch(recoverNow(recording), "Recovering a recording");
  }
  Q_INVOKABLE void removeForGood(const Recording& recording) {
    launch(confirmPermanentDelete(recording), "Deleting a recording for good");
  }
  Task<> confirmBulkPermanentDelete(QStringList recordingIds);

 private:
  /// The recording, or the whole selection as far as `pool` still holds it.
  QStringList targetsOf(const Recording& recording, const std::vector<Recording>& pool) const;
  Task<> recoverNow(Recording recording);
  /// Null while there is none or it is busy.
  std::shared_ptr<PodcastStorageCubit> idleStorage() const;

  Holders holders_;
  HomeSelection& selection_;
};
