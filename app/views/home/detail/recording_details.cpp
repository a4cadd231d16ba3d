/*
 * Feeds the details pane of one recording: it opens the recording, mirrors its project state into
 * fields for the view, and passes the pane's actions on to the account's services. Nothing happens
 * until both the account and the first recording are set, in either order. From then on changes
 * arrive by signals and listeners, and each one recomputes the fields before announcing them. Most
 * actions are launched as tasks, so they return before their work is done.
 */
#include "app/views/home/detail/recording_details.h"

#include "app/attachments/recordings/podcast_attachment_queue.h"
#include "app/l10n/app_localizations.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/project/file_sync.h"
#include "app/state/export/export_popup.h"
#include "app/state/storage/podcast_storage_cubit.h"
#include "app/views/editor/audio_view.h"
#include "app/views/editor/recording_editor.h"
#include "core/waiting/best_effort.h"

void RecordingDetails::setAccount(AccountHolders* account) {
  account_ = account;
  start();
}
void RecordingDetails::setInitial(const Recording& recording) {
  // Only the first recording counts; later calls are ignored, and newer rows come in through read.
  if (!recording_.id.isEmpty()) return;
  recording_ = recording;
  start();
}

// The row is stored before the signal and before the language is looked at, since both lead to
// reading the new one.
void RecordingDetails::read(const Recording& row) {
  people_.setTranscript(row.transcriptText);
  recording_ = row;
  Q_EMIT recordingChanged();
  followLanguage();
}

void RecordingDetails::start() {
  if (!account_ || recording_.id.isEmpty()) return;
  if (QQmlEngine* engine = qmlEngine(this)) prepareEditor(*engine);
  // The token callback holds the shared account itself and not this object, so it doesn't depend
  // on the pane still being there.
  open_ = OpenRecording::create(
      account_->window().session, recording_,
      {.accessToken = [user = account_->sharedAccount()] { return user->accessToken(); }});
  connect(open_.get(), &OpenRecording::editingReplaced, this, &RecordingDetails::followEditing);
  connect(open_.get(), &OpenRecording::read, this, &RecordingDetails::read);
  connect(open_.get(), &OpenRecording::deleted, this,
          [this] { account_->selection()->removed({.ids = {recording_.id}}); });
  people_.follow(*account_, recording_.id);
  followEditing();

  LanguageNoticeStore& notices = LanguageNoticeStore::instance();
  notices.load();
  dismissedNotices_ = notices.dismissed().listen([this](const QSet<QString>&) { followLanguage(); });
  followLanguage();
}

// No notice is shown for a recording that is deleted or whose notice was dismissed. Dismissing
// only tells the store; the listener set up in start then leads back here and clears the notice.
void RecordingDetails::followLanguage() {
  const bool isDismissed = LanguageNoticeStore::instance().dismissed().value().contains(recording_.id);
  languageNotice_ =
      isDismissed || recording_.isDeleted() ? std::nullopt : LanguageNotice::of(recording_.detectedLanguages);
  Q_EMIT languageChanged();
}

QString RecordingDetails::foreignLanguage() const {
  return languageNotice_ ? AppLocalizations::languageName(languageNotice_->languageCode) : QString();
}

void RecordingDetails::dismissLanguageNotice() { LanguageNoticeStore::instance().dismiss(recording_.id); }

// Runs at the start and again whenever the editing is replaced. The new listener takes the place
// of the old one, and the closing call to follow brings the fields up to date without waiting for
// a change.
void RecordingDetails::followEditing() {
  const TranscriptEditCubit& editing = *open_->editing();
  connect(&editing.session(), &EditSession::projectChanged, this, &RecordingDetails::follow);
  compositions_.setEditing(open_->editing());
  downloads_ = editing.files().downloads().listen([this](const auto&) { follow(); });
  follow();
}

