#include <gtest/gtest.h>

#include "app/services/config/app_config.h"
#include "app/services/storage/app_paths.h"
#include "app/state/account/account_cubit.h"
#include "app/state/sign_in/login_cubit.h"
#include "app/testing/sign_in_link.h"
#include "backend/identity/accounts.h"
#include "backend/identity/identity_service.h"
#include "backend/rows/rows_service.h"
#include "backend/server/backend_server.h"
#include "core/files/files.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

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
  AuthSession auth{
      std::make_shared<DesktopWebAuthPlatform>(links, [this](QUrl url) { return openBrowser(url); }), store,
      maintenance, analytics};
  std::shared_ptr<PowerSyncCubit> session;
  std::shared_ptr<AccountCubit> account;
  std::shared_ptr<LoginCubit> signInPage;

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
    signInPage = std::make_shared<LoginCubit>(auth, preferences, session);
    resultOf(session->init());
  }
  void endProgram() {
    account->close();
    resultOf(session->shutDown());
  }

  Task<bool> openBrowser(QUrl url) {
    page = url;
    co_return true;
  }
  /// Fills in the page as a person would, and gives the link that the browser is sent to.
  QString signInAtTheBrowser(const QString& email, const QString& password) {
    httplib::Client browser("127.0.0.1", backend->port());
    EXPECT_EQ(browser.Get(page.toEncoded(QUrl::RemoveScheme | QUrl::RemoveAuthority).toStdString())->status,
              200);
    return signInAt(page, email, password);
  }
  void signUp(const QString& email) {
    auto attempt = signInPage->login(true);
    links.emit(signInAtTheBrowser(email, "secret"));
    resultOf(std::move(attempt));
  }
  /// As ./run --new-password does it.
  void setPassword(const QString& password) {
    EXPECT_TRUE(Accounts(Accounts::fileIn(folder.path("backend"))).setPassword("ann@example.org", password));
  }
  bool isValid(const QString& token) { return backend->context().tokens->verify(token).has_value(); }
};

}  // namespace

TEST_F(Journey, SignIn) {
  EXPECT_EQ(session->status(), PowerSyncStatus::Ready);
  EXPECT_FALSE(session->isLoggedIn());

  // The back end is killed between the browser's answer and its exchange.
  const int port = backend->port();
  auto attempt = signInPage->login(true);
  QString link = signInAtTheBrowser("ann@example.org", "secret");
  backend.reset();
  links.emit(link);
  resultOf(std::move(attempt));
  EXPECT_EQ(signInPage->state().error, LoginError::Network);
  EXPECT_EQ(session->getUserId(), std::nullopt);
  backend = start(port);

  // Neither a forged link, nor the earlier answer, nor one with another state ends the next wait.
  attempt = signInPage->login(false);
  EXPECT_EQ(signInAtTheBrowser("ann@example.org", "wrong"), "");
  links.emit(AppConfig::auth0RedirectUrl() + "?code=forged");
  links.emit(link);
  link = signInAtTheBrowser("ann@example.org", "secret");
  links.emit(link.section("state=", 0, 0) + "state=x");
  EXPECT_TRUE(signInPage->isWaitingForBrowser());
  links.emit(link);
  resultOf(std::move(attempt));
  EXPECT_EQ(signInPage->message(), "");
  const QString ann = session->getUserId().value();
  EXPECT_TRUE(ann.startsWith("auth0|"));
  EXPECT_EQ(session->status(), PowerSyncStatus::Connected);
  EXPECT_TRUE(waitFor([&] { return session->hasInitialSync(); }));
  EXPECT_TRUE(waitFor([&] { return account->email() == "ann@example.org"; }));

  // The next start needs no browser, though the token has expired meanwhile: a new one comes by itself.
  endProgram();
  page.clear();
  startProgram();
  EXPECT_TRUE(session->isLoggedIn());
  EXPECT_EQ(session->getUserId(), ann);
  EXPECT_TRUE(isValid(resultOf(auth.accessToken())));
  EXPECT_TRUE(page.isEmpty());

  // A back end that is gone ends no session, and one that comes back goes on with it.
  backend.reset();
  EXPECT_THROW(resultOf(auth.accessToken()), HttpFailure);
  EXPECT_FALSE(auth.isExpired());
  EXPECT_TRUE(session->isLoggedIn());
  backend = start(port);
  EXPECT_TRUE(isValid(resultOf(auth.accessToken())));

  // Another person doesn't take the session over.
  auto again = auth.reauthenticate(ann, {{"screen_hint", "signup"}});
  links.emit(signInAtTheBrowser("ben@example.org", "other"));
  EXPECT_FALSE(resultOf(std::move(again)));

  // Deleted on another computer, the account asks for a new sign-in here and keeps what it holds.
  const std::string token = resultOf(auth.accessToken()).toStdString();
  httplib::Client client("127.0.0.1", port);
  const httplib::Headers bearer{{"Authorization", "Bearer " + token}};
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 200);
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 401);
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
  EXPECT_TRUE(auth.isExpired());
  EXPECT_TRUE(waitFor([&] { return session->status() == PowerSyncStatus::Offline; }));
  EXPECT_TRUE(session->isLoggedIn());
  EXPECT_TRUE(session->state().db);
}

