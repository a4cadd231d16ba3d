/*
 * Takes the imports of one account from a note kept in the preferences to a settled outcome. An
 * import writes its note first, is listed in `running_` while it runs, and is tried again while
 * its failure may pass. What then has to reach the recording's row goes through applyNote(), which
 * takes turns in `rows_` and leaves the note in place as long as there is no row. resume() starts
 * from these notes and the copies of an earlier run. After close() the notes stay, and code that
 * wakes from a wait checks `closed_` before it writes to rows.
 */
#include "app/state/recording/recording_imports.h"

#include "app/attachments/transfers/upload_connection.h"
#include "app/attachments/transfers/upload_failure_report.h"
#include "app/services/storage/video_source_store.h"
#include "core/files/disk_full.h"
#include "core/files/waiting_for_room.h"
#include "core/values/new_id.h"
#include "core/waiting/failure.h"

namespace {

using Outcome = ImportNote::Outcome;

// Used for both kinds of retry: the loop in import() and the timer that resumeOne() sets.
constexpr std::chrono::seconds kBetweenResumptions{30};
/// Before a recording's id: the preference that names the file of its failed import.
const QString kFailedFile = QStringLiteral("failed_import_");

// Finalize is also called "transfer"; just a failure before the recording was made is told apart.
QString nameOf(RecordingImport::Stage stage) {
  return stage == RecordingImport::Stage::Create ? QStringLiteral("create") : QStringLiteral("transfer");
}

// A refusal without a cause is reported as a warning. With one, the level is left open and the
// cause goes along.
void reportRefusal(const ImportRefused& refusal, const QString& path) {
  AppLogger::error("Import refused: " + refusal.title);  // Its detail may name the file.
  reportUploadFailure(refusal.reason,
                      {.error = refusal.cause,
                       .extension = importExtensionOf(path),
                       .level = refusal.cause ? std::nullopt : std::optional(ReportLevel::Warning)});
}

}  // namespace

// Lists an import for as long as the coroutine that holds this runs, so that every way out of it,
// an exception included, takes it off the list again.
class RecordingImports::Running {
 public:
  Running(RecordingImports& imports, std::shared_ptr<RecordingImport> import)
      : import(std::move(import)), imports_(imports) {
    imports_.running_ << this->import;
  }
  ~Running() {
    // Off the list before `ended()` is set: remove() waits for that, and whoever it wakes must no
    // longer find the import running.
    imports_.running_.removeOne(import);
    import->ended().set();
  }
  Running(const Running&) = delete;

  const std::shared_ptr<RecordingImport> import;

 private:
  // Stays valid because import() and resumeOne() declare `self` before their Running, so the owner
  // is let go after it.
  RecordingImports& imports_;
};

std::shared_ptr<RecordingImport> RecordingImports::running(const QString& recordingId) const {
  for (const auto& import : running_)
    if (import->recordingId() == recordingId) return import;
  return nullptr;
}

RecordingImports::RecordingImports(Setup setup)
    : setup_(std::move(setup)), notes_(setup_.preferences, setup_.ownerId) {}

// A note that is still Waiting starts with asking for the recording. With any other outcome that
// step is skipped, and the import begins with the transfer.
std::shared_ptr<RecordingImport> RecordingImports::make(const QString& recordingId, const ImportNote& what,
                                                        RecordingImport::Created onCreated) {
  return std::make_shared<RecordingImport>(
      setup_.each, NewRecording{recordingId, what.title},
      [this, onCreated](QString id) { return created(id, onCreated); },
      what.outcome == Outcome::Waiting ? RecordingImport::Stage::Create : RecordingImport::Stage::Transfer);
}

// ---- New imports

