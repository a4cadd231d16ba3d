#pragma once

#include <functional>

#include "core/waiting/async_mutex.h"

/// Runs tasks that nobody waits for one after the other. A failure is logged and the next one runs.
class SerialQueue {
 public:
  void add(std::function<Task<>()> step, const char* what) { launch(mutex_.run(std::move(step)), what); }
  /// Ends when everything added so far has run.
  Task<> finished() {
    return mutex_.run([]() -> Task<> { co_return; });
  }

 private:
  AsyncMutex mutex_;
};
