/*
 * Brings the program up in a fixed order. The constructor sets names and folders, isOnlyInstance()
 * claims the single instance and passes on what later starts bring, and run() takes the remaining
 * steps up to the first view. The housekeeping in setUp() is awaited step by step before the
 * sign-in session is initialized, and failures on the way go through bestEffort() so that the
 * start carries on.
 */
#include "app/state/start/bootstrap.h"

#include <QGuiApplication>
#include <QStandardPaths>
#include <chrono>

#include "app/services/analytics/analytics_service.h"
#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "app/services/lifecycle/quit_sequence.h"
#include "app/services/online/auth_session.h"
#include "app/services/online/opened_links.h"
#include "app/services/preferences/app_preferences.h"
#include "app/services/storage/account_storage.h"
#include "app/services/storage/app_paths.h"
#include "core/waiting/best_effort.h"

using namespace std::chrono_literals;

namespace {

/// Gives the program its names and its folders, on which everything else stands.
CrashReporting begin() {
  // The names come before the folders: QStandardPaths builds both locations from the application
  // name, so another order would lead to other folders.
  QGuiApplication::setApplicationName(QStringLiteral("tambrel_studio"));
  QGuiApplication::setApplicationDisplayName(QStringLiteral("Tambrel Studio"));
  QGuiApplication::setApplicationVersion(AppVersion::ensure());
  QGuiApplication::setDesktopFileName(AppConfig::auth0Scheme());  // Named so by the scheme's registration.
  AppPaths::setRoots(
      {.support = QStandardPaths::writableLocation(QStandardPaths::AppLocalDataLocation),
       .cache = QStandardPaths::writableLocation(QStandardPaths::CacheLocation),
       .environment = AppConfig::environment() == Env::Prod ? QString() : AppConfig::environmentName()});
  return {};
}

/// Keeps a step as long as it runs, and turns what it throws at once into its failure.
Task<> started(std::function<Task<>()> step) { co_await step(); }

}  // namespace

// begin() runs while the first member is initialized, so names and folders stand before instance_
// is made. This rests on the order in which the members are declared.
Bootstrap::Bootstrap()
    : reporting_(begin()),
      instance_(AppConfig::auth0Scheme() + QLatin1Char('.') + AppConfig::environmentName()) {}

bool Bootstrap::isOnlyInstance(const QStringList& arguments) {
  if (!instance_.claim(arguments)) return false;
  // A start with a link passes the link on first and then asks for the window.
  opened_ = instance_.opened().listen([this](const QString& link) {
    openedLinks().emit(link);
    activated_.emit();
  });
  restarted_ = instance_.activated().listen([this] { activated_.emit(); });
  return true;
}

Task<> Bootstrap::run(std::function<void()> openAccount, EngineStart engine) {
  // Made before anything is awaited, so that a request to quit during the start already goes
  // through the quit sequence.
  exitRequests_ =
      std::make_unique<ExitRequests>([] { return AppQuitSequence::instance().run(QuitRoute::AppExit); });
  if (engine.tagModels) co_await bestEffort(started(engine.tagModels), "Reports can't name the models");
  EditorHandleInvalidator::install(engine.release);
  // The timer gets its own copy of the step, because it goes on after this coroutine and its
  // parameters are gone.
  if (engine.reportPanic)
    panicPoll_ = SystemClock::instance().every(30s, [report = engine.reportPanic] {
      launch(report(), "Could not ask the engine for its last failure");
    });
  co_await setUp(engine);
  AnalyticsService::instance().start();
  restoreSentryUser(appPreferences());
  // Opened only after setUp(), when earlier data has been moved and signed-out accounts have been
  // removed.
  openAccount();
  reporting_.reportIfNativeCrashHandlingIsOff();
}

Task<> Bootstrap::setUp(EngineStart engine) {
  Preferences& preferences = appPreferences();
  co_await bestEffort(resetLegacyRootInstallState(preferences), "Could not check the data folder");
  co_await bestEffort(adoptLegacyLocalData(preferences), "Could not move earlier data");
  co_await bestEffort(removeMarkedAccounts(), "Could not remove signed-out account data");
  // Neither the sweep nor the warm-up is awaited, so a slow one doesn't hold back the first view.
  bestEffort(sweepAccountDiscards(), "Could not sweep discarded directories");
  if (engine.warmUp) bestEffort(started(engine.warmUp), "Could not warm the music detector");
  AuthSession::instance().initialize();
}
