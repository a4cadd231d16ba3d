/*
 * Checks the treatments of a whole recording by what they leave behind: the switches in the
 * editing state, the history, and the loudness that the engine draws. Word levelling and auto
 * level run in the real engine on ten words, and a second editing state opened on the same engine
 * handle shows what the project itself keeps. Plosive repair runs in a scripted engine instead,
 * where the test holds back the reply to the preparation and moves the clock by hand. That way it
 * decides whether a repair is short, long, cancelled or still under way when the program quits.
 */
#include "app/state/editing/sound/treatments.h"

#include <QProcess>

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/clips.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

// ---- Word levelling, in the real engine

struct WordLevelling : TenWordRecording {
  // Only the sound is made here; the transcript has to be in the folder already. The import gives
  // a new handle, and the session is opened on it and refreshed before a test reads any state.
  void SetUp() override {
    TenWordRecording::SetUp();
    const QString sound = folder.path("uneven.wav");
    // Loud for 0.4 s, then at 0.3 of that for 0.4 s. With a word every 0.4 s the even ones are
    // loud and the odd ones quiet: w3 begins at 1.2 s, and 1.2 mod 0.8 is 0.4, which is no longer
    // below 0.4. Without eval=frame the volume would be worked out once and stay the same
    // throughout.
    const QString tone = "sine=f=300:d=4,volume='if(lt(mod(t,0.8),0.4),1,0.3)':eval=frame";
    ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", tone, "-ar", "48000", sound}),
              0);
    const ImportedRecording imported =
        resultOf(editor.importOrReloadRecording({.recordingId = "r",
                                                 .audioPath = sound,
                                                 .transcriptPath = folder.path("transcript.json"),
                                                 .projectDir = folder.path("project"),
                                                 .audioFileId = "original",
                                                 .generation = SavedFilesGeneration::capture("r")}));
    resultOf(session.refresh(session.open(imported.handle)));
  }
  Treatments& treatments() { return editing->treatments(); }
  const TreatmentState& treatment() const { return state().sound.treatments; }
  /// Of each word, as it is drawn.
  static QList<double> volumesOf(const OrvoEditorHandle& engine) {
    // The loudest point of each word, in thousandths and rounded, so that two lists can be
    // compared exactly. A word is read for 0.29 s of its 0.4 s, w3 from 1.2 to 1.49 s, which keeps
    // the next word out of its value.
    QList<double> volumes;
    for (int word = 0; word < 10; ++word) {
      const auto drawn = [&] {
        return resultOf(engine.getWaveformForTimelineRange(word * 0.4, word * 0.4 + 0.29, 1))[0];
      };
      // The waveform may still be pending after a change, so it is asked for again until it is
      // done. This is an EXPECT because an ASSERT can't stand in a function that returns a value.
      EXPECT_TRUE(waitFor([&] { return !drawn().pending; }));
      volumes << std::round(drawn().maxAmplitude * 1000);
    }
    return volumes;
  }
};

TEST_F(WordLevelling, IsKeptByTheProjectWithTheVolumesFromBefore) {
  // A gain set by hand belongs to the volumes from before, so undoing or switching off must bring
  // back this one too, and not just the bare sound.
  resultOf(editing->clips().setUnitGainDb(me(), at("w3"), {-4}));
  const auto volumes = [&] { return volumesOf(session.engine(me())); };
  const QList<double> before = volumes();
  const auto isOn = [&] { return treatment().wordVolumeCorrectionEnabled; };
  const auto level = [&](bool enabled) {
    return resultOf(treatments().setWordVolumeCorrectionEnabled(me(), enabled));
  };
  EXPECT_EQ(level(true), EditResult::Applied);
  const QList<double> levelled = volumes();
  EXPECT_NE(levelled, before);
  // Levelling is finished as a composition of its own and leaves no pending edits behind, which is
  // why undo, redo and restoring can carry the switch along below.
  EXPECT_FALSE(state().history.hasPendingEdits);
  EXPECT_FALSE(state().busy.isBusy);

  resultOf(editing->undoRedo().undoLastEdit(me()));
  EXPECT_FALSE(isOn());
  EXPECT_EQ(volumes(), before);
  resultOf(editing->undoRedo().redoLastEdit(me()));
  EXPECT_TRUE(isOn());
  // The switch follows the composition that is shown: 0 is without levelling, 1 has it.
  resultOf(editing->compositions().restoreCommit(me(), 0));
  EXPECT_FALSE(isOn());
  resultOf(editing->compositions().restoreCommit(me(), 1));
  EXPECT_TRUE(isOn());

  // An amount equal to the usual one is still Applied, although the sound doesn't change. The 0.3
  // after it must be heard, which shows that the amount reaches the engine.
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionAmount(me(), 0.7)), EditResult::Applied);
  EXPECT_EQ(volumes(), levelled) << "that is the usual amount";
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionAmount(me(), 0.3)), EditResult::Applied);
  EXPECT_EQ(treatment().wordVolumeCorrectionAmount, 0.3);
  EXPECT_NE(volumes(), levelled);

  // Another opening of the recording.
  const auto next = newEditing();
  // Both states work on one engine handle. The new one can know of the levelling only from the
  // engine, and what it switches off is heard through the first one's volumes() too.
  resultOf(next->session().refresh(next->session().open(session.engine(me()))));
  EXPECT_TRUE(next->state().sound.treatments.wordVolumeCorrectionEnabled);
  const auto steps = state().history.undoList.size();
  EXPECT_EQ(resultOf(next->treatments().setWordVolumeCorrectionEnabled(next->scope(), false)),
            EditResult::Applied);
  EXPECT_EQ(volumes(), before);
  EXPECT_EQ(next->state().history.undoList.size(), steps + 1);
  next->saver().abandonUnsavedChanges();
  resultOf(next->close());
}

