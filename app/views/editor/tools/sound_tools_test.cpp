// The tools for the sound, over a recording that is open in the real engine.
#include "app/state/sound_tools/sound_tools.h"

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"

using namespace std::chrono_literals;

namespace {

// The tools over an open recording, with one panel shown at a time. Of its two speakers "aaaa" has
// a contact and "bbbb" has none, so both kinds of name appear.
struct ToolTabs : TenWordRecording {
  FakeTimelineDelegate people;
  std::unique_ptr<SoundTools> tools;
  std::unique_ptr<ViewDriver> view;

  void SetUp() override {
    TenWordRecording::SetUp();
    people.contacts = {{"aaaa", {"ann", "Ann Miller"}}};
    tools = std::make_unique<SoundTools>(editing, people);
  }
  void TearDown() override {
    // The view goes first, since its bindings point to the tools, and the tools go before the
    // recording that they work on. The theme is shared by the whole process and has to be put back
    // for the next test.
    view.reset();
    tools.reset();
    TenWordRecording::TearDown();
    Theme::instance().setDark(true);
  }

  /// One tab with its header, as wide as beside the editor.
  void open(const char* panel, const char* header = "Item {}") {
    // Header and panel are pasted in as QML text, so they reach the tools as `root.tools`.
    view = std::make_unique<ViewDriver>(QByteArray(R"(import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorFrame
import Orvo.EditorTools
import Orvo.Kit
Item {
    id: root
    property SoundTools tools
    width: 393; height: 1060
    EditorTabs {
        anchors.right: parent.right
        height: parent.height
        initialTabId: "tool"
        EditorTab {
            tabId: "tool"; label: "Tool"; icon: "plus"; bodyInset: 8
            headerTrailing: )") + header + "\n" +
                                            panel + "}}}",
                                        QVariantMap{{"tools", QVariant::fromValue(tools.get())}});
  }
  void shoot(const QString& name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(name + (dark ? "-dark" : "-light"));
    }
    Theme::instance().setDark(true);
  }
  template <class Condition>
  bool becomes(Condition condition) {
    return ViewDriver::waitFor(condition);
  }
  // Asks the engine and not the tool, which lets a test tell what is merely previewed from what
  // was kept.
  double gainOf(const QString& speaker) { return resultOf(session.engine(me()).getSpeakerGain(speaker)); }
  int angleOf(const QString& speaker) {
    return int(resultOf(session.engine(me()).getSpeakerSpatial(speaker)).angle);
  }
};

// The drag moves only the row of the tool; the engine keeps its 0 until the release and then gets
// the last value. A change to the other speaker arrives in the middle of the drag and must not
// disturb it.
TEST_F(ToolTabs, AFaderIsHeardAtEachStepAndKeptWhenItIsLetGo) {
  open("MixerPanel { mixer: root.tools.mixer }", "MixerHeader { mixer: root.tools.mixer }");
  MixerTool& mixer = *tools->mixer();
  ASSERT_TRUE(becomes([&] { return !mixer.isLoading(); }));
  // Held by reference, so the checks below read the rows as they are at that time.
  const auto& rows = mixer.speakers()->rows();
  ASSERT_EQ(rows.size(), 2);
  EXPECT_EQ(rows[0].name, "Ann Miller");
  EXPECT_EQ(rows[1].name, "Unknown speaker");
  EXPECT_FALSE(mixer.canReset());

  // Until they are laid out they lie over each other.
  ASSERT_TRUE(becomes([&] { return view->item("faderbbbb")->y() > 0; }));
  const QPoint fader = view->middle("faderaaaa");
  // Press, move and release share one height, so the drag is purely horizontal; 60 to the left
  // turns the speaker down.
  view->press({fader.x(), fader.y() + 18});
  view->hover(QPoint{fader.x() - 60, fader.y() + 18});
  ASSERT_TRUE(becomes([&] { return mixer.canReset(); }));
  const double moved = rows[0].gainDb;
  EXPECT_LT(moved, 0);
  EXPECT_EQ(gainOf("aaaa"), 0);
  // Somebody else changes the mix meanwhile: the fader stays in the hand.
  resultOf(editing->levels().setSpeakerGain(me(), "bbbb", {-3}));
  EXPECT_TRUE(becomes([&] { return rows[1].gainDb == -3; }));
  EXPECT_EQ(rows[0].gainDb, moved);
  view->release({fader.x() - 60, fader.y() + 18});
  EXPECT_TRUE(becomes([&] { return gainOf("aaaa") == moved; }));
  shoot("mixer");
  // Resetting covers both speakers, also the one whose gain was set outside the panel.
  view->click("resetPanel");
  EXPECT_TRUE(becomes([&] { return !mixer.canReset() && gainOf("aaaa") == 0 && gainOf("bbbb") == 0; }));
}

TEST_F(ToolTabs, AFaderThatIsLetGoWhileTheEditorIsBusyGoesBack) {
  open("MixerPanel { mixer: root.tools.mixer }");
  MixerTool& mixer = *tools->mixer();
  ASSERT_TRUE(becomes([&] { return !mixer.isLoading(); }));
  mixer.previewGain("aaaa", -12);
  // The mark lasts until the end of the test, so the commit below meets a busy session. It is
  // refused, and the row has to fall back from -12 to the 0 that the engine still has.
  const BusyMark busy = session.busy().mark(BusyReason::pasting);
  mixer.commitGain("aaaa", -12);
  EXPECT_TRUE(becomes([&] { return mixer.speakers()->rows()[0].gainDb == 0; }));
  EXPECT_EQ(gainOf("aaaa"), 0);
}

TEST_F(ToolTabs, TheMixerTellsWhatTheWholeMixIsTurnedByAndPutsItBack) {
  // The mix is turned down before the panel opens, so the text has to come from what is already
  // set and not from a change that the panel sees.
  resultOf(editing->levels().setMasterGain(me(), {-3}));
  open("MixerPanel { mixer: root.tools.mixer }", "MixerHeader { mixer: root.tools.mixer }");
  const auto text = [&] { return view->item("masterText")->property("text").toString(); };
  ASSERT_TRUE(becomes([&] { return text() == "The whole mix is 3.0 dB quieter."; }));
  shoot("mixer-master");
  resultOf(editing->levels().setSpeakerGain(me(), "aaaa", {-6}));
  view->click("resetPanel");
  // The cut follows without waiting for the reset, so the two come close behind each other. The
  // undos below show that they stayed separate steps.
  const auto cut = resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  EXPECT_TRUE(becomes([&] { return text().isEmpty() && !tools->mixer()->canReset(); }));
  EXPECT_EQ(resultOf(session.engine(me()).getMasterGainDb()), 0);
  resultOf(session.queue().finished());

  // That is one step, and nothing else is a part of it.
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  // `this->` is needed because the lambda `text` above hides the method of the fixture.
  const auto isCut = [&] { return !this->text().contains("w1"); };
  // The first undo brings back the word and leaves the reset alone. The second brings back both
  // gains at once, -6 for the speaker and -3 for the whole mix.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_TRUE(!isCut() && gainOf("aaaa") == 0);
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_TRUE(gainOf("aaaa") == -6 && resultOf(session.engine(me()).getMasterGainDb()) == -3);
}

TEST_F(ToolTabs, WhoWasMovedStaysThereWhenTheTabIsLeftAtOnce) {
  open("SpatialPanel { places: root.tools.places }");
  SpatialTool& places = *tools->places();
  ASSERT_TRUE(becomes([&] { return !places.isLoading(); }));
  // Sets a place past the panel. It makes a reset possible but doesn't turn the spatial sound on;
  // only the move below does that.
  resultOf(editing->levels().setSpeakerSpatial(me(), "bbbb", 15));
  ASSERT_TRUE(becomes([&] { return places.canReset(); }));
  EXPECT_FALSE(state().sound.effects.spatialEnabled) << "looking changes nothing";

  places.move("aaaa", -30);
  places.move("aaaa", -45);
  EXPECT_TRUE(becomes([&] { return state().sound.effects.spatialEnabled; }));
  // The clock of the test stands still, so the rest after which places are kept can't have passed,
  // and the engine still has the old angle.
  EXPECT_EQ(angleOf("aaaa"), 0);
  shoot("spatial");
  // Closing the view is all that happens here, so it must be what sends the last place, -45,
  // without the usual wait.
  view.reset();
  EXPECT_TRUE(becomes([&] { return angleOf("aaaa") == -45; }));
  // The two moves and the switch that came with them are a single step, so one undo takes back the
  // angle and turns the spatial sound off.
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(angleOf("aaaa"), 0);
  EXPECT_FALSE(state().sound.effects.spatialEnabled);
}

TEST_F(ToolTabs, PlacesAreKeptOnceTheyRestAndBeforeACompositionIsLeft) {
  Levels& levels = editing->levels();
  // A place is kept after 350 ms of rest, and each move starts the wait anew. The second move
  // comes after 349 ms; 349 ms later nothing is kept although 698 ms have passed, and one more
  // millisecond completes the rest.
  levels.moveSpeaker(me(), "aaaa", 30);
  clock.advance(349ms);
  levels.moveSpeaker(me(), "aaaa", 45);
  clock.advance(349ms);
  EXPECT_EQ(angleOf("aaaa"), 0);
  clock.advance(1ms);
  EXPECT_TRUE(becomes([&] { return angleOf("aaaa") == 45; }));
  levels.moveSpeaker(me(), "aaaa", 0);
  // No time passes after the last move, so the flush itself has to keep the place instead of
  // leaving it to the timer.
  resultOf(editing->effects().flushMixSettings(me()));
  EXPECT_EQ(angleOf("aaaa"), 0);

  // Who looks meanwhile takes nobody back.
  QList<int> shown;
  const auto listener = levels.speakerAngle("aaaa").listen([&](int angle) { shown << angle; });
  levels.moveSpeaker(me(), "aaaa", 30);
  // Started but not yet awaited, so the read on the next line still gets the old 0 from the
  // engine. That 0 must not reach the listener, which hears 30 once and nothing else.
  auto kept = levels.keepPlaces(me());
  EXPECT_EQ(resultOf(levels.getSpeakerSpatial(me(), "aaaa")), 0);
  resultOf(std::move(kept));
  EXPECT_EQ(shown, QList{30});
}

TEST_F(ToolTabs, TheEffectsGetTheNewestAmountOnceTheyAreOn) {
  open("VelmorPanel { tools: root.tools }", "VelmorHeader { tools: root.tools }");
  // Sets the effects up first; where that fails, the rest of the test would have nothing to turn.
  ASSERT_TRUE(resultOf(editing->effects().retryEffectsSetup(me())));
  VelmorTool& velmor = *tools->velmor();
  EXPECT_FALSE(velmor.canReset());
  // Three amounts without a pause between them. The tool shows the last one at once, while the
  // state gets there later and must not stop at 0.1 or 0.2.
  for (const double amount : {0.1, 0.2, 0.3}) velmor.turnSublift(amount);
  EXPECT_EQ(velmor.sublift().value, 0.3);
  const EffectsState& effects = state().sound.effects;
  EXPECT_TRUE(becomes([&] { return effects.subliftAmount == 0.3; }));
  EXPECT_TRUE(effects.velmorEnabled && effects.dravelorEnabled);
  view->click("autoEnhance");
  EXPECT_TRUE(becomes([&] { return velmor.isAutomatic(); }));
  shoot("velmor");
  view->click("autoEnhance");
  // Leaving the automatic setting brings back the 0.3 that was turned by hand before it, and the
  // exciter, which nobody had turned, goes back to 0.
  EXPECT_TRUE(becomes([&] { return effects.subliftAmount == 0.3 && effects.exciterAmount == 0; }));
  // With the only amount at 0, both effects have to go off and not just fall silent. The second
  // round through the automatic setting starts from there and has to end there.
  velmor.turnSublift(0);
  EXPECT_TRUE(becomes([&] { return !effects.velmorEnabled && !effects.dravelorEnabled; }));
  view->click("autoEnhance");
  ASSERT_TRUE(becomes([&] { return effects.dravelorAmount > 0 && velmor.isAutomatic(); }));
  view->click("autoEnhance");
  EXPECT_TRUE(becomes([&] { return !effects.velmorEnabled && !effects.dravelorEnabled; }))
      << "they colour the sound at 0 %, too";
}

// A turn is a press, two moves and a release. However many amounts reach the engine in between,
// the history gets one step for each turn.
TEST_F(ToolTabs, WhatAHandTurnsUntilItLetsGoIsOneStep) {
  open("VelmorPanel { tools: root.tools }", "VelmorHeader { tools: root.tools }");
  ASSERT_TRUE(resultOf(editing->effects().retryEffectsSetup(me())));
  const EffectsState& effects = state().sound.effects;
  const QPoint knob = view->item("sublift")->mapToScene({36, 36}).toPoint();
  const auto turn = [&](double amount) {
    view->press(knob);
    for (const int moved : {10, 20}) {
      view->hover(QPoint(knob.x() + moved, knob.y()));
      // The drag adds about 0.1 over its 20 pixels. The limits lie a little below that: in the
      // first turn 0.04 after 10 pixels and 0.08 after 20, in the second 0.14 and 0.18.
      EXPECT_TRUE(becomes([&] { return effects.subliftAmount > amount - 0.1 + moved * 0.004; }));
      // Time passes and the queue runs empty after each move, so the moves can't become one step
      // just because they came close together.
      clock.advance(50ms);
      resultOf(session.queue().finished());
    }
    view->release({knob.x() + 20, knob.y()});
  };
  const auto undo = [&] { return resultOf(editing->undoRedo().undoLastEdit(me())); };
  turn(0.1);
  turn(0.2);
  view->click("autoEnhance");
  ASSERT_TRUE(becomes([&] { return tools->velmor()->isAutomatic(); }));
  // The history holds three steps: to 0.1, to 0.2 and the automatic setting. The undos lead back
  // over 0.2 and 0.1 to 0 with both effects off, and a fourth finds nothing.
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_FLOAT_EQ(float(effects.subliftAmount), 0.2f);
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_FLOAT_EQ(float(effects.subliftAmount), 0.1f);
  EXPECT_EQ(undo(), EditResult::Applied);
  EXPECT_EQ(effects.subliftAmount, 0);
  EXPECT_FALSE(effects.velmorEnabled || effects.dravelorEnabled);
  EXPECT_EQ(undo(), EditResult::NothingToDo);
  // Redoing the same three steps ends at the automatic setting, so that was recorded along with
  // its amounts.
  for (int i = 0; i < 3; ++i) resultOf(editing->undoRedo().redoLastEdit(me()));
  EXPECT_TRUE(tools->velmor()->isAutomatic());
}

TEST_F(ToolTabs, TheEffectsStayOnWithoutAutoWhereTheyWereOnBefore) {
  open("VelmorPanel { tools: root.tools }", "VelmorHeader { tools: root.tools }");
  ASSERT_TRUE(resultOf(editing->effects().retryEffectsSetup(me())));
  const EffectsState& effects = state().sound.effects;
  // One effect is switched on by hand before the automatic setting comes. When that is left again,
  // the amount goes back to 0 and the other effect goes off, but this switch has to stay.
  resultOf(editing->effects().setDravelorEnabled(me(), true));
  view->click("autoEnhance");
  ASSERT_TRUE(becomes([&] { return tools->velmor()->isAutomatic(); }));
  view->click("autoEnhance");
  EXPECT_TRUE(becomes([&] { return effects.dravelorAmount == 0 && !effects.velmorEnabled; }));
  EXPECT_TRUE(effects.dravelorEnabled);
}

TEST_F(ToolTabs, MacrosAreLockedWhileTheEffectsAreMissing) {
  // The reason in the state is what locks the panel. A click on the gate gives one notice and
  // turns nothing; trying again clears the reason and opens the panel.
  session.update([](TranscriptEditState& next) { next.sound.effects.effectsUnavailableReason = "gone"; });
  open("VelmorPanel { tools: root.tools }", "VelmorHeader { tools: root.tools }");
  view->click("lockedGate");
  EXPECT_EQ(notices().size(), 1);
  EXPECT_EQ(tools->velmor()->sublift().value, 0);
  shoot("velmor-locked");
  view->click("retryEffects");
  EXPECT_TRUE(becomes([&] { return !tools->areEffectsUnavailable(); }));
}

TEST_F(ToolTabs, APauseRuleTellsWhatItWouldDoAndWhatElseToTry) {
  open("RepairPanel { tools: root.tools }");
  PauseRuleTool& pauses = *tools->pauses();
  ASSERT_TRUE(becomes([&] { return pauses.foundNone(); }));
  shoot("repair");
  // `threshold` and `amount` count presses of the steppers and aren't seconds. From 1.0 s, four
  // presses down give 0.6 s, so one is worth 0.1 s; 99 presses up stop at 5.0 s. Where nothing
  // follows the comma, no other threshold is suggested.
  const struct {
    int threshold, amount;
    bool byPercent;
    const char* tells;
  } cases[] = {{0, 0, false, "No pauses over 1.0 s, Try 0.5 s"},
               {-4, 0, false, "No pauses over 0.6 s, Try 0.5 s"},
               {0, 15, false, "No pauses over 2.0 s, "},
               {-9, 0, true, "No long pauses, "},
               {99, 0, true, "No pauses over 5.0 s, Try 2.5 s"}};
  for (const auto& [threshold, amount, byPercent, tells] : cases) {
    // Ending and beginning the showing puts the rule back to its start. Without it the presses of
    // one case would add to those of the case before.
    pauses.endShowing();
    pauses.beginShowing();
    pauses.setByPercent(byPercent);
    for (int i = 0; i < std::abs(threshold); ++i) pauses.stepThreshold(threshold < 0 ? -1 : 1);
    for (int i = 0; i < amount; ++i) pauses.stepAmount(1);
    EXPECT_EQ(pauses.foundNoneText() + ", " + pauses.suggestionText(), tells);
  }
  // The last case left the threshold at its upper end, so there is no further step up.
  EXPECT_FALSE(pauses.canRaiseThreshold());
}

struct ToolsOverAScript : ScriptedRecording {};

TEST_F(ToolsOverAScript, AreToldWhereTheyAreLeft) {
  // The scripted answer captures this by reference, so a new number takes effect with the next
  // question to the engine.
  int sounding = 0;
  engine.on<editor_operation::executeAssistantTool>([&](Project&, const QString&) {
    const Json found = {{"pause_count", 0}, {"removed_ms", 0}, {"sounding_count", sounding}};
    return QString::fromUtf8(toJsonText({{"result", found}}));
  });
  PauseRuleTool rule(editing);
  ViewDriver view(R"(import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
Item {
    property PauseRuleTool rule
    width: 393; height: 240
    PauseRuleSection { width: parent.width; rule: parent.rule }
})",
                  {{"rule", QVariant::fromValue(&rule)}});
  // None, one and several, as the wording differs for each: "1 pause" but "3 pauses", and another
  // reason once something is left.
  for (const auto& [left, found, title, reason] :
       {std::tuple(0, "None found", "No pauses over 1.0 s", "Your pacing is already tight."),
        {1, "1 left", "Left 1 pause over 1.0 s", "Something is heard there."},
        {3, "3 left", "Left 3 pauses over 1.0 s", "Something is heard there."}}) {
    sounding = left;
    // The refresh makes the rule ask again; changing `sounding` alone would tell it nothing.
    resultOf(session.refresh(me()));
    EXPECT_TRUE(ViewDriver::waitFor([&] { return rule.foundText() == found && view.find("pausesNone"); }));
    EXPECT_EQ(view.item("pausesNone")->property("text"), title);
    EXPECT_EQ(view.item("pausesNoneReason")->property("text"), reason);
  }
}

TEST_F(ToolsOverAScript, WhoSeparatesNoiseIsToldWhyThereIsNone) {
  // False in the first round and true from the end of that round on. The same click thus finds no
  // noise both times, first without music and then with one clip of it, and has to give a
  // different reason.
  bool hasMusic = false;
  engine.on<editor_operation::hasBackgroundNoise>([](Project&) { return false; });
  engine.on<editor_operation::awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
  // Both separations answer that they authored nothing, so the section has to explain itself
  // instead of showing a result.
  engine.on<editor_operation::authorMusicSeparation>(
      [](Project&, quint64, quint64) { return AuthoringResult{0}; });
  engine.on<editor_operation::authorNoiseSeparation>(
      [](Project&, quint64, quint64) { return AuthoringResult{0}; });
  engine.on<editor_operation::getClipGainDb>([](Project&, const QString&) { return 0.0; });
  engine.on<editor_operation::getMusicClips>([&](Project&) {
    WireList<ApiSeparatedMusicClip> clips;
    if (hasMusic) clips.append(ApiSeparatedMusicClip());
    return clips;
  });
  resultOf(session.refresh(me()));
  RepairTool repair(editing);
  ViewDriver view(R"(import QtQuick
import Orvo.AppSoundTools
import Orvo.EditorTools
import Orvo.Kit
Rectangle {
    color: Theme.panelBg
    property RepairTool repair
    width: 345; height: 400
    BackgroundNoiseSection { width: parent.width; repair: parent.repair }
})",
                  {{"repair", QVariant::fromValue(&repair)}});
  const auto hint = [&] { return view.item("effects.background_noise_hint")->property("text").toString(); };
  ASSERT_TRUE(
      ViewDriver::waitFor([&] { return view.item("effects.reduce_background_noise_button")->y() > 0; }));
  // Taken before any hint is shown and compared after each click, so a hint that pushed the button
  // away would fail the test.
  const QPoint button = view.middle("effects.reduce_background_noise_button");
  for (const char* told : {"No background noise was found that anybody would hear.",
                           "The level of the music sets that of the noise, too."}) {
    view.click("effects.reduce_background_noise_button");
    EXPECT_TRUE(ViewDriver::waitFor([&] { return hint() == told; })) << hint().toStdString();
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view.shoot(QStringLiteral("noise-none%1%2").arg(hasMusic).arg(dark));
    }
    EXPECT_EQ(view.middle("effects.reduce_background_noise_button"), button) << "it stays under the hand";
    hasMusic = true;
    resultOf(session.refresh(me()));
  }
}

