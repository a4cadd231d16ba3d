#include <gtest/gtest.h>

#include <QTest>

#include "app/services/app_config.h"
#include "app/services/auth_session.h"
#include "backend/identity/identity_service.h"
#include "backend/server/backend_server.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

namespace {

/// A whole sign-in: the application's session, a person at a browser, and the back end, over real HTTP.
struct Journey : testing::Test {
  TemporaryFolder folder;
  std::unique_ptr<BackendServer> backend = start(0);
  EventStream<QString> links;
  QUrl page;
  Preferences preferences;
  TestClock clock;
  AnalyticsService analytics{preferences, clock};
  BackendMaintenance maintenance;
  std::shared_ptr<Auth0CredentialsManagerPlatformGeneric> store =
      std::make_shared<Auth0CredentialsManagerPlatformGeneric>(std::make_unique<MemoryStorage>());
  AuthSession session{std::make_shared<DesktopWebAuthPlatform>(links,
                                                               [this](const QUrl& url) {
                                                                 page = url;
                                                                 return true;
                                                               }),
                      store, maintenance, analytics};

  Journey() { AppConfig::useBackend(QUrl(backend->context().address)); }
  ~Journey() override { AppConfig::useBackend({}); }

  std::unique_ptr<BackendServer> start(int port) {
    return std::make_unique<BackendServer>(folder.path(), port, [](BackendContext& context) {
      std::vector<std::unique_ptr<BackendService>> services;
      // So short that every request for credentials renews them.
      services.push_back(std::make_unique<IdentityService>(context, TokenLifetimes{.accessToken = 65}));
      return services;
    });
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
};

}  // namespace

TEST_F(Journey, SignIn) {
  auto login = session.login({{"prompt", "login"}, {"screen_hint", "signup"}});
  const std::string link = signInAtTheBrowser("ann@example.org", "secret");
  links.emit(AppConfig::auth0RedirectUrl() + "?code=forged");
  links.emit(wrongState(link));
  links.emit(QString::fromStdString(link));
  const Credentials first = resultOf(std::move(login));
  EXPECT_EQ(first.userProfile.email(), "ann@example.org");
  const auto caller = backend->context().tokens->verify(first.accessToken);
  ASSERT_TRUE(caller);
  EXPECT_EQ(caller->userId, first.userProfile.sub());

  // The token is about to expire: a new one comes by itself.
  EXPECT_TRUE(backend->context().tokens->verify(resultOf(session.accessToken())));

  // A back end that is gone ends no session, and one that comes back goes on with it.
  const int port = backend->port();
  backend.reset();
  EXPECT_THROW(resultOf(session.accessToken()), HttpFailure);
  EXPECT_FALSE(session.isExpired());
  backend = start(port);
  EXPECT_TRUE(backend->context().tokens->verify(resultOf(session.accessToken())));

  // Another person doesn't take the session over.
  auto again = session.reauthenticate(first.userProfile.sub(), {{"screen_hint", "signup"}});
  links.emit(QString::fromStdString(signInAtTheBrowser("ben@example.org", "other")));
  EXPECT_FALSE(resultOf(std::move(again)));

  // A deleted account does end it.
  const std::string token = resultOf(session.accessToken()).toStdString();
  httplib::Client client("127.0.0.1", port);
  const httplib::Headers bearer{{"Authorization", "Bearer " + token}};
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 200);
  EXPECT_EQ(client.Post("/api/delete-account/", bearer, "", "application/json")->status, 401);
  EXPECT_THROW(resultOf(session.accessToken()), SessionExpired);
  EXPECT_TRUE(session.isExpired());
}

TEST_F(Journey, SignInIsRefusedInTheProvidersWords) {
  auto login = session.login({});
  links.emit(QString::fromStdString(signInAtTheBrowser("ann+beta_locked@example.org", "secret")));
  try {
    resultOf(std::move(login));
    ADD_FAILURE();
  } catch (const AuthorizationError& error) {
    EXPECT_EQ(error.description, "beta_locked");
    EXPECT_TRUE(isSessionRejected(error));
  }
}
