#include "app/state/editing/sound/treatments.h"

#include <QProcess>

#include "app/state/editing/sound/auto_level_plan.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "bridge/wire/bridge_errors.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

// ---- Word levelling, in the real engine

struct WordLevelling : TenWordRecording {
  void SetUp() override {
    TenWordRecording::SetUp();
    const QString sound = folder.path("uneven.wav");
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
  QList<float> gains() const {
    QList<float> gains;
    for (const TranscriptUnit& unit : state().transcript)
      if (!unit.isSilence()) gains << unit.gainDb();
    return gains;
  }
};

TEST_F(WordLevelling, IsTakenBackWithoutWhatWasEditedSince) {
  const QList<float> before = gains();
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionEnabled(me(), true)), EditResult::Applied);
  const QList<float> levelled = gains();
  EXPECT_NE(levelled, before);
  EXPECT_TRUE(treatment().wordVolumeCorrectionEnabled);
  EXPECT_FALSE(state().history.hasPendingEdits);
  EXPECT_FALSE(state().busy.isBusy);

  resultOf(session.edit(me(), {.name = "speaker"}, [this](EditTurn turn) -> Task<EditResult> {
    co_await session.engine(turn.scope).assignSpeakerAndCommit(0, 3, "cccc", turn.compositionId);
    co_return EditResult::Applied;
  }));
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionAmount(me(), 0.7)), EditResult::Applied);
  EXPECT_EQ(gains(), levelled) << "that is the usual amount";
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionAmount(me(), 0.3)), EditResult::Applied);
  EXPECT_NE(gains(), levelled);

  const auto steps = state().history.undoList.size();
  EXPECT_EQ(resultOf(treatments().setWordVolumeCorrectionEnabled(me(), false)), EditResult::Applied);
  EXPECT_EQ(gains(), before);
  EXPECT_EQ(state().history.undoList.size(), steps + 1);
  EXPECT_EQ(state().transcript[0].speakerId(), "cccc");
  EXPECT_EQ(text(), "w0 w1 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST(WordVolumePlan, LeavesPendingEditsAlone) {
  const TranscriptSnapshot transcript = makeTranscript({{.id = 1},
                                                        {.id = 20},
                                                        {.id = 3},
                                                        {.id = 40},
                                                        {.id = 5, .groupId = 9, .isPendingDelete = true},
                                                        {.id = 60},
                                                        {.id = 7}});
  const auto plan = planWordVolumeRevert(transcript, {{20, 2}, {40, 4}, {60, 6}, {80, 8}});
  ASSERT_EQ(plan.size(), 2u);
  EXPECT_EQ(plan[0].units, UnitRange::through(1, 3));
  EXPECT_EQ(plan[0].unitIds.items(), (QList<quint64>{2, 3, 4}));
  EXPECT_EQ(plan[1].units, UnitRange::at(5));
  EXPECT_EQ(plan[1].unitIds.items(), QList<quint64>{6});
}

// ---- Plosive repair and auto level, which may fail or take long

struct TreatmentsTest : ScriptedRecording {
  std::optional<Reply<void>> render;

  void SetUp() override {
    ScriptedRecording::SetUp();
    engine.on<setPlosiveRepairEnabled>([this](Project& project, bool enabled, Reply<void> reply) {
      project.calls << (enabled ? "repair" : "plain");
      if (enabled) {
        render = reply;
      } else {
        reply();
      }
    });
    engine.on<getPlosiveRepairRenderProgress>([](Project&) { return 0.4; });
    engine.on<cancelPlosiveRepairRender>([](Project& project) { project.calls << "cancel"; });
    engine.on<analyzeSpeakerLevels>([](Project&) {
      return ApiAutoLevelReport{
          .suggestions = {{.speakerId = "ann", .currentGainDb = 1, .suggestedGainDb = 4},
                          {.speakerId = "ben", .currentGainDb = 2, .suggestedGainDb = 2.004},
                          {.speakerId = "cat", .suggestedGainDb = 6, .skipReason = "silent"}}};
    });
    engine.on<setSpeakerGain>([](Project& project, const QString& speaker, double gain) {
      project.calls << QString("%1 %2").arg(speaker).arg(gain);
      return speaker;
    });
  }
  Treatments& treatments() { return editing->treatments(); }
  const TreatmentState& treatment() const { return state().sound.treatments; }
};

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
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(TreatmentsTest, ACancelledRepairFlipsItsSwitchBackAtOnce) {
  auto repairing = treatments().setPlosiveRepairEnabled(me(), true);
  clock.advance(500ms);
  treatments().requestPlosiveRepairCancel();
  EXPECT_FALSE(treatment().plosiveRepairEnabled);
  render->fail("cancelled");
  EXPECT_EQ(resultOf(std::move(repairing)), EditResult::Cancelled);
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "repair", "cancel", "plain"}));
  EXPECT_FALSE(state().busy.isBusy);
}

TEST_F(TreatmentsTest, ACancelledReturnToTheOldWordsEndsItsStepOfTheHistory) {
  std::optional<Reply<CommittedEdit>> replacement;
  engine.on<beginCompound>([](Project& project) { project.calls << "begin"; });
  engine.on<endCompound>([](Project& project) { project.calls << "end"; });
  engine.on<replaceWithUnitsAndCommit>([&](Project&, quint64, quint64, const WireList<quint64>&, quint64,
                                           Reply<CommittedEdit> reply) { replacement = reply; });
  session.update([&](TranscriptEditState& next) {
    next.sound.treatments.wordVolumeCorrectionEnabled = true;
    next.sound.treatments.wordVolumeCorrectionOriginals = {{next.transcript[0].id(), 99}};
  });
  CancellationSource user;
  EditScope scope = me();
  scope.cancellation = user.token();
  auto restoring = treatments().setWordVolumeCorrectionEnabled(scope, false);
  ASSERT_TRUE(QTest::qWaitFor([&] { return replacement.has_value(); }));
  user.cancel();
  (*replacement)(CommittedEdit());
  resultOf(std::move(restoring));
  EXPECT_EQ(takeCalls(), (QStringList{"pause", "begin", "end"}));
}

TEST_F(TreatmentsTest, AutoLevelKeepsTheOldGainsUntilTheyAreBack) {
  EXPECT_EQ(resultOf(treatments().setAutoLevelEnabled(me(), true)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), QStringList("ann 4"));
  EXPECT_EQ(treatment().autoLevelPreviousGains, (QMap<QString, double>{{"ann", 1}}));

  const auto works = [&](bool works) {
    engine.on<setSpeakerGain>([=](Project& project, const QString& speaker, double gain) {
      if (!works) throw EngineException("busy");
      project.calls << QString("%1 %2").arg(speaker).arg(gain);
      return speaker;
    });
  };
  engine.on<getSpeakerGain>([](Project&, const QString&) { return 4.0; });
  works(false);
  EXPECT_EQ(resultOf(treatments().setAutoLevelEnabled(me(), false)), EditResult::Failed);
  EXPECT_TRUE(treatment().autoLevelEnabled);
  works(true);
  EXPECT_EQ(resultOf(treatments().setAutoLevelEnabled(me(), false)), EditResult::Applied);
  EXPECT_EQ(takeCalls(), QStringList("ann 1"));
  EXPECT_FALSE(treatment().autoLevelEnabled);

  resultOf(treatments().setAutoLevelEnabled(me(), true));
  resultOf(editing->levels().setSpeakerGain(me(), "ben", {-2}));
  EXPECT_FALSE(treatment().autoLevelEnabled) << "a fader was moved by hand";
}

}  // namespace
