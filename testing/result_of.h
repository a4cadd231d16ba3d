#pragma once

#include <QTest>

#include "core/wait.h"

/// Runs the event loop until a task has ended: gives its result or throws its failure. Unlike the library's
/// own wait, it ends when the task fails, and after a limit.
template <class T>
T resultOf(Task<T> task, std::chrono::milliseconds limit = std::chrono::seconds(20)) {
  SharedResult<T> outcome;
  passOn(std::move(task), outcome);
  if (!QTest::qWaitFor([&] { return outcome.isReady(); }, int(limit.count())))
    throw std::runtime_error("the task didn't end");
  return outcome.outcome();
}
