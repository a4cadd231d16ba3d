/*
 * Runs the whole window in one process with a back end that accepts everybody, and checks what it
 * shows as the session changes: signing in and out, an account that won't open, a deletion during
 * the shutdown, the tour, the news and the menus. The App fixture connects session, server,
 * browser, holders and view, but the window stays at its loading message until a test runs
 * session.cubit->init(). What the start should find, such as a stored id or an older version, is
 * therefore set before that call.
 */
#include <gtest/gtest.h>

#include "app/services/config/app_version.h"
#include "app/services/online/changelog_service.h"
#include "app/state/holders/window_holders.h"
#include "app/testing/test_session.h"
#include "app/views/shell/sign_in/account_logout.h"
#include "app/views/shell/updates/whats_new_on_launch.h"
#include "app/views/shell/window/app_platform_menu.h"
#include "backend/identity/website_service.h"
#include "backend/rows/rows_service.h"
#include "backend/server/backend_server.h"
#include "backend/testing/any_user.h"
#include "testing/shoot_both.h"
#include "testing/test_browser.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

std::vector<std::unique_ptr<BackendService>> rowsForAnybody(BackendContext& context) {
  // Replaced before the services are built on this context, so that they find the check that knows
  // everybody.
  context.tokens = std::make_shared<AnyUser>();
  std::vector<std::unique_ptr<BackendService>> services;
  services.push_back(std::make_unique<RowsService>(
      context, std::make_shared<AccountRows>(context.dataFolder.filePath("rows.db"))));
  services.push_back(std::make_unique<WebsiteService>(context));
  return services;
}

/// The whole window over a back end that knows everybody.
struct App : testing::Test {
  TestSession session;
  // Port 0 lets the system pick a free one; the constructor reads the real address back from the
  // context.
  BackendServer backend{session.folder.path("backend"), 0, &rowsForAnybody};
  std::shared_ptr<TestBrowser> browser = std::make_shared<TestBrowser>();
  AuthSession auth{browser, session.credentials, session.maintenance, session.analytics};
  std::unique_ptr<WindowHolders> holders;
  std::unique_ptr<ViewDriver> view;

  App() {
    AppConfig::useBackend(QUrl(backend.context().address));
    // The session was built before the server had an address, so it starts over once the address
    // is set.
    session.restart();
    // Both tours count as seen, or their coach marks would lie over the screens that the tests
    // click on. The test of the tour takes this back.
    for (const char* tour : {"onboarding_dismissed", "onboarding_multitrack_dismissed"})
      session.preferences.setTruth(tour, true);
    holders = std::make_unique<WindowHolders>(session.cubit, auth, session.preferences);
    view = std::make_unique<ViewDriver>(
        "AppStart", "App", QVariantMap{{"holders", QVariant::fromValue(holders.get())}}, QSize(1300, 768));
  }
  // The view has only a bare pointer to the holders and must go before them.
  ~App() override { view.reset(); }

  bool shows(const char* item) {
    return view->waitFor([&] { return view->find(item) && view->item(item)->isVisible(); });
  }
  void shootBoth(const QString& name) { shootPage(*view, name); }
  void signIn(const QString& user) {
    ASSERT_TRUE(shows("signIn"));
    view->click("signIn");
    // Set before the browser reports the sign-in, so that whoever asks for credentials as a result
    // already gets this user.
    session.credentials->subject = user;
    browser->signIn(user);
  }
};

}  // namespace

TEST_F(App, ShowsWhatTheSessionCallsForAndOneAccountAfterTheOther) {
  // Before init() nobody knows whether there is a session, and this is the only moment at which
  // the message can be checked.
  EXPECT_EQ(view->item("loadingMessage")->property("text"), "Checking login status...");
  shootBoth("loading");
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  EXPECT_FALSE(view->find("signIn"));

  // Ann leaves from inside a folder, so that the last check can tell whether Ben starts at his own
  // recordings or inherits her place.
  holders->navigation()->navigateToFolder("one of Ann's");
  // The returned handle is kept in a variable so that the answer is still in force when the logout
  // asks.
  const auto person = UIHelpers::answerWith([](const QString&) { return "Keep and Log Out"; });
  resultOf(handleAccountLogout(holders->account()->sharedAccount()));
  signIn("ben");
  ASSERT_TRUE(shows("podcasts"));
  EXPECT_EQ(session.cubit->getUserId(), "ben");
  EXPECT_TRUE(holders->navigation()->isOnPodcasts());
}

TEST_F(App, AnAccountThatCannotBeOpenedIsTriedAgainOrLeft) {
  // With an id in the preferences and matching credentials, init() goes straight to opening the
  // account, with no browser involved.
  session.preferences.setText("id", "ann");
  session.credentials->subject = "ann";
  const QString database = AppPaths::databaseFilesIn(AppPaths::accountRoot("ann")).last();
  QDir().mkpath(database);  // Nothing can open this.
  resultOf(session.cubit->init());
  ASSERT_TRUE(shows("retry"));
  shootBoth("account-failure");
  view->click("retry");
  ASSERT_TRUE(shows("retry"));
  view->click("signOut");
  // Leaving doesn't remove the cause: the directory still lies where the database file belongs, so
  // the same account fails again.
  signIn("ann");
  ASSERT_TRUE(shows("retry"));
  // Once the directory is gone the path is free for a database, and the same button now succeeds.
  QDir().rmdir(database);
  view->click("retry");
  EXPECT_TRUE(shows("podcasts"));
}

