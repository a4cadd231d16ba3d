#pragma once

#include "core/reports/logger.h"
#include "core/state/edit_result.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/task.h"

/// Runs an operation that nobody wants to catch: what it throws becomes its result. A failure is logged with
/// this text.
template <class Body>
Task<EditResult> attempt(const char* failure, Body body) {
  try {
    co_return co_await body();
  } catch (const Cancelled&) {
    co_return EditResult::Cancelled;
  } catch (const std::exception& error) {
    AppLogger::warning(QString::fromLatin1(failure), error);
  }
  co_return EditResult::Failed;
}
