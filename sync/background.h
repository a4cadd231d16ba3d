#pragma once

#include <QAbstractEventDispatcher>
#include <QThreadPool>
#include <coroutine>
#include <exception>
#include <functional>

/// `co_await Background(pool, work)`: runs the work on a thread of the pool and resumes on the thread that
/// waits, which needs an event loop. What the work throws is thrown there.
class Background {
 public:
  Background(QThreadPool& pool, std::function<void()> work) : pool_(pool), work_(std::move(work)) {}

  bool await_ready() const { return false; }
  void await_suspend(std::coroutine_handle<> waiting) {
    pool_.start([this, waiting, home = QAbstractEventDispatcher::instance()] {
      try {
        work_();
      } catch (...) {
        failure_ = std::current_exception();
      }
      QMetaObject::invokeMethod(home, [waiting] { waiting.resume(); }, Qt::QueuedConnection);
    });
  }
  void await_resume() const {
    if (failure_) std::rethrow_exception(failure_);
  }

 private:
  QThreadPool& pool_;
  std::function<void()> work_;
  std::exception_ptr failure_;
};