Task<> RecordingImports::import(QString recordingId, ImportNote what, RecordingImport::Created onCreated,
                                Waiting onWaiting) {
  // Keeps this object alive over the waits below, even if its owner lets it go meanwhile.
  const auto self = shared_from_this();
  const auto before = notes_.of(recordingId);
  // A note that says Running means that the recording was made before, as when `importAgain`
  // starts the file over. Going back to Waiting would ask for it a second time.
  what.outcome = before && before->outcome == Outcome::Running ? Outcome::Running : Outcome::Waiting;
  // "talk.v2.mp3" becomes "talk.v2": only the last extension goes.
  if (what.title.isEmpty()) what.title = QFileInfo(what.path).completeBaseName();
  // Kept before the first wait, so that a program that ends during the import leaves something for
  // resumeAll() to find.
  notes_.keep(recordingId, what);
  const Running running(*this, make(recordingId, what, onCreated));
  const auto import = running.import;
  bool isTold = false;
  // Before the recording is made, a failure is final unless the caller gave `onWaiting`. A missing
  // file is worth another try only once the caller was told of the wait, since the file may come
  // back.
  const auto mayGoOn = [&](const std::exception_ptr& failure) {
    if (import->stage() == RecordingImport::Stage::Create && !onWaiting) return false;
    return mayGoOnLater(failure) || (isTold && failureAs<UploadFileMissing>(failure));
  };
  auto failure = co_await failureOf(import->run(what.path));
  while (failure && mayGoOn(failure)) {
    AppLogger::warning("An import waits " + recordingId, textOf(failure));
    if (isDiskFull(failure)) waitingForRoom().emit();
    // The exchange is reached only in the Create stage, so `onWaiting` is called at most once, and
    // not used up by a wait during the transfer. It can't be empty here, as mayGoOn() has refused
    // that case.
    if (import->stage() == RecordingImport::Stage::Create && !std::exchange(isTold, true))
      onWaiting(import->hasCopy());
    failure = co_await failureOf(import->goOnAfter(kBetweenResumptions));
  }
  // Comes before the outcome is noted and before fail(), so a cancelled import keeps its note: the
  // next run goes on with it, or remove() finishes its own work.
  if (import->isCancelled()) throw Cancelled(QStringLiteral("The import was broken off"));
  if (import->stage() == RecordingImport::Stage::Finalize) {
    noteOutcome(recordingId, Outcome::Uploaded);
    recordingsChanged();
  }
  if (failure) co_await fail(import, what.path, failure);
}

Task<> RecordingImports::created(QString recordingId, RecordingImport::Created onCreated) {
  const auto self = shared_from_this();
  if (!notes_.of(recordingId)) notes_.keep(recordingId, {});  // Signed out: the next run gives it up.
  // Only Waiting moves on. A note that says Removed by now must stay so, or the deletion would be
  // lost.
  notes_.change(recordingId, [](ImportNote& note) {
    if (note.outcome == Outcome::Waiting) note.outcome = Outcome::Running;
  });
  // The note says Running already, so the next run goes straight to the transfer.
  if (closed_) co_return;
  const QString path = notes_.of(recordingId)->path;
  if (isVideo(path)) VideoSourceStore(setup_.preferences).save(recordingId, path);
  recordingsChanged();  // The row may have been faster than the service's answer.
  if (onCreated) co_await onCreated(recordingId);
}

/// Reports it, clears it away, and throws what the user has to know of it.
Task<> RecordingImports::fail(std::shared_ptr<RecordingImport> import, QString path,
                              std::exception_ptr failure) {
  const QString id = import->recordingId();
  const bool isMade = import->stage() != RecordingImport::Stage::Create;
  const auto& source = import->source();
  // When neither the source nor a copy exists any more, whatever failed is replaced by a refusal
  // for the missing file. A recording that was made is then removed instead of being marked as
  // failed.
  if (source && !import->hasCopy() && !co_await FileState::of(source->file.path))
    failure = std::make_exception_ptr(ImportRefused::missing(path));
  bool isRefused = false;
  try {
    std::rethrow_exception(failure);
  } catch (const ImportRefused& refusal) {
    isRefused = true;
    reportRefusal(refusal, path);
  } catch (const std::exception& error) {
    AppLogger::error("Upload failed", error);
    // During maintenance the failure is logged but not reported.
    if (!setup_.maintenance.isActive())
      reportUploadFailure(nameOf(import->stage()),
                          {.error = failure,
                           .fileSizeBytes = source ? std::optional(source->file.bytes) : std::nullopt,
                           .extension = importExtensionOf(path),
                           .recordingId = isMade ? std::optional(id) : std::nullopt});
  }
  // From here on notes, copies and rows would change. After close() they are left to the next run,
  // and the caller still gets the failure.
  if (closed_) std::rethrow_exception(failure);
  if (!isMade) {
    // A note that says Removed outlives this import: should the row turn up, applyNoteInTurn()
    // deletes it. After a definite failure no row is expected, and the note can go.
    if (mayGoOnLater(failure))
      noteOutcome(id, Outcome::Removed);  // It may be made nevertheless, and only the answer was lost.
    else
      notes_.forget(id);
    if (const auto files = setup_.each.files()) launch(files->importFailed(id), "Failed to drop an import");
  } else if (isRefused) {
    // Awaiting it here would never end: the Running that it waits for belongs to import(), which
    // in turn waits for this method.
    launch(remove(id), "Failed to remove a refused import");  // It waits for this import's end.
  } else {
    // The path gets a preference of its own, because noteOutcome() drops it from the note.
    rememberFile(id, path);
    import->abortJob();
    co_await markUploadFailed(id);
  }
  std::rethrow_exception(failure);
}

