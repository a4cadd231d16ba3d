#pragma once

#include "app/repositories/recording_repository.h"
#include "app/state/powersync/power_sync_cubit.h"
#include "app/state/recording/import_step_clock.h"
#include "app/state/recording/recording_files.h"
#include "app/state/recording/recording_state.h"
#include "ui_kit/data/keyed_list_model.h"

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
  Q_PROPERTY(QAbstractItemModel* recordings READ recordings CONSTANT)
  Q_PROPERTY(bool hasSelectedPodcast READ hasSelectedPodcast NOTIFY stateChanged)
  Q_PROPERTY(Recording selectedPodcast READ selectedPodcast NOTIFY stateChanged)
  Q_PROPERTY(QStringList additionalSelectedPodcastIds READ additionalSelectedPodcastIds NOTIFY stateChanged)
  Q_PROPERTY(QStringList hostContactIds READ hostContactIds NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)

 public:
  struct Services {
    AuthSession& auth;
    Clock& clock;
    /// The open account's files. Nothing while they aren't ready.
    std::function<std::shared_ptr<RecordingFiles>(const PowerSyncState&)> files = {};
    /// Waits until the editing engine answers. Without it, nothing is asked of the engine.
    std::function<Task<>()> startEngine = {};
    /// Drops edits of a recording that wait to be uploaded.
    std::function<Task<>(QString recordingId)> clearPendingSaves = {};
  };
  /// The program's own services.
  static Services defaultServices();

  explicit RecordingCubit(std::shared_ptr<PowerSyncCubit> session, Services services = defaultServices());
  void close() override;

  // ---- Selection

  /// Shows a recording, without following its row: call `watchRecording` next. `byUser` ends the wait of an
  /// import that would select its recording.
  Q_INVOKABLE void selectPodcastForDetails(const Recording& recording, bool byUser = false);
  /// Keeps `selectedPodcast` and its hosts current with the database, and selects it.
  Q_INVOKABLE void watchRecording(const QString& id);
  Q_INVOKABLE void resetSelectedPodcast();
  /// A click with Ctrl (`additive`) or Shift; `ordered` are the ids that the list shows.
  Q_INVOKABLE void togglePodcastMultiSelection(const Recording& clicked, bool additive,
                                               const QStringList& ordered);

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
  Task<bool> permanentlyDeleteRecording(QString id);
  Task<bool> bulkPermanentlyDeleteRecordings(QStringList ids);
  /// Makes the contact a host of the recording, or no longer one.
  Task<> toggleHost(QString contactId, QString recordingId);
  /// Takes away everything that editing made, back to the imported recording.
  Task<bool> resetRecording(QString id);

  // ---- For views

  bool isLoading() const { return state().isLoading; }
  bool isImportStarting() const { return state().isImportStarting; }
  /// `watchedPodcasts`, each row a `recording`.
  QAbstractItemModel* recordings() { return &model_; }
  bool hasSelectedPodcast() const { return state().selectedPodcast.has_value(); }
  Recording selectedPodcast() const { return state().selectedPodcast.value_or(Recording()); }
  QStringList additionalSelectedPodcastIds() const { return state().additionalSelectedPodcastIds; }
  QStringList hostContactIds() const { return state().hostContactIds; }
  QString errorMessage() const { return state().error.value_or(QString()); }

 private:
  void followSession();
  void recordingsChanged(SharedList<Recording> recordings);
  void recordingChanged(Recording recording);
  void watchHosts(const QString& recordingId);
  void watchFailed(const QString& message, std::exception_ptr failure);

  /// What is done to recordings, and how its failures are told.
  struct Action {
    std::function<Task<>(QString id)> run;
    QString failure;           ///< "Failed to move the recording"
    QString bulkFailure = {};  ///< "%1 of %2 recordings could not be moved."
    bool clearsSelection = true;
  };
  Task<bool> act(QString id, Action action);
  Task<bool> actOnAll(QStringList ids, Action action);
  Action moving(QString folderId);
  Action deleting();
  Action restoring();
  Action removing();
  void showFailure(const QString& message);

  std::shared_ptr<Database> requireDatabase() const;
  std::shared_ptr<RecordingFiles> files() const;
  Task<> reset(QString id);
  Task<> forgetBreaths(QString userId, QString recordingId);
  static Task<> resetAssistantSession(AuthSession& auth, QString recordingId);

  std::shared_ptr<PowerSyncCubit> session_;
  Services services_;
  QMetaObject::Connection sessionChanges_;
  std::shared_ptr<Database> database_;  ///< Whose recordings are shown.
  ImportStepClock steps_;
  KeyedListModel<Recording> model_;

  WatchQuery list_;
  WatchQuery row_;
  WatchQuery hosts_;
};
