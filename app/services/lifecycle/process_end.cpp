/*
 * Blocks on a task by running an event loop in place, and ends the process by force after a time
 * limit.
 */
#include "app/services/lifecycle/process_end.h"

#include <QEventLoop>
#include <cstdlib>
#include <memory>
#include <thread>

namespace {

Task<> quitAfter(Task<> task, std::shared_ptr<QEventLoop> loop) {
  co_await task;
  // Queued, because a task may be done before `exec` starts, and a quit before that would be lost.
  QMetaObject::invokeMethod(loop.get(), &QEventLoop::quit, Qt::QueuedConnection);
}

}  // namespace

void waitInPlace(Task<> task, const char* what) {
  const auto loop =
      std::make_shared<QEventLoop>();  // The task may outlast it: the program's exit ends any loop.
  quitAfter(launch(std::move(task), what), loop);
  loop->exec();
}

void endProcessAfter(std::chrono::milliseconds limit, int exitCode) {
  std::thread([limit, exitCode] {
    std::this_thread::sleep_for(limit);
    // Runs no destructors or exit handlers, which could wait for a stuck thread.
    std::_Exit(exitCode);
  }).detach();
}
