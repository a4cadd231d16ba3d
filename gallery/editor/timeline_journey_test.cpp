/*
 * Drives the gallery's editor page with mouse, wheel and keys, and checks what the timeline, the
 * player and the engine make of it. Each test opens a new page through the fixture and begins with
 * the same recording, with music clips at 0:12 and 0:40. Effects arrive through coroutines, so the
 * tests wait for a condition after an action before they go on. Positions are computed from the
 * timeline's current geometry, and so hold only until it is zoomed, scrolled or edited.
 */
#include <gtest/gtest.h>

#include <QFile>

#include "gallery/editor/gallery_editor.h"
#include "testing/result_of.h"
#include "testing/view_driver.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/editor/timeline/view/video_timeline_area.h"

// A person at the timeline of a recording in the real engine, with a sound device that plays to nobody. The
// pictures are for people to look at.
struct Journey : testing::Test {
  Journey() {
    // Set before the view exists, as creating the page already starts to open the engine.
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    view = std::make_unique<ViewDriver>("GalleryEditor", "EditorPage");
    // An EXPECT, since fatal assertions can't be used in a constructor. Opening makes and imports
    // a whole recording, hence up to a minute.
    EXPECT_TRUE(view->waitFor([&] { return view->find("timeline"); }, 60'000));
    timeline = qobject_cast<VideoTimelineArea*>(view->item("timeline"));
    editor = view->root()->findChild<GalleryEditor*>();
  }
  // The theme is shared by the tests of the process, and shoot() leaves it light.
  ~Journey() override { Theme::instance().setDark(true); }

  /// The middle of a lane at this time, in the window.
  QPoint at(double seconds, TimelineLane lane) const {
    const TimelineGeometry& shown = timeline->geometry();
    const auto band = shown.band(lane);
    return timeline->mapToScene({shown.xOf(Seconds(seconds)), band.top + band.height / 2}).toPoint();
  }
  double playhead() const { return editor->playhead().value().count(); }
  void shoot(const char* name) {
    for (const bool dark : {true, false}) {
      Theme::instance().setDark(dark);
      view->shoot(QStringLiteral("%1-%2").arg(name, dark ? "dark" : "light"));
    }
  }

  std::unique_ptr<ViewDriver> view;
  // This and the editor belong to the view and are valid only as long as it is.
  VideoTimelineArea* timeline = nullptr;
  GalleryEditor* editor = nullptr;
};

TEST_F(Journey, Timeline) {
  ASSERT_TRUE(waitFor([&] { return !timeline->waveformMissing(); }));
  shoot("timeline-lanes");

  // In the middle of the lane a click opens the speaker's menu, as the next test uses it. 28
  // pixels higher it moves the playhead.
  view->click(at(100, TimelineLane::Speakers) - QPoint(0, 28));
  EXPECT_TRUE(waitFor([&] { return std::abs(playhead() - 100) < 0.1; }));

  // Near enough, the view follows the playhead until the wheel takes over.
  const QPoint pointed = at(100, TimelineLane::Media);
  // Read back from the pixel, as at() rounds to whole ones: the time under the pointer is not
  // exactly 100, and the checks below allow only a millionth of a pixel.
  const Seconds time = timeline->geometry().timeAt(pointed.x());
  // Ends because the largest scale is never under 100 pixels per second.
  while (timeline->property("pixelsPerSecond").toDouble() < 80)
    view->wheel(pointed, {0, 120}, Qt::ControlModifier);
  EXPECT_NEAR(timeline->geometry().xOf(time), pointed.x(), 1e-6);
  view->wheel(pointed, {-120, 0}, Qt::AltModifier);  // As the windowing system turns it.
  EXPECT_NEAR(timeline->geometry().xOf(time), pointed.x(), 1e-6);
  view->click("playPause");
  const double before = timeline->scrollOffset();
  EXPECT_TRUE(waitFor([&] { return timeline->scrollOffset() > before + 20; }));
  EXPECT_GT(playhead(), 101);
  view->wheel(pointed, {0, 120});
  const double mine = timeline->scrollOffset(), heard = playhead();
  // For another second of playing the offset must stay where the wheel left it.
  EXPECT_TRUE(waitFor([&] { return playhead() > heard + 1; }));
  EXPECT_EQ(timeline->scrollOffset(), mine);
  view->click("playPause");
  // Playing has to be over here, or the wait for the selection to start would be met by the old
  // playback.
  EXPECT_TRUE(waitFor([&] { return !editor->playing().value(); }));

  // A range is played to its end, and then cut out.
  const double from = timeline->geometry().timeAt(300).count();
  view->drag(at(from, TimelineLane::Media), at(from + 1.5, TimelineLane::Media));
  shoot("timeline-range");
  view->rightClick(at(from + 1, TimelineLane::Media));
  shoot("timeline-range-menu");
  view->click("Play selection");
  EXPECT_TRUE(waitFor([&] { return editor->playing().value(); }));
  EXPECT_TRUE(waitFor([&] { return !editor->playing().value(); }));
  EXPECT_NEAR(playhead(), from + 1.5, 0.2);
  const double whole = editor->duration().count();
  view->key(Qt::Key_Delete);
  // The cut shows only after the refresh, so the first check waits for a clearly shorter recording
  // and the second measures it.
  EXPECT_TRUE(waitFor([&] { return editor->duration().count() < whole - 1; }));
  EXPECT_NEAR(editor->duration().count(), whole - 1.5, 0.05);
}

TEST_F(Journey, LevelsOnTheTimeline) {
  ASSERT_TRUE(waitFor([&] { return !timeline->waveformMissing(); }));
  // How much of the waveform's colour is in the lane while the first speaker talks.
  const auto loudness = [&] {
    // 38 pixels up and down from the middle of the lane, between seconds 1 and 9. The colour is
    // asked of the theme each time, as shoot() changes it.
    const QRect lane(at(1, TimelineLane::Media) - QPoint(0, 38), at(9, TimelineLane::Media) + QPoint(0, 38));
    const QImage picture = view->window().grabWindow().copy(lane);
    int drawn = 0;
    for (int y = 0; y < picture.height(); y++)
      for (int x = 0; x < picture.width(); x++)
        drawn += picture.pixelColor(x, y) == Theme::instance().textSecondary();
    return drawn;
  };
  view->click(at(5, TimelineLane::Speakers));
  view->click("Adjust");
  shoot("timeline-speaker-level");
  // Bars appear one after the other.
  int before = 0;
  // Done when two counts in a row are equal. The minimum of 200 keeps an empty lane, 0 and again
  // 0, from passing as finished.
  ASSERT_TRUE(waitFor([&] {
    const int last = before;
    before = loudness();
    return before > 200 && before == last;
  }));
  const QPoint handle = view->middle("handle");
  view->drag(handle, handle - QPoint(120, 0));
  // Dragging to the left lowers the level, and the change shows while it is only tried.
  EXPECT_TRUE(waitFor([&] { return loudness() < before / 2; }));

  // An open menu lies over the timeline and could take the next click.
  OverlayManager::instance().dismissAll();
  view->click(at(20, TimelineLane::BackgroundMusic));
  view->click("Adjust");
  shoot("timeline-music-level");
}

TEST_F(Journey, PicturesOfTheTimeline) {
  ASSERT_TRUE(waitFor([&] { return !timeline->waveformMissing(); }));
  // Music is marked on units that start from 64 to before 90 seconds, so 75 lies within the first
  // stretch.
  view->click(at(75, TimelineLane::Music));
  shoot("timeline-music-menu");
  OverlayManager::instance().dismissAll();
  view->click("volume");
  shoot("player-volume");
  OverlayManager::instance().dismissAll();
  view->hover(at(15, TimelineLane::Speakers));
  EXPECT_TRUE(waitFor([&] { return view->find("tooltip") && view->item("tooltip")->isVisible(); }));
  shoot("timeline-speaker");
  view->click(at(15, TimelineLane::Speakers));
  view->middle("Adjust");
  EXPECT_FALSE(view->item("tooltip")->isVisible()) << "it lies over the menu";
  shoot("timeline-speaker-menu");
  OverlayManager::instance().dismissAll();
  timeline->setProperty("progress", 0.5);
  shoot("timeline-half-collapsed");
  timeline->setProperty("progress", 1);
  timeline->setProperty("pixelsPerSecond", 100);
  shoot("timeline-nearest");
  // With 150 seconds the smallest scale is the width divided by 150, which is more than 2 in a
  // view wider than 300 pixels.
  timeline->setProperty("pixelsPerSecond", 2);
  shoot("timeline-farthest");
}

TEST_F(Journey, MusicOnTheTimeline) {
  // What the lane shows is what the engine has.
  QStringList kept, shown;
  const auto shows = [&](const QString& clips) -> testing::AssertionResult {
    const double top = timeline->geometry().band(TimelineLane::BackgroundMusic).top;
    const bool isShown = waitFor([&] {
      // The condition runs many times, so each try starts with empty lists. They stand outside so
      // that a failure can tell what the last try saw.
      kept.clear(), shown.clear();
      // The times are written by the function that makes tooltips; without a name, two characters
      // stand before them and are cut off.
      for (const ApiBackgroundClip& clip : resultOf(editor->engine()->getBackgroundMusicClips()))
        kept << speakerPillTooltip({}, {Seconds(clip.timelineStart), Seconds(clip.timelineEnd)}).mid(2);
      for (const auto& box : timeline->boxes())
        if (box.place.top() == top) shown << box.name.section(", ", 1);
      // Only the engine's list is sorted; the boxes must already come in order of time. Sorting as
      // text gives that order while the minutes have one digit.
      kept.sort();
      return kept == shown && shown.join(' ') == clips;
    });
    if (isShown) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "the engine has " << kept.join(' ').toStdString()
                                       << ", the lane shows " << shown.join(' ').toStdString();
  };
  const auto drag = [&](double from, double to) {
    view->drag(at(from, TimelineLane::BackgroundMusic), at(to, TimelineLane::BackgroundMusic));
  };
  EXPECT_TRUE(shows("0:12-0:32 0:40-1:00"));
  // The clip from 12 to 32 is moved by 14 seconds to 26 to 46. It would cover the start of the one
  // at 40, which therefore moves to 46 and ends at 66.
  drag(20, 34);  // Its neighbour gives way.
  EXPECT_TRUE(shows("0:26-0:46 0:46-1:06"));
  // Grabs the second clip just before its end at 66 and pulls that end back by 5.7 seconds, to
  // about 60.3. The start stays.
  drag(65.7, 60);
  EXPECT_TRUE(shows("0:26-0:46 0:46-1:00"));
  view->click(at(50, TimelineLane::BackgroundMusic));
  shoot("timeline-clip-menu");
  view->click("Duplicate");
  // The copy follows its original directly: about 14.3 seconds from 60.3 end at 74.6, shown as
  // 1:15.
  EXPECT_TRUE(shows("0:26-0:46 0:46-1:00 1:00-1:15"));
  view->click(at(30, TimelineLane::BackgroundMusic));
  view->click("Delete");
  EXPECT_TRUE(shows("0:46-1:00 1:00-1:15"));

  view->click("collapse");
  EXPECT_TRUE(waitFor([&] { return timeline->height() == 16; }));
  view->click("collapsedBar");
  // The collapsed bar stands for the whole recording, so a click in its middle leads to half the
  // duration.
  EXPECT_TRUE(waitFor([&] { return std::abs(playhead() - editor->duration().count() / 2) < 0.5; }));
  shoot("timeline-collapsed");
}
