#pragma once

#include <gtest/gtest.h>

#include "app/attachments/account_file_transfers.h"
#include "app/services/config/app_config.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/services/storage/app_paths.h"
#include "app/state/holders/account_holders.h"
#include "app/testing/sign_in_link.h"
#include "backend/program/services.h"
#include "backend/server/backend_server.h"
#include "bridge/engine_bridge.h"
#include "testing/built_file.h"
#include "testing/cuttable_wire.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/spoken_file.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"
#include "ui_kit/views/toasts/orvo_toast.h"

/// The program with its engine and a back end of its own, in which somebody is signed in. It needs a process
/// of its own.
struct Journey : testing::Test {
  TemporaryFolder folder;
  std::unique_ptr<BackendServer> backend =
      std::make_unique<BackendServer>(folder.path("backend"), 0, [](BackendContext& context) {
        context.takesSeeds = true;
        return makeBackendServices(context);
      });
  EventStream<QString> links;
  QUrl page;
  Preferences preferences;
  AnalyticsService analytics{preferences};
  BackendMaintenance maintenance;
  ConnectivityService connectivity{[]() -> Task<bool> { co_return true; }};
  QuitSaveFlusher saves;
  AuthSession auth{
      std::make_shared<DesktopWebAuthPlatform>(links,
                                               [this](QUrl url) -> Task<bool> {
                                                 page = url;
                                                 co_return true;
                                               }),
      std::make_shared<Auth0CredentialsManagerPlatformGeneric>(std::make_unique<MemoryStorage>()),
      maintenance, analytics};
  std::shared_ptr<NavigationCubit> navigation;
  std::shared_ptr<PowerSyncCubit> session;
  std::unique_ptr<AccountHolders> account;

  void SetUp() override {
    if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
    resultOf(EngineBridge::init(EngineLibrary::open(builtFile("liborvoeditor.so"))));
    AppPaths::setRoots({folder.path("data"), folder.path("cache"), {}});
    AppConfig::useBackend(QUrl(backend->context().address));
    maintenance.completeFirstCheck();
    for (const char* tour : {"onboarding_dismissed", "onboarding_multitrack_dismissed"})
      preferences.setTruth(tour, true);  // They would lie over what a test clicks.
    startProgram();
    signIn();
  }
  void TearDown() override {
    if (session) endProgram();
    resultOf(auth.clearCredentials());  // Behind whatever still asks for them.
    AppConfig::useBackend({});
  }

  void startProgram() {
    const auto uploads = std::make_shared<OrvoApiService>(uploadSetup());
    navigation = std::make_shared<NavigationCubit>();
    session = std::make_shared<PowerSyncCubit>(PowerSyncCubit::Services{
        .preferences = preferences,
        .session = auth,
        .maintenance = maintenance,
        .connectivity = connectivity,
        .analytics = analytics,
        .saves = saves,
        .clock = SystemClock::instance(),
        .makeTransfers = AccountFileTransfers::maker({uploads, std::make_shared<EngineAudioNormalizer>()}),
        .downloads = std::make_shared<DownloadTracker>()});
    resultOf(session->init());
    if (session->isLoggedIn()) openAccount();
  }
  virtual void openAccount() {
    ASSERT_TRUE(waitFor([&] { return session->hasInitialSync() && session->state().orvoQueue; }));
    RecordingCubit::Services own = RecordingCubit::defaultServices(auth, preferences);
    account = std::make_unique<AccountHolders>(
        AccountHolders::Window{session, navigation, std::make_shared<DetailPaneCubit>()}, auth, preferences,
        RecordingCubit::Services{.auth = auth,
                                 .analytics = analytics,
                                 .maintenance = maintenance,
                                 .preferences = preferences,
                                 .clock = SystemClock::instance(),
                                 .uploads = OrvoApiService(uploadSetup()),
                                 .files = own.files,
                                 .detectMusic = own.detectMusic});
  }
  void endProgram() {
    account.reset();
    resultOf(session->shutDown());
    session->close();
  }
  OrvoApiService::Setup uploadSetup() {
    return {.address = &AppConfig::presignUrl, .token = [this] { return auth.accessToken(); }};
  }

  /// As a new person does it in the browser.
  void fillInTheSignInPage() { links.emit(signInAt(page)); }
  virtual void signIn() {
    auto login = auth.login({{"screen_hint", "signup"}});
    fillInTheSignInPage();
    preferences.setText("id", resultOf(std::move(login)).userProfile.sub());
    resultOf(session->connect());
    openAccount();
  }

  /// From now on a wire that can be cut leads to the back end. Call it while no program runs. It works on
  /// this thread: a browser that waits here for an answer gets none.
  std::unique_ptr<CuttableWire> layWire() {
    const int port = backend->port();
    backend.reset();
    auto wire = std::make_unique<CuttableWire>(port);  // At once, before somebody else takes it.
    backend = std::make_unique<BackendServer>(folder.path("backend"), 0, [port](BackendContext& context) {
      context.address = QStringLiteral("http://127.0.0.1:%1").arg(port);
      return makeBackendServices(context);
    });
    wire->leadTo(backend->port());
    return wire;
  }
  /// Everything that was written here has reached the back end.
  bool isAllUploaded() const {
    try {
      resultOf(session->state().orvoQueue->ensureSafeToWipe());
      return true;
    } catch (const LocalCopyRemovalBlocked&) {
      return false;
    }
  }

  /// For a process that a test started: the program goes on with that one's data and back end.
  void goOnWith(const QString& data, const QString& backEnd) {
    endProgram();
    backend.reset();
    AppPaths::setRoots({data, folder.path("cache"), {}});
    AppConfig::useBackend(QUrl(backEnd));
    preferences.remove("id");
    startProgram();
    page.clear();
    auto login = auth.login({});
    if (!waitFor([&] { return !page.isEmpty(); })) exit(1);
    fillInTheSignInPage();
    preferences.setText("id", resultOf(std::move(login)).userProfile.sub());
    resultOf(session->connect());
    openAccount();
  }

  RecordingCubit& library() { return *account->recordings(); }
  /// What the library shows of it now. "Pending" when there is none.
  RecordingStatus statusOf(const QString& id) {
    const Recording* recording = library().state().find(id);
    return recording ? recording->status : RecordingStatus::Pending;
  }
  bool becomes(const QString& id, RecordingStatus status) {
    return waitFor([&] { return statusOf(id) == status; }, 300'000);
  }
  /// Everything in the folder of the account's media files.
  QStringList files() const { return QDir(AppPaths::attachments()).entryList(QDir::Files); }
};
