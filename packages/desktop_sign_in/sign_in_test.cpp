/*
 * Checks the sign-in, the stored credentials, the storage wrappers, the browser helper and the
 * single instance, with a scripted provider, a clock moved by hand and stores that refuse on
 * demand. Most sign-in tests follow one path: login() runs up to the opening of the page before it
 * returns, the test reads state and nonce from that address, scripts the token answer, emits a
 * link and then collects the result with resultOf(). The order matters, since claims() and
 * goodLink() read the address opened last.
 */
#include <gtest/gtest.h>

#include <QLocalSocket>
#include <QStandardPaths>
#include <future>

#include "core/files/files.h"
#include "packages/desktop_sign_in/credentials_store.h"
#include "packages/desktop_sign_in/sign_in_errors.h"
#include "packages/desktop_sign_in/single_instance.h"
#include "packages/desktop_sign_in/system_browser.h"
#include "packages/desktop_sign_in/web_authentication.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

const QString redirect = "com.example.app:///macos/com.example.app/callback";

// Joins header, claims and signature with dots, the first two in base64url without padding as in a
// JWT. Only the claims differ from test to test.
QByteArray idToken(Json claims) {
  const auto part = [](const QByteArray& text) {
    return text.toBase64(QByteArray::Base64UrlEncoding | QByteArray::OmitTrailingEquals);
  };
  return part("{}") + '.' + part(toJsonText(claims)) + ".signature";
}

/// A store whose next writes fail.
struct FailingStorage : MemoryStorage {
  Task<> write(QString key, QByteArray value) override {
    // The count falls with each write, even below zero, so a test sets `failures` right before the
    // writes that are to fail. A drop also shows that a write was tried.
    if (failures-- > 0) throw SecureStorageError("full");
    co_await MemoryStorage::write(key, value);
  }
  int failures = 0;
};

/// A store whose user doesn't unlock it.
struct LockedStorage : MemoryStorage {
  // Neither override is a coroutine, so the refusal is thrown by the call itself and not by the
  // task. write() stays as it is, which lets a test put a secret into a locked store.
  Task<std::optional<QByteArray>> read(QString key) override { return unlock(), MemoryStorage::read(key); }
  Task<> remove(QString key) override { return unlock(), MemoryStorage::remove(key); }
  void unlock() {
    if (!isLocked) return;
    refusals++;
    throw SecretStoreLocked();
  }
  bool isLocked = true;
  int refusals = 0;
};

// Members are built in the order they are declared: `browser` and `store` take references to the
// clock and the links, which therefore have to come first and are destroyed last.
struct SignIn : testing::Test {
  TestClock clock;
  HttpScript provider;
  Tenant tenant{provider.url(), "client"};
  EventStream<QString> links;
  QUrl opened;
  /// Whether the browser showed the page, as soon as that is known.
  SharedResult<bool> browserWorks;
  DesktopWebAuthPlatform browser{links, [this](QUrl url) { return open(url); }, clock};
  std::unique_ptr<FailingStorage> ownedStorage = std::make_unique<FailingStorage>();
  // Taken before the next member moves the pointer away. The object stays where it is, now owned
  // by `store`, so tests can still make its writes fail.
  FailingStorage& storage = *ownedStorage;
  Auth0CredentialsManagerPlatformGeneric store{std::move(ownedStorage), clock};

  ~SignIn() override { browserWorks.set(true); }  // No task is left waiting for it.

  // Notes the address at once, then waits like a helper that lasts as long as the browser. A test
  // that never sets `browserWorks` shows that a sign-in can finish without that answer.
  Task<bool> open(QUrl url) {
    opened = url;
    co_return co_await browserWorks;
  }
  QString sent(const char* name) { return QUrlQuery(opened).queryItemValue(name, QUrl::FullyDecoded); }
  // Claims that fit the address opened last and end 100 s after the clock's present time.
  // "email_verified" is text on purpose, and "plan" is a claim outside the standard ones; the
  // first test checks what becomes of both.
  Json claims() {
    return {{"iss", provider.url("/").toString()},
            {"aud", "client"},
            {"exp", clock.now().toSecsSinceEpoch() + 100},
            {"nonce", sent("nonce")},
            {"sub", "auth0|7"},
            {"email", "a@b.c"},
            {"email_verified", "true"},
            {"plan", "beta"}};
  }
  void answerTokens(const Json& claims, const Json& more = Json::object()) {
    Json answer = {{"access_token", "access"},
                   {"token_type", "Bearer"},
                   {"expires_in", 3600},
                   {"id_token", QString::fromLatin1(idToken(claims))}};
    // Entries in `more` replace those of the same name. Without one the answer has no refresh
    // token, so a renewal has to keep the old one.
    answer.update(more);
    provider.on("POST /oauth/token", {.body = toJsonText(answer)});
  }
  Task<Credentials> login(bool linksLeadBack = true) {
    // The extra "audience" competes with the real one: the address must end in "audience=api", not
    // "audience=other".
    return browser.login({.tenant = tenant,
                          .audience = "api",
                          .scopes = {"openid", "email"},
                          .redirectUrl = redirect,
                          .parameters = {{"prompt", "login"}, {"audience", "other"}},
                          .linksLeadBack = linksLeadBack});
  }
  QString goodLink() { return redirect + "?code=c0de&state=" + QUrl::toPercentEncoding(sent("state")); }
  // Counts from the clock at the time of the call, so two results with the same `secondsLeft` are
  // equal only while the clock stands still.
  Credentials stored(int secondsLeft) {
    return {.idToken = "id",
            .accessToken = "old",
            .refreshToken = "refresh",
            .expiresAt = clock.now().addSecs(secondsLeft),
            .scopes = {"openid"},
            .userProfile = UserProfile::fromClaims({{"sub", "auth0|7"}})};
  }
};

}  // namespace

