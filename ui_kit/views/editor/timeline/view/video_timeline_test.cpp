/*
 * Drives a VideoTimeline in a 1000 by 400 window with the mouse, the wheel and keys, and checks
 * what reaches the application behind it. The fixture gives the view a FakeTimeline: tests change
 * its data, announce that with dataChanged, and read what was asked of it from its log. A test
 * reckons a point from a time and a lane, acts there, and compares the calls that told() returns.
 * The fake can also hold back or refuse an edit, so the time between a gesture and its answer is
 * tested too.
 */
#include <gtest/gtest.h>

#include <QAccessible>

#include "testing/view_driver.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/timeline/testing/fake_timeline.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

namespace {

TimeRange range(double start, double end) { return {Seconds(start), Seconds(end)}; }

}  // namespace

// Two minutes at ten pixels a second: a second lies at 41 + 10 times itself.
struct VideoTimelineTest : testing::Test {
  // The view gets pointers to the application and the sync. Members are destroyed in reverse
  // order, so the view, declared last, goes before what it points to.
  FakeTimeline application;
  EditorScrollSync sync;
  std::unique_ptr<ViewDriver> view;

  VideoTimelineTest() {
    application.speak({{"Ann", Seconds(40)}, {"Bob", Seconds(30)}, {"Ann", Seconds(50)}});
    application.clips.background = {{"tune", range(10, 30), range(0, 20)},
                                    {"end", range(32, 40), range(0, 8)}};
    view = std::make_unique<ViewDriver>(
        R"(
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
    // The 150 is the y of the VideoTimeline in the QML above, since bands count from the
    // timeline's own top. Unscrolled, second 20 lies at x = 41 + 200 = 241; after a scroll or a
    // zoom the same call gives another point.
    const auto& shown = timeline()->geometry();
    const auto band = shown.band(lane);
    return QPointF(shown.xOf(Seconds(seconds)), 150 + band.top + band.height / 2).toPoint();
  }
  QStringList told() {
    // Taking the log empties it, so a bare told() in a test throws away what came before the step
    // under test.
    QStringList calls = application.log.take();
    calls.removeIf([](const QString& call) { return call.startsWith("readLevel"); });
    return calls;
  }
  bool isGone(const QString& item) {
    return view->waitFor([&] { return !view->find(item); });
  }
};

TEST_F(VideoTimelineTest, AClickSeeksAndADragChoosesARange) {
  // In the middle of this lane a click would open the speaker's menu, so this one aims 26 pixels
  // higher, beside the pill.
  view->click(at(20, TimelineLane::Speakers) - QPoint(0, 26));
  EXPECT_EQ(told(), QStringList({"seek 20"}));
  view->drag(at(20, TimelineLane::Media), at(30, TimelineLane::Media));
  EXPECT_EQ(application.mark().range(), range(20, 30));
  view->key(Qt::Key_Escape);
  EXPECT_EQ(application.mark().kind(), EditorMark::Kind::Nothing);
  view->drag(at(40, TimelineLane::Media), at(30, TimelineLane::Media));
  told();
  view->key(Qt::Key_Delete);
  EXPECT_EQ(told(), QStringList({"cutTimeRange 30-40"}));
  // Along the speakers a drag is told as seeks on its way and chooses no range.
  view->drag(at(50, TimelineLane::Speakers), at(52, TimelineLane::Speakers), 2);
  EXPECT_EQ(told(), QStringList({"seek 51", "seek 52"}));
}

TEST_F(VideoTimelineTest, ClipsFollowTheHandAndThenTheEngine) {
  // While hold has a value, an edit is asked for but does not finish, so the view has to show the
  // new places on its own.
  application.log.hold.emplace();
  view->drag(at(20, TimelineLane::BackgroundMusic), at(25, TimelineLane::BackgroundMusic));
  // Five seconds to the right put the tune at 15-35. That reaches into the other clip, which began
  // at 32 and is pushed on to 35.
  EXPECT_EQ(told(), QStringList({"moveBackgroundClips tune 15, end 35"}));
  // Tells by its menu whether a clip lies there. The menu is dismissed and its end waited for, or
  // the next call could find the old one.
  const auto shownAt = [&](double seconds) {
    view->rightClick(at(seconds, TimelineLane::BackgroundMusic));
    const bool hasMenu = view->find("Duplicate");
    OverlayManager::instance().dismissAll();
    return hasMenu && isGone("Duplicate");
  };
  EXPECT_FALSE(shownAt(12));
  EXPECT_TRUE(shownAt(34));
  // It is refused: the clip goes back.
  application.log.result = EditResult::Refused;
  // The result was set before the edit is let go, so that it ends as refused. Second 12 then lies
  // in the tune again, at 10-30.
  std::exchange(application.log.hold, std::nullopt)->set();
  EXPECT_TRUE(shownAt(12));
}

TEST_F(VideoTimelineTest, WaveformsTravelAlongWithClipsInTheHand) {
  // What fills a clip behind its label: only bars bring a second colour.
  const auto haveBars = [&] {
    // The row read lies 5 pixels above the middle and leaves out 56 pixels at the left and 4 at
    // the right. Of the shorter clip, 80 pixels wide, about 20 columns remain.
    const QImage picture = view->window().grabWindow();
    int clips = 0, withBars = 0;
    for (const auto& box : timeline()->boxes()) {
      if (!box.name.startsWith("Background music")) continue;
      const QRectF place = timeline()->mapRectToScene(box.place);
      QSet<QRgb> colours;
      for (int x = int(place.left()) + 56; x < int(place.right()) - 4; x++)
        colours << picture.pixel(x, int(place.center().y()) - 5);
      clips++;
      withBars += colours.size() > 1;
    }
    return clips == 2 && withBars == 2;
  };
  const QPoint hand = at(20, TimelineLane::BackgroundMusic);
  ASSERT_TRUE(view->waitFor(haveBars));
  view->press(hand);
  for (int moved = 10; moved <= 300; moved += 10) view->hover(hand + QPoint(moved, 0));
  EXPECT_TRUE(haveBars());
  view->release(hand + QPoint(300, 0));
}

TEST_F(VideoTimelineTest, AClipStaysInTheHandWhileTheDragBeforeIsCarriedOut) {
  application.log.hold.emplace();
  view->drag(at(20, TimelineLane::BackgroundMusic), at(25, TimelineLane::BackgroundMusic));
  // With the first drag pending, the second clip is shown at 35-43, so 42.7 takes it by its right
  // edge. The next movement begins the trim before the data changes.
  view->press(at(42.7, TimelineLane::BackgroundMusic));
  view->hover(at(41.7, TimelineLane::BackgroundMusic));
  told();
  application.clips.background[0].span = range(15, 35);  // Its neighbour hasn't given way yet.
  Q_EMIT application.dataChanged();
  // Four seconds left of the press, the right edge goes from 43 to 39. That leaves the first four
  // seconds of the sound, starting at 35, though the data still has this clip at 32-40.
  view->hover(at(38.7, TimelineLane::BackgroundMusic));
  view->release(at(38.7, TimelineLane::BackgroundMusic));
  EXPECT_EQ(told(), QStringList({"trimBackgroundClip end 0-4 35"}));
  std::exchange(application.log.hold, std::nullopt)->set();
}

TEST_F(VideoTimelineTest, AClipLandsWhereItIsLetGoThoughAnEditMovedItMeanwhile) {
  view->press(at(12, TimelineLane::BackgroundMusic));
  view->hover(at(32, TimelineLane::BackgroundMusic));
  application.clips.background = {{"tune", range(14, 34), range(0, 20)}, {"end", range(36, 44), range(0, 8)}};
  application.speak({{"Ann", Seconds(44)}, {"Bob", Seconds(30)}, {"Ann", Seconds(50)}});
  Q_EMIT application.dataChanged();
  const int asked = application.clipsAsked;
  EXPECT_TRUE(view->waitFor([&] { return application.clipsAsked >= asked; }));
  // The hand holds the tune two seconds after its start, so letting go at 52 asks for 50, without
  // adding the four seconds of the edit. The other clip stays behind the tune and goes to 70.
  view->hover(at(52, TimelineLane::BackgroundMusic));
  view->release(at(52, TimelineLane::BackgroundMusic));
  EXPECT_EQ(told(), QStringList({"moveBackgroundClips tune 50, end 70"}));
}

TEST_F(VideoTimelineTest, WhatWasPressedIsDraggedThoughTheViewHasMovedOn) {
  const QPoint tune = at(20, TimelineLane::BackgroundMusic);
  view->press(tune);
  // The press was at x = 241, which now means second 29.5, close to the tune's end at 30. The drag
  // still moves the clip instead of trimming it, and by the 5 seconds of the hand alone.
  timeline()->scrollTo(95);  // Now the edge of the tune lies there.
  view->hover(tune + QPoint(50, 0));
  view->release(tune + QPoint(50, 0));
  EXPECT_EQ(told(), QStringList({"moveBackgroundClips tune 15, end 35"}));
  const QPoint start = at(50, TimelineLane::Media);
  view->press(start);
  timeline()->scrollTo(195);
  // A range, in contrast, ends at the sound under the pointer: 100 pixels of further scrolling and
  // 50 of the hand make 15 seconds, from 50 to 65.
  view->hover(start + QPoint(50, 0));
  view->release(start + QPoint(50, 0));
  EXPECT_EQ(application.mark().range(), range(50, 65));
}

TEST_F(VideoTimelineTest, ARangeHoldsTheSoundOnWhichItBeganWhenAnEditArrives) {
  QList<TranscriptUnitRecord> words;
  for (int i = 0; i < 12; i++) words.push_back({.durationMs = 10'000, .speakerId = "Ann"});
  // Cutting the first of twelve units from 10 to 4 seconds brings all that follows 6 seconds
  // earlier: what was at 60 is then at 54. The zoom returns to 10 unless a call names another.
  const auto shorten = [&](qint64 length, quint64 version, double zoom = 10) {
    words[0].durationMs = length;
    application.shown = makeTranscript(words, version);
    application.length = application.shown.duration();
    timeline()->setProperty("pixelsPerSecond", zoom);
    Q_EMIT application.dataChanged();
  };
  quint64 version = 1;
  for (const double scrolled : {0., 150.})
    for (const bool isDragged : {false, true}) {
      SCOPED_TRACE(testing::Message()
                   << "scrolled by " << scrolled << (isDragged ? ", dragged" : ", pressed"));
      shorten(10'000, ++version);
      EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
      timeline()->scrollTo(scrolled);
      const QPoint from = at(60, TimelineLane::Media), to = at(65, TimelineLane::Media);
      view->press(from);
      if (isDragged) view->hover(from + QPoint(20, 0));
      shorten(4'000, ++version);
      // Scrolled by 150, the view can give way by the 60 pixels of the edit, so the sound stays
      // under the pointer: 54 when only pressed, 56 after 20 pixels of dragging. At offset 0 it
      // has no such room, and only the range is checked.
      if (scrolled > 0)
        EXPECT_EQ(at(isDragged ? 56 : 54, TimelineLane::Media).x(), from.x() + 20 * isDragged);
      view->hover(to);
      view->release(to);
      told();
      view->key(Qt::Key_Delete);
      EXPECT_EQ(told(), QStringList({"cutTimeRange 54-59"}));
    }

  // So does one that is pressed by a hand that was on its way already, also where the zoom follows the
  // length.
  for (const double zoom : {10, 20}) {
    shorten(10'000, ++version);
    EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
    timeline()->scrollTo(0);
    // The point is worked out before the edit, at x = 641 in both rounds, because shorten() has
    // just put the zoom back to 10. The drag covers 5 seconds at the new zoom, so 50 or 100
    // pixels.
    const QPoint from = at(60, TimelineLane::Media);
    view->hover(from - QPoint(5, 0));
    shorten(4'000, ++version, zoom);
    view->drag(from, from + QPoint(int(5 * zoom), 0));
    told();
    view->key(Qt::Key_Delete);
    EXPECT_EQ(told(), QStringList({"cutTimeRange 54-59"}));
  }

  // Who has asked for the edit aims anew soon after it.
  shorten(10'000, ++version);
  EXPECT_TRUE(view->waitFor(&ReadingTime::isAllRead));
  application.arrives = false;
  view->hover(at(20, TimelineLane::Media));
  shorten(4'000, ++version);
  // Ticks of 16 milliseconds are counted up to the 21st, about a third of a second. A drag after
  // that pause is taken to aim at the new positions, so it gives 60-65 and not 54-59.
  int frames = 0;
  const auto timer = SystemClock::instance().every(Milliseconds(16), [&] { frames++; });
  EXPECT_TRUE(view->waitFor([&] { return frames > 20; }));
  view->drag(at(60, TimelineLane::Media), at(65, TimelineLane::Media));
  told();
  view->key(Qt::Key_Delete);
  EXPECT_EQ(told(), QStringList({"cutTimeRange 60-65"}));
}

TEST_F(VideoTimelineTest, AClipIsTrimmedAtItsEdges) {
  // Pressed 3 pixels inside its end, the tune is trimmed, not moved. The edge keeps its distance
  // to the pointer: 5 seconds less make it end at 25, not 24.7.
  view->drag(at(29.7, TimelineLane::BackgroundMusic), at(24.7, TimelineLane::BackgroundMusic));
  EXPECT_EQ(told(), QStringList({"trimBackgroundClip tune 0-15 10"}));
  view->drag(at(32.2, TimelineLane::BackgroundMusic), at(34.2, TimelineLane::BackgroundMusic));
  EXPECT_EQ(told(), QStringList({"trimBackgroundClip end 2-8 34"}));
}

TEST_F(VideoTimelineTest, MenusOfSpeakersClipsAndRanges) {
  view->click(at(20, TimelineLane::Speakers));
  view->click("Unlink voice");
  EXPECT_EQ(told(), QStringList({"deleteSpeaker Ann"}));
  view->click(at(20, TimelineLane::BackgroundMusic));
  view->click("Duplicate");
  EXPECT_EQ(told(), QStringList({"duplicateBackgroundClip tune"}));
  view->drag(at(50, TimelineLane::Media), at(60, TimelineLane::Media));
  view->rightClick(at(70, TimelineLane::Media));
  EXPECT_FALSE(view->find("Play selection"));
  view->rightClick(at(55, TimelineLane::Speakers));
  EXPECT_TRUE(view->find("Unlink voice"));
  view->rightClick(at(55, TimelineLane::Media));
  told();
  view->click("Play selection");
  EXPECT_EQ(told(), QStringList({"playRange"}));
}

TEST_F(VideoTimelineTest, AdjustsTheLevelsOfSpeakersAndClips) {
  application.setLevel({LevelTarget::Speaker, "Ann"}, {-6});
  application.setLevel({LevelTarget::BackgroundClip, "tune", VolumeLayer::Music}, {-6});
  application.setLevel({.kind = LevelTarget::NoiseLayer, .layer = VolumeLayer::Noise}, {-6});
  application.clips.separated = {{"noise", range(50, 70), true}};
  application.noise = true;
  Q_EMIT application.dataChanged();
  const auto adjusted = [&](const QString& popup) {
    // The stored level has to show in the popup before its handle is dragged. A failed ASSERT
    // leaves only this lambda, and the test goes on.
    ASSERT_TRUE(
        view->waitFor([&] { return view->find(popup) && view->item(popup)->property("value") == -6; }));
    told();
    const QPoint handle = view->middle("handle");
    view->drag(handle, handle + QPoint(30, 0));
  };
  // The click that closes a level does nothing else.
  const auto closes = [&](const QString& popup) {
    told();
    view->click(at(80, TimelineLane::Media));
    EXPECT_TRUE(isGone(popup));
    EXPECT_EQ(told(), QStringList());
  };
  view->click(at(20, TimelineLane::Speakers));
  view->click("Adjust");
  adjusted("speakerGain");
  EXPECT_EQ(told().value(0).left(17), "previewLevel Ann ");
  closes("speakerGain");

  view->click(at(20, TimelineLane::BackgroundMusic));
  view->click("Adjust");
  adjusted("channelGain");
  EXPECT_EQ(told().value(0).left(18), "previewLevel tune ");
  view->key(Qt::Key_Escape);
  EXPECT_TRUE(isGone("channelGain"));

  view->click(at(60, TimelineLane::Noise));
  adjusted("channelGain");
  EXPECT_EQ(told().value(0).left(14), "previewLevel  ");
  // Read after the drag that was accepted, so the refused one has to fall back to this value and
  // not to the -6 of the beginning.
  const QVariant kept = view->item("channelGain")->property("value");
  application.log.result = EditResult::Refused;
  const QPoint handle = view->middle("handle");
  view->drag(handle, handle - QPoint(60, 0));
  EXPECT_TRUE(view->waitFor([&] { return view->item("channelGain")->property("value") == kept; }));
}

TEST_F(VideoTimelineTest, ALevelStaysOnItsNoiseWhileAnEditMovesThat) {
  QList<TranscriptUnitRecord> words(12, {.durationMs = 10'000, .speakerId = "Ann"});
  application.shown = makeTranscript(words);
  application.noise = true;
  application.clips.separated = {{"noise", range(0, 120), true}};
  application.adjustments = {{"section", range(50, 70), {-20}}};
  Q_EMIT application.dataChanged();
  view->click(at(60, TimelineLane::Noise));
  ASSERT_TRUE(view->waitFor([&] { return view->find("channelGain"); }));
  words[0].durationMs = 4'000;
  application.shown = makeTranscript(words, 2);
  // The section comes back under another id and 6 seconds earlier, so neither its id nor its old
  // range leads to it. The level has to be set where the same noise lies now, at 44-64.
  application.adjustments = {{"another", range(44, 64), {-20}}};
  Q_EMIT application.dataChanged();
  const QPoint handle = view->middle("handle");
  view->drag(handle, handle + QPoint(30, 0));
  ASSERT_EQ(application.levels.size(), 1u);
  EXPECT_EQ(application.levels[0].first.range, range(44, 64));
}

TEST_F(VideoTimelineTest, DetectedMusicOffersToBeSeparated) {
  QList<TranscriptUnitRecord> words;
  for (int i = 0; i < 12; i++)
    words.push_back({.durationMs = 10'000, .speakerId = "Ann", .hasMusic = i == 5 || i == 6});
  application.shown = makeTranscript(words);
  Q_EMIT application.dataChanged();
  view->click(at(60, TimelineLane::Music));
  view->click("separateMusic");
  EXPECT_EQ(told(), QStringList({"separateMusic 50-70"}));
  view->click(at(60, TimelineLane::Media));
  EXPECT_EQ(told(), QStringList({"seek 60"}));
  view->rightClick(at(60, TimelineLane::Media));
  words[0].durationMs = 4'000;  // An edit ends while the offer is open.
  application.shown = makeTranscript(words, 2);
  Q_EMIT application.dataChanged();
  // What is asked for is the music's place after the edit, 6 seconds earlier, not the one it had
  // when the menu opened.
  view->click("separateMusic");
  EXPECT_EQ(told(), QStringList({"separateMusic 44-64"}));
}

TEST_F(VideoTimelineTest, AMenuClosesWhenItsClipIsGone) {
  view->click(at(20, TimelineLane::BackgroundMusic));
  ASSERT_TRUE(view->find("Duplicate"));
  application.clips.background.erase(application.clips.background.begin());
  Q_EMIT application.dataChanged();
  EXPECT_TRUE(isGone("Duplicate"));
}

TEST_F(VideoTimelineTest, ALevelInTheHandIsDroppedWhenItsClipIsGone) {
  view->click(at(20, TimelineLane::BackgroundMusic));
  view->click("Adjust");
  const QPoint handle = view->middle("handle");
  view->press(handle);
  view->hover(handle - QPoint(30, 0));
  // This also takes the preview out of the log, so the empty list at the end shows that letting go
  // asks for no level on a clip that is gone.
  EXPECT_EQ(told().value(0).left(18), "previewLevel tune ");
  application.clips.background.erase(application.clips.background.begin());
  Q_EMIT application.dataChanged();
  EXPECT_TRUE(isGone("channelGain"));
  view->release(handle);
  EXPECT_EQ(told(), QStringList());
}

TEST_F(VideoTimelineTest, APillSaysWhoSpeaksWhen) {
  view->hover(at(50, TimelineLane::Speakers));
  ASSERT_TRUE(view->waitFor([&] { return view->find("tooltip") && view->item("tooltip")->isVisible(); }));
  EXPECT_EQ(view->item("tooltip")->property("text"), "Bob, 0:40-1:10");
}

TEST_F(VideoTimelineTest, TheMenuIsForWhoeverIsHeardUnderThePointer) {
  application.speak({{"Ann", Seconds(40)}, {"Bob", Seconds(4)}, {"Ann", Seconds(50)}});
  Q_EMIT application.dataChanged();
  // The number told is the middle of the speaker's turn, not the time clicked: Bob speaks at
  // 40-44, so 42, and Ann at 44-94, so 69 for a click at 60.
  for (const auto& [time, heard] : {std::pair(42, "Bob 42"), {60, "Ann 69"}}) {
    view->click(at(time, TimelineLane::Speakers));
    view->click("Change speaker");
    EXPECT_EQ(told(), QStringList(QStringLiteral("changeSpeaker ") + heard));
  }
}

TEST_F(VideoTimelineTest, AScreenReaderFindsAndPressesPillsAndClips) {
  QAccessibleInterface* lanes = QAccessible::queryAccessibleInterface(timeline());
  ASSERT_GE(lanes->childCount(), 5);
  EXPECT_EQ(lanes->child(1)->text(QAccessible::Name), "Bob, 0:40-1:10");
  EXPECT_EQ(lanes->child(3)->text(QAccessible::Name), "Background music, 0:10-0:30");
  lanes->child(1)->actionInterface()->doAction(QAccessibleActionInterface::pressAction());
  EXPECT_TRUE(view->find("Unlink voice"));
}

TEST_F(VideoTimelineTest, TheUsersScrollingClosesMenusAndPlaybackDoesNot) {
  view->click(at(20, TimelineLane::Speakers));
  application.isPlaying.set(true);
  // Second 110 lies at x = 1141, beyond the 1000 pixels of the window, so the view has to scroll
  // by itself to follow the playhead.
  application.playheadPosition.set(Seconds(110));
  ASSERT_TRUE(view->waitFor([&] { return timeline()->scrollOffset() > 200; }));
  EXPECT_TRUE(view->find("Unlink voice"));
  view->wheel(at(90, TimelineLane::Media), {0, 120});
  EXPECT_TRUE(isGone("Unlink voice"));
}

TEST_F(VideoTimelineTest, AZoomOrALengthThatMakesNoSenseShowsAndAsksNothing) {
  // Taken once while the zoom still makes sense, as at() would reckon with the broken value later.
  const QPoint place = at(20, TimelineLane::Media);
  const auto staysQuiet = [&] {
    const int asked = application.waveformsAsked;
    view->click(place);
    view->wheel(QPoint(300, 260), {0, -120});
    view->drag(QPoint(300, 260), QPoint(400, 260));
    // Grabbing the window draws a frame, so waveforms asked for while painting are counted as
    // well.
    view->window().grabWindow();
    return application.waveformsAsked == asked && told().isEmpty() && timeline()->boxes().empty();
  };
  for (const double zoom : {0.0, -5.0, std::nan(""), double(INFINITY)}) {
    timeline()->setProperty("pixelsPerSecond", zoom);
    EXPECT_TRUE(staysQuiet()) << zoom;
  }
  timeline()->setProperty("pixelsPerSecond", 10);
  application.clips = {};
  for (const double length : {0.0, -5.0, std::nan("")}) {
    application.length = Seconds(length);
    Q_EMIT application.dataChanged();
    EXPECT_TRUE(staysQuiet()) << length;
  }
}

TEST_F(VideoTimelineTest, TheMiddleButtonPullsTheContent) {
  const QPoint place = at(80, TimelineLane::BackgroundMusic);
  view->press(place, Qt::MiddleButton);
  view->hover(place - QPoint(150, 0));
  view->release(place - QPoint(150, 0), Qt::MiddleButton);
  EXPECT_EQ(timeline()->scrollOffset(), 150);
  EXPECT_EQ(sync.origin(), EditorScrollSync::Origin::Timeline);
  EXPECT_TRUE(told().isEmpty());
}

TEST_F(VideoTimelineTest, AtRestNothingIsAskedOrDrawnBesideAFailedBucketAndAVisibleClip) {
  // The setting lives in an instance shared by the whole process, so the last line puts it back
  // for the tests that follow.
  Motion::instance().setReduced(true);
  application.statusAt = [](Seconds time) {
    return time < Seconds(3) ? TimelineWaveformStatus::Failed : TimelineWaveformStatus::Ready;
  };
  int frames = 0;
  QObject::connect(&view->window(), &QQuickWindow::frameSwapped, [&] { frames++; });
  Q_EMIT application.dataChanged();
  ASSERT_TRUE(view->waitFor([&] { return frames > 0; }));
  const auto asked = [&] {
    return application.waveformsAsked + application.clipsAsked + int(application.log.calls.size());
  };
  const int before = asked();
  frames = 0;
  // A second without input must bring neither a question nor a frame, although the failed bucket
  // before second 3 and the clips are in view.
  QTest::qWait(1000);
  EXPECT_EQ(asked(), before);
  EXPECT_EQ(frames, 0);
  Q_EMIT application.waveformCacheChanged();
  EXPECT_TRUE(view->waitFor([&] { return asked() == before + 1; }));
  Motion::instance().setReduced(false);
}
