/*
 * Drives the shell's views as a user would, with clicks, keys and hovering, and checks what
 * appears and what the services behind them then hold. The fixtures supply either the sign-in page
 * or a plain window over which dialogs and overlays open. Test doubles for the browser, clock,
 * credentials and engine let a test choose when something fails or finishes. A question is usually
 * started as a task, answered through the view, and only then asked for its result. Screenshots
 * are taken at the states worth seeing.
 */
#include <gtest/gtest.h>

#include <QAccessible>
#include <QClipboard>

#include "app/services/config/app_version.h"
#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/lifecycle/unfinished_work.h"
#include "app/state/sign_in/login_cubit.h"
#include "app/testing/noted_transfers.h"
#include "app/testing/test_session.h"
#include "app/views/shell/external_links.h"
#include "app/views/shell/listeners/session_expired_listener.h"
#include "app/views/shell/updates/version_check_listener.h"
#include "app/views/shell/window/app_navigator.h"
#include "app/views/shell/window/quit_overlay_host.h"
#include "core/files/files.h"
#include "testing/fake_engine.h"
#include "testing/shoot_both.h"
#include "testing/test_browser.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

constexpr QSize windowSize(1300, 768);

// The order of the members matters: each is built from those above it, and they are destroyed in
// reverse, so the view goes before the login it shows and the login before its session.
struct SignInPage : testing::Test {
  TestSession session;
  std::shared_ptr<TestBrowser> browser = std::make_shared<TestBrowser>();
  AuthSession auth{browser, session.credentials, session.maintenance, session.analytics};
  std::shared_ptr<LoginCubit> login = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
  ViewDriver view{"ShellViews", "LoginPage", {{"login", QVariant::fromValue(login.get())}}, windowSize};

  // Reads the button's own QML property, so it tests what the page lets the user do and not the
  // cubit's state.
  bool isUsable(const char* button) { return view.item(button)->property("usable").toBool(); }
};

/// A window with something in it that can be clicked and typed into.
struct Window : testing::Test {
  TestClock clock;
  ViewDriver view{R"(
import QtQuick
import Orvo.Kit
Rectangle {
    color: Theme.bg0
    property int clicks: 0
    OrvoButton { objectName: "button"; x: 40; y: 40; label: "Click"; onClicked: parent.clicks++ }
    OrvoTextField { objectName: "field"; x: 40; y: 120; width: 300; label: "Text"; autofocus: true }
})",
                  {},
                  windowSize};

  // Text and clicks are read back from the QML items, which shows whether input really arrived
  // there.
  QString typed() { return view.item("field")->property("text").toString(); }
  int clicks() { return view.root()->property("clicks").toInt(); }
  // Waits, because dialogs come up asynchronously. The item is looked up with find first, so that
  // its visibility is only read once it exists.
  bool shows(const char* item) {
    return view.waitFor([&] { return view.find(item) && view.item(item)->isVisible(); });
  }
};

}  // namespace

TEST_F(SignInPage, LeadsThroughTheBrowserAndBack) {
  shootBoth(view, "sign-in");
  // With a browser that doesn't open, the page has to offer the address for copying, while both
  // ways to sign in stay blocked until the attempt is cancelled.
  browser->opens = false;
  view.click("signIn");
  EXPECT_FALSE(isUsable("signIn"));
  EXPECT_FALSE(isUsable("signUp"));
  EXPECT_TRUE(view.item("browserProblem")->isVisible());
  shootBoth(view, "sign-in-without-browser");
  view.click("copyAddress");
  EXPECT_EQ(QGuiApplication::clipboard()->text(), "https://signin.example/authorize?state=1");
  view.click("cancelSignIn");
  EXPECT_TRUE(isUsable("signIn"));
  // Cancelling is the user's own choice and must not look like a failure. The refusal further down
  // must.
  EXPECT_FALSE(view.item("loginError")->isVisible());

  view.click("signUp");
  browser->refuse(AuthorizationError("access_denied", "beta_locked"));
  EXPECT_TRUE(view.item("loginError")->isVisible());
  shootBoth(view, "sign-in-refused");
}

