/*
 * Checks the time marks of a timeline: the ruler's steps, ticks and labels, the time beside the
 * hover marker, and the collapsed bar. The ruler's arithmetic and picture are checked on a plain
 * object, while the other cases load QML into a ViewDriver, set properties or move the pointer,
 * and compare window grabs or values. Expected positions follow from each case's scale, origin and
 * size, so these change together.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/editor/timeline/markers/collapsed_bar_area.h"
#include "ui_kit/views/editor/timeline/markers/timeline_ruler.h"

TEST(TimelineRuler, LabelsKeepTheirDistanceAtEveryZoom) {
  using Steps = TimelineRuler::Steps;
  EXPECT_EQ(TimelineRuler::tickSteps(128), (Steps{5, 1}));
  // Labels want 128 pixels: at 10 pixels a second that is 12.8 s, and 15 s is the first step that
  // reaches it. At 0.1 it would take 1280 s, more than any step, so the widest is used.
  EXPECT_EQ(TimelineRuler::tickSteps(10), (Steps{15, 3}));
  EXPECT_EQ(TimelineRuler::tickSteps(0.1), (Steps{300, 60}));
  EXPECT_EQ(TimelineRuler::label(4505), "75:05");
}

TEST(TimelineRuler, DrawsTicksBetweenItsLabelsAndNothingPastTheEnd) {
  TimelineRuler ruler;
  ruler.setSize({400, 20});
  ruler.show(20, Seconds(12), 10);
  const QImage picture = ruler.picture(1);
  const auto isDrawn = [&](double second, int y) {
    // The picture begins 24 pixels left of the item and time 0 lies at 10, so second 2 is at 24 +
    // 10 + 40 = 74.
    return qAlpha(picture.pixel(int(24 + 10 + second * 20), y)) > 0;
  };
  EXPECT_TRUE(isDrawn(2, 9));
  EXPECT_TRUE(isDrawn(8, 9));
  EXPECT_FALSE(isDrawn(14, 9));
  // The playhead rests at the start, and the first time stands beside it.
  for (int y = 0; y < 20; y++) EXPECT_FALSE(isDrawn(-0.2, y) || isDrawn(0, y) || isDrawn(0.2, y));
  ruler.show(std::nan(""), Seconds(12), 10);
  QImage nothing = picture;
  nothing.fill(Qt::transparent);
  EXPECT_EQ(ruler.picture(1), nothing);
}

TEST(TimelineRuler, LeavesOutTheLabelsThatAnotherTimeLiesOn) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.EditorTimeline
    Item { TimelineRuler {
      objectName: "ruler"; width: 500; height: 20
      pixelsPerSecond: 20; durationSeconds: 20; originX: 10
    } })",
                  {}, QSize(500, 20));
  QQuickItem* ruler = view.item("ruler");
  const QImage all = view.window().grabWindow();
  // Each lies within one label: the first begins at 17, the one for 10 s is centred on 210, and
  // the last ends at 410 with the recording.
  for (const double label : {28., 210., 400.}) {
    ruler->setProperty("covered", QPointF(label, label + 5));
    EXPECT_NE(view.window().grabWindow(), all) << label;
    // Beside it, and nowhere, as long as a view has no size.
    for (const QPointF free : {QPointF(100, 130), QPointF(qQNaN(), qQNaN())}) {
      ruler->setProperty("covered", free);
      EXPECT_EQ(view.window().grabWindow(), all) << label;
    }
  }
}

TEST(TimelineLineTime, IsReadableUpToTheEndOfTheView) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.EditorTimeline
    Item { TimelineHoverMarker { objectName: "line"; room: 200; height: 50; seconds: 65.4 } })",
                  {}, QSize(200, 60));
  QQuickItem* line = view.item("line");
  for (const double x : {0., 120., 170., 197.}) {
    line->setX(x);
    const auto time = line->property("timeSpan").toPointF();
    EXPECT_TRUE(time.x() >= 0 && time.y() <= 200) << x;
    EXPECT_TRUE(time.x() > x + 3 || time.y() < x) << "the line goes through it at " << x;
  }
}

TEST(CollapsedBar, SeeksWhereItIsPressedAndDragged) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.EditorTimeline
    Item { CollapsedTimelineBar {
      objectName: "bar"; y: 60; width: 212
      property string told
      durationSeconds: 100; positionSeconds: 50
      onSeek: seconds => told += Math.round(seconds) + " "
      onScrubStarted: told += "( "
      onScrubEnded: told += ") "
    } })",
                  {}, QSize(300, 100));
  QQuickItem* bar = view.item("bar");
  view.click(QPoint(3, 68));
  view.drag(QPoint(56, 68), QPoint(256, 68), 2);
  // The press seeks before the scrub starts, so 25 stands outside the brackets. The values fit a
  // track of 200 pixels from x 6: (56 - 6) / 200 * 100 = 25, and 256 is held at the end.
  EXPECT_EQ(bar->property("told"), "0 25 ( 75 100 ) ");

  QTest::mouseMove(&view.window(), QPoint(106, 68));
  const QQuickItem* time = view.item("barTime");
  EXPECT_TRUE(time->isVisible());
  EXPECT_EQ(time->property("text"), "00:50");
  EXPECT_EQ(time->y() + time->height(), 52);

  bar->setProperty("durationSeconds", 0);
  view.click(QPoint(100, 68));
  EXPECT_EQ(bar->property("told"), "0 25 ( 75 100 ) ");
  EXPECT_FALSE(time->isVisible());
}
