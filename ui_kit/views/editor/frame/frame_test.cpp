/*
 * Drives the sync indicator, the output meter and the editor's tab rail through the states that
 * using them brings about. The sync tests flip flags on a fake source and read back the visual or
 * the tooltip; the meter tests feed it prepared readings. Both hand in a test clock, so seconds
 * and days pass by advancing it instead of waiting. The tab test builds a small QML scene, clicks
 * its tiles and polls for what needn't change at once.
 */
#include "testing/spoken_texts.h"
#include "testing/test_clock.h"
#include "testing/view_driver.h"
#include "ui_kit/views/editor/frame/meter/output_meter.h"
#include "ui_kit/views/editor/frame/sync/sync_indicator_state.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"

using namespace std::chrono_literals;

struct SyncStatusTest : testing::Test {
  TestClock clock{QDateTime(QDate(2026, 3, 5), QTime(15, 41))};
  FakeSyncSource source;
  SyncIndicatorState status{clock};

  SyncStatusTest() { status.setSource(&source); }
  // The flag must be a field of `source`: its address picks the signal, and one that is neither
  // `online` nor `unsaved` counts as `uploading`.
  void set(bool& flag, bool value) {
    // Written before the signal, because the indicator's slots read the source again instead of
    // getting the value.
    flag = value;
    Q_EMIT(source.*(&flag == &source.online    ? &SyncSource::onlineChanged
                    : &flag == &source.unsaved ? &SyncSource::unsavedChanged
                                               : &SyncSource::uploadingChanged))();
  }
};

TEST_F(SyncStatusTest, AnEditIsSavingForSixSecondsAfterItsSave) {
  set(source.unsaved, true);
  EXPECT_EQ(status.visual(), SyncVisual::Pending);
  set(source.unsaved, false);
  EXPECT_EQ(status.visual(), SyncVisual::Active);
  clock.advance(5999ms);
  EXPECT_EQ(status.visual(), SyncVisual::Active);
  // Completes the 6000 ms, so the hold ends exactly here.
  clock.advance(1ms);
  EXPECT_EQ(status.visual(), SyncVisual::Saved);
  set(source.unsaved, true);
  set(source.online, false);
  // There is an unsaved edit too, but being offline outranks it.
  EXPECT_EQ(status.visual(), SyncVisual::Offline);
}

TEST_F(SyncStatusTest, NothingIsCalledSavedThatIsNotSent) {
  set(source.online, false);
  set(source.unsaved, true);
  set(source.uploading, true);
  set(source.unsaved, false);
  // Outlasts the six seconds that began when `unsaved` fell, so what shows next comes from the
  // upload alone.
  clock.advance(1h);
  set(source.online, true);
  // The upload still runs, and uploads don't count as saving by default.
  EXPECT_EQ(status.visual(), SyncVisual::Pending);
  set(source.uploading, false);
  EXPECT_EQ(status.visual(), SyncVisual::Saved);
}

TEST_F(SyncStatusTest, WhenItWasLastSavedIsWhenNothingWaitedAnyMore) {
  const QString plain = "Edits will be saved when internet is restored.";
  set(source.uploading, true);
  set(source.online, false);
  // An upload waits, but none has ended yet, so there is no time to name.
  EXPECT_EQ(status.tooltip(), plain);
  set(source.online, true);
  set(source.uploading, false);
  set(source.uploading, true);
  set(source.online, false);
  // The first upload ended online at 15:41, and that is the time kept. The second one only makes
  // the tooltip mention it.
  EXPECT_EQ(status.tooltip(), plain + " Last saved: Today, 03:41 PM");
  // 15:41 plus nine hours is 00:41 on 6 March: another calendar day, though less than 24 hours
  // later.
  clock.advance(9h);
  EXPECT_EQ(status.tooltip(), plain + " Last saved: Yesterday, 03:41 PM");
  // Now it is 8 March, three days on, so the date is written out, day first.
  clock.advance(48h);
  EXPECT_EQ(status.tooltip(), plain + " Last saved: 05/03/2026, 03:41 PM");
}