TEST_F(SignInPage, IsUsedWithKeysAlone) {
  // The names are in tab order, so this checks both the order of the focus and what a screen
  // reader is told at each stop.
  for (const char* name : {"Sign in", "Create account", "Terms and Conditions", "Privacy Policy"}) {
    view.key(Qt::Key_Tab);
    const auto* focused = QAccessible::queryAccessibleInterface(view.window().activeFocusItem());
    EXPECT_EQ(focused->text(QAccessible::Name), name);
  }
  // Tab has left the focus on the privacy policy. After Escape, Return must start a sign-in
  // instead of opening that link.
  view.key(Qt::Key_Escape);
  view.key(Qt::Key_Return);
  EXPECT_TRUE(login->isSigningIn());
  browser->cancel();
  EXPECT_TRUE(view.waitFor([&] { return !login->isSigningIn(); }));
}

// An upload whose local file is missing holds up the start of the session. The page must keep
// offering to discard it until the user confirms, and then the session connects.
TEST(LostUpload, IsGivenUpOnlyWhenTheUserSaysSo) {
  QStringList log;
  TestSession session([&log](auto...) { return std::make_shared<NotedTransfers>(log); });
  // Set before the sign-in, so that the first start already runs into the missing file.
  NotedTransfers::startFailure = std::make_exception_ptr(LocalUploadMissing());
  session.signIn("ann");
  const auto login = std::make_shared<LoginCubit>(session.auth, session.preferences, session.cubit);
  ViewDriver view("ShellViews", "LoginPage", {{"login", QVariant::fromValue(login.get())}}, windowSize);
  shootBoth(view, "sign-in-lost-upload");
  // From here a start would succeed, so what still holds the session back is the user's missing
  // answer alone.
  NotedTransfers::startFailure = {};
  // The first round cancels, and the second begins by checking that the upload is still reported
  // missing. Only the second answer gives it up.
  for (const char* answer : {"answerCancel", "answerDiscard upload"}) {
    EXPECT_TRUE(login->hasMissingUpload());
    view.click("discardUpload");
    ASSERT_TRUE(view.waitFor([&] { return view.find(answer); }));
    view.click(answer);
    // The dialog has to be gone before the next round, which clicks the page beneath it.
    EXPECT_TRUE(view.waitFor([&] { return !view.find(answer); }));
  }
  EXPECT_TRUE(view.waitFor([&] { return session.cubit->status() == PowerSyncStatus::Connected; }));
  EXPECT_FALSE(login->hasMissingUpload());
}

// Leaving the browser wait must lead back to the question, and signing in with the same account
// must end it.
TEST_F(Window, SigningInAgainCanBeLeftWhileTheBrowserHasTheWord) {
  TestSession session;
  session.signIn("ann");
  session.credentials->failure = std::make_exception_ptr(NoCredentials());
  const auto browser = std::make_shared<TestBrowser>();
  AuthSession auth(browser, session.credentials, session.maintenance, session.analytics);
  const auto login = std::make_shared<LoginCubit>(auth, session.preferences, session.cubit);
  // The logout function is empty because this test never chooses to log out.
  const SessionExpiredListener listener(auth, session.connectivity, session.cubit, login.get(), {});
  // Asking for credentials that cannot be had is what makes the session expire, and so brings up
  // the listener's question.
  EXPECT_THROW(resultOf(auth.credentials()), SessionExpired);
  // Two rounds show that a cancelled attempt leaves nothing behind that would stop the next one.
  for (int i = 0; i < 2; i++) {
    ASSERT_TRUE(shows("answerSign in"));
    view.click("answerSign in");
    ASSERT_TRUE(shows("cancelSignIn"));
    shootBoth(view, "sign-in-again");
    view.click("cancelSignIn");
  }
  ASSERT_TRUE(shows("answerSign in"));
  view.click("answerSign in");
  // The same user as before, since another account would be turned down and the question would
  // return.
  browser->signIn("ann");
  EXPECT_TRUE(view.waitFor([&] { return !view.find("cancelSignIn") && !view.find("answerSign in"); }));
}

