/*
 * Checks the zoom scale, the opening zoom and the steps of wheel and pinch with numbers that can
 * be worked out by hand, including NaN, equal bounds and a length of zero.
 */
#include "ui_kit/views/editor/timeline/zoom/timeline_zoom.h"

#include <gtest/gtest.h>

#include <cmath>

#include "ui_kit/views/editor/timeline/zoom/timeline_wheel.h"

TEST(TimelineZoom, PercentAndPixelsAreInverseOnALogarithmicScale) {
  const TimelineZoomBounds bounds{1, 100}, fixed{120, 120};
  // Half of the way from 1 to 100 is the square root of 100, not 50.
  EXPECT_DOUBLE_EQ(timelinePixelsPerSecondAtPercent(bounds, 50), 10);
  EXPECT_DOUBLE_EQ(timelineZoomPercent(bounds, 10), 50);
  EXPECT_EQ(timelineZoomPercent(bounds, 5000), 100);
  EXPECT_EQ(timelineZoomPercent(bounds, std::nan("")), 0);
  EXPECT_EQ(timelinePixelsPerSecondAtPercent(fixed, 80), 120);
  EXPECT_EQ(timelineZoomPercent(fixed, 120), 0);
}

TEST(TimelineZoom, ARecordingOpensWithItsFirstFiveMinutes) {
  // 1200 pixels over 60 seconds make 20; the two hours below count as 300 seconds and make 4.
  EXPECT_EQ(initialTimelineZoom({1, 100}, 60, 1200), 20);
  EXPECT_EQ(initialTimelineZoom({0.5, 100}, 7200, 1200), 4);
  EXPECT_EQ(initialTimelineZoom({1, 100}, 0, 1200), 1);
}

TEST(TimelineWheel, TellsZoomingFromPanningAndScrolling) {
  using enum TimelineWheelAction;
  // An angle of 120 comes out as 100 pixels with its sign turned, and the larger axis gives the
  // delta.
  const struct {
    QPoint angle;
    Qt::KeyboardModifiers held;
    TimelineWheelIntent intent;
  } cases[] = {{{0, -120}, Qt::NoModifier, {Scroll, 100}},
               {{-240, 120}, Qt::NoModifier, {Pan, 200}},
               {{0, 120}, Qt::ShiftModifier, {Pan, -100}},
               {{0, 120}, Qt::ControlModifier, {Zoom, -100}},
               {{120, 0}, Qt::ControlModifier, {Pan, -100}},
               {{120, 0}, Qt::AltModifier, {Zoom, -100}},  // As the windowing system delivers it.
               {{0, 120}, Qt::AltModifier, {Pan, -100}}};
  for (const auto& [angle, held, intent] : cases) {
    const QWheelEvent event({}, {}, {}, angle, Qt::NoButton, held, Qt::NoScrollPhase, false);
    EXPECT_EQ(timelineWheelIntent(event), intent) << angle.x() << "," << angle.y() << " with " << held;
  }
}

TEST(TimelineWheel, AGestureStepsAtOnceAndThenEveryFortyPixels) {
  TimelineWheelZoom zoom;
  const auto at = [&](int milliseconds, double delta) {
    return zoom.update(Milliseconds(milliseconds), delta);
  };
  std::vector<int> steps;
  for (int i = 0; i < 5; i++) steps.push_back(at(i * 20, 10));
  // The first movement steps, and the next four add up to 40.
  EXPECT_EQ(steps, std::vector({-1, 0, 0, 0, -1}));
  EXPECT_EQ(at(100, -1), 1);  // It turned back.
  // Exactly 150 milliseconds are no pause yet; the 151 before the next call are.
  EXPECT_EQ(at(250, -1), 0);
  EXPECT_EQ(at(401, -1), 1);  // It had paused.
}

TEST(TimelineWheel, APinchStepsForEachFactorOfOneAndAQuarter) {
  TimelinePinchZoom pinch;
  std::vector<int> steps;
  for (const double scale : {1.1, 1.2, 1.3, 1.5, 1.6, 0.0, 1.2}) steps.push_back(pinch.update(scale));
  // Steps in come past 1.25 and 1.5625. The 0.0 is ignored, and 1.2 is below 1.5625 / 1.25 = 1.25,
  // so it steps out.
  EXPECT_EQ(steps, std::vector({0, 0, 1, 0, 1, 0, -1}));
  pinch.reset();
  EXPECT_EQ(pinch.update(1.2), 0);
}
