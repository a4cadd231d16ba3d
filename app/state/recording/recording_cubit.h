#pragma once

#include "app/repositories/recording_repository.h"
#include "app/state/powersync/open_account.h"
#include "app/state/recording/import_selection.h"
#include "app/state/recording/import_step_clock.h"
#include "app/state/recording/recording_files.h"
#include "app/state/recording/recording_imports.h"
#include "app/state/recording/recording_state.h"
#include "app/state/recording/upload_status_poller.h"
#include "core/values/new_id.h"

/// What an import may have beside its file.
struct RecordingImportOptions {
  /// Where the user started it, for the usage statistics. Empty: not counted.
  QString analyticsSource = {};
  /// Waited for as soon as the back end has made the recording, before its file is sent.
  std::function<Task<>(QString recordingId)> onCreated = {};
  /// Called once, when the new recording is in the list and was selected there. Never when the user has
  /// selected something else or begun another import meanwhile.
  std::function<void(QString recordingId)> onFirstVisible = {};
  /// Where the new recording belongs. Empty: in no folder.
  QString folderId = {};
  /// Its name, unless the back end finds a better one. Empty: the file's.
  QString title = {};
  /// Without a connection it waits, also over the program's end, and the user is told. Else it fails.
  bool mayWait = false;
  /// Whether its recording is selected when it comes.
  bool isSelected = true;
  /// Of an import that an earlier run began. Empty: a new one.
  QString recordingId = {};
};