// The session is still expired after the logout, but nobody is logged in any more, so the open
// question has to close by itself.
TEST_F(Window, NobodyWhoHasLoggedOutIsAskedAboutTheirSession) {
  TestSession session;
  session.signIn("ann");
  session.credentials->failure = std::make_exception_ptr(NoCredentials());
  const auto login = std::make_shared<LoginCubit>(session.auth, session.preferences, session.cubit);
  const SessionExpiredListener listener(session.auth, session.connectivity, session.cubit, login.get(), {});
  EXPECT_THROW(resultOf(session.auth.credentials()), SessionExpired);
  ASSERT_TRUE(shows("answerSign in"));
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  EXPECT_TRUE(view.waitFor([&] { return !view.find("answerSign in"); }));
}

// Follows several attempts to quit through one window: input is held back while saving runs,
// failures bring up a question, and the window works again once the user stays.
TEST_F(Window, TakesNoInputOnTheWayToTheEndAndSaysWhyItTakesLong) {
  Preferences preferences;
  AnalyticsService analytics(preferences, clock);
  QuitSaveFlusher saves(clock);
  AppQuitSequence quit(saves, analytics, clock);
  const QuitOverlayHost overlay(&view.window(), quit);
  quit.askWith(askAboutUnsavedWork);
  // One result for each run of the flush, in order: the first two fail on the disk, the third
  // reports unfinished work and the fourth succeeds. The test settles each when it wants that save
  // to end.
  std::vector<SharedResult<>> flushes(4);
  int flush = 0;
  saves.registerFlush(
      this, [&]() -> Task<> { co_await flushes[size_t(flush++)]; }, [] { return QString("ראיון עם שרה"); });

  auto ending = quit.run(QuitRoute::WindowClose);
  view.click("button");
  view.type("late");
  EXPECT_EQ(clicks(), 0);
  EXPECT_EQ(typed(), "");
  // Nor does a question that comes up meanwhile take any.
  auto question = UIHelpers::showConfirmBottomSheet({.title = "Meanwhile", .actionText = "Yes"});
  // Escape would normally dismiss the question. It must still be there, so the test closes it
  // itself.
  view.key(Qt::Key_Escape);
  ASSERT_TRUE(shows("answerYes"));
  UIHelpers::close(view.item("answerYes"));
  // Moves the test clock forward, so the overlay reaches its later state without a real wait of
  // two seconds.
  clock.advance(std::chrono::seconds(2));
  shootBoth(view, "quit-overlay");

  // A save that fails lets the user decide, with working keys and clicks.
  flushes[0].fail(std::make_exception_ptr(std::runtime_error("disk full")));
  EXPECT_TRUE(shows("answerRetry"));
  shootBoth(view, "quit-unsaved");
  view.click("answerRetry");
  // Retrying has run the flush a second time, so the next result to settle is the one at index 1.
  EXPECT_EQ(flush, 2);
  flushes[1].fail(std::make_exception_ptr(std::runtime_error("disk full")));
  EXPECT_TRUE(shows("answerStay"));
  view.click("answerStay");
  // Staying ends the sequence with false, which means that the app must not quit.
  EXPECT_FALSE(resultOf(std::move(ending)));
  view.click("button");
  // Exactly one click: the one made under the overlay was dropped, not kept for later.
  EXPECT_EQ(clicks(), 1);

  // So does one that waits for what takes its time.
  ending = quit.run(QuitRoute::WindowClose);
  // Unfinished work is no failed save, so the user is offered more waiting here instead of a
  // retry. That runs the flush for the fourth time.
  flushes[2].fail(std::make_exception_ptr(UnfinishedWork()));
  ASSERT_TRUE(shows("answerKeep waiting"));
  shootBoth(view, "quit-unfinished");
  view.click("answerKeep waiting");
  flushes[3].set();
  EXPECT_TRUE(resultOf(std::move(ending)));
}