void RecordingDetails::follow() {
  const ProjectState& project = open_->editing()->state().project;
  body_ = detailsBodyOf(project);
  localAudio_ = LocalAudioProgress::of(project.files, open_->editing()->files().downloads().value());
  // The estimate lives only while the local audio is being fetched or prepared, so a later
  // download begins with a new one.
  if (body_ != DetailsBody::LocalAudio) {
    timeLeft_.reset();
  } else {
    if (!timeLeft_) timeLeft_.emplace(SystemClock::instance(), [this] { Q_EMIT changed(); });
    // The key is 0 while downloading and 1 while preparing, so it changes between the two steps
    // and the pace of the download isn't carried over into the preparation.
    timeLeft_->setInputs(
        {.restartKey = QString::number(localAudio_.isPreparing), .progress = localAudio_.running});
  }
  uploadFailed_ = project.files.uploadFailed;
  isBeingUpdated_ = project.files.isBeingUpdated;
  Q_EMIT changed();
}

QString RecordingDetails::localAudioStep() const {
  return TimeLeftBuilder::withTimeLeft(localAudio_.isPreparing ? QStringLiteral("Step 2 of 2 · Prepare")
                                                               : QStringLiteral("Step 1 of 2 · Download"),
                                       timeLeft_ ? timeLeft_->estimate() : std::nullopt);
}

// The callback copies the id, because the caller's reference may be gone by the time it runs.
void RecordingDetails::edit(const QString& compositionId) {
  compositions_.with(compositionId, [=, this] {
    launch(openInEditor(open_, *account_, compositionId), "editing a recording");
  });
}

void RecordingDetails::openTracks(const MultitrackPreparation& preparation) {
  launch(openTracksOf(open_->editing(), account_, preparation), "opening a recording's tracks");
}

void RecordingDetails::pause() {
  const auto editing = open_->editing();
  if (editing->session().isOpen())
    launch(editing->transport().pausePlayback(editing->scope()), "pausing a recording");
}

// The composition that is playing is toggled directly; for another one, the account's tracks are
// paused first.
void RecordingDetails::togglePlayback(const QString& compositionId) {
  if (compositions_.playingId() == compositionId)
    compositions_.togglePlayback(compositionId);
  else
    launch(play(compositionId), "playing a composition");
}

// The id is taken by value, as a reference might not outlive the wait. The pane can be destroyed
// during the wait too, hence the check before touching its members.
Task<> RecordingDetails::play(QString compositionId) {
  const QPointer self(this);
  co_await bestEffort(account_->multitrack()->pause(), QStringLiteral("Tracks couldn't be paused"));
  if (self) compositions_.togglePlayback(compositionId);
}

void RecordingDetails::exportComposition(const QString& compositionId) {
  compositions_.with(compositionId, [=, this] {
    ExportOpening opening = ExportOpening::of(open_->editing(), *account_, open_->title());
    // The id is a decimal number in text form; text that isn't one gives 0.
    opening.commitId = compositionId.toULongLong();
    launch(ExportPopup::show(opening), "Export");
  });
}

void RecordingDetails::rename(const QString& title) { launch(update({.title = title}), "renaming"); }
void RecordingDetails::describe(const QString& summary) {
  launch(update({.summary = summary}), "describing");
}
// Shared by rename and describe, which each fill in just one field. The recording held here isn't
// changed; a failure is announced by the signal, provided the pane still exists.
Task<> RecordingDetails::update(RecordingChanges changes) {
  const QPointer self(this);
  const bool isStored = co_await account_->recordings()->updateRecording(recording_.id, changes);
  if (!isStored && self) Q_EMIT updateFailed();
}

void RecordingDetails::retry() { open_->editing()->files().retry(); }
void RecordingDetails::retryPreparation() {
  launch(open_->editing()->files().retryNormalization(), "preparing a recording again");
}
// Does nothing when the session has no queue; the two methods below treat a missing storage the
// same way.
void RecordingDetails::retryUploads() {
  if (const auto& queue = account_->session()->state().recordingQueue)
    launch(queue->retryUploads(recording_.id), "uploading a recording again");
}
void RecordingDetails::download() {
  if (const auto& storage = account_->session()->state().storage)
    launch(storage->restore(recording_.id), "downloading a recording");
}
// Uses the storage's remove, the counterpart of the restore that download launches.
void RecordingDetails::cancelDownload() {
  if (const auto& storage = account_->session()->state().storage)
    launch(storage->remove(recording_.id), "leaving a recording in the cloud");
}
void RecordingDetails::reset() {
  launch(account_->podcastActions()->confirmReset(recording_), "resetting a recording");
}
void RecordingDetails::removeForGood() { account_->podcastActions()->removeForGood(recording_); }