/// The library of recordings of the open account: the list, what is selected in it, every action on
/// recordings, and the import of new ones.
///
/// Follows the session: signed out, it is as at the beginning. Actions never throw, unless it says so: they
/// tell whether they worked, and have told the user of a failure.
class RecordingCubit : public Cubit<RecordingState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(bool isLoading READ isLoading NOTIFY stateChanged)
  Q_PROPERTY(bool isImportStarting READ isImportStarting NOTIFY stateChanged)
  Q_PROPERTY(bool hasSelectedPodcast READ hasSelectedPodcast NOTIFY stateChanged)
  Q_PROPERTY(Recording selectedPodcast READ selectedPodcast NOTIFY stateChanged)
  Q_PROPERTY(QStringList additionalSelectedPodcastIds READ additionalSelectedPodcastIds NOTIFY stateChanged)
  /// The selected recording and the additional ones.
  Q_PROPERTY(QStringList selectedPodcastIds READ selectedPodcastIds NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)

 public:
  struct Services {
    AuthSession& auth;
    AnalyticsService& analytics;
    BackendMaintenance& maintenance;
    Preferences& preferences;
    Clock& clock;
    OrvoApiService uploads = {};
    /// The open account's files. Nothing while they aren't ready.
    std::function<std::shared_ptr<RecordingFiles>(const PowerSyncState&)> files = {};
    /// Looks for music in an imported file.
    std::function<void(std::shared_ptr<Database>, QString ownerId, QString recordingId, QString file)>
        detectMusic = {};
    /// Drops edits of a recording that wait to be uploaded.
    std::function<Task<>(QString recordingId)> clearPendingSaves = {};
    std::function<QString()> newRecordingId = &newId;
  };
  /// The program's own services.
  static Services defaultServices(AuthSession& auth, Preferences& preferences);

  explicit RecordingCubit(std::shared_ptr<PowerSyncCubit> session, Services services);
  void close() override;

  // ---- Selection

  /// Shows a recording, without following its row: call `watchRecording` next. `byUser` ends the wait of an
  /// import that would select its recording.
  Q_INVOKABLE void selectPodcastForDetails(const Recording& recording, bool byUser = false);
  /// Keeps `selectedPodcast` current with the database, and selects it.
  Q_INVOKABLE void watchRecording(const QString& id);
  Q_INVOKABLE void resetSelectedPodcast();
  /// A click with Ctrl (`additive`) or Shift; `ordered` are the ids that the list shows.
  Q_INVOKABLE void togglePodcastMultiSelection(const Recording& clicked, bool additive,
                                               const QStringList& ordered);
  /// Of several that are selected together only those stay that the list shows. Without the first one, none.
  void deselectUnlisted(const QStringList& listed);

  /// What an action on a recording concerns: the whole selection, if it belongs to it.
  Q_INVOKABLE QStringList targetsOf(const QString& recordingId) const;

  // ---- Reading

  /// The whole row, also with the transcript. Nothing when there is none.
  Task<std::optional<Recording>> getFullRecording(QString id);
  /// Waits until the list holds it. Throws TimedOut after 30 s, or std::runtime_error when it is gone again.
  Task<Recording> waitForPodcastInList(QString id);

  // ---- Actions. Those on several recordings go on after a failure.

  Task<bool> updateRecording(QString id, RecordingChanges changes);
  /// An empty folder id takes recordings out of their folder.
  Task<bool> updateRecordingFolder(QString id, QString folderId);
  Task<bool> bulkUpdateRecordingFolder(QStringList ids, QString folderId);
  /// Into the trash.
  Task<bool> deleteRecording(QString id);
  Task<bool> bulkDeleteRecordings(QStringList ids);
  Task<bool> restoreRecording(QString id);
  Task<bool> bulkRestoreRecordings(QStringList ids);
  /// What is no longer in the trash stays, and that is no failure.
  Task<bool> permanentlyDeleteRecording(QString id);
  Task<bool> bulkPermanentlyDeleteRecordings(QStringList ids);
  /// Makes the contact a host of the recording, or no longer one.
  Task<> toggleHost(QString contactId, QString recordingId);
  /// Takes away everything that editing made, back to the imported recording.
  Task<bool> resetRecording(QString id);

  // ---- Import

  /// Makes a new recording of an audio or video file. Ends when the file is stored by the back end, with the
  /// recording's id; with nothing when the file was refused, or the import failed or was cancelled.
  Task<std::optional<QString>> createFromAudioFile(QString path, RecordingImportOptions options = {});
  /// Breaks off the import of a recording and removes it for good: at once, or as soon as its row is here.
  /// Throws when it can't be removed.
  Task<> cancelCreation(QString recordingId);
  /// The file that was chosen for an import which failed since the program's start. Else empty.
  QString fileOfFailedImport(const QString& recordingId) const {
    return imports_ ? imports_->fileOfFailed(recordingId) : QString();
  }
  /// How far the uploads are that run in this program.
  UploadProgressTracker& uploadProgress() { return *uploadProgress_; }
  bool isUploadingHere(const QString& recordingId) const {
    return imports_ && imports_->isRunning(recordingId);
  }

  // ---- For views

  bool isLoading() const { return state().isLoading; }
  bool isImportStarting() const { return state().isImportStarting; }
  bool hasSelectedPodcast() const { return state().selectedPodcast.has_value(); }
  Recording selectedPodcast() const { return state().selectedPodcast.value_or(Recording()); }
  QStringList additionalSelectedPodcastIds() const { return state().additionalSelectedPodcastIds; }
  QStringList selectedPodcastIds() const {
    return state().selectedPodcast
               ? QStringList(state().selectedPodcast->id) + state().additionalSelectedPodcastIds
               : QStringList();
  }
  QString errorMessage() const { return state().error.value_or(QString()); }

 private:
  void accountChanged();
  void leaveAccount(RecordingImports::Ending ending);
  void recordingsChanged(SharedList<Recording> recordings);
  void recordingChanged(Recording recording);
  void watchFailed(const QString& message, std::exception_ptr failure);

  /// What is done to recordings, and how its failures are told.
  struct Action {
    std::function<Task<>(QString id)> run;
    QString failure;           ///< For the user: "Error deleting recording"
    QString bulkFailure = {};  ///< For the user: "%1 of %2 recordings could not be deleted."
    QString bulkWarning = {};  ///< For the log: "Failed to restore recording %1 during bulk restore"
    bool clearsSelection = true;
  };
  Task<bool> act(QString id, Action action);
  Task<bool> actOnAll(QStringList ids, Action action);
  Action moving(QString folderId);
  Action deleting();
  Action restoring();
  Action removing();
  void beginAction();
  void endAction(std::optional<QString> failure = {});
  void showFailure(const QString& message);

  std::shared_ptr<RecordingImports> makeImports();
  Task<> importCreated(QString recordingId, ImportSelection::Token token, RecordingImportOptions options);
  void selectArrival();
  void followUploadOf(const Recording& recording);

  std::shared_ptr<RecordingFiles> files() const;
  Task<> deletePermanently(QString id);
  Task<> reset(QString id);
  Task<> forgetBreaths(QString ownerId, QString recordingId);
  static Task<> resetAssistantSession(AuthSession& auth, QString recordingId);

  const std::shared_ptr<PowerSyncCubit> session_;
  OpenAccount account_;
  Services services_;
  QMetaObject::Connection sessionChanges_;
  QMetaObject::Connection syncChanges_;
  ImportStepClock steps_;

  std::shared_ptr<RecordingImports> imports_;  ///< Of that account.
  ImportSelection importSelection_;
  std::shared_ptr<UploadProgressTracker> uploadProgress_;
  UploadStatusPoller uploadStatus_;

  WatchQuery list_;
  WatchQuery row_;
};
