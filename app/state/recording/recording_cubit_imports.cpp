/*
 * Brings audio and video files into the library as new recordings, and goes on with imports that
 * an earlier run left unfinished. A new import is noted in the preferences as soon as the back end
 * has made its recording, and that note or a kept copy of the file is what a later run resumes
 * from. The recording's row may reach the local database after its import has failed or ended, so
 * changes to it wait in `waitingChanges_` until the list shows the row. `imports_` holds what runs
 * now; each coroutine that adds an import also removes it and then sets `ended()`, which
 * `cancelCreation` waits for.
 */
#include <QFileInfo>

#include "app/attachments/transfers/upload_failure_report.h"
#include "app/services/storage/video_source_store.h"
#include "app/state/recording/recording_cubit.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {
/// Begins the preference that names an upload which hasn't ended, also for the next start of the program. Its
/// value is the owner.
const QString kRunningUpload = QStringLiteral("running_upload_");

// The stage's number is the index, so the names must stand in the order of the enum's values, and
// a new stage needs a name here.
QString nameOf(RecordingImport::Stage stage) {
  static const char* const names[] = {"create", "transfer", "finalize"};
  return QLatin1String(names[int(stage)]);
}

constexpr std::chrono::seconds kBetweenResumptions{30};

/// The service can't be reached now, or is in trouble itself.
bool mayGoOnLater(std::exception_ptr failure) {
  // An exception_ptr can't be asked for its type, so it is thrown again and sorted by the
  // handlers.
  try {
    std::rethrow_exception(failure);
  } catch (const HttpFailure& error) {
    return error.isTemporary();
  } catch (const AuthHeadersUnavailable&) {
    return true;
  } catch (const TransferStalledException&) {
    return true;
  } catch (...) {
    // Anything else counts as final: `resumeImport` then marks the recording as failed instead of
    // trying again.
    return false;
  }
}

Task<> tellUploadFailed() {
  co_await UIHelpers::showConfirmActions<bool>(
      QStringLiteral("Upload failed"),
      QStringLiteral("That recording could not be uploaded. Check your connection and try again."),
      {{.label = QStringLiteral("OK"), .value = true, .isPrimary = true}});
}
}  // namespace

// Runs one import from the choice of the file to its end. A failure doesn't leave as an exception:
// it is kept in `failure`, told by `importFailed`, and the caller gets nothing.
Task<std::optional<QString>> RecordingCubit::createFromAudioFile(QString path,
                                                                 RecordingImportOptions options) {
  auto self = alive(this);
  const auto token = importSelection_.begin(options.onFirstVisible);
  if (path.isEmpty() || !database_) {
    importSelection_.end(token);
    co_return std::nullopt;
  }
  const auto import = newImport();
  imports_ << import;
  update([](RecordingState& state) {
    state.isLoading = true;
    state.error.reset();
  });
  std::exception_ptr failure;
  try {
    // The callback holds a plain pointer, so that it doesn't itself keep the import alive that it
    // is handed to. `shared_from_this` gives `importCreated` a share of its own.
    co_await import->run(path, [this, import = import.get(), token, options](QString) {
      return importCreated(import->shared_from_this(), token, options);
    });
  } catch (const std::exception&) {
    failure = std::current_exception();
  }
  // Without a recording, or after a cancellation, there is nothing left to select. A failed import
  // that has a recording only loses its notice, and a successful one keeps its claim, as its row
  // may still be on the way.
  if (import->recordingId().isEmpty() || import->isCancelled())
    importSelection_.end(token);
  else if (failure)
    importSelection_.stopNotice(token);
  // Awaited while the import is still in `imports_`, so `cancelCreation` also waits for the
  // failure to be dealt with.
  if (failure && !import->isCancelled()) co_await importFailed(import, token, path, failure);
  if (!failure && !options.analyticsSource.isEmpty())
    services_.analytics.fileImported(import->source()->chosenExtension, options.analyticsSource);
  // After a failure the note stays until `writeWhatWaited` hands on the failed status. If the
  // program ends before that, the next run still finds the recording.
  if (!failure) services_.preferences.remove(kRunningUpload + import->recordingId());
  // Removed before `ended()` is set, so that whoever wakes up no longer finds it with `importOf`.
  imports_.removeOne(import);
  import->ended().set();
  co_return failure ? std::nullopt : std::optional(import->recordingId());
}