// Without an export there is nothing to ask, and the answer is yes at once.
TEST_F(Window, AsksBeforeItStopsAnExport) {
  EXPECT_TRUE(resultOf(mayStopExports()));
  AudioExportService& exports = AudioExportService::instance();
  exports.beginPreparing();
  auto asked = mayStopExports();
  ASSERT_TRUE(shows("answerQuit"));
  shootBoth(view, "quit-export");
  exports.cancelExportUi();  // It has failed meanwhile.
  // The export is over, yet the answer is no: it ended without success and the user hadn't agreed
  // to quit. The next test shows the other case, where a finished export gives yes.
  EXPECT_FALSE(resultOf(std::move(asked)));
  EXPECT_TRUE(view.waitFor([&] { return !view.find("answerQuit"); }));

  exports.beginPreparing();
  asked = mayStopExports();
  ASSERT_TRUE(shows("answerQuit"));
  view.click("answerQuit");
  EXPECT_TRUE(resultOf(std::move(asked)));
  // The export service is shared by the whole process, so its state is cleared for the tests that
  // follow.
  exports.cancelExportUi();
}

// An export that succeeds while the question is open answers it with yes, without a click.
TEST_F(Window, ClosesAsAskedOnceItsExportIsWritten) {
  struct Project {
    // Holds the end of the export, so the test can let it finish after the question has appeared.
    std::function<void()> finish;
  };
  const auto project = std::make_shared<Project>();
  const TemporaryFolder folder;
  FakeEngine engine;
  engine.on<editor_operation::getExportProgress>([](Project&) { return 0.5; });
  engine.on<editor_operation::exportNormalized>([](Project& project, std::optional<quint64>, bool,
                                                   const std::optional<ExportRange>&, std::optional<double>,
                                                   double, const QString& path, const QString&, quint32,
                                                   quint32, quint32, Reply<NormalizedExportSource> reply) {
    // Captures by copy, because the path and the reply are parameters of a call that has returned
    // by the time this runs.
    project.finish = [=] {
      // The file is written before the reply, so it is there when the export service hears of its
      // success.
      writeFileAtomically(path, "sound");
      reply({path});
    };
  });
  auto exporting = AudioExportService::instance().runEngineExport(
      engine.handle<OrvoEditorHandle>(project), {.format = ".wav"}, folder.path("talk.wav"));
  auto asked = mayStopExports();
  ASSERT_TRUE(shows("answerQuit"));
  project->finish();
  EXPECT_TRUE(resultOf(std::move(asked)));
  EXPECT_EQ(readFile(folder.path("talk.wav")), "sound");
  // Waits for the export itself to end before the engine and the folder it uses are destroyed.
  resultOf(std::move(exporting));
}