TEST_F(SignIn, OnlyTheAnswerToThisSignInCounts) {
  auto task = login();
  EXPECT_TRUE(opened.query().endsWith("prompt=login&audience=api"));
  answerTokens(claims(), {{"refresh_token", "r"}});
  // Three links that must not count: one without a state, one with a wrong state, and one with the
  // right state at another address. The sign-in still waits afterwards, and the good link is taken
  // even in single quotes.
  links.emit(redirect + "?code=forged");
  links.emit(redirect + "?code=forged&state=wrong");
  links.emit("com.example.app:///other?code=forged&state=" + sent("state"));
  EXPECT_TRUE(browser.waiting().value());
  links.emit("'" + goodLink() + "'");
  const Credentials credentials = resultOf(std::move(task));
  EXPECT_EQ(credentials.userProfile.sub(), "auth0|7");
  EXPECT_EQ(credentials.userProfile.claims["email_verified"], true);
  EXPECT_EQ(credentials.userProfile.claims["custom_claims"], Json({{"plan", "beta"}}));
  EXPECT_EQ(credentials.refreshToken, "r");
  // The answer grants 3600 s, of which TokenEndpoint takes off 10.
  EXPECT_EQ(credentials.expiresAt, clock.now().addSecs(3590));
  const QUrlQuery form(QString::fromLatin1(provider.requests()[0].body));
  EXPECT_EQ(form.queryItemValue("code"), "c0de");
  EXPECT_EQ(form.queryItemValue("code_verifier").size(), 128);
  EXPECT_FALSE(browser.waiting().value());
}

TEST_F(SignIn, RefusesAnIdTokenForSomebodyElse) {
  const QList<QPair<const char*, Json>> wrong = {
      {"iss", "https://elsewhere/"}, {"aud", "other"}, {"nonce", "replayed"}};
  // Each round spoils one claim and leaves the rest right, the state and "exp" included, so the
  // refusal can only come from that claim.
  for (const auto& [name, value] : wrong) {
    auto task = login();
    Json forged = claims();
    forged[name] = value;
    answerTokens(forged);
    links.emit(goodLink());
    EXPECT_THROW(resultOf(std::move(task)), TokenAnswerError) << name;
  }
}

TEST_F(SignIn, AClockThatIsDaysAheadIsNamed) {
  auto task = login();
  Json ended = claims();
  // Two days before this computer's clock, as a fresh token looks when that clock is ahead.
  // Issuer, audience and nonce fit, so the check of the end is reached.
  ended["exp"] = clock.now().addDays(-2).toSecsSinceEpoch();
  answerTokens(ended);
  links.emit(goodLink());
  EXPECT_THROW(resultOf(std::move(task)), WrongClock);
}

TEST_F(SignIn, EndsWhenRefusedCancelledReplacedOrTooLate) {
  auto refused = login();
  links.emit(redirect + "?error=access_denied&error_description=User+is+blocked&state=" + sent("state"));
  try {
    resultOf(std::move(refused));
    ADD_FAILURE();
  } catch (const AuthorizationError& error) {
    EXPECT_EQ(error.description, "User is blocked");
  }
  // The second login() ends the first, and `opened` now holds the address of the second.
  auto replaced = login();
  auto cancelled = login();
  EXPECT_THROW(resultOf(std::move(replaced)), SignInCancelled);
  EXPECT_EQ(browser.waiting().value(), (WaitingSignIn{opened, true}));
  // Until the browser has answered, it counts as working. A failure changes only what waiting()
  // tells; the sign-in goes on until cancel().
  browserWorks.set(false);
  EXPECT_EQ(browser.waiting().value(), (WaitingSignIn{opened, false}));
  browser.cancel();
  EXPECT_THROW(resultOf(std::move(cancelled)), SignInCancelled);
  auto late = login();
  // The full 300 s without a link are enough to end the wait.
  clock.advance(300s);
  EXPECT_THROW(resultOf(std::move(late)), SignInTimedOut);
}

