#include "app/views/home/detail/recording_details.h"

#include "app/attachments/podcast_attachment_queue.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/storage/podcast_storage_cubit.h"
#include "app/views/editor/recording_editor.h"

namespace {

/// What tells of its failure itself.
Task<> finish(Task<bool> action) { co_await action; }

}  // namespace

void RecordingDetails::setAccount(AccountHolders* account) {
  account_ = account;
  start();
}
void RecordingDetails::setInitial(const Recording& recording) {
  if (!initial_.id.isEmpty()) return;
  initial_ = recording;
  start();
}

void RecordingDetails::start() {
  if (!account_ || initial_.id.isEmpty()) return;
  if (QQmlEngine* engine = qmlEngine(this)) prepareEditor(*engine);
  open_ = OpenRecording::create(
      account_->window().session, initial_,
      {.accessToken = [user = account_->sharedAccount()] { return user->accessToken(); }});
  connect(open_.get(), &OpenRecording::changed, this, &RecordingDetails::followEditing);
  followEditing();
}

void RecordingDetails::followEditing() {
  const TranscriptEditCubit& editing = *open_->editing();
  if (&editing != std::exchange(followed_, &editing)) {
    connect(&editing.session(), &EditSession::projectChanged, this, &RecordingDetails::follow);
    compositions_.setEditing(open_->editing());
    downloads_ = editing.files().downloads().listen([this](const auto&) { follow(); });
  }
  follow();
}

void RecordingDetails::follow() {
  const ProjectState& project = open_->editing()->state().project;
  body_ = detailsBodyOf(project);
  localAudio_ =
      LocalAudioProgress::of(project.files, open_->editing()->files().downloads().value().fraction());
  uploadFailed_ = project.files.uploadFailed;
  Q_EMIT changed();
}

void RecordingDetails::edit(const QString& compositionId) {
  launch(openInEditor(open_, *account_, compositionId), "editing a recording");
}

void RecordingDetails::rename(const QString& title) {
  launch(finish(account_->recordings()->updateRecording(initial_.id, {.title = title})), "renaming");
}
void RecordingDetails::describe(const QString& summary) {
  launch(finish(account_->recordings()->updateRecording(initial_.id, {.summary = summary})), "describing");
}

void RecordingDetails::retry() { open_->editing()->files().retry(); }
void RecordingDetails::retryPreparation() {
  launch(open_->editing()->files().retryNormalization(), "preparing a recording again");
}
void RecordingDetails::retryUploads() {
  if (const auto& queue = account_->session()->state().recordingQueue)
    launch(queue->retryUploads(initial_.id), "uploading a recording again");
}
void RecordingDetails::download() {
  if (const auto& storage = account_->session()->state().storage)
    launch(storage->restore(initial_.id), "downloading a recording");
}
void RecordingDetails::cancelDownload() {
  if (const auto& storage = account_->session()->state().storage)
    launch(storage->remove(initial_.id), "leaving a recording in the cloud");
}
void RecordingDetails::reset() {
  launch(account_->podcastActions()->confirmReset(initial_), "resetting a recording");
}
