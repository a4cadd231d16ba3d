/*
 * Plays whole sign-ins against a test browser and a test session, and checks the messages, the
 * opened account and the counted logins. Most tests start login without waiting for it, look at
 * the state while it waits for the browser, then let the browser answer or cancel and take the
 * result. The first test covers only how failures are sorted into kinds.
 */
#include "app/state/sign_in/login_cubit.h"

#include <gtest/gtest.h>

#include "app/repositories/user_settings_repository.h"
#include "app/testing/test_session.h"
#include "testing/test_browser.h"
#include "testing/wait_for.h"

namespace {

struct Login : testing::Test {
  // Declared first because the members below are built from it and have to be destroyed before it.
  TestSession session;
  std::shared_ptr<TestBrowser> browser = std::make_shared<TestBrowser>();
  AuthSession auth{browser, session.credentials, session.maintenance, session.analytics};
  std::shared_ptr<LoginCubit> cubit = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
};

}  // namespace

TEST(LoginError, IsKnownByTheFailuresText) {
  using enum LoginError;
  // Several texts match two kinds, which pins down their order: "a timeout in the network" has
  // phrases of both TimedOut and Network, and TimedOut has to win. Upper case makes no difference.
  const std::pair<const char*, LoginError> cases[] = {{"network: user is blocked", EmailBlocked},
                                                      {"access_denied: beta_locked", EmailNotUnlocked},
                                                      {"ACCESS_DENIED", NotAuthorized},
                                                      {"a timeout in the network", TimedOut},
                                                      {"Authorization code not received", TimedOut},
                                                      {"Failed host lookup", Network},
                                                      {"DatabaseError: The disk is full", DiskFull},
                                                      {"backend is down for maintenance", Generic}};
  for (const auto& [text, error] : cases)
    EXPECT_EQ(classifyLoginError(std::runtime_error(text)), error) << text;
  // The given text has no phrase of the Network kind, so the failure's own kind has to decide.
  EXPECT_EQ(classifyLoginError(HttpFailure(HttpFailure::Unreachable, "POST a.example/oauth/token: refused")),
            Network);
  // The leading colons reach the exception type, which the enumerator of the same name hides here.
  EXPECT_EQ(classifyLoginError(::WrongClock(200)), LoginError::WrongClock);
}

TEST_F(Login, OpensTheAccountOfWhoeverSignedInAtTheBrowser) {
  browser->opens = false;
  auto login = cubit->login(true);
  // login has already run up to its first wait, so the flags and the browser's request can be
  // read.
  EXPECT_TRUE(cubit->isSigningUp());
  EXPECT_TRUE(browser->request.parameters.contains({"screen_hint", "signup"}));
  EXPECT_TRUE(cubit->browserProblem().startsWith("Your browser didn't open"));
  session.credentials->subject = "ann";
  browser->signIn("ann");
  resultOf(std::move(login));
  EXPECT_FALSE(cubit->isWaitingForBrowser());
  EXPECT_TRUE(session.cubit->isLoggedIn());
  EXPECT_EQ(session.cubit->getUserId(), "ann");
}

TEST_F(Login, IsCountedInTheUsersOwnAccount) {
  session.analytics.start(nullptr);
  const auto agree = [&] { resultOf(UserSettingsRepository(session.cubit->db()).setValue("true")); };
  // What waits to be sent.
  const auto counts = [&](const char* event) {
    // ps_crud is the PowerSync queue of local changes still to be uploaded, with each change
    // stored as JSON.
    return session.text("SELECT count(*) FROM ps_crud WHERE json_extract(data, '$.data.name') = '" +
                        QString(event) + "'");
  };
  session.signIn("ann");
  agree();
  ASSERT_TRUE(waitFor([&] { return counts("app_launch") == "1"; }));
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  auto login = cubit->login(false);
  session.credentials->subject = "ben";
  browser->signIn("ben");
  resultOf(std::move(login));
  // The login happened before this consent, yet has to appear in the queue once it is given.
  agree();
  EXPECT_TRUE(waitFor([&] { return counts("login") == "1"; }));
  session.signIn("ann");
  // Back in the first account, whose queue must not contain the other user's login.
  EXPECT_EQ(counts("login"), "0");
}

TEST_F(Login, TheSignInHearsThatTheLinksCouldNotBeRegistered) {
  auth.initialize([](const UriSchemeOptions&) { return false; });
  auto login = cubit->login(false);
  EXPECT_FALSE(browser->request.linksLeadBack);
  EXPECT_TRUE(cubit->browserProblem().contains("links of Tambrel Studio"));
  cubit->cancel();
  resultOf(std::move(login));
  EXPECT_EQ(cubit->browserProblem(), "");
}

TEST_F(Login, TellsWhenTheNewAccountCouldNotBeSetUp) {
  // The browser part succeeds and only the setup on the server fails, so the message has to come
  // from connecting the session.
  session.server.on("POST /api/provision-account/", {.status = 503});
  auto login = cubit->login(true);
  session.credentials->subject = "ann";
  browser->signIn("ann");
  resultOf(std::move(login));
  EXPECT_FALSE(session.cubit->isLoggedIn());
  EXPECT_TRUE(cubit->message().startsWith("We couldn't connect")) << cubit->message().toStdString();
}

TEST_F(Login, TellsWhatWentWrongUntilTheNextAttempt) {
  auto login = cubit->login(false);
  // "access_denied" alone would mean NotAuthorized; the more exact "email_unverified" has to win.
  browser->refuse(AuthorizationError("access_denied", "email_unverified"));
  resultOf(std::move(login));
  EXPECT_TRUE(cubit->message().startsWith("Please verify your email address"))
      << cubit->message().toStdString();
  EXPECT_TRUE(session.reports.events.empty());

  login = cubit->login(false);
  // The old message is gone as soon as the new attempt starts, not only when it ends.
  EXPECT_EQ(cubit->message(), "");
  cubit->cancel();
  resultOf(std::move(login));
  // Cancelling isn't an error, so there is nothing to tell.
  EXPECT_EQ(cubit->message(), "");
  EXPECT_FALSE(cubit->isSigningIn());
}
