/*
 * Keeps the state that recording views show and runs the user's actions on recordings. Database
 * watches feed the list and the selected recording into that state; most actions only write
 * through a repository, and the watches bring the result back. What belongs to an account, namely
 * the watches and the import runner, is built in accountChanged() and taken down in
 * leaveAccount(), so imports_ is null without an account database. An import runs through
 * createFromAudioFile(), then importCreated(), and is selected by selectArrival() once its row is
 * in the list.
 */
#include "app/state/recording/recording_cubit.h"

#include "app/l10n/out_of_space.h"
#include "app/repositories/orvo_repository.h"
#include "app/repositories/people/recording_contact_repository.h"
#include "app/services/config/app_config.h"
#include "app/services/engine/imports/early_music_detection_service.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/storage/app_paths.h"
#include "app/state/recording/queued_recording_files.h"
#include "app/state/selection/multi_selection.h"
#include "app/state/trash/recovering.h"
#include "bridge/handles/orvo_editor_handle.h"
#include "core/files/disk_full.h"
#include "core/http/http_client.h"
#include "core/values/in_quotes.h"
#include "core/waiting/failure.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/speech.h"

namespace {

// How long waitForPodcastInList() waits before it fails with TimedOut.
constexpr std::chrono::seconds kListLimit{30};

/// Stays until the user has read it.
Task<> tell(QString title, QString detail) {
  co_await UIHelpers::showConfirmActions<bool>(
      title, detail, {{.label = QStringLiteral("OK"), .value = true, .isPrimary = true}});
}

Task<> tellUploadFailed(bool isDiskFull) {
  return isDiskFull ? tell(QString::fromUtf8(kOutOfSpaceTitle),
                           QStringLiteral("Free up space, then import that recording again."))
                    : tell(QStringLiteral("Upload failed"),
                           QStringLiteral(
                               "That recording could not be uploaded. Check your connection and try again."));
}

// `until` is the rest of the sentence and so begins with a space. Only the last extension is cut
// off: "/a/talk.final.mp3" is shown as "talk.final".
void tellOfWaiting(const QString& path, const QString& until) {
  OrvoToast::show(inQuotes(QFileInfo(path).completeBaseName()) + until,
                  {.title = QStringLiteral("Import waits")});
}

/// For who doesn't see it in the list.
void sayWhatIsReady(const QHash<QString, QDateTime>& underWay, const SharedList<Recording>& now) {
  // `underWay` is the map from before this list, so a Ready recording found in it has finished
  // since. With an empty map nothing can have finished, as with the first list after an account
  // change.
  if (underWay.isEmpty()) return;
  for (const Recording& recording : now)
    if (recording.status == RecordingStatus::Ready && underWay.contains(recording.id))
      Speech::say(inQuotes(recording.title) + QStringLiteral(" is ready"));
}

// Reads first and writes after, so two of these at once could both see the same answer.
// toggleHost() therefore lets them run one at a time.
Task<> toggleHostInTurn(RecordingContactRepository hosts, QString ownerId, QString contactId,
                        QString recordingId) {
  if (co_await hosts.isHost(contactId, recordingId))
    co_await hosts.removeHost(contactId, recordingId);
  else
    co_await hosts.addHost(contactId, ownerId, recordingId);
}

/// No list holds a selected recording that is in the trash, so its import's step is looked at here.
void followStepInTrash(RecordingState& state, ImportStepClock& steps) {
  if (state.selectedPodcast && !state.find(state.selectedPodcast->id))
    state.importStepStartedAt = steps.observe(*state.selectedPodcast);
}

/// Somebody may have recovered it since it was chosen, perhaps on another computer.
Task<> removeIfInTrash(RecordingRepository recordings, QString id, std::function<Task<>(QString)> remove) {
  // Reads the row afresh instead of relying on the list. A recording that is gone or no longer in
  // the trash is skipped without an error, so act() and actOnAll() count it as done.
  const auto recording = co_await recordings.getById(id);
  if (recording && recording->isDeleted()) co_await remove(id);
}

}  // namespace

