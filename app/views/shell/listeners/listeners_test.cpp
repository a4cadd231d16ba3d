/*
 * Tests the listeners of the shell, the logout dialogs and the detection of angry clicks. Most
 * tests share a fixture with a session, a network whose answer the test sets, and a sign-in
 * through a test browser. Time passes only when a test advances the session's clock or names the
 * time of a click, so the limits are checked exactly and without waiting. Questions to the user
 * are answered by a callback, which also notes what was asked or chosen.
 */
#include <gtest/gtest.h>

#include "app/testing/noted_transfers.h"
#include "app/testing/test_session.h"
#include "app/views/shell/listeners/connectivity_toast_listener.h"
#include "app/views/shell/listeners/full_disk_notice.h"
#include "app/views/shell/listeners/rage_click_listener.h"
#include "app/views/shell/listeners/session_expired_listener.h"
#include "app/views/shell/sign_in/account_logout.h"
#include "testing/full_disk.h"
#include "testing/test_browser.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

using namespace std::chrono_literals;

namespace {

/// Answers of the network, as the test has them.
struct Network {
  // The answer is read from `isOnline` at each check, so `set` must change it before it calls
  // `check`.
  explicit Network(Clock& clock) : service([this]() -> Task<bool> { co_return bool(isOnline); }, clock) {}
  void set(bool online) {
    isOnline = online;
    service.check();
  }
  bool isOnline = true;
  ConnectivityService service;
};

struct Listeners : testing::Test {
  // Declared first since the network and `auth` refer to its parts, which must outlive them.
  TestSession session;
  Network network{session.clock};
  std::shared_ptr<TestBrowser> browser = std::make_shared<TestBrowser>();
  AuthSession auth{browser, session.credentials, session.maintenance, session.analytics};

  // The toasts are shared by the whole process, so leftovers would be counted by the next test.
  ~Listeners() override { OrvoToast::reset(); }
  static int notices() { return OrvoToast::instance().rowCount(); }
};

}  // namespace

TEST_F(Listeners, TheOfflineNoticeOutlastsAFlickerAndGoesByItself) {
  // The toasts must run on the test's clock too, or advancing it would not close them.
  OrvoToast::reset(session.clock);
  const ConnectivityToastListener listener(network.service, session.cubit, session.clock);
  EXPECT_EQ(notices(), 0);
  network.set(false);
  EXPECT_EQ(notices(), 1);
  network.set(true);
  // 500 ms is short of the 750 that hide the notice. Had the second loss not dropped that wait,
  // the notice would be gone within the 2 s that follow.
  session.clock.advance(500ms);
  network.set(false);
  session.clock.advance(2s);
  EXPECT_EQ(notices(), 1);
  network.set(true);
  session.clock.advance(750ms);
  EXPECT_EQ(notices(), 0);

  // Here the connection stays away, so it is the toast's own time that ends the notice.
  network.set(false);
  EXPECT_EQ(notices(), 1);
  session.clock.advance(10s);
  EXPECT_EQ(notices(), 0) << "it lies over the page";
}

#ifdef Q_OS_LINUX
TEST_F(Listeners, AFullDiskIsNamedAsLongAsItLasts) {
  OrvoToast::reset(session.clock);
  const Subscription telling = tellOfFullDisk();
  resultOf(session.cubit->init());
  session.signIn("ann");
  // Each row holds 200,000 characters of random hex, so that a write needs new room on the disk.
  const QString write = "INSERT INTO folders(id, title) VALUES (hex(randomblob(8)), hex(randomblob(100000)))";
  {
    const FullDisk disk;
    // By the second check 60 s have passed, the whole life of one notice. A count of 1 therefore
    // means that it was renewed, and not stacked.
    for (int i = 0; i < 2; ++i) {
      EXPECT_THROW(session.run(write), DatabaseError);
      session.clock.advance(30s);
      EXPECT_EQ(notices(), 1);
    }
  }
  // The disk has room again, so nothing renews the notice and its 60 s run out.
  session.run(write);
  session.clock.advance(60s);
  EXPECT_EQ(notices(), 0);
}
#endif

