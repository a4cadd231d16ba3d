#pragma once

#include <QEventLoop>
#include <QTimer>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>

#include "core/waiting/task.h"

namespace result_of {

template <class T>
struct Outcome {
  std::optional<T> value;
  std::exception_ptr failure;
  bool done = false;
};
template <>
struct Outcome<void> {
  std::exception_ptr failure;
  bool done = false;
};

template <class T>
Task<> follow(Task<T> task, std::shared_ptr<Outcome<T>> outcome, std::function<void()> quit) {
  try {
    if constexpr (std::is_void_v<T>) {
      co_await task;
    } else {
      outcome->value = co_await task;
    }
  } catch (...) {
    outcome->failure = std::current_exception();
  }
  outcome->done = true;
  quit();
}

}  // namespace result_of

/// Waits for a task, with events running, and returns its result or throws its failure.
template <class T>
T resultOf(Task<T> task, int milliseconds = 60'000) {
  auto outcome = std::make_shared<result_of::Outcome<T>>();
  auto loop = std::make_shared<QEventLoop>();
  result_of::follow(std::move(task), outcome, [loop] { loop->quit(); });
  if (!outcome->done) {
    QTimer limit;  // Ends with the wait: thousands of waits must leave no timers behind.
    limit.setSingleShot(true);
    QObject::connect(&limit, &QTimer::timeout, loop.get(), &QEventLoop::quit);
    limit.start(milliseconds);
    loop->exec();
  }
  if (!outcome->done) throw std::runtime_error("the task has not ended in time");
  if (outcome->failure) std::rethrow_exception(outcome->failure);
  if constexpr (!std::is_void_v<T>) return std::move(*outcome->value);
}