TEST_F(SignIn, WithoutRegisteredLinksNoBrowserOpensButTheAddressStillWorks) {
  auto task = login(false);
  EXPECT_TRUE(opened.isEmpty());
  const WaitingSignIn waiting = browser.waiting().value().value();
  EXPECT_FALSE(waiting.linksLeadBack);
  // Stands for the user opening the address by hand; claims() and goodLink() take the nonce and
  // the state from here.
  opened = waiting.address;
  answerTokens(claims());
  links.emit(goodLink());
  EXPECT_EQ(resultOf(std::move(task)).accessToken, "access");
}

TEST_F(SignIn, WhoAsksAfterTheSignOutDoesNotJoinAnEarlierRenewal) {
  // With 10 s left the first request starts a renewal. The sign-out comes while its task is still
  // held, so the later request must find nothing, whereas the earlier one still gets its renewed
  // token.
  resultOf(store.saveCredentials(stored(10)));
  answerTokens(claims());
  auto before = store.getCredentials(tenant);
  auto clearing = store.clearCredentials();
  EXPECT_THROW(resultOf(store.getCredentials(tenant)), NoCredentials);
  EXPECT_EQ(resultOf(std::move(before)).accessToken, "access");
}

TEST_F(SignIn, StoredCredentialsAreRenewedInTheirLastMinute) {
  EXPECT_THROW(resultOf(store.getCredentials(tenant)), NoCredentials);
  // 61 s is just over the minute, so the credentials come back unchanged; 2 s later 59 s are left
  // and a renewal is due. The two requests that follow share one token request.
  resultOf(store.saveCredentials(stored(61)));
  EXPECT_EQ(resultOf(store.getCredentials(tenant)), stored(61));
  clock.advance(2s);
  answerTokens(claims());
  auto first = store.getCredentials(tenant);
  auto second = store.getCredentials(tenant);
  EXPECT_EQ(resultOf(std::move(first)).accessToken, "access");
  EXPECT_EQ(resultOf(std::move(second)).refreshToken, "refresh");
  EXPECT_EQ(provider.requests().size(), 1);
  // Whose clock is wrong takes a token for good that has run out.
  store.accessTokenRefused("access");
  // The first round renews, the second takes the result. The new token has the same text as the
  // refused one, so the refusal must not cling to it.
  for (int i = 0; i < 2; i++) resultOf(store.getCredentials(tenant));
  EXPECT_EQ(provider.requests().size(), 2);
  // Half a JSON text counts as no credentials, and clearing it still succeeds.
  resultOf(storage.write("auth0_credentials", "{\"half"));
  EXPECT_THROW(resultOf(store.getCredentials(tenant)), NoCredentials);
  EXPECT_TRUE(resultOf(store.clearCredentials()));
}

TEST_F(SignIn, RenewedCredentialsSurviveAStoreThatRefuses) {
  resultOf(store.saveCredentials(stored(10)));
  answerTokens(claims(), {{"refresh_token", "new"}});
  storage.failures = 3;
  auto task = store.getCredentials(tenant);
  // The clock moves only after the first write has been refused, so it can't run ahead of the
  // renewal. All three refusals end in RenewalUnsaved, yet the next request gets the new refresh
  // token without asking the provider again.
  ASSERT_TRUE(waitFor([&] { return storage.failures < 3; }));
  clock.advance(2s);
  EXPECT_THROW(resultOf(std::move(task)), RenewalUnsaved);
  EXPECT_EQ(resultOf(store.getCredentials(tenant)).refreshToken, "new");
  EXPECT_EQ(provider.requests().size(), 1);
}

TEST(SplittingStorage, KeepsLongValuesAndTheOldOneWhenAWriteBreaksOff) {
  auto owned = std::make_unique<FailingStorage>();
  FailingStorage& below = *owned;
  SplittingStorage storage(std::move(owned), 10);
  // With 10 bytes to an entry, 35 bytes need at least four entries and 41 at least five, so old
  // and new value differ in their number of entries too.
  const QByteArray first(35, 'a'), second(41, 'b');
  resultOf(storage.write("k", first));
  EXPECT_EQ(resultOf(storage.read("k")), first);
  below.failures = 1;
  EXPECT_THROW(resultOf(storage.write("k", second)), SecureStorageError);
  EXPECT_EQ(resultOf(storage.read("k")), first);
  resultOf(storage.write("k", second));
  EXPECT_EQ(resultOf(storage.read("k")), second);
  resultOf(storage.write("k", "short"));
  EXPECT_EQ(resultOf(storage.read("k")), "short");
}

