/*
 * Runs `Breaths` against a scripted engine and a clock that moves only when a test advances it.
 * The engine doesn't answer a scan by itself: the fixture keeps the reply, so a test starts a
 * scan, waits until the engine has it, changes progress or cancels, and then answers or fails it
 * before it takes the result. What the engine was told is read back from `project->calls` and
 * `cancelled`, what the user would see from the state. The tests of `BreathControl` need none of
 * this and check plain functions on values.
 */
#include "app/state/editing/sound/breaths.h"

#include "app/services/editor/testing/packaged_breath_model.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

/// In the unit at this place.
ApiBreathOccurrence breathAt(quint64 index, const QString& review = "likely") {
  // The index yields the other values: `breathAt(4)` lies from 1.6 to 1.8, sits at index 4 in unit
  // 5 and has the event id "4".
  const double start = 0.4 * double(index);
  return {.stateIndex = index,
          .unitId = index + 1,
          .start = start,
          .end = start + 0.2,
          .timelineStart = start,
          .durationMs = 200,
          .treatment = "untreated",
          .eventId = QString::number(index),
          .review = review,
          .canReduce = true};
}

struct BreathsTest : ScriptedRecording {
  // The engine hands this out when asked. A new value reaches `scanProgress()` only after the
  // clock has been advanced.
  double progress = 0;
  // The generations that the engine was told to cancel, in order. `SetUp` numbers every scan 5, so
  // one cancellation reads `{5}`.
  QList<quint64> cancelled;
  /// A scan ends when the test says so.
  std::optional<Reply<WireList<ApiBreathOccurrence>>> scan;

  void SetUp() override {
    ScriptedRecording::SetUp();
    packageBreathModel(folder.path("program"));
    engine.on<getBreathScanGeneration>([](Project&) { return quint64(5); });
    engine.on<getBreathScanProgress>([this](Project&) { return progress; });
    // The generation is dereferenced unasked, so these tests rely on a cancellation that names its
    // scan.
    engine.on<cancelBreathScan>([this](Project&, std::optional<quint64> scan) { cancelled << *scan; });
    // The reply is stored and not answered, which keeps the scan running over as many steps of the
    // clock as a test needs.
    engine.on<scanBreaths>(
        [this](Project& project, const QString&, quint64, Reply<WireList<ApiBreathOccurrence>> reply) {
          project.calls << "scan";
          scan = reply;
        });
    // Only the level changes; gain and confidence of the preset stay, and a later choice of Custom
    // picks them up. The raised version marks the project as edited.
    engine.on<setBreathReduction>([](Project& project, const QString& level, quint64) {
      project.calls << level;
      ++project.version;
      project.preset.level = level;
      return CommittedEdit();
    });
    // The numbers go into the call as text, such as "-12 dB from 0.5", so that a test can compare
    // them along with the order of calls.
    engine.on<setBreathReductionCustom>([](Project& project, float gain, float confidence, quint64) {
      project.calls << QString("%1 dB from %2").arg(gain).arg(confidence);
      ++project.version;
      project.preset = {"custom", gain, confidence};
      return CommittedEdit();
    });
  }
  Breaths& breaths() { return editing->breaths(); }
  const BreathState& breathState() const { return state().sound.breaths; }
  // A failed `ASSERT_TRUE` leaves only this helper, not the test that called it.
  void waitForScan() {
    ASSERT_TRUE(waitFor([&] { return scan.has_value(); }));
  }
  void endScan(const WireList<ApiBreathOccurrence>& found) {
    // The project gets the breaths before the reply goes out, so that a refresh set off by the
    // reply finds the same list. The reply is taken out of `scan` first; otherwise the next
    // `waitForScan` would be content with the old one.
    project->breaths = found;
    (*std::exchange(scan, std::nullopt))(found);
  }
};

