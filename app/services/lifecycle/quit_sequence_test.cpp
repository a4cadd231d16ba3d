/*
 * Drives saving and quitting against a hand-moved clock, so that limits of seconds or hours are
 * checked without waiting for them. A test registers work with the flusher, starts a run without
 * awaiting it, and moves the clock to carry the coroutines on. The fixture gives each test one
 * flusher, one clock and one set of crash reports, and `ended` holds the run's answer.
 */
#include "app/services/lifecycle/quit_sequence.h"

#include <gtest/gtest.h>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "testing/crash_reports.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

// A second registration for the same owner replaces the first, so the throwing save of owners[0]
// goes unheard. The 9 s save fits into the 10 s that pass and the 1 h save doesn't. Pilot fails at
// once but is listed after Interview: failures come in the order of registration.
TEST(QuitSaveFlusher, SavesAtTheSameTimeAndNamesWhatWasNotSaved) {
  TestClock clock;
  QuitSaveFlusher flusher(clock);
  int owners[3];
  int saved = 0;
  flusher.registerFlush(&owners[0], []() -> Task<> { throw std::runtime_error("replaced"); });
  flusher.registerFlush(&owners[0], [&]() -> Task<> {
    co_await clock.wait(9s);
    saved++;
  });
  flusher.registerFlush(
      &owners[1], [&]() -> Task<> { co_await clock.wait(1h); }, [] { return QString("Interview"); });
  flusher.registerFlush(
      &owners[2], []() -> Task<> { throw std::runtime_error("no room"); }, [] { return QString("Pilot"); });
  std::vector<FailedSave> failed;
  bool ended = false;
  const auto run = [](QuitSaveFlusher& flusher, auto& failed, bool& ended) -> Task<> {
    failed = co_await flusher.flushAll();
    ended = true;
  };
  run(flusher, failed, ended);
  clock.advance(10s);
  ASSERT_TRUE(ended);
  EXPECT_EQ(saved, 1);
  ASSERT_EQ(failed.size(), 2);
  EXPECT_EQ(failed[0].title, "Interview");
  EXPECT_EQ(failed[1], (FailedSave{"Pilot", "no room"}));
  clock.advance(1h);  // The slow save ends too, unheard.
}

namespace {

struct Quit : testing::Test {
  CrashReports reports;
  TestClock clock;
  Preferences preferences;
  AnalyticsService analytics{preferences, clock};
  QuitSaveFlusher flusher{clock};
  AppQuitSequence quit{flusher, analytics, clock};
  std::optional<bool> ended;

  // Makes the end of a run visible as a value: nullopt means that it still goes on.
  static Task<> follow(Task<bool> run, std::optional<bool>& ended) { ended = co_await run; }
  void run(QuitRoute route = QuitRoute::WindowClose) { follow(quit.run(route), ended); }
  // What is installed outlives the fixture, so a hanging disposeAll would otherwise reach the next
  // test.
  ~Quit() override { EditorHandleInvalidator::install({}); }
};

}  // namespace

TEST_F(Quit, SendsWhatWasSavedButWaitsForThatAMomentOnly) {
  QStringList steps;
  const auto step = [&](const char* name, Clock::Milliseconds time) -> Task<> {
    co_await clock.wait(time);
    steps << name;
  };
  flusher.registerFlush(this, [&] { return step("saved", 1s); });
  quit.sendWith([&] { return step("sent", 1s); });
  run();
  clock.advance(1s);
  EXPECT_FALSE(ended);
  clock.advance(1s);
  EXPECT_EQ(ended, true);
  EXPECT_EQ(steps, QStringList({"saved", "sent"}));

  // Saving takes 1 s again and sending would take 1 h, yet the run is over by 4 s: sending gets 3
  // s at most.
  AppQuitSequence offline(flusher, analytics, clock);
  offline.sendWith([&] { return step("too late", 1h); });
  std::optional<bool> offlineEnded;
  follow(offline.run(QuitRoute::WindowClose), offlineEnded);
  clock.advance(4s);
  EXPECT_EQ(offlineEnded, true);
  // Lets the abandoned send finish while `steps`, which it writes to, still exists.
  clock.advance(1h);
}

