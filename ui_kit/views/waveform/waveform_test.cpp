/*
 * Checks the volume envelope, speech blocks, readouts and waveform painting as plain functions,
 * and the preparation lane as a QML item under simulated mouse input. The lane tests share a
 * fixture whose handlers write each signal into the string "told", and whose onChanged puts the
 * new points back into the lane as an owner would. Reading that string also clears it, so an
 * expectation covers what has happened since the last reading. Places in pixels stand for times
 * and levels: ten pixels are a second, y 52 is gain 1 and y 8 is gain 2.
 */
#include <gtest/gtest.h>

#include "testing/view_driver.h"
#include "ui_kit/views/waveform/preparation/preparation_waveform_area.h"
#include "ui_kit/views/waveform/timeline_timestamp.h"

namespace {

constexpr auto Linear = OrvoVolumeCurves::Linear;
constexpr auto Smooth = OrvoVolumeCurves::Smooth;

// Plain pairs of seconds, which the expectations can compare with literal lists.
std::vector<std::pair<double, double>> spans(const std::vector<TimeRange>& ranges) {
  std::vector<std::pair<double, double>> result;
  for (const TimeRange& range : ranges) result.emplace_back(range.start.count(), range.end.count());
  return result;
}

}  // namespace

TEST(VolumeEnvelope, HasTheSameGainInOneWalkAsForEachMoment) {
  const OrvoVolumePoints points = {{Smooth, 1, 0}, {Linear, 3, 2}, {Linear, 3, 1}, {Linear, 5, 0.5}};
  // At 1.5 the smooth curve is a quarter of its way from 0 to 2: 3 * 0.25² - 2 * 0.25³ = 0.15625,
  // times 2 is 0.3125. At 3, where two points share a time, the first one counts; at 4 the line is
  // halfway from 1 to 0.5. Before the first point and after the last one their own gains hold.
  const std::pair<double, double> cases[] = {{0, 0}, {1.5, 0.3125}, {3, 2}, {4, 0.75}, {9, 0.5}};
  EnvelopeWalk walk(points);
  for (const auto& [time, gain] : cases) {
    EXPECT_DOUBLE_EQ(envelopeGainAt(points, time), gain) << time;
    EXPECT_DOUBLE_EQ(walk.gainAt(time), gain) << time;
  }
  // Without points the gain is 1, so the sound stays as it is.
  EXPECT_EQ(envelopeGainAt({}, 4), 1);
}

TEST(VolumeEnvelope, AStretchStopsWhereOneOfItsPointsReachesAnEnd) {
  const OrvoVolumePoints points = {{Linear, 1, 0.5}, {Linear, 3, 1.5}, {Linear, 5, 1}};
  // The level at 2 is 1 and should become 2, but the point at 3 reaches the upper end, 2, after a
  // rise of 0.5. Both points rise by just that, so the slope between them stays.
  EXPECT_EQ(withStretchAt(points, 2, 2), (OrvoVolumePoints{{Linear, 1, 1}, {Linear, 3, 2}, {Linear, 5, 1}}));
  // After the last point the stretch has only that point, which goes down to 0 alone.
  EXPECT_EQ(withStretchAt(points, 9, 0),
            (OrvoVolumePoints{{Linear, 1, 0.5}, {Linear, 3, 1.5}, {Linear, 5, 0}}));
  EXPECT_EQ(withStretchAt({}, 2, 0.7), (OrvoVolumePoints{{Linear, 2, 0.7}}));
}

TEST(VolumeEnvelope, APointStaysBetweenItsNeighbours) {
  const OrvoVolumePoints points = {{Smooth, 1, 1}, {Smooth, 3, 1}, {Linear, 5, 1}};
  // The place asked for, 9, lies beyond the next point at 5, so the point stops a millionth of a
  // second before it. It keeps its own curve, Smooth, although the new value says Linear.
  EXPECT_EQ(withPointMoved(points, 1, {Linear, 9, 0.2}, 10)->at(1),
            (OrvoVolumePoint{Smooth, 5 - 0.000001, 0.2}));
  // The last point has no neighbour to the right; there the duration, 10, is the limit.
  EXPECT_EQ(withPointMoved(points, 2, {Linear, 99, 0.2}, 10)->at(2).time, 10);
}

TEST(SpeechBlocks, JoinWhatIsCloseAndLeaveOutWhatIsQuiet) {
  using Spans = std::vector<std::pair<double, double>>;
  const auto blocks = [](QList<double> activity) {
    return spans(preparationActivityBlocks(activity, {Seconds(0), Seconds(double(activity.size()))}));
  };
  // One value a second: 0.02 is too quiet to count, and a block runs on for half a second after
  // its last loud value. The three quiet seconds from 2 to 5 keep the blocks apart, while the
  // single one in the next case is bridged.
  EXPECT_EQ(blocks({0.02, 0.1, 0, 0, 0, 0.1}), (Spans{{1, 2.5}, {5, 6.5}}));
  EXPECT_EQ(blocks({0.1, 0, 0.1}), (Spans{{0, 3.5}}));
}

