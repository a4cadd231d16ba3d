// Failures as values: nothing may be awaited in a `catch`.
#pragma once

#include <concepts>
#include <exception>
#include <optional>

#include "core/waiting/task.h"

/// What a step threw. Empty when it succeeded.
class StepFailure {
 public:
  StepFailure() = default;
  explicit StepFailure(std::exception_ptr thrown) : thrown_(std::move(thrown)) {}

  explicit operator bool() const { return thrown_ != nullptr; }
  operator const std::exception_ptr&() const { return thrown_; }

 private:
  std::exception_ptr thrown_;
};

/// Waits for a step, whatever becomes of it.
///
///   const auto failure = co_await failureOf(queue->save(file));
///   co_await queue->unlock();
///   if (failure) std::rethrow_exception(failure);
template <class T>
Task<StepFailure> failureOf(Task<T> step) {
  try {
    co_await step;
  } catch (...) {
    co_return StepFailure(std::current_exception());
  }
  co_return StepFailure();
}
/// Several steps, as a lambda that gives their task. It is kept until the end, so it may have captures.
template <std::invocable Steps>
Task<StepFailure> failureOf(Steps steps) {
  try {
    co_await steps();
  } catch (...) {
    co_return StepFailure(std::current_exception());
  }
  co_return StepFailure();
}

/// The failure, if it is an `Error`.
template <class Error>
std::optional<Error> failureAs(const std::exception_ptr& failure) {
  if (!failure) return std::nullopt;
  try {
    std::rethrow_exception(failure);
  } catch (const Error& error) {
    return error;
  } catch (...) {
    return std::nullopt;
  }
}

/// What the failure says of itself.
inline QString textOf(const std::exception_ptr& failure) {
  try {
    std::rethrow_exception(failure);
  } catch (const std::exception& error) {
    return QString::fromUtf8(error.what());
  } catch (...) {
    return QStringLiteral("unknown failure");
  }
}
