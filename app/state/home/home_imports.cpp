/*
 * Takes files from a drop or the picker to a recording or a multitrack preparation, and then shows
 * the result. Both ways sort the files into an ImportDropOutcome, and import() branches on its
 * kind: one file becomes a recording, several become tracks. Retrying a failed import goes its own
 * way, since it must also remove the old recording. The work runs in coroutines, and the account
 * can close during a wait, so several of them check a QPointer before they touch members again.
 */
#include "app/state/home/home_imports.h"

#include <QPointer>
#include <QScopeGuard>

#include "app/l10n/app_localizations.h"
#include "app/l10n/import_formats.h"
#include "app/services/engine/file_state.h"
#include "core/waiting/wait.h"
#include "packages/file_picker/file_picker.h"
#include "ui_kit/views/overlay/overlay_manager.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {
void tellError(const QString& message) { OrvoToast::show(message, {.type = OrvoToastType::Error}); }

void refuseFormat() {
  const auto refusal = ImportFormats::importUnsupportedFileTypeToast();
  OrvoToast::show(refusal.message, {.type = OrvoToastType::Error, .title = refusal.title});
}

/// Tracks are imported together or not at all.
void tellNoneImported(const QString& why) {
  OrvoToast::show(why, {.type = OrvoToastType::Error, .title = QStringLiteral("No file was imported")});
}

/// The preparation with these tracks that has become no recording, as soon as it is listed.
Task<MultitrackPreparation> freePreparation(std::shared_ptr<MultitrackCubit> multitrack,
                                            QList<PreparationSource> tracks) {
  SharedResult<MultitrackPreparation> found;
  // Holds a plain pointer to the cubit. The coroutine's own shared pointer keeps the cubit alive
  // until the search is over.
  const auto look = [found, tracks, all = multitrack.get()] {
    for (const MultitrackPreparation& each : all->preparations())
      if (!each.recordingId && each.sources == tracks) return found.set(each);
  };
  // Lives in the coroutine's frame, so the connection ends with the search, whether it succeeds or
  // fails.
  QObject listener;
  QObject::connect(multitrack.get(), &CubitBase::stateChanged, &listener, look);
  // Without a limit, a preparation that never gets listed would leave the caller waiting for good.
  // The TimedOut error reaches the catch in mixAgain(), which tells the user.
  const auto limit =
      SystemClock::instance().startTimer(30s, [found] { found.fail(std::make_exception_ptr(TimedOut())); });
  // The preparation may be listed already, and then no further change need come.
  look();
  co_return co_await found;
}

/// The user has no file of a mix that failed: shows its tracks, to be mixed again.
Task<> mixAgain(HomeSelection::Holders holders, std::shared_ptr<MultitrackCubit> multitrack,
                MultitrackPreparation mixed) {
  try {
    // The caller has made sure that recordingId is set. This has to come before the search, which
    // skips preparations that still have a recording.
    co_await holders.recordings->cancelCreation(*mixed.recordingId);  // Which frees the preparation.
    co_await multitrack->select(co_await freePreparation(multitrack, mixed.sources));
    holders.detailPane->clear();
    holders.navigation->navigateToMultitrack();
  } catch (const std::exception& error) {
    tellError("Failed to retry import: " + QString::fromUtf8(error.what()));
  }
}
}  // namespace

HomeImports::HomeImports(HomeSelection::Holders holders, Preferences& preferences,
                         std::shared_ptr<MultitrackCubit> multitrack)
    : holders_(std::move(holders)), pickerFolders_(preferences), multitrack_(std::move(multitrack)) {
  // Availability depends on the recordings alone, so their changes are passed on. The signal can
  // also come when the value is still the same.
  connect(holders_.recordings.get(), &CubitBase::stateChanged, this, &HomeImports::changed);
}

bool HomeImports::isAvailable() const { return !holders_.recordings->isImportStarting(); }
// Stricter than availability: work on a multitrack also holds back a new import, though the
// available property stays true.
bool HomeImports::isBusy() const {
  return !isAvailable() || multitrack_->isBusy() || multitrack_->isSaving();
}
bool HomeImports::acceptsDrops() const { return holders_.navigation->listsRecordings() && !isBusy(); }

// ---- Where files come from

void HomeImports::dropFiles(const QList<QUrl>& files) {
  // acceptsDrops() asks the same two questions as one. They are asked apart here so that each
  // refusal gets its own message.
  if (!holders_.navigation->listsRecordings())
    return void(OrvoToast::show("Go to Recordings to import a file."));
  if (isBusy()) return void(OrvoToast::show("An import is already starting."));
  const auto dropped = ImportDropOutcome::ofDrop(files);
  // Only these kinds are sure to have a path to take first. The other kinds leave the remembered
  // folder as it was.
  if (dropped.kind == ImportDropOutcome::Accepted || dropped.kind == ImportDropOutcome::Multiple)
    pickerFolders_.rememberFile(PickerScope::MediaImport, dropped.paths.first());
  launch(import(dropped, "drop"), "Import");
}