TEST_F(Journey, ACodeIsGoodOnlyForTheProgramThatAskedForIt) {
  const QByteArray challenge = QCryptographicHash::hash("proof", QCryptographicHash::Sha256)
                                   .toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
  const std::string redirect = AppConfig::auth0RedirectUrl().toStdString();
  httplib::Client browser("127.0.0.1", backend->port());
  browser.set_read_timeout(kBrowserSeconds);
  httplib::Params form{{"redirect_uri", redirect}, {"client_id", "program"},
                       {"screen_hint", "signup"},  {"email", "ann@example.org"},
                       {"password", "secret"},     {"code_challenge", challenge.toStdString()}};
  const auto statusWith = [&](const char* name, const char* value, std::function<void()> meanwhile = {}) {
    const QUrl link(signInLink(browser.Post("/authorize", form)));
    if (meanwhile) meanwhile();
    form.erase("screen_hint");
    httplib::Params exchange{{"grant_type", "authorization_code"},
                             {"code", QUrlQuery(link).queryItemValue("code").toStdString()},
                             {"redirect_uri", redirect},
                             {"client_id", "program"},
                             {"code_verifier", "proof"}};
    exchange.find(name)->second = value;
    const auto answer = browser.Post("/oauth/token", exchange);
    if (answer->status == 200) {
      EXPECT_FALSE(
          isValid(requiredString(parseJson(QByteArray::fromStdString(answer->body)), "refresh_token")));
      EXPECT_EQ(browser.Post("/oauth/token", exchange)->status, 400) << "a second time";
    }
    return answer->status;
  };
  EXPECT_EQ(statusWith("code_verifier", "proof"), 200);
  for (const char* name : {"code_verifier", "redirect_uri", "client_id"})
    EXPECT_EQ(statusWith(name, "another"), 400) << name;
  EXPECT_EQ(statusWith("code_verifier", "proof", [this] { setPassword("new"); }), 400);

  form.find("redirect_uri")->second = "evil.app:/callback";
  EXPECT_EQ(browser.Post("/authorize", form)->status, 400);
}

TEST_F(Journey, ANewPasswordEndsEverySessionOfTheOldOne) {
  signUp("ann@example.org");
  const QString token = resultOf(auth.accessToken());
  setPassword("secret");  // The same one again: somebody else may know it.
  EXPECT_FALSE(isValid(token));
  const int port = backend->port();
  backend.reset();
  backend = start(port);
  EXPECT_FALSE(isValid(token));
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
}

TEST_F(Journey, SignInIsRefusedInTheProvidersWords) {
  const std::pair<const char*, LoginError> cases[] = {
      {"ann+beta_locked@example.org", LoginError::EmailNotUnlocked},
      {"ann+beta_blocked@example.org", LoginError::EmailBlocked},
      {"ann+email_unverified@example.org", LoginError::EmailUnverified}};
  for (const auto& [email, error] : cases) {
    signUp(email);
    EXPECT_EQ(signInPage->state().error, error) << email;
  }

  // Who is blocked later loses the session with its next renewal.
  signUp("ann@example.org");
  ASSERT_TRUE(session->isLoggedIn());
  writeFileAtomically(folder.path("backend/identity/refused.json"), R"({"ann@example.org": "beta_blocked"})");
  EXPECT_TRUE(waitFor([&] { return session->hasInitialSync() || auth.isExpired(); }));
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
}

TEST_F(Journey, DeletingTheAccountLeavesNothingHereOrThere) {
  signUp("ann@example.org");
  const QString token = resultOf(auth.accessToken());
  resultOf(account->deleteAccount());
  EXPECT_FALSE(session->isLoggedIn());
  EXPECT_FALSE(isValid(token));
  EXPECT_THROW(resultOf(auth.accessToken()), SessionExpired);
  endProgram();
  startProgram();
  EXPECT_FALSE(session->isLoggedIn());
}
