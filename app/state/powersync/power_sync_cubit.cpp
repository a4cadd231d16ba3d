/*
 * Carries one account from its opening to its sign-out in coroutines that publish their progress
 * into the cubit's state. A start leads from the stored user id through openAccount and
 * createTransfers to connect; a later sign-in enters at connect, which opens the account itself
 * when ownerId_ names somebody else. Connecting, pausing, signing out and ending each run in a
 * SingleFlight of their own, and some wait for another's end with settled(). mayConnect() is the
 * gate for the connection: it is shut while the cubit is closed, suspended or signing out.
 */
#include "app/state/powersync/power_sync_cubit.h"

#include "app/attachments/account_file_transfers.h"
#include "app/attachments/atomic_local_storage.h"
#include "app/l10n/out_of_space.h"
#include "app/migrations/account_migrations.h"
#include "app/repositories/files/podcast_files_repository.h"
#include "app/services/config/app_config.h"
#include "app/services/engine/orvo_editor_runtime.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/services/engine/waveform_cache_service.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/services/engine/working_copies/working_copy_reaper.h"
#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/preferences/app_preferences.h"
#include "app/services/storage/account_storage.h"
#include "app/services/storage/app_paths.h"
#include "app/state/engine/saved_files_account.h"
#include "app/state/powersync/account_provisioning.h"
#include "app/state/powersync/django_connector.h"
#include "app/state/recording/import_notes.h"
#include "bridge/engine_functions.h"
#include "core/files/disk_full.h"
#include "core/waiting/best_effort.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"

using namespace std::chrono_literals;

namespace {
// Limits one clean-up step, not a whole sign-out. A sign-out that wipes can spend it three times,
// on the editor handles, the transfers' pre-wipe and the waveform cache, so 45 seconds may pass in
// these steps.
constexpr auto kCleanUpLimit = 15s;

Task<SyncCredentials> syncCredentials(AuthSession& session) {
  const Credentials credentials = co_await session.credentials();
  co_return {AppConfig::powersyncUrl().toString(), credentials.accessToken, credentials.userProfile.sub(),
             credentials.expiresAt};
}

// The path is taken by value because a coroutine keeps its parameters in its frame; a reference
// could dangle after the first wait.
Task<VolumeUsage> engineVolumeUsage(QString path) {
  co_await OrvoEditorRuntime::instance().ensureInitialized();
  const StorageVolumeUsage usage = co_await storageVolumeUsage(path, {});
  co_return {usage.freeBytes, usage.totalBytes};
}

/// A name that leads out of the media folders names no file of the account.
Task<bool> hasItsFile(Attachment upload) {
  AtomicLocalStorage storage(AppPaths::storageRoot(), QStringLiteral("attachments"));
  try {
    // A localUri wins over the filename. Exceptions other than the one caught below pass through,
    // so a storage that can't be read isn't mistaken for a missing file, which would cost the user
    // the upload.
    co_return co_await storage.fileExists(upload.localUri.value_or(upload.filename));
  } catch (const std::invalid_argument&) {
    co_return false;
  }
}

// A full disk replaces the caller's own words, so it reads the same whether the start or a
// connection attempt ran into it.
QString reasonToShow(const std::exception_ptr& failure, const QString& otherwise) {
  return isDiskFull(failure) ? QString::fromUtf8(kOutOfSpace) : otherwise;
}
}  // namespace

// The import notes are built inside the callback, so each question about files being imported
// reads them as they are then, not as they were when the services were put together.
PowerSyncCubit::Services PowerSyncCubit::defaultServices() {
  return {.preferences = appPreferences(),
          .session = AuthSession::instance(),
          .maintenance = BackendMaintenance::instance(),
          .connectivity = ConnectivityService::instance(),
          .analytics = AnalyticsService::instance(),
          .saves = QuitSaveFlusher::instance(),
          .clock = SystemClock::instance(),
          .makeTransfers = AccountFileTransfers::maker(
              {.uploads = std::make_shared<OrvoApiService>(),
               .normalizer = std::make_shared<EngineAudioNormalizer>(),
               .filesBeingImported =
                   [](QString ownerId) { return ImportNotes(appPreferences(), ownerId).sources(); }}),
          .downloads = std::make_shared<DownloadTracker>(),
          .resetWaveformCache = [](bool wipe) { return WaveformCacheService::instance()->reset(wipe); },
          .clearPendingSaves = EditorSavedFilesWriter::clearAllPending,
          .volumeUsage = engineVolumeUsage,
          .reapWorkingCopies = WorkingCopyReaper::run};
}

