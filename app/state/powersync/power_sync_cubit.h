#pragma once

#include "app/attachments/account_transfers.h"
#include "app/services/analytics/analytics_service.h"
#include "app/services/lifecycle/quit_save_flusher.h"
#include "app/services/online/auth_session.h"
#include "app/services/online/connectivity_service.h"
#include "app/state/powersync/api_client.h"
#include "app/state/powersync/power_sync_state.h"
#include "app/state/powersync/stored_session.h"
#include "app/state/powersync/sync_stream_refresher.h"
#include "app/state/storage/podcast_storage_cubit.h"
#include "core/state/cubit.h"
#include "core/state/preferences.h"
#include "core/waiting/back_off.h"
#include "core/waiting/single_flight.h"
#include "sync/database.h"

/// Somebody is signed out, but files of theirs are still on this computer. The next start tries to remove
/// them.
struct LocalFilesLeft : std::runtime_error {
  LocalFilesLeft() : std::runtime_error("Some files could not be removed from this computer") {}
};

/// Decides whose account is open: opens its database, keeps it connected to the back end, and signs out.
///
/// One lives as long as the window. Its state holds the open database and what works on it; everything that
/// belongs to an account follows this state. Maintenance and a refused session pause the sync and keep the
/// account open. Runs on the user-interface thread.
class PowerSyncCubit : public Cubit<PowerSyncState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("owned by the application")
  Q_PROPERTY(PowerSyncStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(bool isLoggedIn READ isLoggedIn NOTIFY stateChanged)
  Q_PROPERTY(QString errorMessage READ errorMessage NOTIFY stateChanged)
  Q_PROPERTY(LocalDataIssues::Value localDataIssue READ localDataIssue NOTIFY stateChanged)
  Q_PROPERTY(bool hasInitialSync READ hasInitialSync NOTIFY stateChanged)

 public:
  struct Services {
    Preferences& preferences;
    AuthSession& session;
    BackendMaintenance& maintenance;
    ConnectivityService& connectivity;
    AnalyticsService& analytics;
    QuitSaveFlusher& saves;
    Clock& clock;
    /// Without it, accounts have no transfers.
    MakeAccountTransfers makeTransfers = {};
    std::shared_ptr<DownloadTracker> downloads = {};
    /// Closes the account's waveform cache, and deletes it when asked to.
    std::function<Task<>(bool wipe)> resetWaveformCache = {};
    /// Drops edits that wait to be written for the account that closes.
    std::function<void()> clearPendingSaves = {};
    /// How full the disk is that holds a path.
    std::function<Task<VolumeUsage>(QString path)> volumeUsage = {};
    /// Deletes working copies that no recording needs, once the account's rows are all here. Without it they
    /// stay.
    std::function<Task<>(std::shared_ptr<Database>)> reapWorkingCopies = {};
  };
  /// The program's own services.
  static Services defaultServices();

  explicit PowerSyncCubit(Services services = defaultServices());

  /// Opens the signed-in user's account, if there is one. Call it once, at the start.
  Task<> init();
  /// Connects the signed-in user, after a sign-in or when the network is back. Who calls while it runs joins,
  /// and one more attempt follows if it didn't succeed.
  Task<> connect();
  /// The user agreed to give up uploads whose files are lost.
  Task<> discardMissingUploads();
  /// Something that should have arrived doesn't: starts the sync anew, at most twice a minute.
  Task<> refreshSyncStream(QString reason);

  struct SignOut {
    /// Runs before anything is cleared; when it throws, the user stays signed in.
    std::function<Task<>()> beforeWipe = {};
    /// Without it, unsynced work refuses the sign-out.
    bool discardUnsynced = false;
    /// Leaves the database and all files for the next sign-in. Edits that can't be saved refuse it.
    bool keepLocalData = false;
  };
  /// Who calls while it runs joins. Throws LocalFilesLeft once the user is signed out, when not all of what
  /// should go could be removed.
  Task<> signOut(SignOut options);

  /// Ends everything, once; the database stays open for what still reads.
  Task<> shutDown();
  void close() override;

  /// The signed-in user's id.
  std::optional<QString> getUserId() const { return stored_.userId(); }
  /// Throws "Database not initialized" while no account is open.
  std::shared_ptr<Database> db() const;

  PowerSyncStatus status() const { return state().status; }
  bool isLoggedIn() const { return state().isLoggedIn; }
  QString errorMessage() const { return state().errorMessage.value_or(QString()); }
  LocalDataIssue localDataIssue() const { return state().localDataIssue; }
  bool hasInitialSync() const { return state().hasInitialSync; }

 private:
  // ---- The session
  Task<> startSession();
  void showStartFailure(std::exception_ptr failure);
  /// False for a failure that tells of no damaged local data.
  bool showLocalDataIssue(std::exception_ptr failure);

  // ---- The account's database and what works on it
  Task<> openAccount(QString userId);
  Task<> closeAccount();
  Task<> createTransfers();
  std::shared_ptr<PodcastStorageCubit> createStorage(const AccountTransfers& transfers,
                                                     const QString& ownerId);
  void closeStorage();
  void cancelTransfers();
  void forgetLocalFiles();
  void watchSync();
  void syncStatusChanged();

  // ---- The connection
  Task<> connectInTurn();
  Task<> connectOnce();
  Task<> tryToConnect(Cancellation attempt);
  void startSync();
  Task<> restartSync();
  bool mayConnect() const;
  void scheduleReconnect();
  /// Ends the attempt that runs or waits. Nothing of it happens any more.
  void stopConnecting();

  // ---- Pauses
  bool isSuspended() const;
  void suspend(const char* why);
  Task<> stopForSuspension();
  void sessionExpiryChanged(bool expired);

  // ---- Signing out
  Task<> signOutNow(SignOut options);
  /// Throws while the sign-out would lose something.
  Task<> ensureNothingIsLost(SignOut options);
  /// Whether nothing of the account is left.
  Task<bool> wipeLocalData(QString userId);

  Task<> shutDownNow();

  Services services_;
  StoredSession stored_{services_.preferences};
  std::shared_ptr<ApiClient> api_;
  QDateTime createdAt_;
  QString ownerId_;  ///< Whose database is open; empty when the next sign-in must open another.
  std::shared_ptr<AccountTransfers> transfers_;
  bool areTransfersReady_ = false;  ///< They have started once, and the state holds their queues.
  std::shared_ptr<Observable<bool>> syncedSinceOpen_;
  std::optional<QDateTime> syncedBeforeOpen_;
  QMetaObject::Connection syncStatus_;
  SyncStreamRefresher refresher_;

  SingleFlight<> connecting_;
  SingleFlight<> suspending_;
  SingleFlight<> signingOut_;
  SingleFlight<> ending_{Afterwards::KeepForEver};
  bool connectAgain_ = false;
  CancellationSource attempt_;
  Clock::Timer reconnect_;
  BackOff reconnects_{std::chrono::seconds(5), std::chrono::seconds(60)};

  Subscription maintenanceChanges_;
  Subscription expiryChanges_;
  Subscription connectivityChanges_;
};
