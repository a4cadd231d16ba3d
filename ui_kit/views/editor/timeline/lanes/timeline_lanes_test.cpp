/*
 * Checks the geometry of the timeline, the culling of covered clips, the preview of a dragged
 * clip, and the boxes that ClipLanes makes from clips and noise sections. Most expectations are
 * small sums in seconds or pixels that can be followed by hand. The ClipLanes tests go through its
 * public calls: clips and noise are set first, then the boxes are asked for with a geometry.
 */
#include "ui_kit/views/editor/timeline/lanes/timeline_lanes.h"

#include <gtest/gtest.h>

#include <cmath>

#include "ui_kit/views/editor/timeline/clips/clip_lanes.h"
#include "ui_kit/views/editor/timeline/timeline_geometry.h"

namespace {

TimeRange range(double start, double end) { return {Seconds(start), Seconds(end)}; }

// Lengths 10, 8 and 5, with gaps of 2 and 5 seconds between them. The expected starts of the first
// preview test follow from these numbers.
std::vector<VideoTimelineBackgroundMusicClip> row() {
  return {{"a", range(0, 10)}, {"b", range(12, 20)}, {"c", range(25, 30)}};
}

}  // namespace

// The two extra lanes add 64 pixels to the open height. With progress at 0 the lanes no longer
// count, and 16 pixels remain.
TEST(TimelineGeometry, LanesTakeTheirPlaceFromTheCollapse) {
  TimelineGeometry view{.pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 400};
  EXPECT_EQ(view.height(), 162);
  view.lanes = {.noise = true, .backgroundMusic = true};
  EXPECT_EQ(view.height(), 226);
  EXPECT_EQ(view.band(TimelineLane::Noise).top, 150);
  EXPECT_EQ(view.laneAt(185), TimelineLane::BackgroundMusic);
  view.progress = 0;
  EXPECT_EQ(view.height(), 16);
}

// A time survives the way to a place and back while scrolled, and a place far behind the end gives
// the duration. A zoom that is zero, negative or not finite makes the view empty: places then give
// time zero, and the content is as wide as the viewport.
TEST(TimelineGeometry, APlaceHasATimeOfTheRecording) {
  TimelineGeometry view{
      .pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 400, .scrollOffset = 100};
  EXPECT_EQ(view.timeAt(view.xOf(Seconds(33))), Seconds(33));
  EXPECT_EQ(view.timeAt(9999), Seconds(60));
  EXPECT_EQ(view.furthestOffset(), 257);
  for (const double measure : {0.0, -5.0, std::nan(""), double(INFINITY)}) {
    view.pixelsPerSecond = measure;
    EXPECT_TRUE(view.isEmpty()) << measure;
    EXPECT_EQ(view.timeAt(50), Seconds(0));
    EXPECT_EQ(view.contentWidth(), 400);
  }
}

TEST(ClipCulling, ALongerClipHidesWhatLiesUnderIt) {
  const std::vector<TimelineLaneClip> clips = {
      {"short", range(5, 6)}, {"long", range(0, 10)}, {"touching", range(10, 12)}, {"later", range(11, 13)}};
  // "touching" and "later" are both 2 seconds long and overlap from 11 to 12, so the earlier start
  // wins. "touching" itself only meets the end of "long" at pixel 100, which is no overlap.
  EXPECT_EQ(overlapCulledLaneClipIds(clips, 10), QSet<QString>({"short", "later"}));
  // From far away every clip is 8 pixels wide.
  EXPECT_EQ(overlapCulledLaneClipIds(clips, 0.1), QSet<QString>({"short", "touching", "later"}));
  EXPECT_TRUE(overlapCulledLaneClipIds(clips, 0).isEmpty());

  // One that ends where the next begins hides nothing, at any zoom.
  std::vector<TimelineLaneClip> row;
  // Ends and starts are rounded separately here, so neighbours can differ in the last digits,
  // which the tolerance must absorb. From a zoom of 5 on, 1.7 seconds take at least 8.5 pixels, so
  // the smallest width of 8 never makes them overlap.
  for (int i = 0; i < 40; i++) row.push_back({QString::number(i), range(i * 1.7, (i + 1) * 1.7)});
  for (double zoom = 5; zoom < 100; zoom *= 1.25)
    EXPECT_TRUE(overlapCulledLaneClipIds(row, zoom).isEmpty()) << zoom;
}