TEST(OutputMeterTest, StaysMarkedOnceItWasTooLoud) {
  TestClock clock;
  FakeOutputMeterSource source;
  OutputMeter meter(clock);
  meter.setSource(&source);
  clock.advance(100ms);
  EXPECT_TRUE(source.log.calls.isEmpty());  // Nothing is read while nothing plays.
  source.reading = ApiOutputMeter{.left = 0.5, .right = 7, .clipped = true, .shortTermLufs = -23.456};
  meter.setPlaying(true);
  clock.advance(16ms);
  EXPECT_EQ(meter.left(), 0.5);
  // The reading of 7 is clamped to full scale.
  EXPECT_EQ(meter.right(), 1);
  EXPECT_EQ(meter.shortTerm(), "−23.5");
  source.reading->clipped = false;
  // This reading is no longer clipped, yet it must not take the mark away.
  clock.advance(16ms);
  meter.setPlaying(false);
  EXPECT_EQ(meter.left(), 0);
  EXPECT_TRUE(meter.isClipped());
  meter.clearClip();
  EXPECT_FALSE(meter.isClipped());
}

TEST(OutputMeterTest, WritesLoudnessAsPeopleReadIt) {
  EXPECT_EQ(OutputMeter::formatLufs({}), "—");
  // Rounds to zero, which must not carry a minus.
  EXPECT_EQ(OutputMeter::formatLufs(-0.04), "0.0");
  EXPECT_EQ(OutputMeter::formatLufs(3), "3.0");
}

TEST(EditorTabsTest, TheChosenTileCollapsesTheRailAndAnotherOneOpensIt) {
  ViewDriver view(R"(import QtQuick
import Orvo.EditorFrame
Item {
    id: root
    objectName: "root"
    property string firstLabel: "First"
    width: 500; height: 600
    EditorTabs {
        objectName: "tabs"
        anchors.right: parent.right
        height: parent.height
        initialTabId: "first"
        EditorTab {
            tabId: "first"; label: root.firstLabel; icon: "plus"; keepAlive: true
            TextInput { objectName: "draft"; width: 100 }
        }
        EditorTab { tabId: "unbuilt"; label: "Unbuilt"; icon: "plus" }
        EditorTab { tabId: "second"; label: "Second"; icon: "plus"; Text { objectName: "other"; text: "x" } }
    }
})");
  SpokenTexts screenReader;
  QQuickItem* tabs = view.item("tabs");
  const auto shown = [&] { return tabs->property("visibleTabId").toString(); };
  EXPECT_EQ(shown(), "first");
  // A tab without a body gets no tile.
  EXPECT_FALSE(view.find("editor_rail_tile_unbuilt"));
  view.item("draft")->setProperty("text", "kept");
  view.item("root")->setProperty("firstLabel", "Renamed");
  // A new label must not rebuild the panel, or the typed text would be lost.
  EXPECT_EQ(view.item("draft")->property("text"), "kept");
  view.click("editor_rail_tile_first");
  EXPECT_EQ(shown(), "");
  EXPECT_TRUE(view.waitFor([&] { return tabs->width() == 56; }));
  view.click("editor_rail_tile_second");
  EXPECT_EQ(shown(), "second");
  EXPECT_TRUE(view.find("other"));
  // `keepAlive` held the first body through both the closed rail and the second tab.
  EXPECT_EQ(view.item("draft")->property("text"), "kept");
  view.click("editor_rail_tile_first");
  // The second tab lacks `keepAlive`, so its body goes once the first is back.
  EXPECT_TRUE(view.waitFor([&] { return !view.find("other"); }));
  EXPECT_EQ(screenReader.take(), QStringList({"Renamed closed", "Second opened", "Renamed opened"}));
}