// Takes one listener through the outcomes of a version check and tests which dialogs may be
// dismissed, which must stay and which come back.
TEST_F(Window, ShowsWhatTheVersionCheckFoundAsLongAsItHolds) {
  QStringList opened;
  // Takes the place of the real browser and notes only the path of each address. The returned
  // object is kept for the length of the test.
  const auto browser = ExternalLinks::openWith([&](const QUrl& address) {
    opened << address.path();
    return true;
  });
  BackendMaintenance maintenance(clock);
  AppLifecycle lifecycle;
  // The cubit's check function reads this variable through a reference, so setting it decides the
  // next outcome.
  VersionCheckResult answer;
  const auto cubit = std::make_shared<VersionCheckCubit>(
      [&answer]() -> Task<VersionCheckResult> { co_return VersionCheckResult(answer); }, maintenance,
      lifecycle, clock);
  const VersionCheckListener listener(cubit.get());
  const auto check = [&](VersionCheckResult result, bool byUser = false) {
    answer = std::move(result);
    resultOf(cubit->check(byUser));
  };

  // A check that the user didn't ask for stays silent when all is well. The same result is shown
  // below when they did ask.
  check({.outcome = VersionCheckOutcome::Ok});
  EXPECT_FALSE(view.find("continue"));
  for (int i = 0; i < 2; i++) {  // Who asks again gets the same answer again.
    check({.outcome = VersionCheckOutcome::Ok}, true);
    EXPECT_TRUE(shows("continue"));
    shootBoth(view, "version-current");
    view.click("continue");
    EXPECT_TRUE(view.waitFor([&] { return !view.find("continue"); }));
  }

  const VersionCheckResult update{.outcome = VersionCheckOutcome::UpdateAvailable, .latestVersion = "9.1.0"};
  check(update);
  EXPECT_TRUE(shows("update-learn-more"));
  shootBoth(view, "version-update");
  view.click("update-learn-more");
  view.click("downloadUpdate");
  // The changelog address spans the running version and the offered one, joined by three dots, and
  // ends in 9.1.0 here.
  EXPECT_EQ(opened, QStringList({"/app/changelog/" + AppVersion::ensure() + "...9.1.0", "/download"}));
  EXPECT_TRUE(view.waitFor([&] { return !view.find("updateLater"); }));
  // The same update has already been answered, so an automatic check doesn't offer it again.
  check(update);
  EXPECT_FALSE(view.find("updateLater"));

  check({.outcome = VersionCheckOutcome::AppBelowMin});
  EXPECT_TRUE(shows("closeApp"));
  shootBoth(view, "version-required");
  // Escape can't dismiss a required update. Only a later check with a good result takes the dialog
  // away.
  view.key(Qt::Key_Escape);
  EXPECT_TRUE(view.find("closeApp"));
  check({.outcome = VersionCheckOutcome::Ok});
  EXPECT_TRUE(view.waitFor([&] { return !view.find("closeApp"); }));

  check({.outcome = VersionCheckOutcome::Maintenance, .maintenanceMessage = "Back at noon."});
  EXPECT_TRUE(shows("quitApp"));
  // The weak pointer becomes null when the old dialog is destroyed. Together with the new lookup
  // it proves that a second dialog has replaced the first, not that the first never closed.
  const QPointer<QQuickItem> closed = view.item("quitApp");
  UIHelpers::close(closed);
  EXPECT_TRUE(view.waitFor([&] { return !closed && view.find("quitApp"); }));
  shootBoth(view, "maintenance");
  view.click("quitApp");
  EXPECT_TRUE(view.waitFor([&] { return !view.window().isVisible(); }));
}

// Each push gives a task that ends with the page's answer, and only the topmost page is visible
// and takes input.
TEST(AppNavigator, APageAnswersWhoOpenedItAndGivesWayToTheOneBelow) {
  const TemporaryFolder folder;
  writeFileAtomically(folder.path("Page.qml"), R"(
import QtQuick
Item { objectName: name; property string name; signal closed(var answer) })");
  const QUrl page = QUrl::fromLocalFile(folder.path("Page.qml"));
  ViewDriver view(R"(
import QtQuick
import Orvo.Kit
import Orvo.ShellViews
AppNavigator {
    Item { objectName: "home"; OrvoTextField { objectName: "field"; width: 300; label: "Text"; autofocus: true } }
})",
                  {}, windowSize);
  auto* navigator = AppNavigator::instance();
  auto first = navigator->push(page, {{"name", "first"}});
  auto second = navigator->push(page, {{"name", "second"}});
  EXPECT_EQ(view.item("second")->size(), windowSize);
  EXPECT_FALSE(view.item("first")->isVisible());
  // The field is on the covered home page, so this text must go nowhere. The check for "here"
  // alone further down proves it.
  view.type("lost");

  // Closing with 7 ends the task of the second page with 7 and uncovers the first, not the home
  // page.
  QMetaObject::invokeMethod(view.item("second"), "closed", Q_ARG(QVariant, 7));
  EXPECT_EQ(resultOf(std::move(second)), 7);
  EXPECT_TRUE(view.item("first")->isVisible());
  EXPECT_FALSE(view.item("home")->isVisible());
  auto question = UIHelpers::showConfirmBottomSheet({.title = "About the page"});
  // Going back also dismisses the question opened over the page, which counts as a no.
  navigator->popToFirst();
  EXPECT_FALSE(resultOf(std::move(question)));
  EXPECT_GT(view.item("home")->scale(), 1);
  // A page removed from outside has given no answer, so its task ends with an invalid value.
  EXPECT_FALSE(resultOf(std::move(first)).isValid());
  view.type("here");
  EXPECT_EQ(view.item("field")->property("text"), "here");
  const QQuickItem* home = view.item("home");
  // Home starts out enlarged and is animated back, so its final scale and opacity have to be
  // waited for.
  EXPECT_TRUE(view.waitFor([&] { return home->scale() == 1 && home->opacity() == 1; }));
}