QString RecordingImports::fileOfFailed(const QString& recordingId) const {
  return setup_.preferences.text(kFailedFile + recordingId).value_or(QString());
}

void RecordingImports::rememberFile(const QString& recordingId, const QString& path) {
  setup_.preferences.setText(kFailedFile + recordingId, path);
}

/// A removal is the last word.
void RecordingImports::noteOutcome(const QString& recordingId, Outcome outcome) {
  // Title and path go with the old note; the folder stays, as the row may not have it yet.
  notes_.change(recordingId, [&](ImportNote& note) {
    if (note.outcome != Outcome::Removed) note = {.outcome = outcome, .folderId = note.folderId};
  });
}

// ---- Imports of an earlier run

void RecordingImports::resume() {
  // May be called at any time: until the database is connected and the files are there, it returns
  // without setting `isResumed_`, so a later call tries again.
  if (closed_ || isResumed_ || !setup_.database->status().state().connected) return;
  const auto files = setup_.each.files();
  if (!files) return;
  isResumed_ = true;
  recordingsChanged();
  launch(resumeAll(files), "Failed to go on with imports");
}

Task<> RecordingImports::resumeAll(std::shared_ptr<RecordingFiles> files) {
  const auto self = shared_from_this();
  QSet<QString> ofThisRun;
  // Taken before the first wait. An import of this run may end during the waits, and its copy or
  // note would then look like one left behind. Those that begin meanwhile are caught by
  // isRunning() below.
  for (const auto& import : running_) ofThisRun << import->recordingId();
  QHash<QString, QString> copies = co_await files->unfinishedImports();
  co_await nextTurn();  // Who owns this may still be in the making.
  if (closed_) co_return;
  const auto notes = notes_.all();
  for (const auto& [id, note] : notes.asKeyValueRange()) {
    if (note.outcome == Outcome::Removed) copies.remove(id);
    // An import that ended before its copy was made is known by its note alone. It joins with an
    // empty copy, and resumeOne() then looks for the original file.
    if (note.isUnderWay() && !copies.contains(id)) copies.insert(id, {});
  }
  for (const auto& [id, copy] : copies.asKeyValueRange())
    if (!ofThisRun.contains(id) && !isRunning(id))
      launch(resumeOne(id, copy), "Failed to go on with an import");
  // "failed_import_r1" is cut to "r1"; without a row of that id the preference goes.
  for (const QString& key : setup_.preferences.keys(kFailedFile))  // Another computer may have deleted it.
    if (!co_await setup_.each.recordings.getById(key.mid(kFailedFile.size()))) setup_.preferences.remove(key);
}

Task<> RecordingImports::resumeOne(QString recordingId, QString copy) {
  const auto self = shared_from_this();
  // A copy may have no note. The import then goes on with an empty one.
  const ImportNote what = notes_.of(recordingId).value_or(ImportNote());
  const Running running(*this, make(recordingId, what, {}));
  const auto import = running.import;
  if (!copy.isEmpty() && !co_await FileState::of(copy)) copy.clear();  // The program ended while it copied.
  // With no copy but the original in place, the import starts over, with the title and folder of
  // its note. It may have been cancelled while the file was looked for.
  if (copy.isEmpty() && co_await FileState::of(what.path)) {
    if (!import->isCancelled()) setup_.importAgain(recordingId, what);
    co_return;
  }
  const auto failure = co_await failureOf(import->resume(copy));
  if (import->isCancelled()) co_return;
  if (failure) AppLogger::warning("The import of " + recordingId + " doesn't go on", textOf(failure));
  const bool isMissing = failureAs<UploadFileMissing>(failure) && !what.path.isEmpty();
  // Resuming repeats every 30 seconds while the file is missing, but each path is announced once.
  if (isMissing && !missing_.contains(what.path)) {
    missing_ << what.path;
    setup_.waitsForFile(what.path);
  }
  if (import->stage() == RecordingImport::Stage::Finalize) {
    noteOutcome(recordingId, Outcome::Uploaded);
    recordingsChanged();
  } else if (isMissing || mayGoOnLater(failure)) {  // The copy may be all that is left of the file.
    if (isDiskFull(failure)) waitingForRoom().emit();
    // One timer serves all imports that wait. It clears `isResumed_` first, since resume() would
    // otherwise return at once; resumeAll() skips those that run by then.
    nextResumption_ = setup_.each.clock.startTimer(kBetweenResumptions, [this] {
      isResumed_ = false;
      resume();
    });
  } else {
    import->abortJob();
    if (!what.path.isEmpty()) rememberFile(recordingId, what.path);
    co_await markUploadFailed(recordingId);
  }
}