// The overlay shows at 2 s but not yet at 1999 ms, and 18 s later, at 20 s, the run has ended
// though neither the save nor disposeAll returned. The second call joins the first run: both get
// true, and the single span bears the first call's route.
TEST_F(Quit, EndsWithinItsLimitsWhateverHangs) {
  const SharedResult<> never;
  const auto hang = [](SharedResult<> never) -> Task<> { co_await never; };
  flusher.registerFlush(this, [=] { return hang(never); });
  EditorHandleInvalidator::install({.disposeAll = [=] { return hang(never); }});
  run();
  std::optional<bool> second;
  follow(quit.run(QuitRoute::AppExit), second);
  EXPECT_TRUE(quit.blocksInput().value());
  clock.advance(1999ms);
  EXPECT_FALSE(quit.showOverlay().value());
  clock.advance(1ms);
  EXPECT_TRUE(quit.showOverlay().value());
  clock.advance(18s);
  EXPECT_EQ(ended, true);
  EXPECT_EQ(second, true);
  ASSERT_EQ(reports.spans.size(), 1);
  EXPECT_EQ(reports.spans[0].tags["quit.route"], "windowClose");
  EXPECT_EQ(reports.spans[0].tags["quit.overlay_shown"], "true");
  EXPECT_EQ(reports.spans[0].children[1].status, "internal_error");
  never.set();  // What hung ends unheard.
}

// Retry saves again and, as that fails too, asks again; Stay then ends the run with false and
// frees the input. A later run can still end with true, by the answer Quit.
TEST_F(Quit, AsksWhatToDoAboutEditsThatAreNotSaved) {
  int saves = 0;
  flusher.registerFlush(
      this,
      [&saves]() -> Task<> {
        saves++;
        throw std::runtime_error("disk full");
      },
      [] { return QString("Interview"); });
  std::vector<UnsavedChoice> choices = {UnsavedChoice::Retry, UnsavedChoice::Stay};
  QStringList told;
  quit.askWith([&](std::vector<FailedSave> failed) -> Task<UnsavedChoice> {
    told << failed[0].title;
    const auto choice = choices.front();
    choices.erase(choices.begin());
    co_return choice;
  });
  run();
  clock.settle();
  EXPECT_EQ(ended, false);
  EXPECT_EQ(saves, 2);
  EXPECT_EQ(told, QStringList({"Interview", "Interview"}));
  EXPECT_FALSE(quit.blocksInput().value());
  choices = {UnsavedChoice::Quit};
  run();
  clock.settle();
  EXPECT_EQ(ended, true);
  EXPECT_EQ(reports.spans.at(0).children.at(0).status, "internal_error");
}

// A no ends a WindowClose run before anything is saved. AppExit passes over the same question and
// saves.
TEST_F(Quit, OnlyAClosedWindowAsksWhetherItMayStopWhatRuns) {
  int saves = 0;
  flusher.registerFlush(this, [&saves]() -> Task<> {
    saves++;
    co_return;
  });
  quit.askFirst([]() -> Task<bool> { co_return false; });
  run();
  EXPECT_EQ(ended, false);
  EXPECT_EQ(saves, 0);
  run(QuitRoute::AppExit);
  clock.settle();
  EXPECT_EQ(ended, true);
  EXPECT_EQ(saves, 1);
}

// The pending question holds up the first run only until AppExit comes; then both end with true.
TEST_F(Quit, TheSystemDoesNotWaitForAnAnswer) {
  SharedResult<bool> answer;
  quit.askFirst([&answer]() -> Task<bool> { co_return co_await answer; });
  run();
  EXPECT_EQ(ended, std::nullopt);
  std::optional<bool> second;
  follow(quit.run(QuitRoute::AppExit), second);
  clock.settle();
  EXPECT_EQ(second, true);
  EXPECT_EQ(ended, true);
  answer.set(false);  // Too late.
}

// A question that throws counts as a yes, so that edits are still saved.
TEST_F(Quit, SavesAlsoWhenTheQuestionBeforeItFails) {
  bool isSaved = false;
  flusher.registerFlush(this, [&isSaved]() -> Task<> {
    isSaved = true;
    co_return;
  });
  quit.askFirst([]() -> Task<bool> { throw std::runtime_error("no window"); });
  run();
  clock.settle();
  EXPECT_EQ(ended, true);
  EXPECT_TRUE(isSaved);
}

TEST_F(Quit, HappensOnceHoweverOftenItIsAskedFor) {
  analytics.start(nullptr);
  for (const QuitRoute route : {QuitRoute::AppExit, QuitRoute::WindowClose}) {
    ended.reset();
    run(route);
    clock.settle();
    EXPECT_EQ(ended, true);
  }
  EXPECT_EQ(std::ranges::count(analytics.recentEvents(), "session_end", &AnalyticsService::Event::name), 1);
  EXPECT_EQ(reports.spans.size(), 1);
}