TEST_F(App, ADeletionThatRunsIsFinishedBeforeTheProgramEnds) {
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  // The delayed answer keeps the deletion running when the shutdown begins.
  session.server.on("POST /api/delete-account/", {.body = "{}", .delay = 50});
  // Switched only after the sign-in, which needs the real back end; the deletion then goes to the
  // scripted server.
  AppConfig::useBackend(session.server.url());
  // Deliberately not awaited. The missing user id at the end shows that shutDown() waited for the
  // deletion to finish.
  auto deletion = holders->account()->account()->deleteAccount();
  resultOf(holders->shutDown());
  EXPECT_EQ(session.cubit->getUserId(), std::nullopt);
}

TEST_F(App, ANewUserIsLedThroughHomeOnce) {
  holders->onboarding()->restart();
  resultOf(session.cubit->init());
  signIn("ann");
  // A title waits for the step that bears it, and an empty one waits until no step is shown at
  // all.
  const auto explains = [&](const QString& title) {
    return view->waitFor([&] {
      const QQuickItem* step = view->find("coachMark");
      return title.isEmpty() ? !step : step && step->property("title") == title;
    });
  };
  for (const char* title :
       {"Upload your audio", "Find anything", "Your recordings", "Your people", "Stay organised"}) {
    ASSERT_TRUE(explains(title)) << title;
    shootBoth(QStringLiteral("tour ") + title);
    view->click("coachMarkPrimary");
  }
  EXPECT_TRUE(explains(""));
}

TEST_F(App, AfterAnUpdateItTellsOnceWhatIsNew) {
  // An older version than the running one makes this start look like the first after an update.
  session.preferences.setText("last_launched_app_version", "0.9.0");
  const WhatsNewOnLaunch news(*holders, session.preferences, auth);
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("whats-new-done"));
  shootBoth("whats-new");
  view->click("whats-new-done");
  EXPECT_TRUE(view->waitFor([&] { return !view->find("whats-new-done"); }));
  // The current version is stored once the news is closed, which keeps the next start from showing
  // it again.
  EXPECT_EQ(session.preferences.text("last_launched_app_version"), AppVersion::ensure());
}

TEST_F(App, WhoLogsOutInsteadOfSigningInAgainIsToldOfNoNews) {
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  // From here on credentials can't be had, so the session expires while Ann's account is still
  // open.
  session.credentials->failure = std::make_exception_ptr(NoCredentials());
  EXPECT_THROW(resultOf(auth.credentials()), SessionExpired);
  session.preferences.setText("last_launched_app_version", "0.9.0");
  const WhatsNewOnLaunch news(*holders, session.preferences, auth);
  const auto person = UIHelpers::answerWith([](const QString&) { return "Keep and Log Out"; });
  resultOf(handleAccountLogout(holders->account()->sharedAccount()));
  ASSERT_TRUE(shows("signIn"));
  // The site has answered whoever asked before, too.
  ASSERT_TRUE(resultOf(ChangelogService::instance().latestUpTo(AppVersion::ensure())));
  // That something stays away can't be waited for. The request above gives the news time to
  // arrive, so its absence means more than that it was too early to look.
  EXPECT_FALSE(view->find("whats-new-done"));
  EXPECT_EQ(session.preferences.text("last_launched_app_version"), "0.9.0") << "the next start tells it";
}

TEST_F(App, DialogsGoWithTheAccount) {
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  holders->account()->contactActions()->showCreateModal();
  // The dialog must really be open before the logout, or its absence afterwards would say nothing.
  ASSERT_TRUE(shows("firstName"));
  const auto person = UIHelpers::answerWith([](const QString&) { return "Keep and Log Out"; });
  resultOf(handleAccountLogout(holders->account()->sharedAccount()));
  ASSERT_TRUE(shows("signIn"));
  EXPECT_TRUE(view->waitFor([&] { return !view->find("firstName"); }));
}

TEST_F(App, TheMenusFollowTheScreenInFront) {
  const AppPlatformMenu menu(view->window(), *holders);
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  view->key(Qt::Key_N, Qt::ControlModifier | Qt::ShiftModifier);
  EXPECT_TRUE(shows("folderName"));
  view->type("Season 1");
  // Light comes last, so the theme, which is one object for the whole process, isn't left dark for
  // later tests.
  for (const bool dark : {true, false}) {
    Theme::instance().setDark(dark);
    view->click("toolbarTitle0");
    view->shoot(dark ? "menus-dark" : "menus-light");
    // The second click closes the menu again, so that the next round opens it rather than closing
    // it.
    view->click("toolbarTitle0");
  }
}

TEST_F(App, EscapeLeavesTheFullScreen) {
  const AppPlatformMenu menu(view->window(), *holders);
  resultOf(session.cubit->init());
  signIn("ann");
  ASSERT_TRUE(shows("podcasts"));
  const auto isFull = [&] { return view->window().windowStates().testFlag(Qt::WindowFullScreen); };
  view->key(Qt::Key_F11);
  EXPECT_TRUE(isFull());
  view->key(Qt::Key_Escape);
  EXPECT_FALSE(isFull());
  // In a window that isn't full, Escape must do nothing; a mere toggle would pass the first check
  // and fail here.
  view->key(Qt::Key_Escape);
  EXPECT_FALSE(isFull());
}

TEST(AppPlatformMenu, LabelsAreShortAndShowTheirAmpersands) {
  // 48 characters are the longest label shown whole. The 49th is replaced by an ellipsis. Blanks
  // around a title are dropped, and "&" is doubled because Qt takes a single one as the mark of a
  // shortcut letter.
  const QString longest(48, 'a');
  const std::pair<QString, QString> cases[] = {
      {" Q&A ", "Q&&A"}, {"   ", "Untitled"}, {longest, longest}, {longest + "b", longest + "…"}};
  for (const auto& [title, label] : cases) EXPECT_EQ(AppPlatformMenu::podcastMenuLabel(title), label);
}