// The order of the members matters: services_ is declared first, so stored_, api_ and refresher_
// can use it while they are built. The token callback captures the session itself and not this, so
// an ApiClient that is still shared elsewhere doesn't reach into a cubit that is gone.
PowerSyncCubit::PowerSyncCubit(Services services)
    : services_(std::move(services)),
      api_(std::make_shared<ApiClient>(
          AppConfig::djangoUrl(), [&session = services_.session] { return session.accessToken(); },
          services_.clock)),
      createdAt_(services_.clock.now()),
      refresher_([this] { return restartSync(); }, services_.clock) {
  // The callback holds a bare this; shutDownNow must drop the subscription before the cubit goes.
  expiryChanges_ = services_.session.onExpiredChange([this](bool expired) { sessionExpiryChanged(expired); });
  update([&](PowerSyncState& next) { next.downloadTracker = services_.downloads; });
}

// ---- The session

Task<> PowerSyncCubit::init() {
  // Keeps the cubit alive until the coroutine ends, since its owner may let go of it during a
  // wait. The other coroutines of this class do the same.
  auto self = alive(this);
  maintenanceChanges_ = services_.maintenance.onChange([this](bool active) {
    // The end of maintenance starts nothing here; the pause is meant to last until the program is
    // started again.
    if (!active) return;
    // A returning network must not connect during maintenance. startSession doesn't subscribe
    // again while maintenance is active.
    connectivityChanges_.reset();
    suspend("Backend maintenance: suspending sync until relaunch");
  });
  update([](PowerSyncState& next) { next.status = PowerSyncStatus::Initializing; });
  try {
    // getUserId() is dereferenced unchecked, so it relies on validate() being true only when an id
    // is stored. If it is false, no database opens and startSession ends at Ready, signed out.
    if (stored_.validate()) co_await openAccount(*getUserId());
    co_await startSession();
  } catch (...) {
    showStartFailure(std::current_exception());
  }
}

std::shared_ptr<Database> PowerSyncCubit::db() const {
  if (!state().db) throw std::runtime_error("Database not initialized");
  return state().db;
}

// Runs at the start and again after discardMissingUploads, so its steps must bear repeating:
// createTransfers closes the old transfers, watchSync cuts its old link, and the connectivity
// subscription is made only if there is none.
Task<> PowerSyncCubit::startSession() {
  auto self = alive(this);
  // Must come before createTransfers, which asks isSuspended() whether it may start the transfers.
  co_await services_.maintenance.firstCheck();
  co_await createTransfers();
  if (isClosed()) co_return;
  const bool isLoggedIn = stored_.validate();
  // A stored user counts as signed in before the server has answered, so the account can be used
  // without a network.
  update([&](PowerSyncState& next) {
    next.status = PowerSyncStatus::Ready;
    next.isLoggedIn = isLoggedIn;
    next.localDataIssue = LocalDataIssue::None;
  });
  watchSync();
  if (!connectivityChanges_ && !services_.maintenance.isActive())
    connectivityChanges_ = services_.connectivity.onConnectivityChange([this](bool online) {
      // Offline needs a whole new attempt, while Connected needs only a new stream. During
      // Connecting nothing is done, as an attempt is already under way.
      if (!online || !state().isLoggedIn) return;
      if (state().status == PowerSyncStatus::Offline) launch(connect(), "Connecting again");
      // What the sync asked or sent without a network may hang for a minute.
      if (state().status == PowerSyncStatus::Connected) launch(restartSync(), "Syncing again");
    });
  if (!isLoggedIn) co_return;
  // connect() would return at once while suspended and leave the status at Ready, so Offline is
  // set here.
  if (isSuspended())
    update([](PowerSyncState& next) { next.status = PowerSyncStatus::Offline; });
  else if (state().db && state().db->status().state().connected)
    update([](PowerSyncState& next) { next.status = PowerSyncStatus::Connected; });
  else
    co_await connect();
}

