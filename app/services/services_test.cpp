#include <gtest/gtest.h>

#include "app/services/app_config.h"
#include "app/services/app_version.h"
#include "app/services/backend_maintenance.h"
#include "app/services/changelog_service.h"
#include "app/services/connectivity_service.h"
#include "app/services/editor_handle_invalidator.h"
#include "app/services/quit_save_flusher.h"
#include "app/services/quit_sequence.h"
#include "app/services/version_check_service.h"
#include "testing/crash_reports.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(AppConfig, OneBackendReplacesEveryAddress) {
  const QString own = AppConfig::authConfigFingerprint();
  AppConfig::useBackend(QUrl("http://127.0.0.1:5"));
  EXPECT_EQ(AppConfig::presignUrl(), QUrl("http://127.0.0.1:5"));
  EXPECT_EQ(AppConfig::versionUrl(), QUrl("http://127.0.0.1:5/api/app-version"));
  EXPECT_EQ(AppConfig::auth0Domain(), "127.0.0.1:5");
  EXPECT_NE(AppConfig::authConfigFingerprint(), own);
  AppConfig::useBackend({});
  EXPECT_EQ(AppConfig::authConfigFingerprint(), own);
  EXPECT_TRUE(AppConfig::auth0RedirectUrl().startsWith(AppConfig::auth0Scheme() + ":///macos/"));
}

TEST(BackendMaintenance, NobodyWaitsForTheFirstCheckForEver) {
  TestClock clock;
  BackendMaintenance maintenance(clock);
  int passed = 0;
  const auto wait = [](BackendMaintenance& maintenance, int& passed) -> Task<> {
    co_await maintenance.firstCheck();
    passed++;
  };
  wait(maintenance, passed);
  clock.advance(2999ms);
  EXPECT_EQ(passed, 0);
  clock.advance(1ms);
  EXPECT_EQ(passed, 1);
  wait(maintenance, passed);
  maintenance.completeFirstCheck();
  maintenance.completeFirstCheck();
  EXPECT_EQ(passed, 2);
  wait(maintenance, passed);
  EXPECT_EQ(passed, 3);
}

TEST(Connectivity, TellsOnlyChanges) {
  TestClock clock;
  bool online = true;
  ConnectivityService service([&online]() -> Task<bool> { co_return online; }, clock);
  QList<bool> heard;
  const auto subscription = service.onConnectivityChange([&heard](bool now) { heard.append(now); });
  clock.advance(30s);
  online = false;
  clock.advance(30s);
  online = true;
  clock.advance(10s);
  EXPECT_EQ(heard, QList<bool>({false, true}));
}

TEST(QuitSaveFlusher, SavesAtTheSameTimeAndNamesWhatWasNotSaved) {
  TestClock clock;
  QuitSaveFlusher flusher(clock);
  int owners[3];
  int saved = 0;
  flusher.registerFlush(&owners[0], []() -> Task<> { throw std::runtime_error("replaced"); });
  flusher.registerFlush(&owners[0], [&]() -> Task<> {
    co_await clock.wait(9s);
    saved++;
  });
  flusher.registerFlush(
      &owners[1], [&]() -> Task<> { co_await clock.wait(1h); }, [] { return QString("Interview"); });
  flusher.registerFlush(
      &owners[2], []() -> Task<> { throw std::runtime_error("no room"); }, [] { return QString("Pilot"); });
  std::vector<FailedSave> failed;
  bool ended = false;
  const auto run = [](QuitSaveFlusher& flusher, auto& failed, bool& ended) -> Task<> {
    failed = co_await flusher.flushAll();
    ended = true;
  };
  run(flusher, failed, ended);
  clock.advance(10s);
  ASSERT_TRUE(ended);
  EXPECT_EQ(saved, 1);
  ASSERT_EQ(failed.size(), 2);
  EXPECT_EQ(failed[0].title, "Interview");
  EXPECT_EQ(failed[1], (FailedSave{"Pilot", "no room"}));
}

TEST(VersionCheckService, ReadsTheVerdict) {
  using enum VersionCheckOutcome;
  const VersionCheckService service("1.5.0");
  const struct {
    const char* body;
    VersionCheckOutcome outcome;
  } cases[] = {
      {R"({"latest_app_version": "1.5.0", "api_version": 2.7})", Ok},
      {R"({"latest_app_version": "1.5.1", "min_app_version": "1.5.0"})", UpdateAvailable},
      {R"({"latest_app_version": "2.0", "min_app_version": "1.6"})", AppBelowMin},
      {R"({"latest_app_version": "2.0", "min_app_version": "1.6", "api_version": 3})", ApiMismatch},
      {R"({"min_app_version": "9.0"})", Ok},
      {R"({"maintenance_mode": "true"})", Ok},
      {R"({"maintenance_mode": true, "maintenance_message": " "})", Maintenance},
  };
  for (const auto& [body, outcome] : cases) EXPECT_EQ(service.evaluate(body).outcome, outcome) << body;
  EXPECT_EQ(service.evaluate(cases[6].body).maintenanceMessage, defaultMaintenanceMessage);
}