// The token callbacks hold `auth` by reference, so the session must outlive the services returned
// here.
RecordingCubit::Services RecordingCubit::defaultServices(AuthSession& auth, Preferences& preferences) {
  return {.auth = auth,
          .analytics = AnalyticsService::instance(),
          .maintenance = BackendMaintenance::instance(),
          .preferences = preferences,
          .clock = SystemClock::instance(),
          .uploads = OrvoApiService(
              {.address = &AppConfig::presignUrl, .token = [&auth] { return auth.accessToken(); }}),
          .files = [](const PowerSyncState& account) -> std::shared_ptr<RecordingFiles> {
            // Null until the account has both services, which may be some time after its database
            // opened. Callers must cope with null and ask again later.
            if (!account.orvoQueue || !account.recordingAttachmentSyncService) return nullptr;
            return std::make_shared<QueuedRecordingFiles>(account.orvoQueue,
                                                          account.recordingAttachmentSyncService);
          },
          .detectMusic =
              [](auto database, QString ownerId, QString recordingId, QString file) {
                EarlyMusicDetectionService(std::make_shared<RecordingRepository>(database))
                    .run(ownerId, recordingId, file);
              },
          .clearPendingSaves = EditorSavedFilesWriter::clearPendingForRecording};
}

RecordingCubit::RecordingCubit(std::shared_ptr<PowerSyncCubit> session, Services services)
    : session_(session),
      account_(std::move(session)),
      services_(std::move(services)),
      steps_(services_.clock),
      importSelection_(services_.clock,
                       {.startingChanged =
                            [this](bool starting) {
                              update([&](RecordingState& state) { state.isImportStarting = starting; });
                            },
                        .late =
                            [this](QString id) {
                              // The row of an awaited import comes through sync, so when it stays
                              // away the stream is restarted.
                              launch(session_->refreshSyncStream("import row " + id + " never arrived"),
                                     "Failed to restart the sync stream");
                            }}),
      uploadProgress_(std::make_shared<UploadProgressTracker>(services_.clock)),
      uploadStatus_(
          services_.uploads, services_.maintenance, services_.clock,
          [this](const QString& id) { return imports_ && imports_->isUnderWay(id); },
          [this](const QString& id) {
            // The upload status lives as long as the cubit, but imports_ comes and goes with the
            // account, so both callbacks check it.
            if (imports_) imports_->markUploadFailed(id);
          }) {
  // Done in the body, when all members that accountChanged() uses have been built.
  account_.follow([this] { accountChanged(); });
  // The account's files come later than its database.
  sessionChanges_ = connect(session_.get(), &CubitBase::stateChanged, this, [this] {
    if (imports_) imports_->resume();
  });
}

// Account and session signals are cut first, so neither can start or resume imports during the
// shutdown. leaveAccount() then passes on that the program ends, not just the session.
void RecordingCubit::close() {
  account_.leave();
  disconnect(sessionChanges_);
  Cubit::close();
  leaveAccount(RecordingImports::Ending::OfTheProgram);
}

// ---- What is shown

void RecordingCubit::accountChanged() {
  // The old account is taken down and the state emptied before the new database is looked at, so
  // signing out leaves none of the former account's recordings on show.
  leaveAccount(RecordingImports::Ending::OfTheSession);
  publish({});
  const auto database = account_.database();
  if (!database) return;
  imports_ = makeImports();
  // Uses imports_ without a check. That holds because imports_ is set just before, and
  // leaveAccount() disconnects this signal before it clears the pointer.
  syncChanges_ = connect(&database->status(), &CubitBase::stateChanged, this, [this] { imports_->resume(); });
  list_ = RecordingRepository(database).watchAll(
      account_.ownerId(), [this](auto recordings) { recordingsChanged(std::move(recordings)); },
      [this](auto failure) { watchFailed(QStringLiteral("Failed to watch recordings"), failure); });
  // Without this first call, work to be resumed would wait for the next change of the sync or
  // session state.
  imports_->resume();
}

void RecordingCubit::leaveAccount(RecordingImports::Ending ending) {
  disconnect(syncChanges_);
  list_.cancel();
  row_.cancel();
  uploadStatus_.stop();
  importSelection_.end();
  // imports_ is already null while close() runs, so callbacks that fire meanwhile find no imports.
  // It also makes a second call harmless, as when close() follows a sign-out.
  if (const auto imports = std::exchange(imports_, nullptr)) imports->close(ending);
}

