#include "testing/test_clock.h"
#include "testing/view_driver.h"
#include "ui_kit/views/editor/frame/meter/output_meter.h"
#include "ui_kit/views/editor/frame/sync/sync_indicator_state.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"

using namespace std::chrono_literals;

TEST(SyncStatusTest, AnEditIsSavingForSixSecondsAfterItsSave) {
  TestClock clock;
  FakeSyncSource source;
  SyncIndicatorState status(clock);
  status.setSource(&source);
  const auto set = [&](bool& flag, bool value, auto signal) {
    flag = value;
    Q_EMIT(source.*signal)();
  };
  set(source.unsaved, true, &SyncSource::unsavedChanged);
  EXPECT_EQ(status.visual(), SyncVisual::Pending);
  set(source.unsaved, false, &SyncSource::unsavedChanged);
  EXPECT_EQ(status.visual(), SyncVisual::Active);
  clock.advance(5999ms);
  EXPECT_EQ(status.visual(), SyncVisual::Active);
  clock.advance(1ms);
  EXPECT_EQ(status.visual(), SyncVisual::Saved);
  set(source.unsaved, true, &SyncSource::unsavedChanged);
  set(source.online, false, &SyncSource::onlineChanged);
  EXPECT_EQ(status.visual(), SyncVisual::Offline);
}

TEST(SyncStatusTest, WhenItWasLastSavedIsWhenNothingWaitedAnyMore) {
  TestClock clock(QDateTime(QDate(2026, 3, 5), QTime(15, 41)));
  FakeSyncSource source;
  SyncIndicatorState status(clock);
  status.setSource(&source);
  const auto upload = [&](int left) {
    source.uploading = true;
    Q_EMIT source.uploadingChanged();
    source.waiting = left;
    source.uploading = false;
    Q_EMIT source.uploadingChanged();
  };
  const auto goOffline = [&] {
    source.online = false;
    Q_EMIT source.onlineChanged();
  };
  const QString plain = "Edits will be saved when internet is restored.";
  upload(2);  // It failed half way.
  goOffline();
  EXPECT_EQ(status.tooltip(), plain);
  source.online = true;
  Q_EMIT source.onlineChanged();
  upload(0);
  source.waiting = 1;
  goOffline();
  EXPECT_EQ(status.tooltip(), plain + " Last saved: Today, 03:41 PM");
  clock.advance(std::chrono::hours(9));
  EXPECT_EQ(status.tooltip(), plain + " Last saved: Yesterday, 03:41 PM");
  clock.advance(std::chrono::hours(48));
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
  EXPECT_EQ(meter.right(), 1);
  EXPECT_EQ(meter.shortTerm(), "−23.5");
  source.reading->clipped = false;
  clock.advance(16ms);
  meter.setPlaying(false);
  EXPECT_EQ(meter.left(), 0);
  EXPECT_TRUE(meter.isClipped());
  meter.clearClip();
  EXPECT_FALSE(meter.isClipped());
}

TEST(OutputMeterTest, WritesLoudnessAsPeopleReadIt) {
  EXPECT_EQ(OutputMeter::formatLufs({}), "—");
  EXPECT_EQ(OutputMeter::formatLufs(-0.04), "0.0");
  EXPECT_EQ(OutputMeter::formatLufs(3), "3.0");
}

TEST(EditorTabsTest, TheChosenTileCollapsesTheRailAndAnotherOneOpensIt) {
  ViewDriver view(R"(import QtQuick
import Orvo.EditorFrame
Item {
    width: 500; height: 600
    EditorTabs {
        objectName: "tabs"
        anchors.right: parent.right
        height: parent.height
        initialTabId: "first"
        EditorTab {
            tabId: "first"; label: "First"; icon: "plus"; keepAlive: true
            TextInput { objectName: "draft"; width: 100 }
        }
        EditorTab { tabId: "unbuilt"; label: "Unbuilt"; icon: "plus" }
        EditorTab { tabId: "second"; label: "Second"; icon: "plus"; Text { objectName: "other"; text: "x" } }
    }
})");
  QQuickItem* tabs = view.item("tabs");
  const auto shown = [&] { return tabs->property("visibleTabId").toString(); };
  EXPECT_EQ(shown(), "first");
  EXPECT_FALSE(view.find("editor_rail_tile_unbuilt"));
  view.item("draft")->setProperty("text", "kept");
  view.click("editor_rail_tile_first");
  EXPECT_EQ(shown(), "");
  EXPECT_TRUE(view.waitFor([&] { return tabs->width() == 56; }));
  view.click("editor_rail_tile_second");
  EXPECT_EQ(shown(), "second");
  EXPECT_TRUE(view.find("other"));
  EXPECT_EQ(view.item("draft")->property("text"), "kept");
  view.click("editor_rail_tile_first");
  EXPECT_TRUE(view.waitFor([&] { return !view.find("other"); }));
}
