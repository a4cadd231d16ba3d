/*
 * Checks the waiting tools by letting simulated time pass. A test starts its tasks, which run up
 * to their first wait, moves a TestClock forward and then compares a log or a counter with what
 * should have happened by that moment. Outcomes are taken with resultOf or, as text, with
 * failureOf. The worker tests need real threads and use no clock. The last test does the same for
 * a Cubit whose task outlives its owner's pointer.
 */
#include <gtest/gtest.h>

#include <QPainter>
#include <QSemaphore>
#include <QThread>
#include <thread>

#include "core/state/cubit.h"
#include "core/waiting/async_mutex.h"
#include "core/waiting/back_off.h"
#include "core/waiting/cancellation.h"
#include "core/waiting/debounce.h"
#include "core/waiting/generation.h"
#include "core/waiting/single_flight.h"
#include "core/waiting/wait.h"
#include "core/waiting/worker.h"
#include "testing/result_of.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {

// Logs its end before it throws, so a failing step leaves both lines in the log. It holds
// references to the log and the clock, which must outlive the task.
Task<> append(std::vector<std::string>& log, std::string what, Clock& clock, Clock::Milliseconds length,
              bool fails = false) {
  log.push_back("start " + what);
  co_await clock.wait(length);
  log.push_back("end " + what);
  if (fails) throw std::runtime_error(what);
}

// The text of the exception, or "none" when the task succeeded; the value itself is dropped.
template <class T>
std::string failureOf(Task<T> task) {
  try {
    resultOf(std::move(task));
    return "none";
  } catch (const std::exception& error) {
    return error.what();
  }
}

}  // namespace

TEST(AsyncMutex, SectionsRunOneByOneInOrderAlsoAfterAFailure) {
  TestClock clock;
  AsyncMutex mutex;
  std::vector<std::string> log;
  auto first = mutex.run([&] { return append(log, "a", clock, 10ms, true); });
  auto second = mutex.run([&]() -> Task<int> {
    log.push_back("b");
    co_return 7;
  });
  // This lambda has no co_ keyword, so it throws from the call itself, before any task exists. The
  // mutex has to turn that into the failure of its own task too.
  auto third = mutex.run([&]() -> Task<int> { throw std::runtime_error("at once"); });
  EXPECT_TRUE(log.empty()) << "a section started within run()";
  clock.advance(5ms);
  EXPECT_EQ(log, (std::vector<std::string>{"start a"}));
  // At 10 ms the first section ends with its failure, and the second runs in the same advance.
  clock.advance(5ms);
  EXPECT_EQ(log, (std::vector<std::string>{"start a", "end a", "b"}));
  EXPECT_EQ(failureOf(std::move(first)), "a");
  EXPECT_EQ(resultOf(std::move(second)), 7);
  EXPECT_EQ(failureOf(std::move(third)), "at once");
}

TEST(SingleFlight, WhoAsksMeanwhileJoinsAndTheOutcomeIsKeptAsAgreed) {
  // How often the work has run after a second request: 2 means that the outcome was forgotten and
  // the work began again, 1 that the kept outcome answered.
  struct Case {
    Afterwards afterwards;
    int runsAfterSuccess, runsAfterFailure;
  };
  for (const Case& expected : {Case{Afterwards::Forget, 2, 2}, Case{Afterwards::KeepSuccess, 1, 2},
                               Case{Afterwards::KeepForEver, 1, 1}}) {
    for (const bool fails : {false, true}) {
      TestClock clock;
      SingleFlight<int> flight(expected.afterwards);
      int runs = 0;
      const auto ask = [&] {
        return flight.run([&]() -> Task<int> {
          const int number = ++runs;
          co_await clock.wait(10ms);
          if (fails) throw std::runtime_error("no");
          co_return number;
        });
      };
      auto one = ask(), two = ask();
      clock.advance(10ms);
      if (fails) {
        EXPECT_EQ(failureOf(std::move(one)), "no");
        EXPECT_EQ(failureOf(std::move(two)), "no");
      } else {
        // Both joined run number 1, so the sum is 1 + 1 = 2. Two separate runs would give 1 + 2 =
        // 3.
        EXPECT_EQ(resultOf(std::move(one)) + resultOf(std::move(two)), 2);
      }
      EXPECT_EQ(runs, 1);
      auto later = ask();
      clock.advance(10ms);
      EXPECT_EQ(runs, fails ? expected.runsAfterFailure : expected.runsAfterSuccess);
    }
  }
}