// Ties the import to the account that is open now. Database and owner are copied into the music
// callback, which therefore stays with that account even if another one is opened before it runs.
std::shared_ptr<RecordingImport> RecordingCubit::newImport() {
  return std::make_shared<RecordingImport>(RecordingImport::Setup{
      .uploads = services_.uploads,
      .files = files(),
      .recordings = RecordingRepository(database_),
      .progress = uploadProgress_,
      .clock = services_.clock,
      .detectMusic = [detect = services_.detectMusic, database = database_,
                      owner = session_->getUserId().value_or("")](QString recordingId, QString file) {
        // The service is optional, and calling an empty std::function would throw.
        if (detect) detect(database, owner, recordingId, file);
      }});
}

Task<> RecordingCubit::importCreated(std::shared_ptr<RecordingImport> import, ImportSelection::Token token,
                                     RecordingImportOptions options) {
  auto self = alive(this);
  const QString id = import->recordingId();
  // Loading ends here, when the recording exists, and not when its file has been sent.
  update([](RecordingState& state) { state.isLoading = false; });
  // The row may not be in the local database yet, so the folder waits for `writeWhatWaited`.
  if (!options.folderId.isEmpty()) waitingChanges_[id].folderId = options.folderId;
  // Written before `onCreated` is waited for, so that an end of the program during that wait
  // leaves a trace. The owner as value lets `resumeImportsOf` pick only the open account's
  // uploads.
  services_.preferences.setText(kRunningUpload + id, session_->getUserId().value_or(QString()));
  importSelection_.target(token, id);
  uploadStatus_.follow(id);
  if (const auto video = import->source()->videoPath)
    VideoSourceStore(services_.preferences).save(id, *video);
  if (options.onCreated) co_await options.onCreated(id);
}

// Tells of a failure in one of two ways. A refused file gets a toast and its recording is removed;
// any other failure gets a dialog and its recording stays, marked as failed.
Task<> RecordingCubit::importFailed(std::shared_ptr<RecordingImport> import, ImportSelection::Token token,
                                    QString path, std::exception_ptr failure) {
  auto self = alive(this);
  const QString id = import->recordingId();
  if (uploadStatus_.followed() == id) uploadStatus_.stop();
  // When the file went while it was sent, that is what the user has to know.
  const auto& source = import->source();
  // `source` is null when the import failed before it had one. Then the original failure counts.
  const bool isGone = source && !QFileInfo::exists(source->path);
  std::optional<ImportRefused> refusal;
  try {
    // Thrown inside the try, so that a missing file takes the same path as any other refusal. A
    // broken transfer whose file has been deleted is thus told as a missing file.
    if (isGone) throw ImportRefused::missing(path);
    std::rethrow_exception(failure);
  } catch (const ImportRefused& error) {
    refusal = error;
  } catch (const std::exception& error) {
    AppLogger::error("Upload failed", error);
  }
  if (refusal) {
    importSelection_.end(token);  // Its recording only comes to be removed.
    refuse(path, *refusal);
    // Not awaited: `removeImport` may wait up to 30 s for the row, and the import's end shouldn't.
    if (!id.isEmpty()) launch(removeImport(id), "Failed to remove a refused import");
    co_return;
  }
  update([](RecordingState& state) {
    state.isLoading = false;
    state.error = QStringLiteral("Upload failed");
  });
  // During maintenance the failure is neither reported nor shown in a dialog. The error in the
  // state is set all the same.
  if (!services_.maintenance.isActive()) {
    reportUploadFailure(nameOf(import->stage()),
                        {.error = failure,
                         .fileSizeBytes = source ? std::optional(source->bytes) : std::nullopt,
                         .extension = importExtensionOf(path),
                         .recordingId = id.isEmpty() ? std::nullopt : std::optional(id)});
    // Nobody waits for the answer: the import's end doesn't depend on it.
    launch(tellUploadFailed(), "Failed to tell of a failed upload");
  }
  // Without an id the back end made no recording, so there is no row to mark.
  if (id.isEmpty()) co_return;
  co_await uploadFailed(id);
}