// The first round stops the levelling on the original composition, the second on one that an edit
// has made. In both, the sound, the switch and the history must be as before.
TEST_F(WordLevelling, LeavesEverythingAsItWasWhenItIsStopped) {
  const auto volumes = [&] { return volumesOf(session.engine(me())); };
  for (const bool isOfOriginal : {true, false}) {
    SCOPED_TRACE(isOfOriginal);
    if (!isOfOriginal) resultOf(editing->text().deleteAtIndices(me(), {at("w9")}));
    const QList<double> before = volumes();
    // A copy, since the state goes on changing while the levelling runs.
    const HistoryState history = state().history;
    CancellationSource stop;
    EditScope scope = me();
    scope.cancellation = stop.token();
    auto levelling = treatments().setWordVolumeCorrectionEnabled(scope, true);
    // Stopping must hit work that has begun. Were the token cancelled before the editor is busy,
    // the test could pass without anything having to be taken back.
    ASSERT_TRUE(waitFor([&] { return state().busy.busyReason == BusyReason::correctingWordVolume; }));
    stop.cancel();
    EXPECT_EQ(resultOf(std::move(levelling)), EditResult::Cancelled);
    EXPECT_EQ(volumes(), before);
    EXPECT_FALSE(treatment().wordVolumeCorrectionEnabled);
    EXPECT_FALSE(state().history.hasPendingEdits);
    EXPECT_EQ(state().history.undoList, history.undoList);
    EXPECT_EQ(state().history.compositions, history.compositions);
    EXPECT_EQ(state().history.currentCommitId, history.currentCommitId);
  }
}

// ---- Auto level

struct AutoLevel : TenWordRecording {};

// The switch is kept with the composition and is given up when a fader is moved by hand. It
// doesn't depend on whether levelling had anything to move.
TEST_F(AutoLevel, IsOnAsLongAsTheProjectSays) {
  const auto isOn = [](TranscriptEditCubit& of) { return of.state().sound.treatments.autoLevelEnabled; };
  EXPECT_EQ(resultOf(editing->treatments().setAutoLevelEnabled(me(), true)), EditResult::NothingToDo)
      << "they say too little to be measured, so no fader moves";
  EXPECT_TRUE(isOn(*editing));
  resultOf(editing->text().deleteAtIndices(me(), {at("w9")}));
  EXPECT_TRUE(isOn(*editing)) << "in the composition that the edit made, too";
  resultOf(editing->levels().setSpeakerGain(me(), "aaaa", {-2}));
  EXPECT_FALSE(isOn(*editing)) << "a fader was moved by hand";
  resultOf(editing->compositions().restoreCommit(me(), 0));
  EXPECT_TRUE(isOn(*editing));

  // A fader is moved before the state has heard that it is on.
  resultOf(editing->treatments().setAutoLevelEnabled(me(), false));
  // Goes to the engine directly, past the treatments, so the editing state doesn't know of it yet.
  // The refresh is started but not awaited, and the fader moves while it is under way; what it has
  // read must not switch auto level on again afterwards.
  resultOf(session.engine(me()).setSpeakerLevelling(true));
  auto hearing = session.refresh(me());
  resultOf(editing->levels().setSpeakerGain(me(), "aaaa", {-3}));
  resultOf(std::move(hearing));
  EXPECT_FALSE(isOn(*editing));
  // On again, so that the second opening has something to find.
  resultOf(editing->treatments().setAutoLevelEnabled(me(), true));

  // Another opening of the recording.
  const auto next = newEditing();
  resultOf(next->session().refresh(next->session().open(session.engine(me()))));
  EXPECT_TRUE(isOn(*next));
  resultOf(next->treatments().setAutoLevelEnabled(next->scope(), false));
  EXPECT_FALSE(isOn(*next));
  next->saver().abandonUnsavedChanges();
  resultOf(next->close());
}

