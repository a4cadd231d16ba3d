/*
 * Loads small QML scenes through ViewDriver and checks how a smoothed progress value moves and
 * where a status card puts its trailing item.
 */
#include <gtest/gtest.h>

#include <cmath>

#include "testing/view_driver.h"

TEST(SmoothedProgress, RunsBackwardsOnlyWithANewKey) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.ImportProgressViews
    Item {
      id: root
      width: 10; height: 10
      property real value: NaN
      property string key
      readonly property real shown: smoothed.shown
      SmoothedProgress { id: smoothed; objectName: "smoothed"; value: root.value; resetKey: root.key }
    })");
  const auto shownAfter = [&](double value, const char* key) {
    view.root()->setProperty("value", value);
    view.root()->setProperty("key", key);
    const QObject* nextFrame =
        view.root()->findChild<QObject*>("smoothed")->property("nextFrame").value<QObject*>();
    // A new value need not show at once, so `shown` is read only after nextFrame has stopped and
    // pending events are handled.
    view.waitFor([&] { return !nextFrame->property("running").toBool(); });
    QCoreApplication::processEvents();
    return view.root()->property("shown").toDouble();
  };
  EXPECT_TRUE(std::isnan(shownAfter(NAN, "")));
  EXPECT_EQ(shownAfter(0.5, ""), 0.5);
  // Under the same key, neither a lower value nor NaN takes back the 0.5 that is shown. Another
  // key lets it drop to 0.1.
  EXPECT_EQ(shownAfter(0.2, ""), 0.5);
  EXPECT_EQ(shownAfter(NAN, ""), 0.5);
  EXPECT_EQ(shownAfter(0.1, "other"), 0.1);
  // A value above the range still moves gradually and ends at exactly 1.
  EXPECT_LT(shownAfter(7, "other"), 1);
  EXPECT_TRUE(view.waitFor([&] { return view.root()->property("shown") == 1.0; }));
}

TEST(ImportStatusCard, OnlyAPercentageStaysBesideTheTextsOfANarrowCard) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.ImportProgressViews
    Column {
      id: root
      width: 679; height: 400
      component Card: ImportStatusCard { width: parent.width; eyebrow: "e"; title: "t"; description: "d" }
      Card { trailing: Item { objectName: "buttons"; width: 100; height: 32 } }
      Card { trailing: ImportPercent { progress: 0.996 } }
    })");
  // The buttons are 100 wide, so a middle left of 100 means that they sit at the left edge. One
  // more pixel of card width, 680, moves them to the right.
  EXPECT_LT(view.middle("buttons").x(), 100);
  EXPECT_GT(view.middle("percent").x(), 500);
  // 0.996 is rounded, not cut off to 99.
  EXPECT_EQ(view.item("percent")->property("text").toString(), "100%");
  view.root()->setWidth(680);
  EXPECT_GT(view.middle("buttons").x(), 500);
}