TEST_F(Listeners, AnExpiredSessionIsAskedAboutUntilItIsSettled) {
  session.signIn("ann");
  session.credentials->failure = std::make_exception_ptr(SessionExpired());
  network.set(false);
  QStringList offered;  // What the user chose each time.
  // The callbacks read this when they are called, so the test can change the answer between two
  // questions.
  std::optional<QString> choice = "Work offline";
  const auto person = UIHelpers::answerWith([&](const QString& title) -> std::optional<QString> {
    EXPECT_EQ(title, "Your sign-in has expired");
    offered << choice.value_or("nothing");
    return choice;
  });
  int logOuts = 0;
  const auto login = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
  // This logout only counts and leaves the session expired, so the question must come back, now
  // answered with "Sign in".
  const SessionExpiredListener listener(auth, network.service, session.cubit, login.get(), [&]() -> Task<> {
    logOuts++;
    choice = "Sign in";  // The user thought better of it.
    co_return;
  });
  EXPECT_THROW(resultOf(auth.credentials()), SessionExpired);
  EXPECT_EQ(offered, QStringList({"Work offline"}));

  // The return of the network brings the question up again without a new request for credentials.
  choice = "Log Out";
  network.set(true);
  EXPECT_EQ(logOuts, 1);
  EXPECT_EQ(offered, QStringList({"Work offline", "Log Out", "Sign in"}));
  // "ben" is not the one whose session expired, so it stays expired. Only the sign-in of "ann"
  // settles it, and then no fifth question follows.
  browser->signIn("ben");  // Somebody else: the question comes again.
  EXPECT_EQ(offered.size(), 4);
  EXPECT_TRUE(auth.isExpired());
  browser->signIn("ann");
  EXPECT_FALSE(auth.isExpired());
  EXPECT_EQ(offered.size(), 4);
}

// The caller still gets `SessionExpired` although the store failed with `NoCredentials`. Only the
// title of the question tells the two cases apart.
TEST_F(Listeners, ASignInThatThisComputerHasNotKeptHasNotExpired) {
  session.signIn("ann");
  session.credentials->failure = std::make_exception_ptr(NoCredentials());
  QString title;
  const auto person = UIHelpers::answerWith([&](const QString& asked) -> std::optional<QString> {
    title = asked;
    return "Log Out";
  });
  const auto login = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
  const SessionExpiredListener listener(auth, network.service, session.cubit, login.get(),
                                        [&] { return session.cubit->signOut({.keepLocalData = true}); });
  EXPECT_THROW(resultOf(auth.credentials()), SessionExpired);
  EXPECT_EQ(title, "This computer hasn't kept your sign-in");
}

TEST(AccountLogout, DeletesWhatIsNotInTheCloudOnlyWhenTheUserSaysSo) {
  QStringList log;
  TestSession session([&log](auto...) { return std::make_shared<NotedTransfers>(log); });
  // The refused wipe is what leads to the second question, the one that offers "Delete and Log
  // Out".
  NotedTransfers::wipeRefusal = std::make_exception_ptr(MultitrackSignOutBlocked());
  session.signIn("ann");
  const auto account = std::make_shared<AccountCubit>(session.cubit, session.auth, session.preferences);
  QStringList answers;
  const auto person =
      UIHelpers::answerWith([&](const QString&) -> std::optional<QString> { return answers.takeFirst(); });

  answers = {"Cancel"};
  resultOf(handleAccountLogout(account));
  // Agreeing to the first question alone deletes nothing: a "Cancel" at the second keeps the user
  // signed in.
  answers = {"Remove and Log Out", "Cancel"};
  resultOf(handleAccountLogout(account));
  EXPECT_TRUE(session.cubit->isLoggedIn());
  EXPECT_FALSE(log.contains("before wipe"));

  answers = {"Remove and Log Out", "Delete and Log Out"};
  resultOf(handleAccountLogout(account));
  EXPECT_FALSE(session.cubit->isLoggedIn());
  EXPECT_TRUE(log.contains("before wipe"));
  // It is static, so it would otherwise refuse the wipe in later tests as well.
  NotedTransfers::wipeRefusal = {};
  account->close();
}

TEST(RageClicks, ABurstOnOneSpotCountsOnce) {
  QList<int> reports;
  RageClickDetector detector([&](int clicks) { reports << clicks; });
  for (int i = 0; i < 4; i++) detector.click({100, 100}, i * 200);
  // 25 away from the first four. Were it counted with them, the fifth click would be reported
  // here, at 800.
  detector.click({100, 125}, 800);  // Too far away: a new burst.
  // With the click at 800 these make five, so the report comes at 930. The sixth, at 950, belongs
  // to the same burst and adds no report.
  for (int i = 0; i < 4; i++) detector.click({100, 125}, 900 + i * 10);
  detector.click({100, 125}, 950);
  EXPECT_EQ(reports, QList<int>{5});
  // Five clicks on one spot again, but spread over 1200 ms, where the reported burst took 130.
  for (int i = 0; i < 5; i++) detector.click({0, 0}, 5000 + i * 300);  // Too slow.
  EXPECT_EQ(reports.size(), 1);
}