TEST(VersionCheckService, ASiteWithoutAnAnswerGivesNoVerdict) {
  HttpScript site;
  AppConfig::useBackend(site.url());
  VersionCheckService service("1.5.0");
  site.once("GET /api/app-version", {.status = 500, .body = R"({"maintenance_mode": true})"});
  site.once("GET /api/app-version", {.body = "<html>"});
  site.once("GET /api/app-version", {.body = R"({"latest_app_version": "1.5.0"})"});
  EXPECT_EQ(resultOf(service.check()), VersionCheckResult{});
  EXPECT_EQ(resultOf(service.check()), VersionCheckResult{});
  EXPECT_EQ(resultOf(service.check()).outcome, VersionCheckOutcome::Ok);
  EXPECT_EQ(site.requests()[0].headers["user-agent"], "TambrelStudio/1.5.0");
  AppConfig::useBackend({});
}

TEST(Changelog, ReadsReleasesAndDropsAddressesThatAreNoWebPage) {
  HttpScript site;
  AppConfig::useBackend(site.url());
  ChangelogService service("1.5.0");
  site.once("GET /api/changelog", {.body = R"({"latest_app_version": "2", "releases": [{"version": "2",
      "url": "https://site/2", "highlights": [{"title": "T", "body": "B", "icon": "cut",
      "learn_more_url": "file:///etc/passwd"}]}]})"});
  site.once("GET /api/changelog", {.body = R"({"releases": []})"});
  const auto release = resultOf(service.latestUpTo("2"));
  ASSERT_TRUE(release);
  EXPECT_EQ(*release, (ChangelogRelease{"2", "https://site/2", {{"T", "B", "cut"}}}));
  EXPECT_EQ(site.requests()[0].query.toString(), "to=2&limit=1");
  EXPECT_FALSE(resultOf(service.between("2", "1")));
  AppConfig::useBackend({});
}

namespace {

struct Quit : testing::Test {
  CrashReports reports;
  TestClock clock;
  Preferences preferences;
  AnalyticsService analytics{preferences, clock};
  QuitSaveFlusher flusher{clock};
  AppQuitSequence quit{flusher, analytics, clock};
  std::optional<bool> ended;

  static Task<> follow(Task<bool> run, std::optional<bool>& ended) { ended = co_await run; }
  void run(QuitRoute route = QuitRoute::WindowClose) { follow(quit.run(route), ended); }
  ~Quit() override { EditorHandleInvalidator::install({}); }
};

}  // namespace

TEST_F(Quit, EndsWithinItsLimitsWhateverHangs) {
  const SharedResult<> never;
  const auto hang = [](SharedResult<> never) -> Task<> { co_await never; };
  flusher.registerFlush(this, [=] { return hang(never); });
  EditorHandleInvalidator::install({.disposeAll = [=] { return hang(never); }});
  run();
  std::optional<bool> second;
  follow(quit.run(QuitRoute::AppExit), second);
  EXPECT_TRUE(quit.blocksInput().value());
  clock.advance(1999ms);
  EXPECT_FALSE(quit.showOverlay().value());
  clock.advance(1ms);
  EXPECT_TRUE(quit.showOverlay().value());
  clock.advance(18s);
  EXPECT_EQ(ended, true);
  EXPECT_EQ(second, true);
  ASSERT_EQ(reports.spans.size(), 1);
  EXPECT_EQ(reports.spans[0].tags["quit.route"], "windowClose");
  EXPECT_EQ(reports.spans[0].tags["quit.overlay_shown"], "true");
  EXPECT_EQ(reports.spans[0].children[1].status, "internal_error");
}

TEST_F(Quit, AsksWhatToDoAboutEditsThatAreNotSaved) {
  int saves = 0;
  flusher.registerFlush(
      this,
      [&saves]() -> Task<> {
        saves++;
        throw std::runtime_error("disk full");
      },
      [] { return QString("Interview"); });
  std::vector<UnsavedChoice> choices = {UnsavedChoice::Retry, UnsavedChoice::Stay};
  QStringList told;
  quit.askWith([&](std::vector<FailedSave> failed) -> Task<UnsavedChoice> {
    told << failed[0].title;
    const auto choice = choices.front();
    choices.erase(choices.begin());
    co_return choice;
  });
  run();
  clock.settle();
  EXPECT_EQ(ended, false);
  EXPECT_EQ(saves, 2);
  EXPECT_EQ(told, QStringList({"Interview", "Interview"}));
  EXPECT_FALSE(quit.blocksInput().value());
  choices = {UnsavedChoice::Quit};
  run();
  clock.settle();
  EXPECT_EQ(ended, true);
}
