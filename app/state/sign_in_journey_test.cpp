#include <gtest/gtest.h>

#include <QTest>

#include "app/services/app_config.h"
#include "app/services/storage/app_paths.h"
#include "app/state/account/account_cubit.h"
#include "backend/identity/identity_service.h"
#include "backend/rows/rows_service.h"
#include "backend/server/backend_server.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

/// A person at a browser, the program's session, and the back end, over real HTTP.
struct Journey : testing::Test {
  TemporaryFolder folder;
  std::unique_ptr<BackendServer> backend = start(0);
  EventStream<QString> links;
  QUrl page;
  Preferences preferences;
  AnalyticsService analytics{preferences};
  BackendMaintenance maintenance;
  ConnectivityService connectivity{[]() -> Task<bool> { co_return true; }};
  QuitSaveFlusher saves;
  std::shared_ptr<Auth0CredentialsManagerPlatformGeneric> store =
      std::make_shared<Auth0CredentialsManagerPlatformGeneric>(std::make_unique<MemoryStorage>());
  AuthSession auth{std::make_shared<DesktopWebAuthPlatform>(links,
                                                            [this](const QUrl& url) {
                                                              page = url;
                                                              return true;
                                                            }),
                   store, maintenance, analytics};
  std::shared_ptr<PowerSyncCubit> session;
  std::shared_ptr<AccountCubit> account;

  Journey() {
    AppPaths::setRoots({folder.path("data"), folder.path("cache"), {}});
    AppConfig::useBackend(QUrl(backend->context().address));
    maintenance.completeFirstCheck();
    startProgram();
  }
  ~Journey() override {
    endProgram();
    AppConfig::useBackend({});
  }

  std::unique_ptr<BackendServer> start(int port) {
    return std::make_unique<BackendServer>(folder.path("backend"), port, [](BackendContext& context) {
      std::vector<std::unique_ptr<BackendService>> services;
      // So short that every request for credentials renews them.
      services.push_back(std::make_unique<IdentityService>(context, TokenLifetimes{.accessToken = 65}));
      services.push_back(std::make_unique<RowsService>(
          context, std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"))));
      return services;
    });
  }
  void startProgram() {
    session = std::make_shared<PowerSyncCubit>(PowerSyncCubit::Services{
        preferences, auth, maintenance, connectivity, analytics, saves, SystemClock::instance()});
    account = std::make_shared<AccountCubit>(session, auth, preferences);
    resultOf(session->init());
  }
  void endProgram() {
    account->close();
    resultOf(session->shutDown());
  }

  /// Fills in the page as a person would, and gives the link that the browser is sent to.
  std::string signInAtTheBrowser(const QString& email, const QString& password) {
    httplib::Client browser("127.0.0.1", backend->port());
    EXPECT_EQ(browser.Get(page.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority).toStdString())->status,
              200);
    httplib::Params form;
    for (const auto& [name, value] : QUrlQuery(page).queryItems(QUrl::FullyDecoded))
      form.emplace(name.toStdString(), value.toStdString());
    form.emplace("email", email.toStdString());
    form.emplace("password", password.toStdString());
    return browser.Post("/authorize", form)->get_header_value("Location");
  }
  static QString wrongState(std::string link) {
    return QString::fromStdString(link).section("state=", 0, 0) + "state=x";
  }
  bool isValid(const QString& token) { return backend->context().tokens->verify(token).has_value(); }
};

}  // namespace

TEST_F(Journey, SignIn) {
  EXPECT_EQ(session->status(), PowerSyncStatus::Ready);
  EXPECT_FALSE(session->isLoggedIn());

  auto login = auth.login({{"prompt", "login"}, {"screen_hint", "signup"}});
  const std::string link = signInAtTheBrowser("ann@example.org", "secret");
  links.emit(AppConfig::auth0RedirectUrl() + "?code=forged");
  links.emit(wrongState(link));
  links.emit(QString::fromStdString(link));
  const QString ann = resultOf(std::move(login)).userProfile.sub();
  preferences.setText("id", ann);
  resultOf(session->connect());
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_TRUE(QTest::qWaitFor([&] { return session->hasInitialSync(); }));
  EXPECT_TRUE(QTest::qWaitFor([&] { return account->email() == "ann@example.org"; }));

  // The next start needs no browser, though the token has expired meanwhile: a new one comes by itself.
  endProgram();
  page.clear();
  startProgram();
  EXPECT_TRUE(session->isLoggedIn());
  EXPECT_EQ(session->getUserId(), ann);
  EXPECT_TRUE(isValid(resultOf(auth.accessToken())));
  EXPECT_TRUE(page.isEmpty());

  // A back end that is gone ends no session, and one that comes back goes on with it.
  const int port = backend->port();
  backend.reset();
  EXPECT_THROW(resultOf(auth.accessToken()), HttpFailure);
  EXPECT_FALSE(auth.isExpired());
  EXPECT_TRUE(session->isLoggedIn());
  backend = start(port);
  EXPECT_TRUE(isValid(resultOf(auth.accessToken())));

  // Another person doesn't take the session over.
  auto again = auth.reauthenticate(ann, {{"screen_hint", "signup"}});
  links.emit(QString::fromStdString(signInAtTheBrowser("ben@example.org", "other")));
  EXPECT_FALSE(resultOf(std::move(again)));

  // Deleted on another computer, the account asks for a new sign-in here and keeps what it holds.
  const std::string token = resultOf(auth.accessToken()).toStdString();
  httplib::Client client("127.0.0.1", port);
  const httplib::Headers bearer{{"Authorization", "Bearer " + token}};
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 200);
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 401);
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
  EXPECT_TRUE(auth.isExpired());
  EXPECT_TRUE(QTest::qWaitFor([&] { return session->status() == PowerSyncStatus::Offline; }));
  EXPECT_TRUE(session->isLoggedIn());
  EXPECT_TRUE(session->state().db);
}

TEST_F(Journey, SignInIsRefusedInTheProvidersWords) {
  auto login = auth.login({});
  links.emit(QString::fromStdString(signInAtTheBrowser("ann+beta_locked@example.org", "secret")));
  try {
    resultOf(std::move(login));
    ADD_FAILURE();
  } catch (const AuthorizationError& error) {
    EXPECT_EQ(error.description, "beta_locked");
    EXPECT_TRUE(isSessionRejected(error));
  }
}

TEST_F(Journey, DeletingTheAccountLeavesNothingHereOrThere) {
  auto login = auth.login({{"screen_hint", "signup"}});
  links.emit(QString::fromStdString(signInAtTheBrowser("ann@example.org", "secret")));
  preferences.setText("id", resultOf(std::move(login)).userProfile.sub());
  resultOf(session->connect());
  const QString token = resultOf(auth.accessToken());
  resultOf(account->deleteAccount());
  EXPECT_FALSE(session->isLoggedIn());
  EXPECT_FALSE(isValid(token));
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
  endProgram();
  startProgram();
  EXPECT_FALSE(session->isLoggedIn());
}