// ---- Plosive repair, which may fail or take long

struct TreatmentsTest : ScriptedRecording {
  // The engine's open reply to the preparation, empty until "prepare" has been called. Calling it
  // finishes the render, fail() refuses it; until then the repair goes on.
  std::optional<Reply<void>> render;

  void SetUp() override {
    ScriptedRecording::SetUp();
    engine.on<preparePlosiveRepair>([this](Project& project, Reply<void> reply) {
      project.calls << "prepare";
      render = reply;
    });
    // The version goes up with the switch, because getStateVersion and the transcript blocks are
    // answered from it.
    engine.on<setPlosiveRepairEnabled>([](Project& project, bool enabled) {
      project.calls << (enabled ? "repair" : "plain");
      ++project.version;
    });
    engine.on<getPlosiveRepairRenderProgress>([](Project&) { return 0.4; });
    engine.on<cancelPlosiveRepairRender>([](Project& project) { project.calls << "cancel"; });
  }
  Treatments& treatments() { return editing->treatments(); }
  const TreatmentState& treatment() const { return state().sound.treatments; }
};

// The switch shows at once, but the editor stays free for the first half second: at 499 ms it
// isn't busy, at 600 ms it is and shows the engine's progress. The engine's own switch is thrown
// only after the render, hence "prepare" before "repair".
TEST_F(TreatmentsTest, OnlyALongRepairMakesTheEditorBusy) {
  auto repairing = treatments().setPlosiveRepairEnabled(me(), true);
  EXPECT_TRUE(treatment().plosiveRepairEnabled);
  clock.advance(499ms);
  EXPECT_FALSE(state().busy.isBusy);
  clock.advance(101ms);
  EXPECT_EQ(state().busy.busyReason, BusyReason::preparingPlosiveRepair);
  EXPECT_EQ(session.busy().progress().value(), 0.4);
  (*render)();
  EXPECT_EQ(resultOf(std::move(repairing)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "prepare", "repair"}));
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(TreatmentsTest, ARepairThatIsStillPreparedIsSavedWhenOneQuits) {
  // There is something to save only once the repair is switched on in the engine. A flush that
  // didn't wait for the render would find nothing and lose the repair.
  engine.on<hasUnsavedProjectChanges>([](Project& project) { return project.calls.contains("repair"); });
  engine.on<saveProject>([](Project& project) {
    project.calls << "save";
    return WireList<SavedFile>();
  });
  auto repairing = treatments().setPlosiveRepairEnabled(me(), true);
  auto quitting = quitSaves.flushAll();
  TestClock::settle();
  EXPECT_FALSE(quitting.isReady());
  (*render)();
  EXPECT_TRUE(resultOf(std::move(quitting)).empty());
  EXPECT_EQ(resultOf(std::move(repairing)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "prepare", "repair", "save"}));
}

// Undo and the cancel request must do the same. The switch goes back before the engine has
// answered, and its failure then counts as Cancelled, not as an error. Neither "repair" nor
// "plain" is called, as the engine's switch was never thrown.
TEST_F(TreatmentsTest, ACancelledRepairFlipsItsSwitchBackAtOnce) {
  for (const bool isUndone : {false, true}) {
    auto repairing = treatments().setPlosiveRepairEnabled(me(), true);
    clock.advance(500ms);
    if (isUndone) {
      EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
    } else {
      treatments().requestPlosiveRepairCancel();
    }
    EXPECT_FALSE(treatment().plosiveRepairEnabled);
    render->fail("cancelled");
    EXPECT_EQ(resultOf(std::move(repairing)), EditResult::Cancelled);
    // Taking the calls also empties the list, so the second round begins with none.
    EXPECT_EQ(takeCalls(), (QStringList{"pause", "prepare", "cancel"}));
    EXPECT_FALSE(state().busy.isBusy);
  }
}

}  // namespace
