/*
 * Follows one recording in the library and its upload, and signals when either changes. The two
 * setters may come in either order, since start() does nothing until both the library and an id
 * are there.
 */
#include "app/views/import_progress/watched_recording.h"

void WatchedRecording::setRecordings(RecordingCubit* recordings) {
  recordings_ = recordings;
  start();
}

void WatchedRecording::setInitial(const Recording& recording) {
  // A recording that has an id is never replaced through this setter.
  if (!standing_.recording.id.isEmpty()) return;
  standing_.recording = recording;
  Q_EMIT recordingChanged();
  start();
}

void WatchedRecording::start() {
  if (!recordings_ || recording().id.isEmpty()) return;
  UploadProgressTracker& uploads = recordings_->uploadProgress();
  standing_.upload = uploads.progressOf(recording().id);
  uploads_ = uploads.watch(recording().id, [this](const std::optional<UploadBytes>& upload) {
    standing_.upload = upload;
    Q_EMIT standingChanged();
  });
  connect(recordings_, &CubitBase::stateChanged, this, &WatchedRecording::followLibrary);
  followLibrary();
  Q_EMIT standingChanged();
}

void WatchedRecording::followLibrary() {
  const RecordingState& library = recordings_->state();
  const QString id = recording().id;
  const Recording* now = library.find(id);
  // What is in the trash is known only while it is selected.
  if (!now && library.selectedPodcast && library.selectedPodcast->id == id) now = &*library.selectedPodcast;
  // A recording that can't be found keeps its last standing.
  if (!now) return;
  const QDateTime startedAt = library.importStepStartedAt.value(id);
  // The library also changes for other reasons; those raise no signal here.
  if (*now == recording() && startedAt == standing_.stepStartedAt) return;
  // Both fields are set before the signals, so listeners see them together.
  standing_.recording = *now;
  standing_.stepStartedAt = startedAt;
  Q_EMIT recordingChanged();
  Q_EMIT standingChanged();
}
