#pragma once

#include "core/state/observable.h"
#include "core/waiting/clock.h"

/// Thrown by what must not reach the back end during maintenance.
struct BackendMaintenanceException : std::runtime_error {
  BackendMaintenanceException()
      : std::runtime_error(
            "BackendMaintenanceException: backend is down for maintenance; relaunch once it is over") {}
};

/// Whether the back end is under maintenance. Once it is, it stays so until the program starts again.
class BackendMaintenance {
 public:
  explicit BackendMaintenance(Clock& clock = SystemClock::instance()) : clock_(clock) {}
  static BackendMaintenance& instance();

  bool isActive() const { return active_.value(); }
  [[nodiscard]] Subscription onChange(std::function<void(bool)> listener) { return active_.listen(listener); }
  void enter() { active_.set(true); }
  /// Throws BackendMaintenanceException while active.
  void refuseWhileActive() const {
    if (isActive()) throw BackendMaintenanceException();
  }

  /// Waits until the first version check has ended, at most 3 s. Never fails.
  Task<> firstCheck();
  void completeFirstCheck() { firstCheck_.set(); }

 private:
  Clock& clock_;
  Observable<bool> active_;
  SharedResult<> firstCheck_;
};
