/*
 * Checks in a child process that a stuck worker can't hold up the end.
 */
#include "app/services/lifecycle/process_end.h"

#include <gtest/gtest.h>

#include <QSemaphore>
#include <QThreadPool>

TEST(ProcessEnd, AWorkerThatHangsDoesNotKeepTheProcess) {
  GTEST_FLAG_SET(death_test_style, "threadsafe");
  const auto leave = [] {
    QThreadPool workers;
    workers.start([] { QSemaphore().acquire(); });
    // Must come before the pool's destructor, which waits for the worker.
    endProcessAfter(std::chrono::milliseconds(10), 7);
  };
  EXPECT_EXIT(leave(), testing::ExitedWithCode(7), "");
}