void RecordingImports::close(Ending ending) {
  // Set before the imports are cancelled, so that whatever wakes up from that finds it.
  closed_ = true;
  nextResumption_.reset();
  if (ending == Ending::OfTheSession)
    for (const QString& key : setup_.preferences.keys(kFailedFile)) setup_.preferences.remove(key);
  // Goes through a copy of the list, because an import that ends takes itself out of `running_`.
  for (const auto& import : QList(running_)) import->cancel(OrvoApiService::leftForLater());
}

// ---- Rows

void RecordingImports::recordingsChanged() {
  const auto notes = notes_.all();
  for (const auto& [id, note] : notes.asKeyValueRange())
    if (note.waitsForRow()) launch(applyNote(id), "Failed to update a new recording");
}

Task<> RecordingImports::markUploadFailed(QString recordingId) {
  const auto self = shared_from_this();
  noteOutcome(recordingId, Outcome::Failed);
  try {
    if (const auto files = closed_ ? nullptr : setup_.each.files())
      launch(files->importFailed(recordingId), "Failed to drop an import");
    // The note passed along is for a recording that has none here, such as one whose import wasn't
    // started by this object.
    co_await applyNote(recordingId, ImportNote{.outcome = Outcome::Failed});
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to flip recording " + recordingId + " to uploadFailed", error);
  }
}

Task<> RecordingImports::applyNote(QString recordingId, std::optional<ImportNote> withoutNote) {
  return rows_.run(
      [=, self = shared_from_this()] { return self->applyNoteInTurn(recordingId, withoutNote); });
}

// To be run inside `rows_`, so that two notes for one row aren't written at once.
Task<> RecordingImports::applyNoteInTurn(QString recordingId, std::optional<ImportNote> withoutNote) {
  if (closed_) co_return;
  const auto row = co_await setup_.each.recordings.getById(recordingId);
  if (closed_ || !row) co_return;  // The next run finds the note.
  // Read after the wait for the row, as the outcome may have changed since this was queued.
  const auto kept = notes_.of(recordingId);
  const auto note = kept ? kept : withoutNote;
  if (!note) co_return;
  if (note->outcome == Outcome::Removed) {
    // Already has its turn in `rows_`, so it calls removeInTurn() and not remove(). While the
    // import runs or the files aren't there, the note stays for a later call.
    if (!isRunning(recordingId) && setup_.each.files()) co_await removeInTurn(recordingId);
    co_return;
  }
  RecordingChanges changes;
  if (!note->folderId.isEmpty()) changes.folderId = note->folderId;
  // With any other status it has failed already, or its file has arrived after all.
  const bool isAwaited = row->status == RecordingStatus::Pending || row->status == RecordingStatus::Uploading;
  if (note->outcome == Outcome::Failed && isAwaited) changes.status = RecordingStatus::UploadFailed;
  co_await setup_.each.recordings.update(recordingId, changes);
  if (closed_) co_return;

  // The note may have changed during the update, say from Uploaded to Removed, and forgetting it
  // would lose the deletion. So it goes only if its outcome is the same and settled. Otherwise
  // just the folder is cleared: it is in the row now, and writing it again later could undo a move
  // by the user.
  const auto now = notes_.of(recordingId);
  if (now && now->outcome == note->outcome && !now->isUnderWay())
    notes_.forget(recordingId);
  else
    notes_.change(recordingId, [](ImportNote& note) { note.folderId.clear(); });
}

Task<> RecordingImports::remove(QString recordingId) {
  const auto self = shared_from_this();
  // Noted before the wait, so that the deletion is still carried out by a later run if this one
  // ends first.
  noteOutcome(recordingId, Outcome::Removed);
  if (const auto import = running(recordingId)) {
    import->cancel(QStringLiteral("Podcast creation cancelled"));
    co_await import->ended();
    import->abortJob();
  }
  co_await rows_.run([&] { return removeInTurn(recordingId); });
}

// To be run inside `rows_`. With a note but no row, it drops the copy and keeps the note, which
// deletes the row once it comes.
Task<> RecordingImports::removeInTurn(QString recordingId) {
  const auto files = closed_ ? nullptr : setup_.each.files();
  if (!files) throw std::runtime_error("File sync must be ready before permanent deletion");
  VideoSourceStore(setup_.preferences).clear(recordingId);
  // The back end hears of a deletion through the row. Deleted before it is here, it would still come.
  if (notes_.of(recordingId) && !co_await setup_.each.recordings.getById(recordingId))
    co_return co_await files->importFailed(recordingId);
  // The note is forgotten after this has succeeded. If it throws, the note is still there for
  // another attempt.
  co_await files->permanentlyDeleteRecording(recordingId);
  notes_.forget(recordingId);
  setup_.preferences.remove(kFailedFile + recordingId);
  co_await setup_.each.recordings.deleteEarlyMusic(recordingId);
}