void RecordingCubit::recordingsChanged(SharedList<Recording> recordings) {
  // Needs the step map of the previous list, so it has to run before the update below replaces it.
  sayWhatIsReady(state().importStepStartedAt, recordings);
  update([&](RecordingState& state) {
    state.isLoading = false;
    state.error.reset();
    state.importStepStartedAt = steps_.observe(recordings);
    state.watchedPodcasts = recordings;
    followStepInTrash(state, steps_);
  });
  if (imports_) imports_->recordingsChanged();
  // An import that is to be selected may have its row in this list, so every new list is searched
  // for it.
  selectArrival();
}

// Call this after selectPodcastForDetails(), not before, since that one cancels the watch kept in
// row_.
void RecordingCubit::watchRecording(const QString& id) {
  if (!account_.database()) return;
  row_ = RecordingRepository(account_.database())
             .watchById(
                 id,
                 [this, isKnown = false](std::optional<Recording> recording) mutable {
                   // Tells a row that has not arrived yet from one that is gone. With the answers
                   // none, row, none, the first none is ignored because nothing was known before,
                   // and the last one clears the selection.
                   const bool wasKnown = std::exchange(isKnown, recording.has_value());
                   if (recording)
                     recordingChanged(std::move(*recording));
                   else if (wasKnown)  // Deleted for good, perhaps on another computer.
                     resetSelectedPodcast();
                 },
                 [this, id](auto failure) { watchFailed("Failed to watch recording " + id, failure); });
}

void RecordingCubit::recordingChanged(Recording recording) {
  // Must come before the update, which moves the recording into the state.
  followUploadOf(recording);
  update([&](RecordingState& state) {
    state.isLoading = false;
    state.error.reset();
    state.importStepStartedAt = steps_.observe(recording);
    state.selectedPodcast = std::move(recording);
  });
}

// The cause goes to the log only, and the state gets the plain message. Unlike showFailure() this
// shows no toast.
void RecordingCubit::watchFailed(const QString& message, std::exception_ptr failure) {
  AppLogger::error(message, textOf(failure));
  endAction(message);
}

// ---- Selection

void RecordingCubit::selectPodcastForDetails(const Recording& recording, bool byUser) {
  // Gives up on selecting a running import, so that its row, when it comes, does not replace what
  // the user has just chosen.
  if (byUser) importSelection_.end();
  // Otherwise a late answer for the previous recording could overwrite the new selection.
  row_.cancel();
  update([&](RecordingState& state) {
    state.selectedPodcast = recording;
    state.additionalSelectedPodcastIds.clear();
    state.error.reset();
    followStepInTrash(state, steps_);
  });
}

void RecordingCubit::resetSelectedPodcast() {
  row_.cancel();
  // An upload running here is still followed when its recording is closed; following any other one
  // ends with the selection.
  if (!isUploadingHere(uploadStatus_.followed())) uploadStatus_.stop();
  update([](RecordingState& state) {
    state.selectedPodcast.reset();
    state.additionalSelectedPodcastIds.clear();
  });
}

void RecordingCubit::togglePodcastMultiSelection(const Recording& clicked, bool additive,
                                                 const QStringList& ordered) {
  // The additional ids only make sense beside a main selection, so the first click opens the
  // recording instead.
  if (!state().selectedPodcast) {
    selectPodcastForDetails(clicked);
    return watchRecording(clicked.id);
  }
  update([&](RecordingState& state) {
    state.additionalSelectedPodcastIds = MultiSelection::toggle(
        additive, state.additionalSelectedPodcastIds, ordered, state.selectedPodcast->id, clicked.id);
  });
}

void RecordingCubit::deselectUnlisted(const QStringList& listed) {
  update([&](RecordingState& state) {
    QStringList& others = state.additionalSelectedPodcastIds;
    // Additional ids need a listed main selection. With A selected and B and C added, a list of
    // only B and C clears both additions, while A itself stays selected.
    const bool isListed = state.selectedPodcast && listed.contains(state.selectedPodcast->id);
    others = isListed ? MultiSelection::pruneToVisible(others, listed) : QStringList();
  });
}

QStringList RecordingCubit::targetsOf(const QString& recordingId) const {
  // An action on a selected recording applies to the whole selection, on another one to that one
  // alone. With A and B selected, B gives A and B, but C gives just C.
  const QStringList selected = selectedPodcastIds();
  return selected.contains(recordingId) ? selected : QStringList(recordingId);
}

// ---- Reading

