#include "ui_kit/views/editor/timeline/clips/clip_drag.h"

#include <gtest/gtest.h>

#include "testing/result_of.h"
#include "ui_kit/views/editor/timeline/testing/fake_timeline.h"

namespace {

TimeRange range(double start, double end) { return {Seconds(start), Seconds(end)}; }

}  // namespace

struct ClipDragTest : testing::Test {
  FakeTimeline application;
  ClipDrag drag{&application};
  ClipDrag::Clips clips = {{"a", range(0, 10), range(5, 15)},
                           {"b", range(12, 20), range(0, 8)},
                           {"c", range(20, 25), range(0, 5)}};

  QStringList after(const QString& clip, ClipDrag::Grip grip, std::vector<double> steps) {
    drag.begin(clip, grip, clips, Seconds(60));
    for (const double step : steps) drag.moveBy(Seconds(step));
    resultOf(drag.commit());
    return application.log.take();
  }
};

TEST_F(ClipDragTest, MovesWhatItPushedInTheOrderInWhichItLies) {
  EXPECT_EQ(after("a", ClipDrag::Grip::Whole, {3, 3}), QStringList({"moveBackgroundClips a 6, b 16, c 24"}));
  EXPECT_EQ(after("c", ClipDrag::Grip::Whole, {500, -2}), QStringList({"moveBackgroundClips c 53"}));
  EXPECT_EQ(after("b", ClipDrag::Grip::Whole, {0}), QStringList());
}

TEST_F(ClipDragTest, TrimsOnlyInwardsAndLeavesATenthOfASecond) {
  EXPECT_EQ(after("a", ClipDrag::Grip::Start, {2}), QStringList({"trimBackgroundClip a 7-15 2"}));
  EXPECT_EQ(after("a", ClipDrag::Grip::End, {-4}), QStringList({"trimBackgroundClip a 5-11 0"}));
  EXPECT_EQ(after("a", ClipDrag::Grip::End, {9}), QStringList({"trimBackgroundClip a 5-15 0"}));
  EXPECT_EQ(after("a", ClipDrag::Grip::Start, {99}), QStringList({"trimBackgroundClip a 14.9-15 9.9"}));
}

TEST_F(ClipDragTest, StaysInARecordingThatGetsShorterMeanwhile) {
  drag.begin("c", ClipDrag::Grip::Whole, clips, Seconds(60));
  drag.moveBy(Seconds(30));
  drag.setClips(clips, Seconds(40));
  drag.moveBy(Seconds(9));
  resultOf(drag.commit());
  EXPECT_EQ(application.log.take(), QStringList({"moveBackgroundClips c 35"}));
}

TEST_F(ClipDragTest, EndsWithoutACallWhenItsClipIsGone) {
  drag.begin("a", ClipDrag::Grip::Whole, clips, Seconds(60));
  drag.moveBy(Seconds(3));
  drag.setClips({clips[1]}, Seconds(60));
  EXPECT_TRUE(drag.preview().isEmpty());
  EXPECT_EQ(resultOf(drag.commit()), EditResult::NothingToDo);
  EXPECT_TRUE(application.log.calls.isEmpty());
}