void PowerSyncCubit::showStartFailure(std::exception_ptr failure) {
  if (showLocalDataIssue(failure)) return;
  AppLogger::error("Failed to initialise database", textOf(failure));
  update([&](PowerSyncState& next) {
    next.status = PowerSyncStatus::Error;
    next.errorMessage = reasonToShow(failure, QStringLiteral("Failed to initialise database"));
  });
}

// Signs the user out in the state only: the database stays open and the stored id stays, and
// discardMissingUploads needs both. The message is cleared because localDataIssue carries the
// reason. Callers stop on true, so no retry is scheduled that would meet the same missing file.
bool PowerSyncCubit::showLocalDataIssue(std::exception_ptr failure) {
  if (!failureAs<LocalUploadMissing>(failure)) return false;
  update([](PowerSyncState& next) {
    next.status = PowerSyncStatus::Error;
    next.isLoggedIn = false;
    next.localDataIssue = LocalDataIssue::MissingUpload;
    next.errorMessage.reset();
  });
  return true;
}

Task<> PowerSyncCubit::discardMissingUploads() {
  auto self = alive(this);
  const auto userId = getUserId();
  const auto database = state().db;
  if (!userId || !database) co_return;
  update([](PowerSyncState& next) {
    next.status = PowerSyncStatus::Initializing;
    next.localDataIssue = LocalDataIssue::None;
  });
  try {
    const PodcastFilesRepository files(database, *userId);
    for (const Attachment& upload : co_await files.pendingUploads()) {
      // Each pending upload is looked up again, because the failure doesn't say which file is
      // lost. With 'here' and 'gone' pending and only here.wav on the disk, 'gone' is discarded
      // and 'here' stays queued.
      if (co_await hasItsFile(upload)) continue;
      AppLogger::warning("Discarding pending upload " + upload.id + ": its local file is missing");
      co_await files.discardUpload(upload.id);
    }
    // The database is still open, so the session starts from here without init(). If the transfers
    // still miss a file, the catch below shows the issue once more.
    co_await startSession();
  } catch (...) {
    showStartFailure(std::current_exception());
  }
}

// ---- The account's database and what works on it

Task<> PowerSyncCubit::openAccount(QString userId) {
  auto self = alive(this);
  if (state().db && ownerId_ == userId) co_return;
  co_await closeAccount();
  // Finishes wipes that were cut off. This happens while no database is open and before the new
  // one is, so a user whose removal was interrupted doesn't get the old rows back.
  co_await removeMarkedAccounts();
  // databaseFile() takes no account id, so the active one must be set before it is asked, and
  // after closeAccount, whose steps still belong to the previous account.
  AppPaths::setActiveAccountId(userId);
  const auto database = co_await openAccountDatabase(AppPaths::databaseFile(), services_.clock);
  // The state doesn't hold this database yet, so shutDownNow couldn't have seen it; it must be
  // closed here.
  if (isClosed()) {
    co_await database->close();
    co_return;
  }
  ownerId_ = userId;
  // Separates syncs of earlier runs from those of this one. If the database opens with 10:00,
  // syncStatusChanged ignores 10:00 and sets syncedSinceOpen_ at the first other time, say 10:05.
  syncedBeforeOpen_ = database->status().state().lastSyncedAt;
  syncedSinceOpen_ = std::make_shared<Observable<bool>>();
  update([&](PowerSyncState& next) { next.db = database; });
  co_await services_.analytics.attach(database, syncedSinceOpen_);
}

