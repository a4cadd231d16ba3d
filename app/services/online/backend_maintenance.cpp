/*
 * Ends a wait with the first check or after three seconds, whichever comes first; the timer sets
 * only the local result, not firstCheck_.
 */
#include "app/services/online/backend_maintenance.h"

#include <chrono>

#include "core/waiting/wait.h"

using namespace std::chrono_literals;

BackendMaintenance& BackendMaintenance::instance() {
  static BackendMaintenance maintenance;
  return maintenance;
}

Task<> BackendMaintenance::firstCheck() {
  const SharedResult<> over;
  passOn([](SharedResult<> check) -> Task<> { co_await check; }(firstCheck_), over);
  const auto limit = clock_.startTimer(3s, [over] { over.set(); });
  co_await over;
}