std::shared_ptr<RecordingFiles> RecordingCubit::files() const {
  // Looked up on each call with the present session state, so files that arrive after the database
  // are found without rebuilding anything.
  return services_.files ? services_.files(session_->state()) : nullptr;
}

Task<std::optional<Recording>> RecordingCubit::getFullRecording(QString id) {
  // Reads the database, not the shown list, so recordings in the trash are found too.
  co_return co_await RecordingRepository(account_.require()).getById(id);
}

Task<Recording> RecordingCubit::waitForPodcastInList(QString id) {
  auto self = alive(this);
  SharedResult<> listed;
  const auto look = [this, id, listed] {
    if (state().find(id)) listed.set();
  };
  // Lives in this coroutine, so the connection made with it as context ends when the wait does,
  // whether by success, timeout or error.
  QObject listener;
  connect(this, &CubitBase::stateChanged, &listener, look);
  const auto limit =
      services_.clock.startTimer(kListLimit, [listed] { listed.fail(std::make_exception_ptr(TimedOut())); });
  // Looks once by hand, because a recording already in the list need not cause another state
  // change. Connecting first means no change can slip through in between.
  look();
  co_await listed;
  const auto recording = co_await getFullRecording(id);
  // It may have been deleted between its showing up in the list and this read.
  if (!recording) throw std::runtime_error("Recording is no longer available");
  co_return *recording;
}

// ---- Actions

void RecordingCubit::beginAction() {
  update([](RecordingState& state) {
    state.isLoading = true;
    state.error.reset();
  });
}

void RecordingCubit::endAction(std::optional<QString> failure) {
  update([&](RecordingState& state) {
    state.isLoading = false;
    // Without a failure the present error stays. beginAction() has cleared the old one, so what
    // stands here came up during the action, for instance from a watch.
    if (failure) state.error = failure;
  });
}

void RecordingCubit::showFailure(const QString& message) {
  endAction(message);
  // The action may end after the cubit was closed, and then nobody is left to tell.
  if (!isClosed()) OrvoToast::show(message, {.type = OrvoToastType::Error});
}

// Turns an action's exception into a shown message and false, so callers need no try of their own.
// The exception's text goes to the log, the action's failure text to the user.
Task<bool> RecordingCubit::act(QString id, Action action) {
  auto self = alive(this);
  beginAction();
  try {
    co_await action.run(id);
    endAction();
    co_return true;
  } catch (const std::exception& error) {
    AppLogger::error(action.failure, error);
  }
  showFailure(action.failure);
  co_return false;
}

Task<bool> RecordingCubit::actOnAll(QStringList ids, Action action) {
  auto self = alive(this);
  // A repeated id would run twice and spoil the counts: A, A, B counts as two recordings.
  ids.removeDuplicates();
  if (ids.isEmpty()) co_return true;
  beginAction();
  qsizetype failed = 0;
  for (const QString& id : ids) {
    try {
      // One after the other, and a failure does not stop the rest.
      co_await action.run(id);
    } catch (const std::exception& error) {
      AppLogger::warning(action.bulkWarning.arg(id), error);
      failed++;
    }
  }
  // Another one was opened meanwhile.
  if (action.clearsSelection && ids.contains(selectedPodcast().id)) resetSelectedPodcast();
  endAction();
  // Comes after endAction(), which leaves the error alone, so this message stands. One failure
  // among three ids gives "1 of 3 recordings could not be moved."
  if (failed > 0) showFailure(action.bulkFailure.arg(failed).arg(ids.size()));
  co_return failed == 0;
}