Task<QStringList> HomeImports::ask(bool several) {
  // Becomes null if the account closes while the picker is open.
  const QPointer<HomeImports> self(this);
  // Tests and sets the flag in one step. The guard that clears it is made further down, so a
  // second call that is turned away here doesn't clear the flag of the first.
  if (std::exchange(isAsking_, true)) co_return {};
  OverlayManager::instance().dismissAll();  // A question about the recording that was selected before.
  const auto done = qScopeGuard([self] {
    if (self) self->isAsking_ = false;
  });
  const auto folder = co_await pickerFolders_.resolve(PickerScope::MediaImport);
  if (!self) co_return {};
  const QStringList paths = co_await FilePicker::open(
      {.title = "Import recording", .folder = folder.value_or(QString()), .several = several});
  // The check for an empty list must come before first(), which needs an element.
  if (!self || paths.isEmpty()) co_return {};
  pickerFolders_.rememberFile(PickerScope::MediaImport, paths.first());
  co_return paths;
}

Task<> HomeImports::choose() {
  if (isBusy()) co_return;
  // An empty answer can also mean that this object is gone, so nothing of it is used in that case.
  const QStringList paths = co_await ask(true);
  if (!paths.isEmpty()) co_await import(ImportDropOutcome::of(paths), "picker");
}

Task<> HomeImports::importInPlaceOf(Recording failed, bool sameFile) {
  // Only a recording that was mixed from tracks has a preparation with a recordingId. It has no
  // single file to import again, so its tracks are shown instead.
  const auto mixed = MultitrackCubit::preparationOf(multitrack_->preparations(), failed.id);
  if (mixed.recordingId) co_return co_await mixAgain(holders_, multitrack_, mixed);
  const auto recordings = holders_.recordings;
  QString path = sameFile ? recordings->fileOfFailedImport(failed.id) : QString();
  // Opens the picker when another file is wanted, when the old path isn't known, or when the file
  // is no longer there.
  if (path.isEmpty() || !co_await FileState::of(path)) {
    const auto chosen = ImportDropOutcome::of(co_await ask(false));
    if (chosen.kind == ImportDropOutcome::Unsupported) refuseFormat();
    // Any outcome but one accepted file ends the retry and leaves the failed recording in place.
    if (chosen.kind != ImportDropOutcome::Accepted) co_return;
    path = chosen.paths.first();
  }
  try {
    const auto id =
        co_await recordings->createFromAudioFile(path, {.folderId = failed.folderId.value_or(QString())});
    // Deletes the failed recording only once the new one has an id. If the import throws or gives
    // no id, the user keeps the old entry and can try again.
    if (id) co_await recordings->deleteRecording(failed.id);
  } catch (const std::exception& error) {
    tellError("Failed to retry import: " + QString::fromUtf8(error.what()));
  }
}

// ---- What becomes of them

Task<> HomeImports::import(ImportDropOutcome chosen, QString source) {
  // The branches await inside the try, so an error from either import arrives in the catch below
  // and becomes a notice.
  try {
    switch (chosen.kind) {
      case ImportDropOutcome::Nothing:
        co_return;
      case ImportDropOutcome::OnlyFolders:
        co_return tellError("Drop a file, not a folder.");
      case ImportDropOutcome::Unsupported:
        co_return refuseFormat();
      case ImportDropOutcome::Accepted:
        co_return co_await startImport(chosen.paths.first(), source);
      case ImportDropOutcome::Multiple:
        co_return co_await startMultitrackImport(chosen.paths);
    }
  } catch (const std::exception& error) {
    tellError(AppLocalizations::importAudioError(QString::fromUtf8(error.what())));
  }
}

Task<> HomeImports::startImport(QString path, QString source) {
  // The recording belongs where the user is now, even if another section is shown by the time it comes.
  const QString folderId = holders_.navigation->folderId();
  // The same folder goes to the new recording and to showImported(), so the recording is stored
  // and shown in one place. If the user starts in folder A and moves to B meanwhile, it still
  // lands in A, and A is shown.
  co_await holders_.recordings->createFromAudioFile(
      path, {.analyticsSource = source,
             .onFirstVisible = [this, folderId](QString) { showImported(folderId); },
             .folderId = folderId,
             .mayWait = true});
}

void HomeImports::showImported(const QString& folderId) {
  // Pushed pages win over the selected recording in DetailPage::of(), so they would hide the new
  // one.
  holders_.detailPane->clear();
  if (folderId.isEmpty())
    holders_.navigation->showSelectedPodcast();
  else
    holders_.navigation->showSelectedPodcastIn(folderId);
}

Task<> HomeImports::startMultitrackImport(QStringList paths) {
  const QPointer<HomeImports> self(this);
  // A copy of its own keeps the cubit alive during the import, even if this object goes.
  const auto multitrack = multitrack_;
  // Checks the whole set before anything starts, so one bad file refuses them all.
  if (const auto refusal = PreparationService::validateFiles(paths)) co_return tellNoneImported(*refusal);
  CancellationSource source;
  const Cancellation cancellation = source.token();
  std::optional<QString> failure;
  {
    // Closing the notice cancels the import through the shared source. The inner block takes the
    // notice away before a failure or the finished page is shown.
    const OrvoLoadingToast notice("Importing multitrack files",
                                  {.onClose = [source]() mutable { source.cancel(); }});
    failure = co_await multitrack->importFiles(paths, cancellation);
  }
  if (!self) co_return;
  // Comes before the test for cancelling, so a failure is told even if the user has closed the
  // notice.
  if (failure) co_return tellNoneImported(*failure);
  // After a cancelled import the user stays on the page where they are.
  if (cancellation.isCancelled()) co_return;
  holders_.detailPane->clear();
  holders_.navigation->navigateToMultitrack();
}