Task<> PowerSyncCubit::closeAccount() {
  auto self = alive(this);
  const auto database = state().db;
  if (!database) co_return;
  // An edit that still waits belongs into this account, not into the next one.
  if (!ownerId_.isEmpty()) co_await services_.saves.flushAll();
  // From here on the users of the database end before the database does: analytics, transfers,
  // editor and storage first. Steps under bestEffort can't throw out of here, so a failing one
  // doesn't keep the database from being closed.
  services_.analytics.detach();
  refresher_.disable();
  cancelTransfers();
  disconnect(syncStatus_);
  if (transfers_) co_await bestEffort(transfers_->stop(), "Failed to stop the previous account's transfers");
  co_await bestEffort(EditorHandleInvalidator::disposeAll(),
                      "Failed to drop editor handle during account switch");
  forgetLocalFiles();
  closeStorage();
  if (transfers_)
    co_await bestEffort(transfers_->close(), "Failed to close the previous account's transfers");
  transfers_.reset();
  co_await bestEffort(database->close(), "Failed to close the previous account's database");
  ownerId_.clear();
  const PowerSyncState& now = state();
  // Builds a new state rather than changing the old one, so the database, storage, queues and
  // hasInitialSync fall back to their defaults. A new field is thereby dropped with the account;
  // one that should survive a switch must be named here.
  publish({.status = now.status,
           .downloadTracker = now.downloadTracker,
           .isLoggedIn = now.isLoggedIn,
           .errorMessage = now.errorMessage,
           .localDataIssue = now.localDataIssue});
}

Task<> PowerSyncCubit::createTransfers() {
  auto self = alive(this);
  const auto userId = getUserId();
  if (!userId || !services_.makeTransfers) co_return;
  closeStorage();
  // Stays false until the queues are in the state. If something below throws, tryToConnect sees
  // this and builds the transfers anew instead of starting half-made ones.
  areTransfersReady_ = false;
  // The copy keeps the old transfers alive while they close, even if transfers_ is replaced during
  // the wait.
  if (const auto old = transfers_) co_await old->close();
  if (isClosed()) co_return;
  const auto transfers = services_.makeTransfers(db(), *userId, services_.downloads, createdAt_);
  // Known from here on, whatever becomes of its start: a pause stops it, and a sign-out asks it what would be
  // lost.
  transfers_ = transfers;
  // During a pause they are made but not started; the attempt that ends the pause starts them in
  // tryToConnect.
  if (!isSuspended()) co_await transfers->start();
  // Takes up edits that an earlier run left waiting, before the storage is published. The time
  // limit keeps a stuck look-through from holding up the sign-in.
  if (const auto queue = transfers->podcastQueue(); queue && !isClosed())
    co_await bestEffort(waitAtMost(EditorSavedFilesWriter::keepWhatWaits(savedFilesAccount(queue)),
                                   kCleanUpLimit, services_.clock),
                        "Saved files of an earlier run could not be looked through");
  if (isClosed()) co_return;
  const auto storage = createStorage(*transfers, *userId);
  areTransfersReady_ = true;
  update([&](PowerSyncState& next) {
    next.storage = storage;
    next.avatarQueue = transfers->avatarQueue();
    next.multitrackQueue = transfers->multitrackQueue();
    // Both names stand for the same queue, so work on one shows in the other.
    next.orvoQueue = next.recordingQueue = transfers->podcastQueue();
    next.recordingAttachmentSyncService = transfers->recordingSync();
  });
}

std::shared_ptr<PodcastStorageCubit> PowerSyncCubit::createStorage(const AccountTransfers& transfers,
                                                                   const QString& ownerId) {
  const auto files = transfers.podcastQueue();
  if (!files) return {};
  return std::make_shared<PodcastStorageCubit>(PodcastStorageCubit::Setup{
      .files = files,
      .multitrack = transfers.multitrackQueue(),
      .service = PodcastStorageService({.files = files->repository(),
                                        .multitrack = MultitrackRepository(db(), ownerId),
                                        .storageRoot = files->localStorage()->root(),
                                        .volumeUsage = services_.volumeUsage}),
      .clock = services_.clock});
}

