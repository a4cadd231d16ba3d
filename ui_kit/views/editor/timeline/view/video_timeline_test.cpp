#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/timeline/fake_timeline.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

namespace {

TimeRange range(double start, double end) { return {Seconds(start), Seconds(end)}; }

}  // namespace

// Two minutes at ten pixels a second: a second lies at 41 + 10 times itself.
struct VideoTimelineTest : testing::Test {
  FakeTimeline application;
  EditorScrollSync sync;
  std::unique_ptr<ViewDriver> view;

  VideoTimelineTest() {
    application.speak({{"Ann", Seconds(40)}, {"Bob", Seconds(30)}, {"Ann", Seconds(50)}});
    application.clips.background = {{"tune", range(10, 30), range(0, 20)}, {"end", range(32, 40), range(0, 8)}};
    view = std::make_unique<ViewDriver>(R"(
      import QtQuick
      import Orvo.Kit
      import Orvo.EditorTimeline
      import Orvo.EditorModel
      Rectangle {
        id: root
        required property TimelineDelegate timeline
        required property EditorScrollSync sync
        color: Theme.bg0
        VideoTimeline {
          objectName: "timeline"
          y: 150; width: root.width
          timeline: root.timeline; scrollSync: root.sync
          pixelsPerSecond: 10
          onZoomIn: pixelsPerSecond *= 1.25
          onZoomOut: pixelsPerSecond *= 0.8
        }
      })",
                                        QVariantMap{{"timeline", QVariant::fromValue<TimelineDelegate*>(&application)},
                                                    {"sync", QVariant::fromValue(&sync)}},
                                        QSize(1000, 400));
  }
  VideoTimelineArea* timeline() const { return qobject_cast<VideoTimelineArea*>(view->item("timeline")); }
  /// The middle of a lane at this time.
  QPoint at(double seconds, TimelineLane lane) const {
    const auto& shown = timeline()->geometry();
    const auto band = shown.band(lane);
    return QPointF(shown.xOf(Seconds(seconds)), 150 + band.top + band.height / 2).toPoint();
  }
  QStringList told() { return application.log.take(); }
};

TEST_F(VideoTimelineTest, Shoots) {
  Theme::instance().setDark(true);
  application.clips.separated = {{"m", range(50, 60)}, {"n", range(60, 80), true}};
  application.adjustments = {{"q", range(65, 70), {-12}}};
  application.noise = true;
  Q_EMIT application.dataChanged();
  view->shoot("timeline-dark");
  Theme::instance().setDark(false);
  view->hover(at(20, TimelineLane::Media));
  view->shoot("timeline-light");
}

TEST_F(VideoTimelineTest, AClickSeeksAndADragChoosesARange) {
  view->click(at(20, TimelineLane::Media));
  EXPECT_EQ(told(), QStringList({"seek 20"}));
  view->drag(at(20, TimelineLane::Media), at(30, TimelineLane::Media));
  EXPECT_EQ(application.range.value(), range(20, 30));
}