void RecordingCubit::refuse(const QString& path, const ImportRefused& refusal) {
  AppLogger::error("Import refused: " + refusal.reason);
  // A refusal without a cause is reported as a warning only. With a cause, the level is left to
  // the report's default.
  reportUploadFailure(refusal.reason,
                      {.error = refusal.cause,
                       .extension = importExtensionOf(path),
                       .level = refusal.cause ? std::nullopt : std::optional(ReportLevel::Warning)});
  update([&](RecordingState& state) {
    state.isLoading = false;
    state.error = QString::fromUtf8(refusal.what());
  });
  OrvoToast::show(refusal.detail, {.type = OrvoToastType::Error, .title = refusal.title});
}

// Writes the waiting changes of those recordings that the list now holds; the others go on
// waiting. Calling it again is harmless, since each entry is taken out before it is written.
void RecordingCubit::writeWhatWaited() {
  if (waitingChanges_.isEmpty()) return;
  for (const Recording& recording : state().watchedPodcasts) {
    const auto waiting = waitingChanges_.constFind(recording.id);
    if (waiting == waitingChanges_.cend()) continue;
    // Copied first, because the erase makes the iterator invalid.
    RecordingChanges changes = *waiting;
    waitingChanges_.erase(waiting);
    // Tested before the status may be dropped below, so the note goes in both cases: when the
    // failure is written and when the file turns out to have arrived.
    if (changes.status) services_.preferences.remove(kRunningUpload + recording.id);
    // It arrived after all.
    if (importStepOf(recording.status) > 0) changes.status.reset();
    launch(RecordingRepository(database_).update(recording.id, changes), "Failed to update a new recording");
  }
}

Task<> RecordingCubit::cancelCreation(QString recordingId) {
  auto self = alive(this);
  const auto import = importOf(recordingId);
  if (import) import->cancel(QStringLiteral("Podcast creation cancelled"));
  if (uploadStatus_.followed() == recordingId) uploadStatus_.stop();
  // The running import has to be over before its recording is deleted. Without one in this
  // program, only the removal is left to do.
  if (import) co_await import->ended();
  co_await removeImport(recordingId);
}

/// The back end hears of it through the recording's row, which may still be on its way.
Task<> RecordingCubit::removeImport(QString recordingId) {
  auto self = alive(this);
  try {
    // A timeout is logged and the deletion tried anyway. A failure of the deletion itself goes on
    // to the caller.
    co_await waitForPodcastInList(recordingId);
  } catch (const std::exception& error) {
    AppLogger::warning("The row of a removed import hasn't come", error);
  }
  co_await deletePermanently(recordingId);
  if (selectedPodcast().id == recordingId) resetSelectedPodcast();
}

// As long as the preference exists, `resumeImportsOf` would take up the recording again.
void RecordingCubit::forgetImport(const QString& recordingId) {
  services_.preferences.remove(kRunningUpload + recordingId);
  VideoSourceStore(services_.preferences).clear(recordingId);
}

/// What the program's end broke off goes on once the back end can be asked what it has.
void RecordingCubit::resumeImports() {
  // Returning here leaves the flag unset, so a later call can still start the resumption once
  // account, connection and files are ready.
  if (importsAreResumed_ || !database_ || !database_->status().state().connected) return;
  const auto userId = session_->getUserId();
  const auto files = this->files();
  if (!userId || !files) return;
  // Set before the launch, so that a call during the asynchronous work doesn't begin a second
  // round.
  importsAreResumed_ = true;
  launch(resumeImportsOf(*userId, files), "Failed to go on with imports");
}

