#pragma once

#include "core/waiting/task.h"

/// Waits for a step whose failure must stop nothing else: that is logged as `warning`, and gives false.
inline Task<bool> bestEffort(Task<> step, QString warning) {
  try {
    co_await step;
    co_return true;
  } catch (const std::exception& error) {
    AppLogger::warning(warning, error);
  }
  co_return false;
}