void PowerSyncCubit::closeStorage() {
  if (state().storage) state().storage->close();
}

void PowerSyncCubit::cancelTransfers() {
  if (transfers_) transfers_->cancelTransfers();
}

// Drops waiting edits without writing them. Whoever wants to keep them must call flushAll first,
// as closeAccount and a sign-out with keepLocalData do.
void PowerSyncCubit::forgetLocalFiles() {
  if (transfers_) transfers_->forgetLocalState();
  if (services_.clearPendingSaves) services_.clearPendingSaves();
}

void PowerSyncCubit::watchSync() {
  // Without this, a repeated call would leave two connections, and each change would be handled
  // twice.
  disconnect(syncStatus_);
  if (!state().db) return;
  syncStatus_ = QObject::connect(&state().db->status(), &CubitBase::stateChanged, this,
                                 &PowerSyncCubit::syncStatusChanged);
  // The signal tells only of changes, so a database that had already synced in an earlier run is
  // taken into account here.
  syncStatusChanged();
}

void PowerSyncCubit::syncStatusChanged() {
  if (!state().db) return;
  const SyncStatus sync = state().db->status().state();
  if (sync.lastSyncedAt && sync.lastSyncedAt != syncedBeforeOpen_) syncedSinceOpen_->set(true);
  // hasInitialSync lets the rest run once for an opened account; closeAccount and a sign-out reset
  // it.
  if (!sync.hasSynced || state().hasInitialSync || isClosed()) return;
  const auto database = state().db;
  update([](PowerSyncState& next) { next.hasInitialSync = true; });
  // Waits for the first complete sync, because before that a recording whose row hasn't arrived
  // would look like one that doesn't exist, and its working copy would be deleted.
  if (services_.reapWorkingCopies)
    bestEffort(services_.reapWorkingCopies(database), "Working-copy reap failed");
}

// ---- The connection

bool PowerSyncCubit::isSuspended() const {
  return services_.maintenance.isActive() || services_.session.isExpired();
}

// Bars new attempts only. One that began before the sign-out goes on until signOutNow stops it.
bool PowerSyncCubit::mayConnect() const { return !isClosed() && !isSuspended() && !signingOut_.isRunning(); }

Task<> PowerSyncCubit::connect() {
  auto self = alive(this);
  if (!mayConnect()) co_return;
  // Whoever comes while an attempt runs may bring news it has missed, such as another user. The
  // flag asks for one more attempt, and several callers together still get just one.
  if (connecting_.isRunning()) connectAgain_ = true;
  co_await connecting_.run([self] { return self->connectInTurn(); });
}

Task<> PowerSyncCubit::connectInTurn() {
  auto self = alive(this);
  connectAgain_ = false;
  co_await connectOnce();
  // Compares users as well as the status. If bob signs in while ann's attempt runs, it ends
  // Connected with ownerId_ "ann", but getUserId() is "bob", so a second attempt opens his
  // account.
  const bool isDone = state().status == PowerSyncStatus::Connected && getUserId() == ownerId_ &&
                      !attempt_.token().isCancelled();
  if (std::exchange(connectAgain_, false) && !isDone) co_await connectOnce();
}

Task<> PowerSyncCubit::connectOnce() {
  auto self = alive(this);
  // A pause that is still stopping things would otherwise disconnect what this attempt is about to
  // connect. The gate is asked again afterwards, since the wait can outlast the answer connect()
  // got.
  co_await suspending_.settled();
  if (!mayConnect()) co_return;
  reconnect_.reset();
  // A cancelled source stays cancelled, so each attempt gets its own. The local token stays with
  // this attempt even if attempt_ is replaced.
  attempt_ = {};
  const Cancellation attempt = attempt_.token();
  update([](PowerSyncState& next) { next.status = PowerSyncStatus::Connecting; });
  const auto failure = co_await failureOf(tryToConnect(attempt));
  // A cancelled attempt publishes nothing, because whoever cancelled it sets the status.
  if (!failure || attempt.isCancelled() || isClosed() || showLocalDataIssue(failure)) co_return;
  AppLogger::error("Failed to connect to PowerSync", textOf(failure));
  update([&](PowerSyncState& next) {
    // Somebody already signed in stays so and is tried again by the timer. A first sign-in that
    // fails, for instance because the database can't be opened, ends in Error without a retry.
    next.status = next.isLoggedIn ? PowerSyncStatus::Offline : PowerSyncStatus::Error;
    next.errorMessage = reasonToShow(failure, "Failed to connect: " + textOf(failure));
  });
  if (state().isLoggedIn && !isSuspended()) scheduleReconnect();
}