TEST_F(BreathsTest, AScanSaysHowFarItIsAndWhatItFound) {
  auto scanning = breaths().scanBreaths(me());
  EXPECT_EQ(state().busy.busyReason, BusyReason::scanningBreaths);
  // A second scan is turned away while the first one runs; it neither waits nor joins it.
  EXPECT_EQ(resultOf(breaths().scanBreaths(me())), EditResult::Refused);
  waitForScan();
  progress = 0.25;
  clock.advance(10s);
  // A quarter took 10 s, so the whole is put at 40 s and 30 s are left.
  EXPECT_EQ(breaths().scanProgress().value(), (BreathScanProgress{0.25, 10, 30}));
  progress = 1;  // Not before it says so itself.
  clock.advance(400ms);
  EXPECT_EQ(breaths().scanProgress().value().fraction, 0.25);

  endScan({breathAt(2), breathAt(4, "needs_review")});
  EXPECT_EQ(resultOf(std::move(scanning)), EditResult::Applied);
  EXPECT_TRUE(breathState().breathScanCompleted);
  // Two were found, but the one marked "needs_review" isn't among the visible ones.
  EXPECT_EQ(breathState().visibleBreaths().size(), 1);
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(BreathsTest, ACancelledScanIsNoFailure) {
  auto scanning = breaths().scanBreaths(me());
  waitForScan();
  progress = 0.98;
  clock.advance(400ms);
  // The clock had to move first: the decision rests on the progress read last, here 0.98, and not
  // on a fresh question to the engine.
  breaths().requestBreathScanCancel();
  EXPECT_TRUE(cancelled.isEmpty()) << "it is as good as done";

  progress = 0.5;
  clock.advance(400ms);
  breaths().requestBreathScanCancel();
  EXPECT_EQ(cancelled, QList<quint64>{5});
  EXPECT_TRUE(breathState().breathScanCancelling);
  // The engine reports a cancelled scan as an error too. It has to come out as `Cancelled` and
  // leave `breathError` empty.
  std::exchange(scan, std::nullopt)->fail("Breath scan cancelled");
  EXPECT_EQ(resultOf(std::move(scanning)), EditResult::Cancelled);
  EXPECT_TRUE(breathState().breathScanCancelled);
  EXPECT_EQ(breathState().breathError, std::nullopt);

  // The same object scans again, and the earlier cancellation must not colour this result: an
  // error nobody asked for is a failure with a message.
  scanning = breaths().scanBreaths(me());
  waitForScan();
  std::exchange(scan, std::nullopt)->fail("no sound");
  EXPECT_EQ(resultOf(std::move(scanning)), EditResult::Failed);
  EXPECT_EQ(breathState().breathError, "Breath detection failed: no sound");
}

TEST_F(BreathsTest, TheEngineHearsThatTheAssistantWasStopped) {
  CancellationSource stop;
  EditScope scope = me();
  scope.cancellation = stop.token();
  auto scanning = breaths().scanBreaths(scope);
  waitForScan();
  stop.cancel();
  // Checked before the clock moves: the stop reaches the engine at once and doesn't wait for the
  // next look at the progress.
  EXPECT_EQ(cancelled, QList<quint64>{5});
  clock.advance(400ms);
  std::exchange(scan, std::nullopt)->fail("Breath scan cancelled");
  EXPECT_EQ(resultOf(std::move(scanning)), EditResult::Cancelled);
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(BreathsTest, AReplacedLoadTakesItsScanAlong) {
  auto scanning = breaths().scanBreaths(me());
  waitForScan();
  session.loaded().emit(session.open(session.engine(me())));
  // The editor is free as soon as the new load is there, although the engine hasn't answered the
  // old scan yet.
  EXPECT_FALSE(state().busy.isBusy);
  // The late answer holds a breath, but it belongs to the replaced load and must not get into the
  // new state.
  endScan({breathAt(2)});
  EXPECT_EQ(resultOf(std::move(scanning)), EditResult::Cancelled);
  EXPECT_TRUE(breathState().breaths.isEmpty());
}

TEST_F(BreathsTest, AScanThatTheOpeningBeganIsShownAndCanBeCancelled) {
  project->isScanNeeded = true;
  project->preset.level = "medium";
  const EditScope load = session.open(session.engine(me()));
  // The refresh comes before `loaded` is emitted, because it brings the news that a scan is needed
  // and that a reduction is set.
  resultOf(session.refresh(load));
  session.loaded().emit(load);
  EXPECT_EQ(state().busy.busyReason, BusyReason::scanningBreaths);
  waitForScan();
  breaths().requestBreathScanCancel();
  std::exchange(scan, std::nullopt)->fail("Breath scan cancelled");
  // Nobody holds the task of a scan that started by itself, so the test waits for the busy state
  // to end instead of for a result.
  EXPECT_TRUE(waitFor([&] { return !state().busy.isBusy; }));
  EXPECT_TRUE(breathState().breathScanCancelled);
}

TEST_F(BreathsTest, AnUndoCallsOffTheReductionForWhichBreathsAreLookedFor) {
  project->isScanNeeded = true;
  resultOf(session.refresh(me()));
  auto reducing = breaths().setBreathReduction(me(), BreathReductionLevel::Medium);
  waitForScan();
  // The undo takes back the reduction that is still waiting, so it counts as applied although the
  // engine has no edit to undo. Afterwards "medium" was never sent and nothing is left to undo.
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(cancelled, QList<quint64>{5});
  std::exchange(scan, std::nullopt)->fail("Breath scan cancelled");
  EXPECT_EQ(resultOf(std::move(reducing)), EditResult::Cancelled);
  EXPECT_FALSE(project->calls.contains("medium"));
  EXPECT_FALSE(editing->undoRedo().canUndo());
}

TEST_F(BreathsTest, AReductionOutlastsAnEditOfTheOriginalButNotTheChoiceOfAnotherComposition) {
  for (const auto change : {CompositionChange::Made, CompositionChange::Chosen}) {
    project->isScanNeeded = true;
    resultOf(session.refresh(me()));
    auto reducing = breaths().setBreathReduction(me(), BreathReductionLevel::Medium);
    waitForScan();
    resultOf(session.edit(me(), {.name = "edit", .composition = change}, [&](EditTurn) -> Task<EditResult> {
      // Swaps compositions 1 and 2: 3 - 1 is 2 and 3 - 2 is 1. Both rounds thus change the
      // composition, and only the kind of change differs.
      project->composition = 3 - project->composition;
      ++project->version;
      co_return EditResult::Applied;
    }));
    endScan({breathAt(2)});
    const bool isMade = change == CompositionChange::Made;
    EXPECT_EQ(resultOf(std::move(reducing)), isMade ? EditResult::Applied : EditResult::Cancelled);
    // `takeCalls` also empties the record, so the "medium" of the first round can't be found in
    // the second.
    EXPECT_EQ(takeCalls().contains("medium"), isMade);
  }
  // The scan of that composition still waits for an editor at rest.
  session.endLoad();
  // The waiting scan gets its turn here, after the load has ended and while the fixture still
  // stands.
  clock.advance(1s);
}

TEST_F(BreathsTest, AReductionLooksForBreathsFirst) {
  project->isScanNeeded = true;
  resultOf(session.refresh(me()));
  takeCalls();
  auto reducing = breaths().setBreathReduction(me(), BreathReductionLevel::Medium);
  waitForScan();
  // Set before the scan ends, so that the next reading says no scan is needed; the later
  // reductions then go without one.
  project->isScanNeeded = false;
  endScan({breathAt(2)});
  EXPECT_EQ(resultOf(std::move(reducing)), EditResult::Applied);
  // It pauses twice, once for the scan and once for the edit that follows it.
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "scan", "pause", "medium"}));

  project->preset.gainDb = -12;
  resultOf(session.refresh(me()));
  EXPECT_EQ(resultOf(breaths().setBreathReduction(me(), BreathReductionLevel::Custom)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "-12 dB from 0.5"}));
  // The preset already is custom with these numbers, so nothing is sent. Mixed, in contrast, can't
  // be chosen at all.
  EXPECT_EQ(resultOf(breaths().setBreathReduction(me(), BreathReductionLevel::Custom)),
            EditResult::NothingToDo);
  EXPECT_EQ(resultOf(breaths().setBreathReduction(me(), BreathReductionLevel::Mixed)), EditResult::Refused);
}

