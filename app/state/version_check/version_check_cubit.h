#pragma once

#include <QtQml/qqmlregistration.h>

#include "app/services/lifecycle/app_lifecycle.h"
#include "app/services/online/backend_maintenance.h"
#include "app/services/online/version_check_service.h"
#include "core/state/cubit.h"

namespace VersionCheckStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(VersionCheckStatus)
enum class Value { Initial, Ok, Loading, NoUpdateNeeded, SoftUpdate, HardBlock, Maintenance };
Q_ENUM_NS(Value)
}  // namespace VersionCheckStatuses
using VersionCheckStatus = VersionCheckStatuses::Value;

enum class VersionBlockReason { ApiMismatch, AppBelowMin };

struct VersionCheckState {
  VersionCheckStatus status = VersionCheckStatus::Initial;
  /// With HardBlock.
  std::optional<VersionBlockReason> reason = {};
  /// With SoftUpdate. Empty when the site named none.
  std::optional<QString> latestVersion = {};
  /// With Maintenance.
  std::optional<QString> maintenanceMessage = {};
  /// Counts the checks that the user asked for: they want to hear the same answer again.
  int answersToUser = 0;

  bool hasUpdateUi() const {
    return status == VersionCheckStatus::HardBlock || status == VersionCheckStatus::SoftUpdate;
  }
  bool operator==(const VersionCheckState&) const = default;
};

/// Whether this build may go on: asked at the start, every 30 minutes, on the return to the foreground and
/// when the user wants to know. Maintenance is looked for every 5 minutes and ends only with the process.
class VersionCheckCubit : public Cubit<VersionCheckState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(VersionCheckStatuses::Value status READ status NOTIFY stateChanged)
  Q_PROPERTY(QString latestVersion READ latestVersion NOTIFY stateChanged)
  Q_PROPERTY(QString maintenanceMessage READ maintenanceMessage NOTIFY stateChanged)

 public:
  using Check = std::function<Task<VersionCheckResult>()>;

  VersionCheckCubit(Check check, BackendMaintenance& maintenance, AppLifecycle& lifecycle,
                    Clock& clock = SystemClock::instance());

  VersionCheckStatus status() const { return state().status; }
  QString latestVersion() const { return state().latestVersion.value_or(QString()); }
  QString maintenanceMessage() const { return state().maintenanceMessage.value_or(QString()); }

  /// Begins the checks. Called once.
  void startPeriodicCheck();
  Task<> check(bool userInitiated = false);
  void close() override;

 Q_SIGNALS:
  /// The check that the user asked for got no usable answer. The state is what it was before.
  void checkFailed();

 private:
  Task<> firstCheck();
  Task<> checkMaintenance();
  void enterMaintenance(const std::optional<QString>& message);
  void resumed();

  Check ask_;
  BackendMaintenance& maintenance_;
  AppLifecycle& lifecycle_;
  Clock& clock_;
  /// The latest verdict, to go back to after a check without one.
  VersionCheckState verdict_;
  qint64 lastCheck_ = 0;
  Subscription onResume_;
  Clock::Timer fullTimer_;
  Clock::Timer maintenanceTimer_;
};
