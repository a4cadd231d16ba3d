#include "app/state/editing/sound/effects.h"

#include <QDir>

#include "app/state/editing/history/compositions.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/crash_reports.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

using namespace editor_operation;

struct EffectsTest : ScriptedRecording {
  EffectsStateDto saved{.exciterEnabled = true, .exciterParam2 = 0.25f, .compressorParam5 = 0.5f};

  void SetUp() override {
    ScriptedRecording::SetUp();
    if (IsSkipped()) return;
    engine.on<initVstHostsManaged>(
        [](Project&, const WireList<QString>&) { return WireList<VstHostInfo>(); });
    engine.on<setStemWorkerPaused>([](Project&, bool) {});
    engine.on<getEffectsState>([this](Project&) { return saved; });
    engine.on<listVstParamsForHost>([](Project&, quint64) { return dravelorParameters(); });
    engine.on<setVstParamForHost>([](Project& project, quint64 host, quint64 index, float value) {
      project.calls << QString("%1.%2=%3").arg(host).arg(index).arg(value);
    });
    engine.on<setVstBypassForHost>([](Project& project, quint64 host, bool bypass) {
      project.calls << QString("%1 %2").arg(host).arg(bypass ? "off" : "on");
    });
  }
  static WireList<VstParameterInfo> dravelorParameters() {
    return {{.index = 4, .name = "Make-up"}, {.index = 5, .name = "Master Bypass"}};
  }
  Effects& effects() { return editing->effects(); }
  void install(const QString& bundle) { QDir().mkpath(folder.path("program/VST3/" + bundle)); }
  /// As after a recording was opened in the engine.
  void load() {
    session.loaded().emit(me());
    ASSERT_TRUE(waitFor(
        [&] { return project->calls.contains("1.5=1") || state().sound.effects.effectsUnavailableReason; }));
  }
};

TEST_F(EffectsTest, GetWhatWasSavedWhenTheyAreReady) {
  CrashReports reports;
  load();
  EXPECT_EQ(state().sound.effects.effectsUnavailableReason,
            "no VELMOR and Dravelor VST3 bundle found in any candidate location");
  EXPECT_EQ(reports.events.size(), 1);
  EXPECT_EQ(effects().setDravelorAmount(me(), 0.3), EditResult::Refused);
  EXPECT_EQ(state().sound.effects.dravelorAmount, 0.3) << "it is chosen all the same";
  EXPECT_FALSE(resultOf(effects().retryEffectsSetup(me())));
  EXPECT_EQ(reports.events.size(), 1) << "one report of a problem is enough";

  install("Brivel.vst3");
  install("Marlisk.vst3");
  takeCalls();
  EXPECT_TRUE(resultOf(effects().retryEffectsSetup(me())));
  EXPECT_EQ(takeCalls(), (QStringList{"0.0=0.6", "0.1=0.25", "0.2=0", "0.3=0.5", "0 on", "1.0=0.82",
                                      "1.1=0.38", "1.2=0.34", "1.3=0.59", "1.4=0.3", "1 off", "1.5=1"}));
  EXPECT_EQ(state().sound.effects.effectsUnavailableReason, std::nullopt);
}

struct ReadyEffects : EffectsTest {
  void SetUp() override {
    EffectsTest::SetUp();
    if (IsSkipped()) return;
    install("Brivel.vst3");
    install("Marlisk.vst3");
    load();
    takeCalls();
  }
};

TEST_F(ReadyEffects, HearOfADragOnceItIsQuiet) {
  int unsaved = 0;
  const auto listener = session.unsaved().listen([&] { ++unsaved; });
  EXPECT_EQ(effects().setExciterAmount(me(), 0.4), EditResult::Applied);
  clock.advance(49ms);
  EXPECT_EQ(effects().setExciterAmount(me(), 1.7), EditResult::Applied);
  EXPECT_EQ(effects().setExciterAmount(me(), 1), EditResult::NothingToDo);
  EXPECT_EQ(takeCalls(), QStringList());
  clock.advance(50ms);
  EXPECT_EQ(takeCalls(), (QStringList{"0.0=0.6", "0.1=1"}));
  EXPECT_GT(unsaved, 0);
  EXPECT_EQ(effects().setExciterAmount(me(), std::nan("")), EditResult::Applied);
  EXPECT_EQ(state().sound.effects.exciterAmount, 0);
}

TEST_F(ReadyEffects, GetTheirLastValuesBeforeTheRecordingIsClosed) {
  effects().setSubliftAmount(me(), 0.4);
  session.beginClosing();
  EXPECT_EQ(takeCalls(), (QStringList{"0.2=0.4", "0.3=0.5"}));
}

TEST_F(ReadyEffects, GetTheirLastValuesBeforeAnotherCompositionIsChosen) {
  engine.on<restoreCommit>([](Project& project, quint64, quint64) { project.calls << "restore"; });
  effects().setSubliftAmount(me(), 0.4);
  resultOf(editing->compositions().restoreCommit(me(), 2));
  EXPECT_EQ(takeCalls().mid(0, 3), (QStringList{"0.2=0.4", "0.3=0.5", "restore"}));
}

TEST_F(ReadyEffects, StayReadyWhenThoseOfTheLoadBeforeFail) {
  std::optional<Reply<WireList<VstParameterInfo>>> older;
  engine.on<listVstParamsForHost>(
      [&](Project&, quint64, Reply<WireList<VstParameterInfo>> reply) { older = reply; });
  auto retrying = effects().retryEffectsSetup(me());
  ASSERT_TRUE(waitFor([&] { return older.has_value(); }));
  engine.on<listVstParamsForHost>([](Project&, quint64) { return dravelorParameters(); });
  session.open(session.engine(me()));
  takeCalls();
  load();
  older->fail("the effect is gone");
  resultOf(std::move(retrying));
  EXPECT_EQ(effects().setExciterAmount(me(), 0.9), EditResult::Applied);
}

TEST_F(ReadyEffects, WaitForNoRender) {
  saved.plosiveRepairEnabled = true;
  engine.on<setPlosiveRepairEnabled>([](Project&, bool) { ADD_FAILURE() << "its sound is there already"; });
  load();
  EXPECT_TRUE(state().sound.treatments.plosiveRepairEnabled);
}

TEST_F(ReadyEffects, AreThoseOfTheChosenComposition) {
  saved = {.compressorEnabled = true, .compressorParam5 = 0.75f};
  resultOf(session.refresh(me()));
  EXPECT_EQ(state().sound.effects.dravelorAmount, 0.5);
  project->composition = 2;
  resultOf(session.refresh(me()));
  EXPECT_EQ(state().sound.effects.dravelorAmount, 0.75);
  EXPECT_FALSE(state().sound.effects.velmorEnabled);
}

TEST_F(ReadyEffects, AreSwitchedOnWithTheirValues) {
  EXPECT_EQ(resultOf(effects().autoEnhance(me())), EditResult::Applied);
  EXPECT_EQ(takeCalls().first(3), (QStringList{"1 on", "1.5=0", "1.0=0.7"}));
  const EffectsState& now = state().sound.effects;
  EXPECT_TRUE(velmor::velmorMacrosAtPreset(now.subliftAmount, now.dravelorAmount, now.exciterAmount));
  EXPECT_EQ(resultOf(effects().autoEnhance(me())), EditResult::NothingToDo);
  engine.on<setVstBypassForHost>(
      [](Project&, quint64, bool) { throw EngineException("the effect is gone"); });
  EXPECT_EQ(resultOf(effects().setAllEffectsEnabled(me(), false)), EditResult::Failed);
}

}  // namespace
