#include <gtest/gtest.h>

#include "app/services/app_config.h"
#include "app/services/app_version.h"
#include "app/services/backend_maintenance.h"
#include "app/services/connectivity_service.h"
#include "app/services/quit_save_flusher.h"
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

TEST(AppVersion, OrdersVersions) {
  const struct {
    const char *a, *b;
    int order;
  } cases[] = {
      {"1.2.3", "V1.2.3+45", 0},
      {"1.2", "1.2.0", 0},
      {"1.10.0", "1.9.9", 1},
      {"1.2.3-beta.2", "1.2.3-beta.10", -1},
      {"1.2.3-beta", "1.2.3", -1},
      {"1.2.3-1", "1.2.3-alpha", -1},
      {"1.2.3-alpha", "1.2.3-alpha.1", -1},
      {"1.2.3.9", "1.2.3.1", 0},
  };
  for (const auto& [a, b, order] : cases) {
    EXPECT_EQ(compareSemver(a, b) > 0, order > 0) << a << " " << b;
    EXPECT_EQ(compareSemver(b, a) > 0, order < 0) << a << " " << b;
  }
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
