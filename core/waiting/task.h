#pragma once

#include <QCoroTask>
#include <QTimer>
#include <exception>
#include <utility>

#include "core/reports/logger.h"
#include "core/waiting/shared_result.h"

/// An asynchronous step on the user-interface thread. It runs at once, up to its first wait.
/// `co_return member_;` moves the member away: return a copy, or `std::as_const(member_)`.
template <class T = void>
using Task = QCoro::Task<T>;

/// Starts a task that nobody waits for. Its failure is logged, never lost.
inline Task<> launch(Task<> task, const char* what) {
  try {
    co_await task;
  } catch (const std::exception& error) {
    AppLogger::error(QString::fromUtf8(what), error);
  }
}

/// Waits until the code that runs now has returned to the event loop.
inline Task<> nextTurn() {
  SharedResult<> turn;
  QTimer::singleShot(0, [turn] { turn.set(); });
  co_await turn;
}
