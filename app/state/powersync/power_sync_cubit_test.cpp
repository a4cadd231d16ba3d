#include "app/state/powersync/power_sync_cubit.h"

#include <gtest/gtest.h>

#include <QDir>
#include <QTest>

#include "app/services/app_config.h"
#include "app/services/storage/app_paths.h"
#include "core/files.h"
#include "testing/crash_reports.h"
#include "testing/http_script.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

namespace {

struct NoBrowser : WebAuthentication {
  Task<Credentials> login(SignInRequest) override { throw std::runtime_error("no browser"); }
};

struct SignedIn : CredentialsManager {
  QString subject = "ann";
  std::exception_ptr failure;
  Task<Credentials> getCredentials(Tenant) override {
    if (failure) std::rethrow_exception(failure);
    co_return {.idToken = "",
               .accessToken = "token",
               .expiresAt = QDateTime::currentDateTimeUtc().addSecs(3600),
               .scopes = {},
               .userProfile = UserProfile::fromClaims({{"sub", subject}, {"email", "ann@example.org"}})};
  }
  Task<bool> saveCredentials(Credentials) override { co_return true; }
  Task<bool> clearCredentials() override { co_return true; }
};

/// Notes what the session asks of it.
struct NotedTransfers : AccountTransfers {
  explicit NotedTransfers(QStringList& log) : log(log) {}
  QStringList& log;
  static inline std::exception_ptr startFailure, wipeRefusal;

  Task<> noted(QString what, std::exception_ptr failure = {}) {
    log << what;
    if (failure) std::rethrow_exception(failure);
    co_return;
  }
  Task<> start() override { return noted("start", startFailure); }
  Task<> stop() override { return noted("stop"); }
  void cancelTransfers() override {}
  Task<> close() override { return noted("close"); }
  Task<> ensureSafeToWipe() override { return noted("safe?", wipeRefusal); }
  Task<> beforeWipe() override { return noted("before wipe"); }
  void forgetLocalState() override {}
  std::shared_ptr<PodcastAttachmentQueue> podcastQueue() const override { return {}; }
  std::shared_ptr<ContactAvatarAttachmentQueue> avatarQueue() const override { return {}; }
  std::shared_ptr<MultitrackAttachmentQueue> multitrackQueue() const override { return {}; }
  std::shared_ptr<RecordingAttachmentSyncService> recordingSync() const override { return {}; }
};

}  // namespace

struct Session : testing::Test {
  TemporaryFolder folder;
  HttpScript server;
  CrashReports reports;
  TestClock clock;
  Preferences preferences;
  BackendMaintenance maintenance{clock};
  AnalyticsService analytics{preferences, clock};
  ConnectivityService connectivity{[]() -> Task<bool> { co_return true; }, clock};
  QuitSaveFlusher saves{clock};
  std::shared_ptr<SignedIn> credentials = std::make_shared<SignedIn>();
  AuthSession auth{std::make_shared<NoBrowser>(), credentials, maintenance, analytics};
  QStringList log;
  std::shared_ptr<PowerSyncCubit> session;

  void SetUp() override {
    AppPaths::setRoots({folder.path("data"), folder.path("cache"), {}});
    AppConfig::useBackend(server.url());
    server.on("POST /api/provision-account/", {});
    maintenance.completeFirstCheck();
    NotedTransfers::startFailure = NotedTransfers::wipeRefusal = {};
    restart();
  }
  void TearDown() override {
    resultOf(session->shutDown());
    AppConfig::useBackend({});
  }

  void restart() {
    if (session) resultOf(session->shutDown());
    session = std::make_shared<PowerSyncCubit>(
        PowerSyncCubit::Services{preferences, auth, maintenance, connectivity, analytics, saves, clock,
                                 [this](auto, const QString& owner, auto, auto) {
                                   log << "transfers of " + owner;
                                   return std::make_shared<NotedTransfers>(log);
                                 }});
  }
  /// As the sign-in page does it.
  void signIn(const QString& user) {
    credentials->subject = user;
    preferences.setText("id", user);
    resultOf(session->connect());
  }
  void write(const QString& sql) { resultOf(session->db()->execute(sql)); }
  qint64 folders() {
    return resultOf(
        session->db()->read([](Reader& reader) { return reader.number("SELECT count(*) FROM folders"); }));
  }
};

TEST_F(Session, ASignInOpensTheAccountAndARestartIsStillSignedIn) {
  resultOf(session->init());
  EXPECT_EQ(session->status(), PowerSyncStatus::Ready);
  EXPECT_FALSE(session->isLoggedIn());
  signIn("ann");
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_TRUE(session->isLoggedIn());
  write("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");

  restart();
  resultOf(session->init());
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(folders(), 1);
  EXPECT_EQ(server.requests("POST /api/provision-account/").size(), 1) << "an account is set up once";

  restart();
  preferences.setText("auth_config_fingerprint", "another tenant");
  resultOf(session->init());
  EXPECT_FALSE(session->isLoggedIn());
  EXPECT_FALSE(preferences.contains("id"));
}

