/*
 * Runs the separation against a scripted engine and a clock that the tests move by hand. The
 * engine answers from the fixture's fields, so a test changes what is found by assigning to them.
 * Handlers note their calls in the project, and takeCalls() hands these over and empties the list.
 */
#include "app/state/editing/sound/separation.h"

#include "app/state/editing/testing/scripted_recording.h"
#include "bridge/wire/bridge_errors.h"
#include "ui_kit/views/toasts/orvo_toast.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

struct SeparationTest : ScriptedRecording {
  quint32 music = 2, noise = 0;
  StemCacheStatus stems{.state = StemCacheState::filling, .totalSecs = 10};

  void SetUp() override {
    ScriptedRecording::SetUp();
    engine.on<awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
    engine.on<authorMusicSeparation>([this](Project& project, quint64 start, quint64 end) {
      project.calls << QString("music %1-%2").arg(start).arg(end);
      // Raised by the number found, so a run that finds nothing leaves the project's version as it
      // was.
      project.version += music;
      return AuthoringResult{music};
    });
    engine.on<authorNoiseSeparation>([this](Project& project, quint64 start, quint64 end) {
      project.calls << QString("noise %1-%2").arg(start).arg(end);
      project.version += noise;
      return AuthoringResult{noise};
    });
    engine.on<setStemWorkerPaused>(
        [](Project& project, bool paused) { project.calls << (paused ? "park" : "fill"); });
    engine.on<getStemCacheStatus>([this](Project&) { return stems; });
  }
  Separation& separation() { return editing->separation(); }
  const BackgroundState& background() const { return state().sound.background; }
};

TEST_F(SeparationTest, CountsWhatItFinds) {
  SeparationResult result = resultOf(separation().applySeparation(me(), true, true));
  EXPECT_EQ(result.result, EditResult::Applied);
  EXPECT_EQ(result.musicRegionsAuthored, 2u);
  EXPECT_TRUE(background().lastSeparationFoundNoNoise);
  // The range reaches beyond the 10 units and is clamped, which the call list below shows as 5-10.
  result = resultOf(separation().separateMusic(me(), {5, 100}));
  EXPECT_EQ(result.result, EditResult::Applied);
  music = 0;
  // An empty range returns before the engine is asked, so it adds no call and leaves the flag for
  // missing music alone.
  EXPECT_EQ(resultOf(separation().separateMusic(me(), {5, 4})).result, EditResult::NothingToDo);
  EXPECT_EQ(takeCalls(), (QStringList{"music 0-10", "noise 0-10", "music 5-10"}));
  EXPECT_FALSE(background().lastSeparationFoundNoMusic);
  EXPECT_EQ(resultOf(separation().applySeparation(me(), true, false)).result, EditResult::NothingToDo);
  EXPECT_TRUE(background().lastSeparationFoundNoMusic);
  project->composition = 2;
  resultOf(session.refresh(me()));
  EXPECT_FALSE(background().lastSeparationFoundNoMusic) << "nobody looked in this one";
  EXPECT_TRUE(background().lastSeparationFoundNoNoise)
      << "the first cut makes a composition of the same sound";
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(SeparationTest, AFailureIsShownAndWhatWasFoundIsSaved) {
  OrvoToast::reset();
  int unsaved = 0;
  const auto listener = session.unsaved().listen([&] { ++unsaved; });
  // Music is authored before noise, so two regions are already in the project when this throws.
  engine.on<authorNoiseSeparation>(
      [](Project&, quint64, quint64) -> AuthoringResult { throw EngineException("no room"); });
  const SeparationResult result = resultOf(separation().applySeparation(me(), true, true));
  EXPECT_EQ(result.result, EditResult::Failed);
  EXPECT_EQ(result.musicRegionsAuthored, 2u);
  EXPECT_EQ(result.error, QStringLiteral("no room")) << "in the engine's own words";
  ASSERT_EQ(OrvoToast::instance().rowCount(), 1);
  EXPECT_EQ(OrvoToast::instance().rows().front().message,
            QStringLiteral("Couldn't separate music and noise"));
  OrvoToast::reset();
  // The music step had raised the version before the failure, so there is something to save
  // although the edit failed.
  EXPECT_EQ(unsaved, 1);
}

TEST_F(SeparationTest, TheSeparatedSoundIsPreparedOnceSomebodyLooks) {
  int changes = 0;
  QObject::connect(&session, &EditSession::soundChanged, [&] { ++changes; });
  session.loaded().emit(me());
  TestClock::settle();
  EXPECT_EQ(takeCalls(), QStringList("park"));
  resultOf(separation().setStemFillPaused(me(), false));
  EXPECT_EQ(takeCalls(), QStringList("fill"));
  changes = 0;
  // Gives the number of sound changes during the time that passed, and starts counting anew.
  const auto passTime = [&](std::chrono::milliseconds time) {
    clock.advance(time);
    return std::exchange(changes, 0);
  };
  // The first look comes one interval after the load and replaces the unknown state with filling.
  EXPECT_EQ(passTime(500ms), 1);
  stems.filledSecs = 0.3;
  // 0.3 seconds more is below the step of 0.5 that is worth an update.
  EXPECT_EQ(passTime(500ms), 0);
  stems.coverageEpoch = 1;
  EXPECT_EQ(passTime(500ms), 1);
  stems.coverageEpoch = 2;
  // The looks at 500, 1000 and 1500 ms after epoch 1 hold epoch 2 back; the one at 2000 shows it.
  EXPECT_EQ(passTime(1500ms), 0);
  EXPECT_EQ(passTime(500ms), 1);
  stems = {.state = StemCacheState::complete, .coverageEpoch = 3};
  // Only 500 ms after the last epoch, but a complete status isn't held back.
  EXPECT_EQ(passTime(500ms), 1);
  EXPECT_EQ(state().sound.stems.stemCoverageEpoch, 3u);
  stems.filledSecs = 10;
  // Polling ended with the complete status, so nobody sees the new seconds.
  EXPECT_EQ(passTime(5s), 0);

  // Noise that is separated later is followed too.
  noise = 1;
  resultOf(separation().applySeparation(me(), false, true));
  stems = {.state = StemCacheState::filling, .filledSecs = 15, .totalSecs = 20, .coverageEpoch = 3};
  passTime(500ms);
  EXPECT_EQ(state().sound.stems.stemFilledSecs, 15);
}

TEST_F(SeparationTest, ACorrectionWaitsForItsSoundButNotForEver) {
  engine.on<computeInpaintStemWindows>(
      [](Project&, quint64, quint64, double) { return WireList<StemWindow>{{0, 1}}; });
  engine.on<requestStemWindows>([](Project&, const WireList<StemWindow>&) { return quint64(7); });
  engine.on<stemWindowsReady>([](Project&, quint64) { return false; });
  auto waiting = separation().ensureInpaintStemCoverage(me(), {1, 2});
  // The windows never become ready, so only the limit of 30 seconds can end this wait.
  clock.advance(29s);
  EXPECT_FALSE(waiting.isReady());
  clock.advance(1s);
  resultOf(std::move(waiting));

  // The clock stands still from here: the engine's blocked status must end the wait in its first
  // round.
  stems.state = StemCacheState::blockedNoModel;
  resultOf(separation().ensureInpaintStemCoverage(me(), {1, 2}));
}

}  // namespace