Task<> RecordingCubit::resumeImportsOf(QString userId, std::shared_ptr<RecordingFiles> files) {
  auto self = alive(this);
  const auto database = database_;
  QHash<QString, QString> copies = co_await files->unfinishedImports();
  // The account may have changed during the wait, and the copies found belong to the earlier one.
  if (database != database_ || isClosed()) co_return;
  // "running_upload_d" gives "d". `operator[]` keeps the path of a copy that was found and
  // otherwise adds an empty one, so an upload whose file was never kept is taken up, too.
  for (const QString& key : services_.preferences.keys(kRunningUpload))
    if (services_.preferences.text(key) == userId) copies[key.mid(kRunningUpload.size())];
  for (auto copy = copies.cbegin(); copy != copies.cend(); ++copy)
    if (!importOf(copy.key()))
      launch(resumeImport(copy.key(), copy.value()), "Failed to go on with an import");
}

// `copy` is empty when only the preference knew of the upload.
Task<> RecordingCubit::resumeImport(QString recordingId, QString copy) {
  auto self = alive(this);
  const auto import = newImport();
  imports_ << import;
  std::exception_ptr failure;
  try {
    co_await import->resume(recordingId, copy);
  } catch (const std::exception& error) {
    failure = std::current_exception();
    AppLogger::warning("The import of " + recordingId + " doesn't go on", error);
  }
  if (failure && mayGoOnLater(failure)) {
    // The copy may be all that is left of the file.
    importsRetry_ = services_.clock.startTimer(kBetweenResumptions, [this] {
      // `resumeImports` would return at once with the flag still set. The new round looks at
      // everything unfinished again and passes over what is in `imports_`.
      importsAreResumed_ = false;
      resumeImports();
    });
  } else if (!import->isCancelled()) {
    // Only a final failure gets here; the recording is marked and its copy dropped.
    if (failure) co_await uploadFailed(recordingId);
    services_.preferences.remove(kRunningUpload + recordingId);
  }
  imports_.removeOne(import);
  import->ended().set();
}

std::shared_ptr<RecordingImport> RecordingCubit::importOf(const QString& recordingId) const {
  for (const auto& import : imports_)
    if (import->recordingId() == recordingId) return import;
  return nullptr;
}

/// What still runs belongs to an account that is closed.
void RecordingCubit::cancelImports(const QString& reason) {
  // Only asks the imports to stop. Their own coroutines take them out of the list.
  importSelection_.end();
  for (const auto& import : imports_) import->cancel(reason);
  // These changes must not be written to the database of the account that is opened next.
  waitingChanges_.clear();
  uploadStatus_.stop();
}

// ---- How far uploads are

bool RecordingCubit::isUploadingHere(const QString& recordingId) const {
  // True until the import's failure has been dealt with, too, but not between two attempts to
  // resume it.
  return importOf(recordingId) != nullptr;
}

/// The back end would notice only hours later.
Task<> RecordingCubit::uploadFailed(QString recordingId) {
  auto self = alive(this);
  // Joins what already waits for this recording: with a folder waiting, folder and status are
  // written in one update.
  waitingChanges_[recordingId].status = RecordingStatus::UploadFailed;
  // The row may be in the list already. If not, the status waits for it.
  writeWhatWaited();
  if (const auto files = this->files())
    co_await launch(files->importFailed(recordingId), "Failed to drop an import");
}

/// Follows the shown recording's upload, also one from another device.
void RecordingCubit::followUploadOf(const Recording& recording) {
  // Begins when the row says uploading and it isn't followed yet. Ends when the row says something
  // else, except while this program still runs the import.
  const bool isFollowed = uploadStatus_.followed() == recording.id;
  if (recording.status == RecordingStatus::Uploading && !isFollowed)
    uploadStatus_.follow(recording.id);
  else if (recording.status != RecordingStatus::Uploading && isFollowed && !isUploadingHere(recording.id))
    uploadStatus_.stop();
}