Task<> PowerSyncCubit::tryToConnect(Cancellation attempt) {
  auto self = alive(this);
  // Also true after a wipe, which leaves ownerId_ empty, so the same user gets a newly opened
  // database.
  if (const auto userId = getUserId(); userId && *userId != ownerId_) {
    co_await openAccount(*userId);
    attempt.throwIfCancelled();
    co_await createTransfers();
    attempt.throwIfCancelled();
  }
  const ProvisioningOutcome provisioning = co_await waitUnlessCancelled(
      provisionAccountIfNeeded(api_, services_.session, services_.preferences, services_.clock, attempt),
      attempt);
  attempt.throwIfCancelled();
  // An account that has synced before connects even if the server couldn't be asked. One that
  // hasn't waits for the next try, and this path returns without throwing, so connectOnce logs no
  // error.
  if (provisioning == ProvisioningOutcome::Retryable && !db()->status().state().hasSynced) {
    update([](PowerSyncState& next) {
      next.status = PowerSyncStatus::Offline;
      next.errorMessage = QStringLiteral("Could not reach the server to set up your account");
    });
    co_return scheduleReconnect();
  }
  startSync();  // Also while a sign-out is being checked: it may be refused.
  refresher_.enable();
  // The next failure begins at 5 seconds again.
  reconnects_.reset();
  update([](PowerSyncState& next) {
    next.status = PowerSyncStatus::Connected;
    next.isLoggedIn = true;
    next.errorMessage.reset();
    next.localDataIssue = LocalDataIssue::None;
  });
  attempt.throwIfCancelled();
  stored_.confirm();
  // After a pause the existing transfers only need starting. If they were never finished, or
  // belong to a failed start, they are built anew.
  if (transfers_ && areTransfersReady_)
    co_await transfers_->start();
  else
    co_await createTransfers();
  attempt.throwIfCancelled();
  // closeAccount has cut the link to the previous database, so one opened by this attempt isn't
  // watched until now.
  watchSync();
}

// On a database that is already connected this begins a new sync request with a new connector,
// which restartSync relies on. The connector is given the ownerId_ of this moment, so openAccount
// must have run before.
void PowerSyncCubit::startSync() {
  db()->connect(std::make_shared<DjangoConnector>(
      api_, [&session = services_.session] { return syncCredentials(session); }, ownerId_, services_.clock,
      [&session = services_.session](const QString& token) { session.accessTokenRefused(token); }));
}

Task<> PowerSyncCubit::restartSync() {
  auto self = alive(this);
  co_await suspending_.settled();
  if (mayConnect()) startSync();
}

Task<> PowerSyncCubit::refreshSyncStream(QString) {
  const bool isConnected = state().db && state().isLoggedIn && state().status == PowerSyncStatus::Connected;
  auto self = alive(this);
  co_await refresher_.refresh(isConnected);
}

void PowerSyncCubit::scheduleReconnect() {
  // Waits 5, 10, 20, 40 and then 60 seconds between tries. The state is asked when the timer
  // fires, as a sign-out or another attempt may have changed it meanwhile.
  reconnect_ = services_.clock.startTimer(reconnects_.next(), [this] {
    if (state().isLoggedIn && state().status == PowerSyncStatus::Offline)
      launch(connect(), "Connecting again");
  });
}