TEST(Readouts, SayLevelsAndTimesAsTheTimelineDoes) {
  // Twenty times the decimal logarithm of the gain: 2 gives 6.02, shown as +6.0. Gain 0 has no
  // logarithm and gets a sign of its own.
  EXPECT_EQ(gainText(2), "+6.0 dB");
  EXPECT_EQ(gainText(1), "0.0 dB");
  EXPECT_EQ(gainText(0.5), "-6.0 dB");
  EXPECT_EQ(gainText(0), "-∞ dB");
  EXPECT_EQ(timelineTimestamp(65.4321), "01:05.432");
  // 3725.5 is one hour, two minutes and 5.5 seconds; hours appear once there are some. A negative
  // time, as below, reads as zero.
  EXPECT_EQ(timelineTimestamp(3725.5), "1:02:05.500");
  EXPECT_EQ(timelineTimestamp(-1), "00:00.000");
}

TEST(WaveformPainting, BarsAreSymmetricAndASilentSlotLeavesOneRow) {
  QImage image(3, 21, QImage::Format_ARGB32_Premultiplied);
  image.fill(Qt::transparent);
  QPainter painter(&image);
  const std::vector<TimelineWaveformSlot> slots = {{0.5, -0.5, 0.2}, {1.5, 0, 0}, {2.5, -9, 9}};
  paintWaveformEnvelope(
      painter, image.size(), [](double) { return QColor(Qt::white); }, {}, slots,
      [](double time) { return time; }, 1);
  painter.end();
  const auto rows = [&](int x) {
    int first = 99, last = -1;
    for (int y = 0; y < image.height(); y++)
      if (image.pixel(x, y)) first = std::min(first, y), last = y;
    return std::pair(first, last);
  };
  // The larger of the two values, 0.5, sets the height: five rows on either side of the border
  // between rows 10 and 11. The silent slot keeps row 11, and 9 is cut to the full ten rows each
  // way.
  EXPECT_EQ(rows(0), std::pair(6, 15));
  EXPECT_EQ(rows(1), std::pair(11, 11));
  EXPECT_EQ(rows(2), std::pair(1, 20));
}

TEST(RevealSchedule, FreshSlotsAppearFromLeftToRight) {
  std::vector<TimelineWaveformSlot> slots(3);
  for (int i = 0; i < 3; i++) slots[i] = {double(i), 0, 0, TimelineWaveformStatus::Pending};
  const WaveformSlots before(slots);
  for (auto& slot : slots) slot.status = TimelineWaveformStatus::Ready;
  RevealSchedule schedule;
  schedule.take(before, slots, 1000);
  // The three slots are due at 1050, 1100 and 1150. The second is due at exactly this moment,
  // which counts as shown, and dropDue below likewise takes the one due at 1150.
  const auto shown = schedule.opacity(1100);
  EXPECT_EQ(shown.at(0), 1);
  EXPECT_EQ(shown.at(1), 1);
  EXPECT_EQ(shown.at(2), 0);
  schedule.dropDue(1150);
  EXPECT_TRUE(schedule.isEmpty());
}

// A lane of 100 seconds, 1000 pixels wide: ten pixels are a second.
struct PreparationWaveform : testing::Test {
  ViewDriver view{R"(
    import QtQuick
    import Orvo.Kit
    Item { OrvoPreparationWaveform {
      objectName: "lane"
      width: 1000
      property string told
      duration: 100; end: 100; color: "#59B982"
      onChanged: points => { told += "changed "; lane.points = points }
      onPreview: told += "preview "
      onSeekStart: told += "start "
      onSeek: seconds => told += "seek " + seconds + " "
      onSeekEnd: told += "end "
      onSlideStart: told += "slide "
      onSlide: seconds => told += seconds + " "
      onSlideEnd: told += "end "
      id: lane
    } })",
                  {},
                  QSize(1000, 400)};
  PreparationWaveformArea* lane = qobject_cast<PreparationWaveformArea*>(view.item("lane"));
  // Reads what was told and empties it, so a caller that needs the text twice has to keep it.
  QString told() {
    const QString text = lane->property("told").toString().trimmed();
    lane->setProperty("told", "");
    return text;
  }
};

TEST_F(PreparationWaveform, AClickSeeksAndOnTheLineAddsAPoint) {
  view.click(QPoint(300, 20));
  // The seek may come some time after the click, so it is waited for; the new point further down
  // is there at once.
  EXPECT_TRUE(view.waitFor([&] { return told() == "seek 30"; }));
  view.click(QPoint(500, 52));
  EXPECT_EQ(told(), "changed");
  EXPECT_EQ(lane->points(), (OrvoVolumePoints{{Linear, 50, 1}}));
}