// The old run lasts from 0 to 10 ms and the newer one from 5 to 15 ms. When the old one ends,
// release() sees that the stored flight is another and leaves it. Otherwise the request at 10 ms
// would start run 3 instead of joining run 2.
TEST(SingleFlight, TheEndOfAForgottenRunLeavesTheNewerOneAlone) {
  TestClock clock;
  SingleFlight<int> flight;
  int runs = 0;
  const auto ask = [&] {
    return flight.run([&]() -> Task<int> {
      const int number = ++runs;
      co_await clock.wait(10ms);
      co_return number;
    });
  };
  auto old = ask();
  clock.advance(5ms);
  flight.forget();
  auto newer = ask();
  clock.advance(5ms);
  EXPECT_EQ(resultOf(std::move(old)), 1);
  auto joined = ask();
  clock.advance(10ms);
  EXPECT_EQ(resultOf(std::move(newer)), 2);
  EXPECT_EQ(resultOf(std::move(joined)), 2);
}

TEST(OnWorker, WorksElsewhereAndComesBackWithResultOrException) {
  QThread* worker = nullptr;
  QThread* after = nullptr;
  const auto work = [&]() -> Task<int> {
    const int answer = co_await onWorker([&] {
      worker = QThread::currentThread();
      return 42;
    });
    // Read after the co_await, so it shows on which thread the task went on.
    after = QThread::currentThread();
    co_return answer;
  };
  EXPECT_EQ(resultOf(work()), 42);
  EXPECT_NE(worker, QThread::currentThread());
  EXPECT_EQ(after, QThread::currentThread());
  EXPECT_EQ(failureOf(onWorker([] { throw std::runtime_error("disk"); })), "disk");
}

TEST(Worker, PaintingWaitsForNoneOfThem) {
  QSemaphore painted;
  std::vector<Task<bool>> busy;
  // One blocked job for each ideal thread. If painting had to wait for them, nothing would release
  // the semaphore, and after 5 seconds each tryAcquire would give false.
  for (int i = 0; i < QThread::idealThreadCount(); i++)
    busy.push_back(onWorker([&painted] { return painted.tryAcquire(1, 5000); }));
  QImage image(200, 200, QImage::Format_ARGB32_Premultiplied);
  // The temporary painter is gone at the end of this statement, so the painting is over before the
  // jobs are released.
  QPainter(&image).fillRect(image.rect(), QColor(0, 0, 0, 100));
  painted.release(int(busy.size()));
  for (Task<bool>& work : busy) EXPECT_TRUE(resultOf(std::move(work)));
}

TEST(WaitAtMost, GivesUpAtTheLimitAndNotBefore) {
  TestClock clock;
  std::vector<std::string> log;
  auto slow = waitAtMost(append(log, "slow", clock, 100ms), 50ms, clock);
  auto quick = waitAtMost(append(log, "quick", clock, 40ms), 50ms, clock);
  // By now quick has ended at 40 ms, and slow met its limit at 50 ms.
  clock.advance(60ms);
  EXPECT_EQ(failureOf(std::move(slow)), TimedOut().what());
  EXPECT_EQ(failureOf(std::move(quick)), "none");
  clock.advance(40ms);
  EXPECT_EQ(log.back(), "end slow") << "nobody waits for it, but it isn't broken off";
}