// Only gives the signal and returns at once. Whoever needs the attempt to be over must also wait
// for connecting_.settled(), as signOutNow does.
void PowerSyncCubit::stopConnecting() {
  refresher_.disable();
  reconnect_.reset();
  attempt_.cancel();
  cancelTransfers();
}

// ---- Pauses

void PowerSyncCubit::suspend(const char* why) {
  AppLogger::warning(why);
  // Launched because the callers are change callbacks that can't wait. A second cause, such as an
  // expired session during maintenance, joins the pause that is being made.
  launch(suspending_.run([self = alive(this)] { return self->stopForSuspension(); }), "Suspending sync");
}

Task<> PowerSyncCubit::stopForSuspension() {
  auto self = alive(this);
  stopConnecting();
  if (transfers_) co_await bestEffort(transfers_->stop(), "Suspending sync failed");
  if (state().db) co_await bestEffort(state().db->disconnect(), "Suspending sync failed");
  // Other states, such as Error or Disconnected, say more than Offline would and are kept.
  if (state().status == PowerSyncStatus::Connected || state().status == PowerSyncStatus::Connecting)
    update([](PowerSyncState& next) { next.status = PowerSyncStatus::Offline; });
}

void PowerSyncCubit::sessionExpiryChanged(bool expired) {
  if (expired)
    suspend("Auth0 refused the session; sync paused until it signs in again");
  else if (state().isLoggedIn)
    launch(connect(), "Resuming the session");
}

// ---- Signing out

Task<> PowerSyncCubit::signOut(SignOut options) {
  auto self = alive(this);
  co_await signingOut_.run([self, options] { return self->signOutNow(options); });
}

Task<> PowerSyncCubit::signOutNow(SignOut options) {
  auto self = alive(this);
  // Up to here nothing is stopped or cleared, so a refusal leaves the account as it was.
  // beforeWipe comes last because it may do what can't be undone, such as deleting the account on
  // the server.
  const auto refusal = co_await failureOf([&]() -> Task<> {
    co_await ensureNothingIsLost(options);
    if (options.beforeWipe) co_await options.beforeWipe();
  });
  // signingOut_ still runs at this point and connect() would be turned away, so a new timer is set
  // instead.
  if (refusal) {
    // A timer that fired meanwhile found the way barred.
    if (state().status == PowerSyncStatus::Offline && !isSuspended()) scheduleReconnect();
    std::rethrow_exception(refusal);
  }

  stopConnecting();
  reconnects_.reset();
  // Without this wait, the running attempt could still publish Connected after the sign-out.
  co_await connecting_.settled();
  cancelTransfers();  // Those that the attempt has started meanwhile.
  disconnect(syncStatus_);
  if (transfers_) co_await bestEffort(transfers_->stop(), "Failed to stop transfers during logout");
  co_await bestEffort(waitAtMost(EditorHandleInvalidator::disposeAll(), kCleanUpLimit, services_.clock),
                      "Failed to drop editor handle during logout");
  // ownerId_ is empty when the account never opened, for example on a full disk; the stored id
  // stands in. It must be read before forget().
  const QString userId = ownerId_.isEmpty() ? getUserId().value_or(QString()) : ownerId_;
  stored_.forget(options.keepLocalData);
  // The database stays open with its ownerId_. If the same user returns, openAccount finds it as
  // it is; for another user, closeAccount closes it.
  if (options.keepLocalData) {
    if (services_.resetWaveformCache)
      co_await bestEffort(waitAtMost(services_.resetWaveformCache(false), kCleanUpLimit, services_.clock),
                          "Waveform cache reset did not finish");
    forgetLocalFiles();
    if (state().db)
      co_await bestEffort(state().db->disconnect(), "Failed to disconnect database during logout");
  }
  const bool isClean = options.keepLocalData || co_await wipeLocalData(userId);
  // Published before LocalFilesLeft is thrown, so the user is signed out even when files remain.
  update([](PowerSyncState& next) {
    next.status = PowerSyncStatus::Disconnected;
    next.isLoggedIn = false;
    next.hasInitialSync = false;
  });
  if (!options.keepLocalData) ImportNotes(services_.preferences, userId).forgetFiles();
  if (!isClean) throw LocalFilesLeft();
}