TEST_F(ToolTabs, BreathsBeginWithAReductionThatIsHeard) {
  const BreathTool& breaths = *tools->breaths();
  // Nothing was chosen in this recording, so these are the values that a first use starts from.
  EXPECT_EQ(breaths.reductionDb(), 9);
  EXPECT_EQ(breaths.sensitivityPercent(), 50);
}

// Ten breaths with confidences from 0.0 to 0.9, the last one selected, written into the state
// before the panel opens. No scan has to run, and the panel starts with its detailed settings in
// use.
struct FoundBreaths : ToolTabs {
  void SetUp() override {
    ToolTabs::SetUp();
    session.update([](TranscriptEditState& next) {
      next.sound.background.hasBackgroundNoise = true;
      next.sound.background.backgroundNoiseGlobalDb = -80;
      next.sound.treatments.wordVolumeCorrectionEnabled = true;
      next.sound.treatments.wordVolumeCorrectionAmount = 0.4;
      BreathState& breaths = next.sound.breaths;
      for (int i = 0; i < 10; ++i) {
        BreathOccurrence breath;
        breath.eventId = QString::number(i);
        breath.review = QStringLiteral("likely");
        breath.gated = breath.canReduce = true;
        breath.confidence = float(i) / 10;
        breaths.breaths << breath;
      }
      breaths.selectedBreath = breaths.breaths.last();
      breaths.breathScanCompleted = true;
      breaths.breathPreset = {BreathReductionLevel::Custom, -12, 0.5};
    });
    open("RepairPanel { tools: root.tools }");
  }
};