TEST_F(BreathsTest, ATreatmentFollowsItsBreathThroughAnEdit) {
  engine.on<treatBreath>([](Project& project, quint64 index, quint64 unit, const QString& action,
                            const std::optional<QString>&, quint64) -> CommittedEdit {
    project.calls << QString("%1 %2 %3").arg(action).arg(index).arg(unit);
    throw EngineException("it is too short");
  });
  project->breaths = {breathAt(4)};
  resultOf(session.refresh(me()));
  const BreathOccurrence breath = breathState().breaths.first();
  EXPECT_EQ(resultOf(breaths().treatBreath(me(), breath, "increase_volume")), EditResult::Refused);
  EXPECT_EQ(breathState().breathError, "This breath is at its original volume.");

  takeCalls();
  auto edit = session.edit(me(), {.name = "cut"}, [this](EditTurn) -> Task<EditResult> {
    ++project->version;
    // The ids are set to index + 1, so unit 5 is at index 4. With the first unit removed it is at
    // index 3, which is why the engine must hear "3 5" and not "4 5".
    for (int i = 0; i < 10; i++) project->units[i].id = quint64(i) + 1;
    project->units.removeFirst();
    // The edit gives way here, so the treatment is asked for while the edit is under way and still
    // carries the old index.
    co_await nextTurn();
    co_return EditResult::Applied;
  });
  auto treating = breaths().treatBreath(me(), breath, "reduce_volume");
  resultOf(std::move(edit));
  EXPECT_EQ(resultOf(std::move(treating)), EditResult::Failed);
  EXPECT_EQ(takeCalls(), QStringList("reduce_volume 3 5"));
  EXPECT_EQ(breathState().breathError, "Could not reduce the volume of this breath: it is too short");
}

