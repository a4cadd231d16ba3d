/*
 * Shows an error toast when the session's storage raises a notice. A change of the session's state
 * makes followStorage keep a connection to the current storage alone; a change of that storage
 * makes storageChanged compare serials and show what textOf gives. Both share the serial last
 * told, so a notice from before the storage was taken up stays untold.
 */
#include "app/state/home/podcast_sync_notifications.h"

#include "ui_kit/views/toasts/orvo_toast.h"

PodcastSyncNotifications::PodcastSyncNotifications(std::shared_ptr<PowerSyncCubit> session)
    : session_(std::move(session)) {
  connect(session_.get(), &CubitBase::stateChanged, this, &PodcastSyncNotifications::followStorage);
  followStorage();
}

void PodcastSyncNotifications::followStorage() {
  const auto storage = session_->state().storage;
  if (storage == storage_) return;
  if (storage_) storage_->disconnect(this);
  storage_ = storage;
  if (!storage_) return;
  // What the storage noticed before now counts as told: at serial 4, a toast waits for another
  // serial.
  toldSerial_ = storage_->state().noticeSerial;
  connect(storage_.get(), &CubitBase::stateChanged, this, &PodcastSyncNotifications::storageChanged);
}

void PodcastSyncNotifications::storageChanged() {
  const PodcastStorageState& state = storage_->state();
  // Keeps the new serial while comparing with the old: 4 told and 5 here goes on, and a later
  // change still at 5 stops.
  if (state.noticeSerial == std::exchange(toldSerial_, state.noticeSerial)) return;
  const QString text = textOf(state.notice, state.protectedCount);
  if (!text.isEmpty()) OrvoToast::show(text, {.type = OrvoToastType::Error});
}

QString PodcastSyncNotifications::textOf(PodcastStorageNotice notice, qint64 protectedCount) {
  static const QHash<PodcastStorageNotice, QString> texts = {
      {PodcastStorageNotice::DiskFull,
       "Your device ran out of space. Downloads were cancelled and their local copies removed."},
      {PodcastStorageNotice::CleanupFailed,
       "Your device ran out of space. Some local files could not be removed. Free up space and try removing "
       "them again."},
      {PodcastStorageNotice::RemovalBlocked,
       "Local copies cannot be removed until all changes have uploaded. Keep the app open and try again."},
      {PodcastStorageNotice::VerificationBlocked,
       "Your older local copies could not be verified. Connect to the internet and try again. Your local "
       "files have been kept."},
      {PodcastStorageNotice::UpdateFailed, "The local copy could not be updated. Please try again."}};
  QString text = texts.value(notice);
  if (!text.isEmpty() && protectedCount > 0)
    text += QStringLiteral(" Recordings with unuploaded changes were kept.");
  return text;
}
