#pragma once

#include <stdexcept>

#include "core/waiting/clock.h"

struct TimedOut : std::runtime_error {
  TimedOut() : std::runtime_error("it took too long") {}
};

/// Lets a task's outcome be awaited by several.
template <class T>
Task<> passOn(Task<T> task, SharedResult<T> to) {
  std::exception_ptr failure;
  try {
    if constexpr (std::is_void_v<T>) {
      co_await task;
      to.set();
    } else {
      to.set(co_await task);
    }
  } catch (...) {
    failure = std::current_exception();
  }
  if (failure) to.fail(failure);
}

/// Waits for a task, but no longer than the limit: then it throws TimedOut, and the task goes on unheard.
template <class T>
Task<T> waitAtMost(Task<T> task, std::chrono::milliseconds limit, Clock& clock = SystemClock::instance()) {
  SharedResult<T> outcome;
  passOn(std::move(task), outcome);
  const auto timer =
      clock.startTimer(limit, [outcome] { outcome.fail(std::make_exception_ptr(TimedOut())); });
  co_return co_await outcome;
}

/// Waits for a task until it is cancelled: then it throws Cancelled, and the task goes on unheard.
template <class T>
Task<T> waitUnlessCancelled(Task<T> task, Cancellation cancellation) {
  SharedResult<T> outcome;
  passOn(std::move(task), outcome);
  const auto cancelled =
      cancellation.onCancel([&] { outcome.fail(std::make_exception_ptr(Cancelled(cancellation.reason()))); });
  co_return co_await outcome;
}