TEST_F(BreathsTest, TheReviewStepsThroughTheLikelyOnes) {
  project->breaths = {breathAt(1), breathAt(3, "needs_review"), breathAt(5), breathAt(7)};
  resultOf(session.refresh(me()));
  const auto selected = [&] {
    return breathState().selectedBreath ? breathState().selectedBreath->eventId : "";
  };
  breaths().stepBreath(1);
  // The likely ones are 1, 5 and 7. The first step lands on 5, the next on 7, and a further one
  // stays there: the review doesn't wrap around.
  EXPECT_EQ(selected(), "5");
  breaths().stepBreath(1);
  breaths().stepBreath(1);
  EXPECT_EQ(selected(), "7");
  breaths().selectBreath(BreathOccurrence(breathAt(3, "needs_review")));
  EXPECT_EQ(selected(), "7");
  project->breaths = {breathAt(1)};
  resultOf(session.refresh(me()));
  EXPECT_EQ(selected(), "");
  EXPECT_FALSE(breathState().breathReviewOpen);
}

TEST(BreathControl, ASelectionIsFoundAgain) {
  // Copies share unit 1 unless told otherwise, and the state index moves with the time, so neither
  // alone tells them apart.
  const auto copy = [](double timeline, const QString& event = "", quint64 unit = 1) {
    ApiBreathOccurrence breath = breathAt(0);
    breath.eventId = event;
    breath.unitId = unit;
    breath.timelineStart = timeline;
    breath.stateIndex = quint64(timeline * 10);
    return BreathOccurrence(breath);
  };
  using List = QList<BreathOccurrence>;
  const auto found = [](const List& now, const List& before, const BreathOccurrence& selected) {
    const auto breath = reconcileSelectedBreath(now, before, selected);
    return breath ? breath->timelineStart : -1;
  };
  EXPECT_EQ(found({copy(1), copy(3)}, {copy(1), copy(3)}, copy(3)), 3) << "the same place";
  EXPECT_EQ(found({copy(5, "a")}, {copy(3, "a")}, copy(3, "a")), 5) << "the only one of its unit";
  // 4 is 1 away from the old place and 8 is 5 away. The next case also offers 4, but with fewer
  // copies than before nobody can say which one is left.
  EXPECT_EQ(found({copy(4), copy(8)}, {copy(3), copy(7)}, copy(3)), 4) << "the nearest copy";
  EXPECT_EQ(found({copy(4)}, {copy(3), copy(7)}, copy(3)), -1) << "one of two copies is gone";
}

TEST(BreathControl, TheSensitivityIsTheShareOfBreaths) {
  QList<BreathOccurrence> breaths;
  for (const float confidence : {0.3f, 0.9f, 0.6f, 0.8f})
    breaths << BreathOccurrence({.confidence = confidence, .gated = true, .canReduce = true});
  breaths << BreathOccurrence({.confidence = 1});
  // Half of the four gated ones are two, 0.9 and 0.8, so the limit is 0.8. A tenth is 0.4 of a
  // breath, which comes to none and gives 1.0.
  EXPECT_FLOAT_EQ(float(breathMinConfidenceFor(breaths, 0.5)), 0.8f);
  EXPECT_EQ(breathMinConfidenceFor(breaths, 0.1), 1.0);
  // 0.9 and 0.8 reach 0.7, two of four. The fifth breath isn't counted, or it would be three of
  // five.
  EXPECT_EQ(breathSensitivityFor(breaths, 0.7), 0.5);
  EXPECT_EQ(breathMinConfidenceFor({}, 0.5), 0.5);
  EXPECT_DOUBLE_EQ(breathSensitivityFor({}, 0.5), 0.5);
}

TEST(BreathControl, SaysHowFarAScanIs) {
  const auto remaining = [](int seconds) { return breathScanRemainingLabel(false, {0.5, 0, seconds}); };
  EXPECT_EQ(remaining(59), "About 59s remaining");
  EXPECT_EQ(remaining(60), "About 1m 0s remaining");
  // 3725 s are 1 h, 2 min and 5 s; from an hour on the seconds are dropped.
  EXPECT_EQ(remaining(3725), "About 1h 2m remaining");
  // So near the end the cancellation no longer matters, and the label says so even with the flag
  // set.
  EXPECT_EQ(breathScanOverlayLabel(true, {0.98, 0, 5}), "Finalizing breaths…");
  EXPECT_EQ(breathScanOverlayLabel(false, {0.5, 0, 45}), "Breaths · ~45s left");
  // Rounded down, so that 100% doesn't show before the scan is done.
  EXPECT_EQ(breathScanPercentLabel({.fraction = 0.999}), "99%");
  EXPECT_EQ(breathGainLabel(-9) + breathGainLabel(-4.5) + breathGainLabel(0.04), "-9 dB-4.5 dB0 dB");
}

}  // namespace
