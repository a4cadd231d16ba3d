#include "app/state/version_check/version_check_cubit.h"

#include <chrono>

using namespace std::chrono_literals;

namespace {

constexpr auto fullInterval = 30min;
constexpr auto maintenanceInterval = 5min;
constexpr qint64 betweenResumes = 60'000;

VersionCheckState stateFor(const VersionCheckResult& result, bool userInitiated) {
  switch (result.outcome) {
    case VersionCheckOutcome::ApiMismatch:
      return {.status = VersionCheckStatus::HardBlock, .reason = VersionBlockReason::ApiMismatch};
    case VersionCheckOutcome::AppBelowMin:
      return {.status = VersionCheckStatus::HardBlock, .reason = VersionBlockReason::AppBelowMin};
    case VersionCheckOutcome::UpdateAvailable:
      return {.status = VersionCheckStatus::SoftUpdate,
              .latestVersion = result.latestVersion.value_or(QString())};
    default:
      return {.status = userInitiated ? VersionCheckStatus::NoUpdateNeeded : VersionCheckStatus::Ok};
  }
}

}  // namespace

VersionCheckCubit::VersionCheckCubit(Check check, BackendMaintenance& maintenance, AppLifecycle& lifecycle,
                                     Clock& clock)
    : ask_(std::move(check)), maintenance_(maintenance), lifecycle_(lifecycle), clock_(clock) {}

void VersionCheckCubit::startPeriodicCheck() {
  onResume_ = lifecycle_.onChange([this](bool now) {
    if (now) resumed();
  });
  fullTimer_ = clock_.every(fullInterval, [this] { launch(check(), "VersionCheck"); });
  maintenanceTimer_ =
      clock_.every(maintenanceInterval, [this] { launch(checkMaintenance(), "VersionCheck"); });
  launch(firstCheck(), "VersionCheck: first check");
}

Task<> VersionCheckCubit::firstCheck() {
  const auto self = alive(this);
  co_await check();
  maintenance_.completeFirstCheck();
}

void VersionCheckCubit::resumed() {
  if (clock_.elapsed() - lastCheck_ >= betweenResumes) launch(check(), "VersionCheck");
}

Task<> VersionCheckCubit::check(bool userInitiated) {
  const auto self = alive(this);
  if (status() == VersionCheckStatus::Maintenance) co_return;
  lastCheck_ = clock_.elapsed();
  publish({.status = VersionCheckStatus::Loading});
  const VersionCheckResult result = co_await ask_();
  if (isClosed() || status() == VersionCheckStatus::Maintenance) co_return;
  if (result.outcome == VersionCheckOutcome::Maintenance)
    co_return enterMaintenance(result.maintenanceMessage);
  if (result.outcome != VersionCheckOutcome::Unknown) {
    const int answers = verdict_.answersToUser + (userInitiated ? 1 : 0);
    verdict_ = stateFor(result, userInitiated);
    verdict_.answersToUser = answers;
  }
  publish(verdict_);
  if (userInitiated && result.outcome == VersionCheckOutcome::Unknown) Q_EMIT checkFailed();
}

Task<> VersionCheckCubit::checkMaintenance() {
  const auto self = alive(this);
  if (status() == VersionCheckStatus::Maintenance) co_return;
  const VersionCheckResult result = co_await ask_();
  if (!isClosed() && result.outcome == VersionCheckOutcome::Maintenance)
    enterMaintenance(result.maintenanceMessage);
}

void VersionCheckCubit::enterMaintenance(const std::optional<QString>& message) {
  if (status() == VersionCheckStatus::Maintenance) return;
  fullTimer_.reset();
  maintenanceTimer_.reset();
  maintenance_.enter();
  publish({.status = VersionCheckStatus::Maintenance,
           .maintenanceMessage = message.value_or(defaultMaintenanceMessage)});
}

void VersionCheckCubit::close() {
  onResume_.reset();
  fullTimer_.reset();
  maintenanceTimer_.reset();
  CubitBase::close();
}