TEST_F(FoundBreaths, AreReachedByTheSensitivityThatIsChosen) {
  BreathTool& breaths = *tools->breaths();
  // The preset holds the reduction as -12, and the tool tells it as a positive 12.
  EXPECT_EQ(breaths.reductionDb(), 12);
  EXPECT_EQ(breaths.sensitivityPercent(), 50);
  // The confidences lie a tenth apart, so each 10 % of sensitivity is worth one breath: 50 %
  // reaches five of the ten, and 10 % further down just one.
  EXPECT_EQ(breaths.reached(), 5);
  EXPECT_EQ(breaths.currentIndex(), 9);
  // The selected breath is the last, at index 9 of ten, so there is a way back but none forward.
  EXPECT_FALSE(view->item("breaths.next")->property("usable").toBool());
  EXPECT_TRUE(view->item("breaths.previous")->property("usable").toBool());
  EXPECT_EQ(view->item("effects.word_volume_correction_amount")->property("value"), 40);
  shoot("repair-advanced");
  breaths.previewSensitivity(10);
  EXPECT_EQ(breaths.reached(), 1);
  // Another list while the slider is in the hand changes nothing about it.
  session.update([](TranscriptEditState& next) { next.sound.breaths.breaths.removeFirst(); });
  EXPECT_EQ(breaths.sensitivityPercent(), 10);
}