RecordingCubit::Action RecordingCubit::moving(QString folderId) {
  // The folder id is joined into the bulk warning here, which leaves %1 for the recording's id.
  // The closing false keeps a moved recording selected.
  return {[this, folderId](QString id) {
            return RecordingRepository(account_.require()).updateFolder(id, folderId);
          },
          QStringLiteral("Failed to update recording folder"),
          QStringLiteral("%1 of %2 recordings could not be moved."),
          "Failed to move recording %1 to folder " + folderId + " during bulk", false};
}
RecordingCubit::Action RecordingCubit::deleting() {
  return {[this](QString id) { return RecordingRepository(account_.require()).softDelete(id); },
          QStringLiteral("Error deleting recording"),
          QStringLiteral("%1 of %2 recordings could not be deleted."),
          QStringLiteral("Failed to soft-delete recording %1 during bulk delete")};
}
RecordingCubit::Action RecordingCubit::restoring() {
  return {[this](QString id) { return RecordingRepository(account_.require()).restore(id); },
          QStringLiteral("Error restoring recording"),
          QStringLiteral("%1 of %2 recordings could not be restored."),
          QStringLiteral("Failed to restore recording %1 during bulk restore")};
}
RecordingCubit::Action RecordingCubit::removing() {
  // The check for the trash runs for each recording just before its turn, not once for the whole
  // batch.
  return {[this](QString id) {
            return removeIfInTrash(RecordingRepository(account_.require()), id,
                                   [this](QString id) { return deletePermanently(id); });
          },
          QStringLiteral("Error permanently deleting recording"),
          QStringLiteral("%1 of %2 recordings could not be permanently deleted."),
          QStringLiteral("Failed to permanently delete recording %1 during bulk")};
}

Task<bool> RecordingCubit::updateRecording(QString id, RecordingChanges changes) {
  // Has no bulk texts, because only act() runs this action.
  return act(id, {[this, changes](QString id) {
                    return RecordingRepository(account_.require()).update(id, changes);
                  },
                  QStringLiteral("Failed to update recording")});
}
Task<bool> RecordingCubit::updateRecordingFolder(QString id, QString folderId) {
  return act(id, moving(folderId));
}
Task<bool> RecordingCubit::bulkUpdateRecordingFolder(QStringList ids, QString folderId) {
  return actOnAll(ids, moving(folderId));
}
Task<bool> RecordingCubit::deleteRecording(QString id) { return act(id, deleting()); }
Task<bool> RecordingCubit::bulkDeleteRecordings(QStringList ids) { return actOnAll(ids, deleting()); }
Task<bool> RecordingCubit::restoreRecording(QString id) { return recovering(act(id, restoring())); }
Task<bool> RecordingCubit::bulkRestoreRecordings(QStringList ids) {
  return recovering(actOnAll(ids, restoring()));
}
Task<bool> RecordingCubit::permanentlyDeleteRecording(QString id) { return act(id, removing()); }
Task<bool> RecordingCubit::bulkPermanentlyDeleteRecordings(QStringList ids) {
  return actOnAll(ids, removing());
}

Task<> RecordingCubit::toggleHost(QString contactId, QString recordingId) {
  // Being static, the queue is shared by all cubits. Each turn reads the host state only after the
  // turn before has written it.
  static AsyncMutex turns(QStringLiteral("hosts"));  // A second click takes the first one back.
  auto self = alive(this);
  try {
    const RecordingContactRepository hosts(account_.require());
    co_await turns.run(
        [=, owner = account_.ownerId()] { return toggleHostInTurn(hosts, owner, contactId, recordingId); });
  } catch (const std::exception& error) {
    AppLogger::error("Failed to toggle host", error);
  }
}

Task<> RecordingCubit::deletePermanently(QString id) {
  // Throws instead of returning quietly, so that act() and actOnAll() report a failure and nobody
  // takes the recording for deleted.
  if (!imports_) throw std::runtime_error("File sync must be ready before permanent deletion");
  // Upload status and pending selection let go of the recording first, so neither goes on waiting
  // for one that is being removed.
  if (uploadStatus_.followed() == id) uploadStatus_.stop();
  importSelection_.stopWaitingFor(id);
  co_await imports_->remove(id);
}

// ---- Import

std::shared_ptr<RecordingImports> RecordingCubit::makeImports() {
  const auto database = account_.database();
  const QString userId = account_.ownerId();
  // Handed over as a function, not a result, because the files may not be there yet when the
  // imports are made.
  const auto files = [of = services_.files, session = session_] {
    return of ? of(session->state()) : nullptr;
  };
  // Database and owner are kept by value, so a detection that starts after an account change still
  // works on the account of its import.
  const auto detectMusic = [detect = services_.detectMusic, database, userId](QString recordingId,
                                                                              QString file) {
    if (detect) detect(database, userId, recordingId, file);
  };
  return std::make_shared<RecordingImports>(RecordingImports::Setup{
      .each = {services_.uploads, files, RecordingRepository(database), uploadProgress_, services_.clock,
               detectMusic},
      .database = database,
      .ownerId = userId,
      .preferences = services_.preferences,
      .maintenance = services_.maintenance,
      .importAgain =
          [this](QString recordingId, ImportNote note) {
            // Reuses the recording's id, so the import goes on with the same recording instead of
            // making a second one. It is not selected, as the user may be busy with something else
            // by then.
            createFromAudioFile(note.path, {.folderId = note.folderId,
                                            .title = note.title,
                                            .mayWait = true,
                                            .isSelected = false,
                                            .recordingId = recordingId});
          },
      .waitsForFile =
          [](QString path) { tellOfWaiting(path, QStringLiteral(" goes on when its file is back.")); }});
}

