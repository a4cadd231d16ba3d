#pragma once

#include "app/attachments/transfers/download_tracker.h"
#include "app/services/config/app_config.h"
#include "app/services/storage/app_paths.h"
#include "app/state/powersync/power_sync_cubit.h"
#include "testing/crash_reports.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

/// A browser that nobody uses: the test says who is signed in.
struct UnusedBrowser : WebAuthentication {
  Task<Credentials> login(SignInRequest) override { throw std::runtime_error("no browser"); }
};

/// Credentials of whoever `subject` names, as long as nothing is set to fail.
struct KnownCredentials : CredentialsManager {
  QString subject;
  QString email = QStringLiteral("ann@example.org");
  std::exception_ptr failure;

  void accessTokenRefused(const QString&) override {}
  Task<Credentials> getCredentials(Tenant) override {
    if (failure) std::rethrow_exception(failure);
    co_return {.idToken = "",
               .accessToken = "token",
               .expiresAt = QDateTime::currentDateTimeUtc().addSecs(3600),
               .scopes = {},
               .userProfile = UserProfile::fromClaims({{"sub", subject}, {"email", email}})};
  }
  Task<bool> saveCredentials(Credentials) override { co_return true; }
  Task<bool> clearCredentials() override { co_return true; }
};

/// A whole session of the program in a folder of its own, with services that a test turns by hand.
///
///   TestSession session;
///   session.signIn("ann");
///   session.run("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
class TestSession {
 public:
  explicit TestSession(MakeAccountTransfers makeTransfers = {}) : makeTransfers_(std::move(makeTransfers)) {
    AppPaths::setRoots({folder.path("data"), folder.path("cache"), {}});
    AppConfig::useBackend(server.url());
    server.on("POST /api/provision-account/", {});
    // A back end without news that is slow to take rows: what is written here waits for its upload.
    for (const char* route :
         {"POST /sync", "PUT /api/upload_data/", "PATCH /api/upload_data/", "DELETE /api/upload_data/"})
      server.on(route, {.delay = -1});
    maintenance.completeFirstCheck();
    restart();
  }
  ~TestSession() {
    resultOf(cubit->shutDown());
    AppConfig::useBackend({});
  }

  /// Ends the session and makes a new one, not yet initialised, as the next start of the program does.
  void restart() {
    if (cubit) resultOf(cubit->shutDown());
    PowerSyncCubit::Services services{preferences,  auth,           maintenance,
                                      connectivity, analytics,      saves,
                                      clock,        makeTransfers_, std::make_shared<DownloadTracker>(clock)};
    services.volumeUsage = [](QString) -> Task<VolumeUsage> { co_return {128ULL << 30, 512ULL << 30}; };
    cubit = std::make_shared<PowerSyncCubit>(services);
  }
  /// As the sign-in page does it.
  void signIn(const QString& user) {
    credentials->subject = user;
    preferences.setText("id", user);
    resultOf(cubit->connect());
  }
  void run(const QString& sql, const SqlValues& values = {}) { resultOf(cubit->db()->execute(sql, values)); }
  /// The first column of the first row.
  QString text(const QString& sql) {
    return resultOf(cubit->db()->read([sql](Reader& reader) { return reader.text(sql); }));
  }

  TemporaryFolder folder;
  HttpScript server;
  CrashReports reports;
  TestClock clock;
  Preferences preferences;
  BackendMaintenance maintenance{clock};
  AnalyticsService analytics{preferences, clock};
  ConnectivityService connectivity{[]() -> Task<bool> { co_return true; }, clock};
  QuitSaveFlusher saves{clock};
  std::shared_ptr<KnownCredentials> credentials = std::make_shared<KnownCredentials>();
  AuthSession auth{std::make_shared<UnusedBrowser>(), credentials, maintenance, analytics};
  std::shared_ptr<PowerSyncCubit> cubit;

 private:
  MakeAccountTransfers makeTransfers_;
};