TEST_F(FoundBreaths, KeepTheSettingsOpenThatWereOpened) {
  const auto shown = [&] {
    return QVariantList{view->item("breaths.custom_toggle")->property("value"),
                        view->item("effects.word_volume_correction_custom")->property("value")};
  };
  const QVariantList opened = shown();
  // Takes away what had opened both settings: the custom preset and the correction of the word
  // volume. The toggles must stay as they were, or controls would vanish under the hand.
  session.update([](TranscriptEditState& next) {
    next.sound.breaths.breathPreset = {};
    next.sound.treatments.wordVolumeCorrectionEnabled = false;
  });
  EXPECT_EQ(shown(), opened);
}

TEST_F(FoundBreaths, MoveNothingBelowThemWhateverTheScanTells) {
  // This toggle lies below the breaths, so its height in the window shows whether the section
  // above has grown or shrunk.
  const auto plosives = [&] { return view->item("effects.plosive_repair_toggle")->mapToScene({}).y(); };
  const double before = plosives();
  const auto stays = [&](const char* state) { EXPECT_EQ(plosives(), before) << state; };
  {
    // The mark ends with the block, so the states after it are shown without a running scan.
    const BusyMark busy = session.busy().mark(BusyReason::scanningBreaths);
    ASSERT_TRUE(becomes([&] { return view->find("breaths.cancel_scan"); }));
    stays("scanning");
  }
  const auto show = [&](const char* state, const std::function<void(BreathState&)>& change) {
    session.update([&](TranscriptEditState& next) { change(next.sound.breaths); });
    view->window().grabWindow();  // Columns place their items with the next frame.
    stays(state);
  };
  show("cancelled", [](BreathState& breaths) { breaths.breathScanCancelled = true; });
  show("found none", [](BreathState& breaths) {
    // Each change builds on the state that the one before left, so the cancellation has to be
    // taken back before an empty result can be shown.
    breaths.breathScanCancelled = false;
    breaths.breaths.clear();
  });
  show("failed", [](BreathState& breaths) {
    breaths.breathError = "The breaths of this recording couldn't be found: the model is missing.";
    breaths.breathScanFailed = true;
  });
  shoot("repair-failed");
}