TEST(FallbackStorage, ALockedStoreIsAskedOnceButASecretInItNeverCountsAsRemoved) {
  auto owned = std::make_unique<LockedStorage>();
  LockedStorage& below = *owned;
  resultOf(below.write("k", "earlier"));
  int told = 0;
  FallbackStorage storage(std::move(owned), [&told] { told++; });
  // The locked store refuses once, which reads as no value and switches to memory. The write and
  // the read after it no longer reach the store, so both counters stay at 1.
  EXPECT_EQ(resultOf(storage.read("k")), std::nullopt);
  resultOf(storage.write("k", "now"));
  EXPECT_EQ(resultOf(storage.read("k")), "now");
  EXPECT_EQ(told, 1);
  EXPECT_EQ(below.refusals, 1);

  // The removal fails because "earlier" may still be below, but the copy in memory is gone all the
  // same. Once unlocked, a second removal clears the store as well.
  EXPECT_THROW(resultOf(storage.remove("k")), SecureStorageError);
  EXPECT_EQ(resultOf(storage.read("k")), std::nullopt);
  below.isLocked = false;
  resultOf(storage.remove("k"));
  EXPECT_EQ(resultOf(below.read("k")), std::nullopt);
}

#ifndef Q_OS_WIN
TEST(SystemBrowser, ADesktopWithoutOneIsNoticed) {
  const TemporaryFolder folder;
  const QByteArray path = qgetenv("PATH");
  qputenv("PATH", folder.path().toUtf8());
  // Succeeds only for exactly this argument, with the space as %20. PATH holds nothing else, which
  // is enough since `[` is built into the shell.
  writeFileAtomically(folder.path("xdg-open"), "#!/bin/sh\n[ \"$1\" = 'https://a.example/?b=c%20d' ]");
  QFile::setPermissions(folder.path("xdg-open"), QFile::ReadOwner | QFile::ExeOwner);
  EXPECT_TRUE(resultOf(openInSystemBrowser(QUrl("https://a.example/?b=c d"))));
  EXPECT_FALSE(resultOf(openInSystemBrowser(QUrl("https://refused.example"))));
  // The environment belongs to the whole process, so later tests would miss their programs without
  // this.
  qputenv("PATH", path);
}
#endif

/// Another start, as a process of its own would make it. Answers whether it is the only one.
std::future<bool> startAgain(const QString& name, const QStringList& arguments) {
  // Needs a thread of its own: claim() blocks until the first instance answers, and that one
  // answers from the event loop of the test's thread.
  return std::async(std::launch::async, [=] { return SingleInstance(name).claim(arguments); });
}

TEST(SingleInstance, HandsItsArgumentsToTheFirst) {
  const QString name = QString("orvo-test-%1").arg(QCoreApplication::applicationPid());
  SingleInstance first(name);
  ASSERT_TRUE(first.claim({}));
  QStringList heard;
  const auto subscription = first.opened().listen([&heard](const QString& text) { heard += text; });
  auto isOnlyOne = startAgain(name, {"app:///callback?code=1", "b"});
  EXPECT_TRUE(waitFor([&] { return isOnlyOne.wait_for(0s) == std::future_status::ready; }));
  EXPECT_FALSE(isOnlyOne.get());
  EXPECT_TRUE(waitFor([&] { return heard.size() == 2; }));
  EXPECT_EQ(heard, QStringList({"app:///callback?code=1", "b"}));
}

#ifndef Q_OS_WIN
TEST(SingleInstance, TakesThePlaceOfOneThatDiesMeanwhile) {
  const QString name = QString("orvo-test-%1-killed").arg(QCoreApplication::applicationPid());
  std::optional<SingleInstance> killed(name);
  ASSERT_TRUE(killed->claim({}));
  // Closes the server but keeps the lock, so the next start can neither take over nor hand over
  // yet.
  killed->leave();
  // While the system takes its memory, its socket still takes connections.
  QLocalServer socket;
  ASSERT_TRUE(socket.listen(QStandardPaths::writableLocation(QStandardPaths::RuntimeLocation) + '/' + name));
  auto isOnlyOne = startAgain(name, {"app:///callback?code=1"});
  ASSERT_TRUE(socket.waitForNewConnection(-1));
  // Dropped without an answer, so handOver() gives false and the start tries the lock again, which
  // reset() then frees.
  delete socket.nextPendingConnection();
  socket.close();
  killed.reset();
  EXPECT_TRUE(isOnlyOne.get());
}
#endif
