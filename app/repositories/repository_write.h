#pragma once

#include <exception>

#include "core/reports/logger.h"
#include "core/waiting/task.h"

/// Waits for a write. Its failure is logged with this message and passed on.
inline Task<> logged(Task<> write, const char* message) {
  try {
    co_await write;
  } catch (const std::exception& error) {
    AppLogger::error(message, error);
    throw;
  }
}

/// Runs a write inside a transaction of the caller, and logs what it throws.
template <class Write>
void loggedNow(const char* message, Write write) {
  try {
    write();
  } catch (const std::exception& error) {
    AppLogger::error(message, error);
    throw;
  }
}