TEST_F(FoundBreaths, LeaveRoomForAnErrorThatIsLong) {
  session.update([](TranscriptEditState& next) {
    next.sound.breaths.breathError =
        "Could not preview this breath: the sound that it lies in is still on its way to this computer. Try "
        "again in a moment, or open the recording anew.";
  });
  view->window().grabWindow();
  const QQuickItem* message = view->item("breaths.message");
  // The whole text has to be readable. A message that is cut short would keep its room just as
  // well, and the positions alone wouldn't show it.
  EXPECT_FALSE(message->property("truncated").toBool());
  // Compares the lower edge of one item with the upper edge of the next: the message ends above
  // the buttons, and the buttons end above the following section.
  EXPECT_LT(message->mapToScene({0, message->height()}).y(), view->item("breaths.next")->mapToScene({}).y());
  const QQuickItem* next = view->item("breaths.next");
  EXPECT_LT(next->mapToScene({0, next->height()}).y(),
            view->item("effects.plosive_repair_toggle")->mapToScene({}).y());
  shoot("repair-error");
}

TEST_F(FoundBreaths, AreOnlyCancelledWhileTheyAreLookedFor) {
  const BusyMark busy = session.busy().mark(BusyReason::scanningBreaths);
  // The fraction is shown as a whole percentage, and 65 seconds are split into 1 minute and 5
  // seconds.
  editing->breaths().scanProgress().set({.fraction = 0.4, .elapsedSeconds = 3, .remainingSeconds = 65});
  ASSERT_TRUE(becomes([&] { return view->find("breaths.cancel_scan"); }));
  const auto text = [&](const char* item) { return view->item(item)->property("text").toString(); };
  EXPECT_EQ(text("breaths.scan_percent"), "40%");
  EXPECT_EQ(text("breaths.scan_remaining"), "About 1m 5s remaining");
  EXPECT_TRUE(view->item("breaths.cancel_scan")->property("usable").toBool());
  // The controls that depend on the result are locked during the scan, and so is the word volume,
  // which has nothing to do with breaths.
  EXPECT_FALSE(view->item("breaths.custom_sensitivity")->isEnabled());
  EXPECT_FALSE(view->item("effects.word_volume_correction_amount")->isEnabled());
  shoot("repair-scan");
  // The busy mark still stands, but at 0.98 the scan is as good as done: the button stays in its
  // place, says so and can't be used any more.
  editing->breaths().scanProgress().set({.fraction = 0.98});
  EXPECT_EQ(view->item("breaths.cancel_scan")->property("label"), "Finalizing…");
  EXPECT_FALSE(view->item("breaths.cancel_scan")->property("usable").toBool());
}

}  // namespace