TEST_F(PreparationWaveform, ADoubleClickBesideTheLineLeavesThePlayheadWhereItIs) {
  view.doubleClick(QPoint(300, 20));
  EXPECT_EQ(told(), "changed");
  // The next thing told is the seek of this click alone, which shows that no seek to 30 was still
  // on its way.
  view.click(QPoint(600, 80));
  QString after;
  EXPECT_TRUE(view.waitFor([&] { return !(after = told()).isEmpty(); }));
  EXPECT_EQ(after, "seek 60");
}

TEST_F(PreparationWaveform, ADoubleClickOnTheLineAddsExactlyOnePoint) {
  view.doubleClick(QPoint(500, 52));
  EXPECT_EQ(lane->points().size(), 1);
  QTest::qWait(450);  // Only a point that stood there before the double click is removed by it.
  view.doubleClick(QPoint(500, 52));
  EXPECT_TRUE(lane->points().isEmpty());
}

TEST_F(PreparationWaveform, APointFollowsTheHandOnceItHasMovedEnough) {
  lane->setPoints({{Linear, 20, 1}, {Linear, 50, 1}});
  // Three pixels are still no drag. The second drag aims at 10 seconds, but the point stops just
  // after its neighbour at 20, while its level follows to 2.
  view.drag({500, 52}, {503, 52}, 1);
  EXPECT_EQ(told(), "");
  view.drag({500, 52}, {100, 8}, 1);
  EXPECT_EQ(told(), "preview changed");
  EXPECT_EQ(lane->points()[1], (OrvoVolumePoint{Linear, 20.000001, 2}));
}

TEST_F(PreparationWaveform, ThePointMenuMeansItsPointWhateverTheListHasBecome) {
  const OrvoVolumePoint point{Linear, 50, 1};
  const auto chooseWithMenuOpen = [&](const OrvoVolumePoints& arrived) {
    lane->setPoints({point, {Linear, 90, 1}});
    QTest::mouseClick(&view.window(), Qt::RightButton, {}, QPoint(500, 52));
    // The list changes while the menu is open: the point at 50 moves from the first place to the
    // second, so a remembered index would remove the one at 10. In the second case the point has
    // gone, and nothing may be told.
    lane->setPoints(arrived);
    view.click("actionRemove point");
    return told();
  };
  EXPECT_EQ(chooseWithMenuOpen({{Linear, 10, 1}, point}), "changed");
  EXPECT_EQ(lane->points(), (OrvoVolumePoints{{Linear, 10, 1}}));
  EXPECT_EQ(chooseWithMenuOpen({{Linear, 10, 1}}), "");
}

TEST_F(PreparationWaveform, ADragOnEmptySpaceMovesThePlayheadOrTheTrack) {
  view.drag({300, 20}, {400, 20}, 1);
  // The playhead first jumps to where the press was, then follows. Once the lane can slide, the
  // same way in two moves is told as steps of 50 pixels, 5 seconds each, instead of places.
  EXPECT_EQ(told(), "start seek 30 seek 40 end");
  lane->setProperty("canSlide", true);
  view.drag({300, 20}, {400, 20}, 2);
  EXPECT_EQ(told(), "slide 5 5 end");
  // Four pixels count as a click, which seeks to the place of the press, 30, and not to that of
  // the release, 30.4.
  view.drag({300, 20}, {304, 20}, 1);
  EXPECT_TRUE(view.waitFor([&] { return told() == "seek 30"; }));
}

TEST_F(PreparationWaveform, WithAltADragMovesAStretchAndAddsNoPoint) {
  const auto dragWithAlt = [&](QPoint from, QPoint to) {
    QTest::mousePress(&view.window(), Qt::LeftButton, Qt::AltModifier, from);
    // Built by hand, since QTest::mouseMove takes no modifiers.
    QMouseEvent move(QEvent::MouseMove, to, view.window().mapToGlobal(to), Qt::NoButton, Qt::LeftButton,
                     Qt::AltModifier);
    QCoreApplication::sendEvent(&view.window(), &move);
    QTest::mouseRelease(&view.window(), Qt::LeftButton, Qt::AltModifier, to);
  };
  lane->setPoints({{Linear, 20, 1}, {Linear, 50, 1}, {Linear, 80, 1}});
  const OrvoVolumePoints raised = {{Linear, 20, 2}, {Linear, 50, 2}, {Linear, 80, 1}};
  // At 35 seconds the stretch lies between the points at 20 and 50; those two rise and the one at
  // 80 stays.
  dragWithAlt({350, 52}, {350, 2});
  EXPECT_EQ(lane->points(), raised);
  dragWithAlt({350, 8}, {400, 8});  // It ends at the level at which it began.
  EXPECT_EQ(lane->points(), raised);
  dragWithAlt({350, 8}, {353, 8});  // No more than a click.
  EXPECT_EQ(lane->points().size(), 4);
}