// Gives the recording's id once the import is through, and no value when it was cancelled,
// refused, failed or could not start.
Task<std::optional<QString>> RecordingCubit::createFromAudioFile(QString path,
                                                                 RecordingImportOptions options) {
  auto self = alive(this);
  // An import that is not to be selected carries the token `none` through the same calls, so the
  // paths below need no separate case for it.
  const auto token =
      options.isSelected ? importSelection_.begin(options.onFirstVisible) : ImportSelection::none;
  if (path.isEmpty() || !imports_) {
    importSelection_.end(token);
    co_return std::nullopt;
  }
  bool isLookedAt = options.isSelected;
  // By the time it goes on the user does something else.
  const auto isWaiting = [this, token, path, &isLookedAt](bool hasCopy) {
    // Captured by reference, so a refusal after the wait sees the change and uses the dialog
    // instead of a toast.
    isLookedAt = false;
    importSelection_.end(token);
    endAction();
    // Only without a copy does the import still depend on the user's own file, so only then is the
    // user asked to leave it in place.
    tellOfWaiting(path, QStringLiteral(" is uploaded as soon as there is a connection.") +
                            (hasCopy ? QString() : QStringLiteral(" Leave its file where it is.")));
  };
  beginAction();
  QString id;
  try {
    // `id` is filled by the callback as soon as the recording exists. The handlers below go by it:
    // empty means the import ended before that point.
    co_await imports_->import(
        options.recordingId.isEmpty() ? services_.newRecordingId() : options.recordingId,
        {.folderId = options.folderId, .path = path, .title = options.title},
        [&](QString created) { return importCreated(id = created, token, options); },
        options.mayWait ? isWaiting : RecordingImports::Waiting());
    if (!options.analyticsSource.isEmpty())
      services_.analytics.fileImported(importExtensionOf(path), options.analyticsSource);
    co_return id;
  } catch (const Cancelled&) {
    importSelection_.end(token);
  } catch (const ImportRefused& refusal) {
    importSelection_.end(token);
    // A refused recording does not stay, so it is closed if it is still the one shown.
    if (!id.isEmpty() && selectedPodcast().id == id) resetSelectedPodcast();
    endAction(QString::fromUtf8(refusal.what()));
    // Where a recording goes away again, or nobody looks any more, a notice of some seconds could be missed.
    if (id.isEmpty() && isLookedAt)
      OrvoToast::show(refusal.detail, {.type = OrvoToastType::Error, .title = refusal.title});
    else
      launch(tell(refusal.title, refusal.detail), "Failed to tell of a refused import");
  } catch (const std::exception& error) {
    // A recording that failed is still shown when it comes: there the user can choose the file again.
    if (id.isEmpty())
      importSelection_.end(token);
    else
      importSelection_.stopNotice(token);
    endAction(QStringLiteral("Upload failed"));
    // During maintenance no dialog comes up, and the failure is only set in the state.
    if (!services_.maintenance.isActive())
      launch(tellUploadFailed(isDiskFull(error)), "Failed to tell of a failed upload");
  }
  // Only imports that ended without success get here, so there is no upload left to follow.
  if (!id.isEmpty() && uploadStatus_.followed() == id) uploadStatus_.stop();
  co_return std::nullopt;
}

Task<> RecordingCubit::importCreated(QString recordingId, ImportSelection::Token token,
                                     RecordingImportOptions options) {
  // The import is still running, but the recording exists now. Loading ends here, and the upload
  // status takes over showing how it goes.
  endAction();
  // Has to come before selectArrival(), which can only find the row once the id is known.
  importSelection_.target(token, recordingId);
  uploadStatus_.follow(recordingId);
  selectArrival();  // The row may have been faster than the service's answer.
  if (options.onCreated) co_await options.onCreated(recordingId);
}

