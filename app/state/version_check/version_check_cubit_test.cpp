#include "app/state/version_check/version_check_cubit.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"

using namespace std::chrono_literals;
using enum VersionCheckOutcome;

namespace {

struct VersionCheck : testing::Test {
  TestClock clock;
  BackendMaintenance maintenance{clock};
  AppLifecycle lifecycle;
  VersionCheckResult answer{.outcome = Ok};
  int asked = 0;
  std::shared_ptr<VersionCheckCubit> cubit = std::make_shared<VersionCheckCubit>(
      [this] {
        asked++;
        return give(answer);
      },
      maintenance, lifecycle, clock);

  static Task<VersionCheckResult> give(VersionCheckResult answer) { co_return answer; }
  VersionCheckStatus after(VersionCheckResult result, bool userInitiated = false) {
    answer = result;
    launch(cubit->check(userInitiated), "check");
    return cubit->status();
  }
};

}  // namespace

TEST_F(VersionCheck, ACheckWithoutAnAnswerChangesNoVerdict) {
  int failed = 0;
  QObject::connect(cubit.get(), &VersionCheckCubit::checkFailed, [&failed] { failed++; });
  EXPECT_EQ(after({.outcome = AppBelowMin}), VersionCheckStatus::HardBlock);
  EXPECT_EQ(after({}), VersionCheckStatus::HardBlock);
  EXPECT_EQ(failed, 0);
  EXPECT_EQ(after({}, true), VersionCheckStatus::HardBlock);
  EXPECT_EQ(failed, 1);
  EXPECT_EQ(after({.outcome = Ok}, true), VersionCheckStatus::NoUpdateNeeded);
  EXPECT_EQ(after({.outcome = Ok}), VersionCheckStatus::Ok);
  EXPECT_EQ(after({.outcome = UpdateAvailable, .latestVersion = "2.0"}), VersionCheckStatus::SoftUpdate);
  EXPECT_EQ(cubit->latestVersion(), "2.0");
}

TEST_F(VersionCheck, AsksOnReturnAtMostOnceAMinuteAndNeverAgainInMaintenance) {
  cubit->startPeriodicCheck();
  EXPECT_EQ(asked, 1);
  const auto comeBack = [this] {
    lifecycle.setResumed(false);
    lifecycle.setResumed(true);
  };
  comeBack();
  EXPECT_EQ(asked, 1);
  clock.advance(61s);
  comeBack();
  EXPECT_EQ(asked, 2);
  answer = {.outcome = Maintenance, .maintenanceMessage = "Back at noon"};
  clock.advance(4min);
  EXPECT_EQ(cubit->maintenanceMessage(), "Back at noon");
  EXPECT_TRUE(maintenance.isActive());
  const int before = asked;
  clock.advance(2h);
  comeBack();
  EXPECT_EQ(asked, before);
}