TEST_F(PreparationWaveform, ADragIsStoredAlsoWhereThePreviewComesBackAsThePoints) {
  // By the time of the release the lane already holds the previewed points, so comparing with them
  // would find no change. The drag must be told as changed all the same.
  QObject::connect(lane, &PreparationWaveformArea::preview, lane, &PreparationWaveformArea::setPoints);
  view.drag({500, 52}, {500, 8}, 1);
  EXPECT_EQ(told(), "preview changed");
  EXPECT_EQ(lane->points(), (OrvoVolumePoints{{Linear, 50, 2}}));
}

TEST_F(PreparationWaveform, ADragThatIsTakenAwayPreviewsTheStoredPointsAgain) {
  const OrvoVolumePoints stored = {{Linear, 50, 1}};
  lane->setPoints(stored);
  OrvoVolumePoints previewed;
  QObject::connect(lane, &PreparationWaveformArea::preview, [&](const auto& points) { previewed = points; });
  QTest::mousePress(&view.window(), Qt::LeftButton, {}, {500, 52});
  QTest::mouseMove(&view.window(), {600, 8});
  EXPECT_EQ(lane->readout(), "+6.0 dB · 01:00.000");
  EXPECT_EQ(view.item("readout")->y(), 0);
  // Disabling the lane ends the drag before the release. The second preview brings back the stored
  // points, and no changed follows.
  lane->setEnabled(false);
  QTest::mouseRelease(&view.window(), Qt::LeftButton, {}, {600, 8});
  EXPECT_EQ(previewed, stored);
  EXPECT_EQ(told(), "preview preview");
}

TEST(PreparationWaveformWhileSaving, BuildsOnThePointsThatAreStillOnTheirWay) {
  ViewDriver view(R"(
    import QtQuick
    import Orvo.Kit
    OrvoPreparationWaveform {
      property int count
      width: 1000; duration: 100; end: 100
      onChanged: points => { count = points.length; saving = true }
    })");
  view.click(QPoint(200, 52));
  view.click(QPoint(500, 52));
  // The new points are never handed back to the lane here, yet the second click counts two: while
  // saving, it builds on what it told last. Once saving ends without new points, it is back at its
  // own empty list, and the next click counts one.
  EXPECT_EQ(view.root()->property("count"), 2);
  view.root()->setProperty("saving", false);  // Storing them failed.
  view.click(QPoint(800, 52));
  EXPECT_EQ(view.root()->property("count"), 1);
}

TEST(LanePainting, ASecondOfThreeHoursShowsWhatLiesInIt) {
  // A thousand pixels for one second: the points and the speech start far outside what is drawn.
  const LaneGeometry lane{.width = 1000, .duration = 10800, .start = 5400, .end = 5401};
  const auto drawn = [](const auto& paint) {
    QImage image(1000, 104, QImage::Format_ARGB32_Premultiplied);
    image.fill(Qt::transparent);
    QPainter painter(&image);
    painter.setRenderHint(QPainter::Antialiasing);
    paint(painter);
    return image;
  };
  const QImage line = drawn([&](QPainter& painter) {
    // 5400 is halfway between the points at 5000 and 5800, so the smooth curve from 0 to 2 is at
    // gain 1 there, in the middle of the lane's 104 rows.
    paintVolumeLine(painter, lane, {{Linear, 1, 1}, {Smooth, 5000, 0}, {Linear, 5800, 2}}, false);
  });
  for (const int x : {0, 999}) EXPECT_GT(qAlpha(line.pixel(x, 51)), 0) << x;

  const TimeRange speech[] = {{Seconds(1), Seconds(2)}, {Seconds(100), Seconds(5400.5)}};
  const QImage ground = drawn([&](QPainter& on) { paintLaneGround(on, lane, speech, Qt::green, false); });
  // The speech ends at 5400.5, which is pixel 500: 0 and 400 lie in it, 600 doesn't.
  EXPECT_EQ(ground.pixel(0, 7), ground.pixel(400, 50));
  EXPECT_NE(ground.pixel(400, 50), ground.pixel(600, 50));

  // Ten values a second make about ten slots here, not 108000. One beyond each end is included, so
  // the waveform reaches both edges.
  const auto slots = slotsInLane(lane, QList<double>(108000, 1), {Seconds(0), Seconds(10800)});
  EXPECT_LT(slots.size(), 20);
  EXPECT_LT(slots.front().timelineSeconds, 5400);
  EXPECT_GT(slots.back().timelineSeconds, 5401);
}
