#pragma once

#include <QObject>
#include <QThreadPool>
#include <type_traits>

#include "core/waiting/task.h"

/// The threads for heavy work; the application's end waits for them. Never use Qt's global pool for it:
/// painters hand parts of a shape to that one and wait, so the window would stand still while it is full.
QThreadPool* workerPool();

/// Runs heavy work on another thread and comes back with its result, or its exception, on the caller's
/// thread. Give the work copies of what it needs: the caller may be gone before it ends.
///
///   const Digest digest = co_await onWorker([path] { return hashFile(path); });
template <class Work>
Task<std::invoke_result_t<Work>> onWorker(Work work, QThreadPool* pool = workerPool()) {
  using Result = std::invoke_result_t<Work>;
  SharedResult<Result> result;
  auto* home = new QObject;  // Lives on the caller's thread and brings the answer there.
  pool->start([home, result, work = std::move(work)]() mutable {
    const auto goHome = [home](auto answer) {
      QMetaObject::invokeMethod(
          home,
          [home, answer = std::move(answer)]() mutable {
            home->deleteLater();
            answer();
          },
          Qt::QueuedConnection);
    };
    try {
      if constexpr (std::is_void_v<Result>) {
        work();
        goHome([result = std::move(result)] { result.set(); });
      } else {
        // Shared, since an event's function must be copyable and a result may not be.
        auto value = std::make_shared<Result>(work());
        goHome([result = std::move(result), value] { result.set(std::move(*value)); });
      }
    } catch (...) {
      goHome([result = std::move(result), failure = std::current_exception()] { result.fail(failure); });
    }
  });
  co_return co_await result;
}