TEST(Cancellation, EndsAWaitWithItsReasonAndIsHeardLate) {
  TestClock clock;
  CancellationSource source;
  auto waiting = clock.wait(1h, source.token());
  source.cancel("closed");
  // A second cancel doesn't replace the first reason.
  source.cancel("again");
  EXPECT_EQ(failureOf(std::move(waiting)), "closed");
  bool heard = false;
  const auto late = source.token().onCancel([&] { heard = true; });
  EXPECT_TRUE(heard);
  EXPECT_FALSE(Cancellation().isCancelled());
}

// The tickets hold 1 and 2 and share the counter with their owner. Its destructor raises the
// counter to 3, which no ticket has.
TEST(Generation, OnlyTheNewestTicketIsCurrentAndNoneOutlivesItsOwner) {
  auto loads = std::make_unique<Generation>();
  const auto first = loads->next(), second = loads->next();
  EXPECT_FALSE(first.isCurrent());
  EXPECT_TRUE(second.isCurrent());
  loads.reset();
  EXPECT_FALSE(second.isCurrent());
}

TEST(Debouncer, ReactsOnceAfterTheLastCallOfABurst) {
  TestClock clock;
  int calls = 0;
  Debouncer saves(clock, 100ms, [&] { calls++; });
  // Calls come at 0, 60 and 120 ms, and each restarts the 100 ms. The loop ends at 180 ms, so the
  // reaction is due at 220 ms, 40 ms later.
  for (int i = 0; i < 3; i++) {
    saves.call();
    clock.advance(60ms);
  }
  EXPECT_EQ(calls, 0);
  clock.advance(40ms);
  EXPECT_EQ(calls, 1);
  saves.flush();
  EXPECT_EQ(calls, 1) << "nothing was waiting";
}

TEST(Throttle, PassesTheFirstAtOnceAndNeverLosesTheLast) {
  TestClock clock;
  std::vector<int> seen;
  Throttle<int> progress(clock, 100ms, [&](int value) { seen.push_back(value); });
  // 1 passes at once; 2 to 5 overwrite each other while the timer runs, and 5 passes when it ends.
  for (int i = 1; i <= 5; i++) progress.set(i);
  EXPECT_EQ(seen, (std::vector<int>{1}));
  clock.advance(500ms);
  EXPECT_EQ(seen, (std::vector<int>{1, 5}));
}

TEST(BackOff, DoublesUpToTheLongestAndStartsOverAfterASuccess) {
  BackOff waits(2s, 10s);
  EXPECT_EQ(waits.next(), 2s);
  EXPECT_EQ(waits.next(), 4s);
  EXPECT_EQ(waits.next(), 8s);
  // Doubling 8 s gives 16 s, which the longest wait cuts to 10 s. The arguments may still lift the
  // result above that limit.
  EXPECT_EQ(waits.next(0.2, 0.5), 11s);
  waits.reset();
  EXPECT_EQ(waits.next(), 2s);
}

struct CountState {
  int value = 0;
  bool operator==(const CountState&) const = default;
};

struct CountCubit : Cubit<CountState> {
  void setTo(int value) {
    update([&](CountState& state) { state.value = value; });
  }
  Task<> setLater(Clock& clock) {
    // Holds the object itself, so that it survives the wait even when the last outside pointer
    // goes.
    auto self = alive(this);
    co_await clock.wait(10ms);
    // It may have been closed during the wait, so this is asked after it and not before.
    if (isClosed()) co_return;
    setTo(9);
  }
};

TEST(Cubit, AnnouncesOnlyRealChangesAndNothingAfterClose) {
  TestClock clock;
  auto cubit = std::make_shared<CountCubit>();
  int changes = 0;
  QObject::connect(cubit.get(), &CubitBase::stateChanged, [&] { changes++; });
  // The value is 0 already, so nothing is announced.
  cubit->setTo(0);
  EXPECT_EQ(changes, 0);
  cubit->setTo(1);
  EXPECT_EQ(changes, 1);
  auto late = cubit->setLater(clock);
  cubit->close();
  cubit.reset();  // The running task keeps it alive.
  clock.advance(10ms);
  EXPECT_EQ(changes, 1);
}
