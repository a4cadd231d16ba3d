/*
 * Gathers what a sync display needs: the connection, unsaved changes and pending uploads. The
 * session supplies the queue whose file states are watched, the multitrack cubit the preparation
 * and its unsaved changes. A change of file states or of the selected preparation starts `look()`,
 * which asks the queue's repository.
 */
#include "app/views/multitrack/status/preparation_sync.h"

PreparationSync::PreparationSync(QObject* parent)
    : SyncSource(parent),
      online_(connectivity_.onConnectivityChange([this](bool) { Q_EMIT onlineChanged(); })) {}

void PreparationSync::setSession(PowerSyncCubit* session) {
  session_ = session;
  connect(session, &CubitBase::stateChanged, this, &PreparationSync::followAccount);
  followAccount();
}

void PreparationSync::setMultitrack(MultitrackCubit* multitrack) {
  multitrack_ = multitrack;
  connect(multitrack, &CubitBase::stateChanged, this, &PreparationSync::multitrackChanged);
  multitrackChanged();
}

void PreparationSync::followAccount() {
  const auto queue = session_->state().multitrackQueue;
  // Keeps the existing watch when the session changed in some other way.
  if (queue == std::exchange(queue_, queue)) return;
  files_ = queue ? queue->repository().watchFileStates([this] { launch(look(), "looking for uploads"); })
                 : WatchQuery();
}

void PreparationSync::multitrackChanged() {
  const bool isUnsaved = multitrack_->isSaving() || multitrack_->hasUnsavedChanges();
  // The exchange stores the new value and returns the old one, so the signal comes only on a
  // change.
  if (isUnsaved != std::exchange(isUnsaved_, isUnsaved)) Q_EMIT unsavedChanged();
  const QString id = multitrack_->selected().id;
  if (id != std::exchange(preparationId_, id)) launch(look(), "looking for uploads");
}

Task<> PreparationSync::look() {
  const auto newest = looks_.next();  // An older answer must not come last.
  const auto queue = queue_;
  const QString id = preparationId_;
  // Without a queue nothing counts as uploading. The local copy keeps the queue alive during the
  // wait.
  const bool isUploading = queue && co_await queue->repository().preparationHasPendingUploads(id);
  // The check for the newest look comes first, so an outdated answer leaves `isUploading_` as it
  // was.
  if (newest.isCurrent() && isUploading != std::exchange(isUploading_, isUploading))
    Q_EMIT uploadingChanged();
}