TEST_F(Session, AnotherUserGetsAnotherDatabaseAndEditsAreSavedIntoTheirOwn) {
  resultOf(session->init());
  signIn("ann");
  const auto database = session->db();
  saves.registerFlush(
      this, [&]() { return database->execute("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')"); });
  resultOf(session->signOut({.keepLocalData = true}));
  EXPECT_EQ(session->status(), PowerSyncStatus::Disconnected);
  EXPECT_EQ(folders(), 1);
  saves.unregisterFlush(this);
  signIn("bob");
  EXPECT_EQ(folders(), 0);
  EXPECT_TRUE(database->isClosed());
  signIn("ann");
  EXPECT_EQ(folders(), 1);
}

TEST_F(Session, SigningOutRefusesToLoseWorkAndOtherwiseLeavesNothing) {
  resultOf(session->init());
  signIn("ann");
  write("INSERT INTO folders(id, owner_id) VALUES ('f', 'ann')");
  const QString recording = AppPaths::attachments(true) + "/a.wav";
  writeFileAtomically(recording, "sound");
  NotedTransfers::wipeRefusal = std::make_exception_ptr(std::runtime_error("unsynced"));
  EXPECT_THROW(resultOf(session->signOut({})), std::runtime_error);
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(folders(), 1);
  EXPECT_TRUE(preferences.contains("id"));

  bool deleted = false;
  const auto deleteAccount = [&]() -> Task<> {
    deleted = true;
    co_return;
  };
  resultOf(session->signOut({.beforeWipe = deleteAccount, .discardUnsynced = true}));
  EXPECT_TRUE(deleted);
  EXPECT_FALSE(QFile::exists(recording));
  EXPECT_FALSE(session->isLoggedIn());
  EXPECT_FALSE(preferences.contains("id") || preferences.contains("account_provisioned_ann"));
  signIn("ann");
  EXPECT_EQ(folders(), 0);
}

TEST_F(Session, ABackEndOutOfReachIsAskedAgainLaterAndLater) {
  preferences.setText("id", "ann");
  server.on("POST /api/provision-account/", {.status = 503});
  resultOf(session->init());
  const auto attempts = [&] { return server.requests("POST /api/provision-account/").size(); };
  for (const int seconds : {5, 10, 20, 40, 60, 60}) {
    EXPECT_TRUE(QTest::qWaitFor([&] { return session->status() == PowerSyncStatus::Offline; }));
    const auto before = attempts();
    clock.advance(std::chrono::milliseconds(seconds * 1000 - 1));
    EXPECT_EQ(attempts(), before) << seconds;
    clock.advance(std::chrono::milliseconds(1));
    EXPECT_TRUE(QTest::qWaitFor([&] { return attempts() > before; })) << seconds;
  }
  EXPECT_EQ(session->errorMessage(), "Could not reach the server to set up your account");
  EXPECT_TRUE(session->isLoggedIn());
}

TEST_F(Session, ADeploymentWithoutATemplateIsReportedOnceAndConnects) {
  server.on("POST /api/provision-account/", {.status = 500, .body = "Template account not configured"});
  resultOf(session->init());
  signIn("ann");
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  signIn("bob");
  EXPECT_EQ(reports.events.size(), 1);
}

TEST_F(Session, ARefusedSessionPausesTheSyncUntilItIsRenewed) {
  resultOf(session->init());
  signIn("ann");
  credentials->failure =
      std::make_exception_ptr(AuthorizationError("invalid_grant", "Unknown refresh token"));
  EXPECT_THROW(resultOf(auth.credentials()), SessionExpired);
  EXPECT_TRUE(QTest::qWaitFor([&] { return session->status() == PowerSyncStatus::Offline; }));
  EXPECT_EQ(log.last(), "stop");
  EXPECT_TRUE(session->isLoggedIn());
  resultOf(session->connect());
  EXPECT_EQ(session->status(), PowerSyncStatus::Offline);
  credentials->failure = {};
  resultOf(auth.clearCredentials());  // As any renewal does, it begins a new session.
  EXPECT_TRUE(QTest::qWaitFor([&] { return session->status() == PowerSyncStatus::Connected; }));
}

TEST_F(Session, AnUploadWhoseFileIsLostIsGivenUpOnlyWhenTheUserAgrees) {
  resultOf(session->init());
  signIn("ann");
  writeFileAtomically(AppPaths::attachments(true) + "/here.wav", "sound");
  write(
      "INSERT INTO podcast_attachments(id, filename, state) VALUES ('here', 'attachments/here.wav', 1), "
      "('gone', "
      "'attachments/gone.wav', 1)");
  restart();
  NotedTransfers::startFailure = std::make_exception_ptr(LocalUploadMissing());
  resultOf(session->init());
  EXPECT_EQ(session->localDataIssue(), LocalDataIssue::MissingUpload);
  EXPECT_FALSE(session->isLoggedIn());
  NotedTransfers::startFailure = {};
  resultOf(session->discardMissingUploads());
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_EQ(session->localDataIssue(), LocalDataIssue::None);
  EXPECT_EQ(resultOf(session->db()->read([](Reader& reader) {
              return reader.text("SELECT group_concat(id) FROM podcast_attachments");
            })),
            "here");
}