TEST(MovePreview, AClipPushesItsNeighboursAndStopsWhereAllStillFit) {
  const auto starts = [](const QString& moving, double target) {
    const auto spans = resolveBackgroundMusicMovePreview(row(), moving, Seconds(target), Seconds(40));
    return std::tuple(spans["a"].start.count(), spans["b"].start.count(), spans["c"].start.count());
  };
  // "a" then ends at 15 and pushes "b" there from 12; "b" ends at 23, short of "c" at 25, which
  // stays.
  EXPECT_EQ(starts("a", 5), std::tuple(5, 15, 25));
  // All three lengths sum to 23, so "a" can't start after 40 - 23 = 17, and the others follow
  // without gaps.
  EXPECT_EQ(starts("a", 99), std::tuple(17, 27, 35));
  EXPECT_EQ(starts("c", 15), std::tuple(0, 10, 18));  // Left, it goes as far as the others leave room.
  // "a" needs 10 seconds before "b", so "b" stops there instead of at zero.
  EXPECT_EQ(starts("b", -5), std::tuple(0, 10, 25));
  EXPECT_TRUE(resolveBackgroundMusicMovePreview(row(), "gone", Seconds(5), Seconds(40)).isEmpty());
}

// Both pairs overlap from the start, and a drag that doesn't reach them must not pull them apart.
// At 15 the clip is just right of the 14 seconds that the two on its left need together; at 24 it
// ends at 29, before the next start at 30.
TEST(MovePreview, ClipsThatItDoesNotTouchStayOverEachOther) {
  const std::vector<VideoTimelineBackgroundMusicClip> clips = {{"left", range(0, 7)},
                                                               {"copy", range(0, 7)},
                                                               {"moved", range(20, 25)},
                                                               {"right", range(30, 40)},
                                                               {"over it", range(32, 42)}};
  for (const double target : {15, 24}) {
    const auto spans = resolveBackgroundMusicMovePreview(clips, "moved", Seconds(target), Seconds(60));
    EXPECT_EQ(spans["moved"].start.count(), target);
    for (const auto& clip : clips)
      if (clip.clipId != "moved") EXPECT_EQ(spans[clip.clipId], clip.span) << clip.clipId.toStdString();
  }
}

TEST(NoisePieces, EachHasOneLevelHoweverTheSectionsLie) {
  const auto pieces = [](std::vector<TimeRange> sections) {
    ClipLanes lanes;
    TimelineClips clips;
    clips.separated = {{"noise", range(0, 10), true}};
    std::vector<NoiseAdjustment> adjustments;
    // Ids follow the order in which sections are given, not their time, so the expected texts show
    // which section a piece came from. All have the same level, and still stay pieces of their
    // own.
    for (const TimeRange& section : sections)
      adjustments.push_back({"s" + QString::number(adjustments.size()), section, {-6}});
    lanes.setClips(clips);
    lanes.setNoise(true, adjustments);
    QStringList texts;
    const TimelineGeometry view{.pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 700};
    for (const ClipPiece* piece : lanes.inView(TimelineLane::Noise, view))
      texts << QStringLiteral("%1 %2-%3")
                   .arg(piece->isPlainNoise() ? "noise" : piece->level.id)
                   .arg(piece->span.start.count())
                   .arg(piece->span.end.count());
    return texts.join(QStringLiteral(", "));
  };
  EXPECT_EQ(pieces({}), "noise 0-10");
  // The section from 12 to 14 lies behind the end of the clip and leaves no piece.
  EXPECT_EQ(pieces({range(2, 3), range(12, 14)}), "noise 0-2, s0 2-3, noise 3-10");
  // Where sections overlap, the one that starts first keeps the shared part: s1 runs to 6, and s0
  // shows only from there.
  EXPECT_EQ(pieces({range(5, 8), range(2, 6)}), "noise 0-2, s1 2-6, s0 6-8, noise 8-10");
}

TEST(ClipLanes, CountClipsThatLieOnTheSamePlace) {
  ClipLanes lanes;
  TimelineClips clips;
  // "a" and "b" lie half a second apart with the same length and count as one place. "c" overlaps
  // them only by its beginning and counts alone. All three cover 9.5 seconds, where the one that
  // starts last is on top.
  clips.background = {{"a", range(0, 10)}, {"b", range(0.5, 10.5)}, {"c", range(9, 30)}};
  lanes.setClips(clips);
  const TimelineGeometry view{.pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 700};
  const auto shown = lanes.inView(TimelineLane::BackgroundMusic, view);
  EXPECT_EQ(shown[0]->stack, 2);
  EXPECT_EQ(shown[2]->stack, 1);
  EXPECT_EQ(lanes.at(TimelineLane::BackgroundMusic, view.xOf(Seconds(9.5)), view)->sound.id, "c");
}
