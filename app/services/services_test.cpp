/*
 * Checks the configured addresses, the wait for the first maintenance check, connectivity, the
 * version check and the changelog. A TestClock moves time by hand, and an HttpScript plays the web
 * site with answers queued in advance. `AppConfig::useBackend()` changes state that the whole
 * process shares, so the tests that set it put it back with an empty address at their end.
 */
#include <gtest/gtest.h>

#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "app/services/online/backend_maintenance.h"
#include "app/services/online/changelog_service.h"
#include "app/services/online/connectivity_service.h"
#include "app/services/online/version_check_service.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

TEST(AppConfig, OneBackendReplacesEveryAddress) {
  // Taken before the switch, to show that the fingerprint changes with the back end and returns to
  // the same value afterwards.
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
  // One millisecond short of the 3 s after which a waiter is let through without a check.
  clock.advance(2999ms);
  EXPECT_EQ(passed, 0);
  clock.advance(1ms);
  EXPECT_EQ(passed, 1);
  wait(maintenance, passed);
  // Completing twice must be harmless: the second waiter is counted once, so `passed` is 2 and not
  // 3.
  maintenance.completeFirstCheck();
  maintenance.completeFirstCheck();
  EXPECT_EQ(passed, 2);
  // After completion a new waiter passes at once, with no move of the clock.
  wait(maintenance, passed);
  EXPECT_EQ(passed, 3);
}

TEST(Connectivity, TellsOnlyChanges) {
  TestClock clock;
  bool online = true;
  ConnectivityService service([&online]() -> Task<bool> { co_return online; }, clock);
  QList<bool> heard;
  const auto subscription = service.onConnectivityChange([&heard](bool now) { heard.append(now); });
  // These probes repeat the starting value, true, so the listener hears nothing.
  clock.advance(30s);
  online = false;
  // Several probes say false in these 30 s, but only the first is a change.
  clock.advance(30s);
  online = true;
  // A single period is enough to notice the return.
  clock.advance(10s);
  EXPECT_EQ(heard, QList<bool>({false, true}));
}

TEST(Connectivity, IsThereWhileAnyServiceAnswers) {
  const HttpScript service;
  const QUrl gone("http://127.0.0.1:1");
  // The dead address comes first, so this passes only if a failure leads on to the next service.
  EXPECT_TRUE(resultOf(ConnectivityService::anyAnswers({gone, service.url()})));
  EXPECT_FALSE(resultOf(ConnectivityService::anyAnswers({gone, gone})));
}

TEST(VersionCheckService, ReadsTheVerdict) {
  using enum VersionCheckOutcome;
  const VersionCheckService service("1.5.0");
  // The third and fourth rows differ only in `api_version`, which shows that a wrong API version
  // outranks a build that is too old. The second row has a minimum equal to this build's version,
  // and that is still allowed. The fifth and sixth show that a minimum without a latest version,
  // and a flag that is text, have no effect.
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
  // Row 6 is the one with a blank message, which must be replaced by the default.
  EXPECT_EQ(service.evaluate(cases[6].body).maintenanceMessage, defaultMaintenanceMessage);
}

TEST(VersionCheckService, ASiteWithoutAnAnswerGivesNoVerdict) {
  HttpScript site;
  AppConfig::useBackend(site.url());
  VersionCheckService service("1.5.0");
  // The body claims maintenance, but the status is 500, so it must not be read at all.
  site.once("GET /api/app-version", {.status = 500, .body = R"({"maintenance_mode": true})"});
  // Arrives with a good status and fails only in the parser, which must also end as no verdict.
  site.once("GET /api/app-version", {.body = "<html>"});
  site.once("GET /api/app-version", {.body = R"({"latest_app_version": "1.5.0"})"});
  EXPECT_EQ(resultOf(service.check()), VersionCheckResult{});
  EXPECT_EQ(resultOf(service.check()), VersionCheckResult{});
  // The same service gives a verdict again after two failures: they leave nothing behind.
  EXPECT_EQ(resultOf(service.check()).outcome, VersionCheckOutcome::Ok);
  EXPECT_EQ(site.requests()[0].headers["user-agent"], "TambrelStudio/1.5.0");
  AppConfig::useBackend({});
}

TEST(Changelog, ReadsReleasesAndDropsAddressesThatAreNoWebPage) {
  HttpScript site;
  AppConfig::useBackend(site.url());
  ChangelogService service("1.5.0");
  // The link of the highlight is no https page. Only that link may be lost: the expected release
  // below still has its own address and the highlight's title, body and icon.
  site.once("GET /api/changelog", {.body = R"({"latest_app_version": "2", "releases": [{"version": "2",
      "url": "https://site/2", "highlights": [{"title": "T", "body": "B", "icon": "cut",
      "learn_more_url": "file:///etc/passwd"}]}]})"});
  // Lacks `latest_app_version`, so the whole answer is refused, though its list of releases is
  // well formed.
  site.once("GET /api/changelog", {.body = R"({"releases": []})"});
  const auto release = resultOf(service.latestUpTo("2"));
  ASSERT_TRUE(release);
  EXPECT_EQ(*release, (ChangelogRelease{"2", "https://site/2", {{"T", "B", "cut"}}}));
  // An absent `from` is left out of the query instead of being sent empty.
  EXPECT_EQ(site.requests()[0].query.toString(), "to=2&limit=1");
  EXPECT_FALSE(resultOf(service.between("2", "1")));
  AppConfig::useBackend({});
}
