#pragma once

#include <chrono>
#include <functional>
#include <thread>

#include "core/reports/logger.h"

/// Calls `next` until it says that nothing follows. A failure that it lets through, such as a full disk, is
/// logged as `failure`, and it goes on a second later.
inline void workOn(const std::function<bool()>& next, const QString& failure) {
  for (bool goesOn = true; goesOn;) {
    try {
      goesOn = next();
    } catch (const std::exception& error) {
      AppLogger::error(failure, error);
      std::this_thread::sleep_for(std::chrono::seconds(1));
    }
  }
}
