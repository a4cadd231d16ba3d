/*
 * Checks how AuthSession answers refusals, passing failures, sign-outs and maintenance, with a
 * browser and a store that live in memory. The fixture builds a new session for each test, which
 * sets what the fakes answer and then compares thrown types, the expired flag and crash reports.
 * Holding the store keeps requests waiting, so that two can fail together or a sign-out can come
 * in between.
 */
#include "app/services/online/auth_session.h"

#include <gtest/gtest.h>

#include "testing/crash_reports.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"

namespace {

Credentials credentialsOf(const QString& subject) {
  return {.idToken = "id",
          .accessToken = "token of " + subject,
          .expiresAt = QDateTime::currentDateTimeUtc().addSecs(3600),
          .scopes = {},
          .userProfile = UserProfile::fromClaims({{"sub", subject}})};
}

struct FakeBrowser : WebAuthentication {
  Task<Credentials> login(SignInRequest) override {
    logins++;
    co_return credentialsOf(subject);
  }
  QString subject = "auth0|1";
  int logins = 0;
};

struct FakeStore : CredentialsManager {
  void accessTokenRefused(const QString&) override {}
  Task<Credentials> getCredentials(Tenant) override {
    reads++;
    // The read is counted before the wait, and failure is looked at after it, so a test can still
    // change the outcome of a waiting request.
    if (held) co_await *held;
    if (failure) std::rethrow_exception(failure);
    co_return std::as_const(saved);
  }
  Task<bool> saveCredentials(Credentials credentials) override {
    if (accepts) saved = credentials;
    co_return accepts;
  }
  Task<bool> clearCredentials() override { co_return true; }

  Credentials saved;
  std::exception_ptr failure;
  std::optional<SharedResult<>> held;
  bool accepts = true;
  int reads = 0;
};

struct Auth : testing::Test {
  CrashReports reports;
  Preferences preferences;
  TestClock clock;
  // The members from here on are built from those above them, so the order of declaration matters.
  AnalyticsService analytics{preferences, clock};
  BackendMaintenance maintenance{clock};
  std::shared_ptr<FakeBrowser> browser = std::make_shared<FakeBrowser>();
  std::shared_ptr<FakeStore> store = std::make_shared<FakeStore>();
  AuthSession session{browser, store, maintenance, analytics};

  template <class Failure>
  void storeFails(Failure failure) {
    // The template keeps the failure's own type, by which the session tells failures apart with
    // dynamic_cast.
    store->failure = std::make_exception_ptr(failure);
  }
};

}  // namespace

TEST_F(Auth, ARefusedSessionEndsOnceUntilTheNextSignIn) {
  int flagged = 0;
  const auto subscription = session.onExpiredChange([&flagged](bool) { flagged++; });
  resultOf(session.login({}));
  EXPECT_EQ(resultOf(session.accessToken()), "token of auth0|1");
  storeFails(AuthorizationError("invalid_grant", "Unknown or invalid refresh token."));
  store->held.emplace();
  // Both get past the check for expiry and wait in the store, so both meet the refusal.
  auto first = session.credentials(), second = session.credentials();
  store->held->set();
  EXPECT_THROW(resultOf(std::move(first)), SessionExpired);
  EXPECT_THROW(resultOf(std::move(second)), SessionExpired);
  // Signing in set the flag from false to false, which isn't a change, and the second failure
  // found it set.
  EXPECT_EQ(flagged, 1);
  ASSERT_EQ(reports.events.size(), 1);
  EXPECT_EQ(reports.events[0].fingerprint, QStringList({"auth", "session-rejected"}));
  EXPECT_EQ(reports.events[0].level, ReportLevel::Warning);
  const int reads = store->reads;
  EXPECT_THROW(resultOf(session.credentials()), SessionExpired);
  // An expired session refuses before it reaches the store.
  EXPECT_EQ(store->reads, reads);
  store->failure = nullptr;
  // The fake browser signs in "auth0|1", so the subject differs and the session stays expired,
  // though the store works again.
  EXPECT_FALSE(resultOf(session.reauthenticate("auth0|other", {})));
  EXPECT_TRUE(session.isExpired());
  EXPECT_TRUE(resultOf(session.reauthenticate("auth0|1", {})));
  EXPECT_FALSE(session.isExpired());
}

TEST_F(Auth, AFailureFromBeforeTheSignOutFlagsNothing) {
  storeFails(NoRefreshToken());
  store->held.emplace();
  auto old = session.credentials();
  // Raises the generation from 0 to 1 while the old request still waits with 0.
  resultOf(session.clearCredentials());
  store->held->set();
  EXPECT_THROW(resultOf(std::move(old)), SessionExpired);
  EXPECT_FALSE(session.isExpired());
  EXPECT_TRUE(reports.events.empty());
}

TEST_F(Auth, PassingTroubleIsPassedOnAndTheStoreReportedOnce) {
  storeFails(HttpFailure(HttpFailure::Unreachable, "POST"));
  EXPECT_THROW(resultOf(session.credentials()), HttpFailure);
  EXPECT_TRUE(reports.events.empty());
  storeFails(SecureStorageError("locked"));
  EXPECT_THROW(resultOf(session.credentials()), SecureStorageError);
  // Same generation as the failure before, so it is thrown again but not reported again.
  EXPECT_THROW(resultOf(session.credentials()), SecureStorageError);
  EXPECT_EQ(reports.events.size(), 1);
  EXPECT_FALSE(session.isExpired());
}

TEST_F(Auth, RefusesDuringMaintenanceAndWithoutAStore) {
  store->accepts = false;
  EXPECT_THROW(resultOf(session.login({})), CredentialsNotSaved);
  maintenance.enter();
  EXPECT_THROW(resultOf(session.login({})), BackendMaintenanceException);
  EXPECT_THROW(resultOf(session.credentials()), BackendMaintenanceException);
  // The one login came before the maintenance, and failed only at saving; the later one never got
  // to the browser.
  EXPECT_EQ(browser->logins, 1);
}

TEST_F(Auth, KnowsRefusalsAndCancellationsByTheProvidersWords) {
  EXPECT_TRUE(isSessionRejected(AuthorizationError("unauthorized", "User Is Blocked by an admin")));
  EXPECT_FALSE(isSessionRejected(AuthorizationError("server_error", "try again")));
  EXPECT_FALSE(isSessionRejected(TokenAnswerError("refused", 503)));
  EXPECT_TRUE(isAuthCancellation(AuthorizationError("a0.session.USER_cancelled", "")));
  // The same code counts as a rejection in isSessionRejected, not as the user's own cancelling.
  EXPECT_FALSE(isAuthCancellation(AuthorizationError("access_denied", "no")));
}
