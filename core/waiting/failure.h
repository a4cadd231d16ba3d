// Failures as values: nothing may be awaited in a `catch`.
#pragma once

#include <concepts>
#include <exception>
#include <optional>

#include "core/waiting/task.h"

/// What a step threw, once it has ended; null when it succeeded.
///
///   const auto failure = co_await failureOf(queue->save(file));
///   co_await queue->unlock();
///   if (failure) std::rethrow_exception(failure);
template <class T>
Task<std::exception_ptr> failureOf(Task<T> step) {
  try {
    co_await step;
  } catch (...) {
    co_return std::current_exception();
  }
  co_return nullptr;
}
/// What a function that gives a task threw. It is kept until the task's end, so it may be a lambda with
/// captures.
template <std::invocable Step>
Task<std::exception_ptr> failureOf(Step step) {
  try {
    co_await step();
  } catch (...) {
    co_return std::current_exception();
  }
  co_return nullptr;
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