void RecordingCubit::selectArrival() {
  const auto arrival = importSelection_.lookFor(state().watchedPodcasts);
  if (!arrival) return;
  // The order matters: selecting cancels the row watch, so the new watch starts after it, and the
  // callback runs when both are in place.
  selectPodcastForDetails(arrival->recording);
  watchRecording(arrival->recording.id);
  if (arrival->firstVisible) arrival->firstVisible(arrival->recording.id);
}

// Unlike permanentlyDeleteRecording() this does not require the recording to be in the trash, and
// errors go to the caller.
Task<> RecordingCubit::cancelCreation(QString recordingId) {
  auto self = alive(this);
  co_await deletePermanently(recordingId);
  if (selectedPodcast().id == recordingId) resetSelectedPodcast();
}

/// Follows the shown recording's upload, also one from another device.
void RecordingCubit::followUploadOf(const Recording& recording) {
  // Starts only when not yet following, so repeated row changes do not restart it. A row that is
  // no longer Uploading ends the following, unless the upload runs here.
  const bool isFollowed = uploadStatus_.followed() == recording.id;
  if (recording.status == RecordingStatus::Uploading && !isFollowed)
    uploadStatus_.follow(recording.id);
  else if (recording.status != RecordingStatus::Uploading && isFollowed && !isUploadingHere(recording.id))
    uploadStatus_.stop();
}

// ---- Back to the imported recording

Task<bool> RecordingCubit::resetRecording(QString id) {
  return act(id, {[this](QString id) { return reset(id); }, QStringLiteral("Failed to reset recording")});
}

Task<> RecordingCubit::reset(QString id) {
  // Database and owner are taken before the first wait, so the final write goes to the account the
  // reset began with.
  const auto database = account_.require();
  const QString ownerId = account_.ownerId();
  // Pending saves and the open editor handle go before any file or row is reset, so that old edits
  // are not written over the result.
  if (services_.clearPendingSaves) co_await services_.clearPendingSaves(id);
  co_await EditorHandleInvalidator::invalidateForRecording(id);
  co_await forgetBreaths(ownerId, id);
  if (const auto files = this->files()) {
    try {
      // A failure here is only logged, and the reset of the database rows still goes ahead.
      co_await files->resetWorkingCopies(id);
    } catch (const std::exception& error) {
      AppLogger::warning("Failed to clear working copies on reset", error);
    }
  }
  // Once more, for what the engine wrote while it let go of the recording.
  if (services_.clearPendingSaves) co_await services_.clearPendingSaves(id);
  // One transaction for both steps, so the edits and the project files are reset together or not
  // at all.
  co_await database->write([ownerId, id](Transaction& transaction) {
    OrvoRepository::deleteSessionOrvos(transaction, ownerId, id);
    RecordingRepository::resetProjectFiles(transaction, id);
  });
  resetAssistantSession(services_.auth, id);
}

Task<> RecordingCubit::forgetBreaths(QString ownerId, QString recordingId) {
  const auto original =
      co_await OrvoRepository(account_.require()).getFirstForRecording(ownerId, recordingId);
  // A missing key and an empty one both mean there is no audio to reset breath data for.
  if (!original || original->audioKey.value_or(QString()).isEmpty()) co_return;
  const auto files = this->files();
  // Without the account's files the general attachments folder is used, so this step does not
  // depend on the queue being ready.
  const QString folder = files ? files->storageDirectory() : AppPaths::attachments();
  // The runtime has to be up before the static call on the handle.
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  co_await OrvoEditorHandle::resetBreathData(folder, {*original->audioKey});
}

// Catches its own errors, so an assistant that cannot be reached does not make the reset of the
// recording fail.
Task<> RecordingCubit::resetAssistantSession(AuthSession& auth, QString recordingId) {
  try {
    const HttpClient assistant(AppConfig::assistantUrl(), [&auth] { return auth.accessToken(); });
    const HttpResponse answer =
        co_await assistant.send({.method = "DELETE", .address = "/sessions/" + recordingId});
    // Any other status, even another one in the 200s, is logged as a warning and has no further
    // effect.
    if (answer.status != 200)
      AppLogger::warning(QStringLiteral("Assistant session reset returned %1").arg(answer.status));
  } catch (const std::exception& error) {
    AppLogger::warning("Failed to reset assistant session", error);
  }
}