// Returning to the first page is all or nothing: each page is asked before one of them is removed.
TEST(AppNavigator, AllPagesStayWhenOneOfThemRefusesToGo) {
  const TemporaryFolder folder;
  writeFileAtomically(folder.path("Page.qml"), R"(
import QtQuick
import Orvo.ShellViews
Item {
    id: root
    objectName: name
    property string name
    property bool hasDraft: false
    signal closed(var answer)
    LeaveGuard { onAsked: answer(!root.hasDraft) }
})");
  const QUrl page = QUrl::fromLocalFile(folder.path("Page.qml"));
  ViewDriver view("import QtQuick\nimport Orvo.ShellViews\nAppNavigator { Item { objectName: \"home\" } }",
                  {}, windowSize);
  auto* navigator = AppNavigator::instance();
  // The page with the draft lies hidden under the second, so a check of the visible page alone
  // would miss it.
  auto first = navigator->push(page, {{"name", "first"}, {"hasDraft", true}});
  auto second = navigator->push(page, {{"name", "second"}});
  EXPECT_FALSE(resultOf(navigator->returnToFirst()));
  // The second page had no objection, yet it must stay because the one below refused.
  EXPECT_TRUE(view.item("second")->isVisible());
  view.item("first")->setProperty("hasDraft", false);
  EXPECT_TRUE(resultOf(navigator->returnToFirst()));
  EXPECT_TRUE(view.item("home")->isVisible());
}

TEST(Feedback, ExplainsItselfAtOnceAndNamesTheVersion) {
  QUrl opened;
  // The comma stores the address and then returns true, which reports it as opened.
  const auto browser = ExternalLinks::openWith([&](const QUrl& address) { return opened = address, true; });
  ViewDriver view("ShellViews", "BetaFeedbackFab", {{"objectName", "feedback"}});
  view.hover("feedback");
  // Checked without waiting, since the hint has to appear as soon as the pointer is over the
  // button.
  EXPECT_TRUE(view.item("feedbackHint")->isVisible());
  view.click("feedback");
  EXPECT_EQ(opened.path() + '?' + opened.query(), "/app/feedback?app_version=" + AppVersion::ensure());
}

// Of the five addresses only the https one reaches the browser. A local file, plain http, a
// network share and a name without a scheme are dropped.
TEST(ExternalLinks, OpensOnlyHttpsOfWhatComesFromOutside) {
  QStringList opened;
  const auto browser =
      ExternalLinks::openWith([&](const QUrl& address) { return opened << address.toString(), true; });
  for (const char* address :
       {"file:///etc/passwd", "http://a.example", "smb://a/b", "a.exe", "https://a.example"})
    ExternalLinks::openForeign(address);
  EXPECT_EQ(opened, QStringList("https://a.example"));
}