// With keepLocalData only edits that can't be written count, since unsynced work stays in the
// database. Without it, waiting imports and the transfers may refuse. discardUnsynced lifts the
// refusal in both cases, though edits are still flushed in the first.
Task<> PowerSyncCubit::ensureNothingIsLost(SignOut options) {
  auto self = alive(this);
  if (options.keepLocalData) {
    const auto unsaved = co_await services_.saves.flushAll();
    if (!unsaved.empty() && !options.discardUnsynced) throw std::runtime_error("Edits could not be saved");
  } else if (!options.discardUnsynced) {
    if (ImportNotes(services_.preferences, ownerId_).isAnyWaiting()) throw LocalCopyRemovalBlocked(false);
    if (const auto transfers = transfers_) co_await transfers->ensureSafeToWipe();
  }
}

// The result reflects the media trees and the clearing of the database. A failed pre-wipe, cache
// reset or index rebuild doesn't count.
Task<bool> PowerSyncCubit::wipeLocalData(QString userId) {
  auto self = alive(this);
  bool isClean = true;
  // First: should the program end in the middle, the next start removes the rest.
  if (!userId.isEmpty()) co_await markAccountForRemoval(userId);
  if (transfers_)
    co_await bestEffort(waitAtMost(transfers_->beforeWipe(), kCleanUpLimit, services_.clock),
                        "Multitrack pre-wipe cleanup did not finish");
  if (services_.resetWaveformCache)
    co_await bestEffort(waitAtMost(services_.resetWaveformCache(true), kCleanUpLimit, services_.clock),
                        "Waveform cache pre-wipe reset did not finish");
  forgetLocalFiles();
  if (!userId.isEmpty()) isClean = co_await wipeLocalMediaTrees(AppPaths::accountRoot(userId));
  if (const auto database = state().db) {
    isClean &= co_await bestEffort(database->disconnectAndClear(),
                                   "Failed to disconnect and clear database during cleanup");
    // 'rebuild' makes SQLite's full-text search build the index anew from its content, so words of
    // the cleared rows don't linger in it. A table name can't be a bound parameter; these are
    // constants.
    for (const char* table : {"fts_recordings", "fts_contacts", "fts_folders"})
      co_await bestEffort(
          database->execute(QStringLiteral("INSERT INTO %1(%1) VALUES ('rebuild')").arg(table)),
          QStringLiteral("Failed to rebuild %1 during cleanup").arg(table));
  }
  ownerId_.clear();  // The next sign-in opens a fresh database, also for the same user.
  co_return isClean;
}

// ---- The end

Task<> PowerSyncCubit::shutDown() {
  // ending_ keeps its result for good, so a later call gets the same end and the steps below run
  // once.
  return ending_.run([self = alive(this)] { return self->shutDownNow(); });
}

Task<> PowerSyncCubit::shutDownNow() {
  auto self = alive(this);
  // Named with its class, since the overridden close() would launch shutDown() again. It comes
  // first so that coroutines waking from a wait find isClosed() and turn back.
  CubitBase::close();
  maintenanceChanges_.reset();
  expiryChanges_.reset();
  connectivityChanges_.reset();
  disconnect(syncStatus_);
  stopConnecting();
  closeStorage();
  if (services_.downloads) services_.downloads->dispose();
  if (services_.resetWaveformCache)
    co_await bestEffort(services_.resetWaveformCache(false), "Waveform cache didn't close");
  if (transfers_) {
    co_await bestEffort(transfers_->stop(), "Failed to stop transfers at the end");
    co_await bestEffort(transfers_->close(), "Failed to close transfers at the end");
  }
  if (state().db) co_await bestEffort(state().db->disconnect(), "Failed to disconnect database at the end");
}

// Doesn't wait for the end; whoever needs it calls shutDown() as well and joins.
void PowerSyncCubit::close() { launch(shutDown(), "Closing the session"); }
