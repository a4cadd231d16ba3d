/*
 * Works the multitrack page with pointer and keys on imported files and reads the outcome from the
 * cubit or from what the page shows. The first test is one long session whose steps build on each
 * other, from muting to a typed start time; the second takes pictures of the page in two sizes.
 */
#include "app/views/multitrack/testing/multitrack_window.h"

namespace {

struct MultitrackPageTest : testing::Test {
  std::unique_ptr<MultitrackWindow> home;

  void SetUp() override {
    // Checked before the window is made; a skipped test leaves home empty.
    if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
    home = std::make_unique<MultitrackWindow>();
  }
  MultitrackCubit& multitrack() { return home->multitrack(); }
  ViewDriver& page() { return *home->page; }
  const PreparationTrack& track(int place) { return multitrack().tracks()[place]; }
  bool becomes(const std::function<bool()>& state) { return page().waitFor(state, 20'000); }
};

}  // namespace

TEST_F(MultitrackPageTest, TracksAreMutedRenamedMovedAndMadeLouder) {
  home->import(speakInTurns(home->session.folder, 2, 12));
  home->openPage();
  ASSERT_TRUE(home->draws());
  const QString first = track(0).id, second = track(1).id;

  page().click("track-mute-" + second);
  EXPECT_TRUE(becomes([&] { return track(1).muted; }));
  page().key(Qt::Key_Z, Qt::ControlModifier);
  EXPECT_TRUE(becomes([&] { return !track(1).muted; }));
  page().click("track-solo-" + first);
  // Solo shows in the other track, which is dimmed. The second click takes it back, so the steps
  // below start without it.
  EXPECT_TRUE(becomes([&] { return page().item("track-visibility-" + second)->opacity() < 0.5; }));
  page().click("track-solo-" + first);

  page().doubleClick("track-title-" + first);
  page().type("Ann");
  page().key(Qt::Key_Return);
  EXPECT_TRUE(becomes([&] { return track(0).name == "Ann"; }));

  // The label carries the track along the timeline.
  const QPoint label = page().middle("track-label-" + second);
  page().drag(label, label + QPoint(100, 0), 10);
  EXPECT_TRUE(becomes([&] { return track(1).offset > 0; }));
  // The waveform's 12 seconds fill its width, so this turns the offset back into pixels. With a
  // width of 1200, a drag by 100 gives an offset of 1 second.
  EXPECT_NEAR(track(1).offset * page().item("waveform-" + second)->width() / 12, 100, 8);

  // Escape and another window break a drag off, and what was dragged stays as it was.
  const double offset = track(1).offset;
  // Four rounds: each way to break off, on the label of the second track and on the waveform of
  // the first. The release comes after the break and must not count as the end of a drag.
  for (const bool byKey : {true, false})
    for (const QString& dragged : {"track-label-" + second, "waveform-" + first}) {
      const QPoint from = page().middle(dragged);
      page().press(from);
      for (int i = 1; i <= 5; i++) page().hover(from + QPoint(10 * i, 5 * i));
      byKey ? page().key(Qt::Key_Escape) : page().interrupt();
      page().release(from + QPoint(50, 25));
    }
  page().drag(page().middle("track-gain-" + first), page().middle("track-gain-" + first) + QPoint(30, 0));
  EXPECT_TRUE(becomes([&] { return track(0).gain > 2; }));
  // Let go 2 pixels beside the middle, yet the gain is exactly 1: the thumb snaps there.
  page().drag(page().middle("track-gain-" + first) + QPoint(30, 0),
              page().middle("track-gain-" + first) + QPoint(2, 0));
  EXPECT_TRUE(becomes([&] { return track(0).gain == 1; }));
  // Looked at only after the later gain edits came through, so a late effect of the broken drags
  // would show, too.
  EXPECT_EQ(track(1).offset, offset);
  EXPECT_EQ(track(0).offset, 0);
  EXPECT_TRUE(track(0).points.isEmpty());

  page().click("editor_rail_tile_align");
  page().waitFor([&] { return page().find("start " + second); });
  // The point lies inside the row, where its field for the start is.
  page().click(page().item("start " + second)->mapToScene(QPointF(240, 20)).toPoint());
  shootBoth(page(), "multitrack-align");
  for (const char* start : {"1:03", "5"}) {  // One types on after what can't be used.
    page().type(start);
    page().key(Qt::Key_Return);
  }
  EXPECT_TRUE(becomes([&] { return track(1).offset == 5; }));
}

TEST_F(MultitrackPageTest, LooksRightWithAnyNumberOfTracks) {
  home->import(speakInTurns(home->session.folder, 4, 40));
  home->openPage();
  ASSERT_TRUE(home->draws());
  page().click("auto-mix");
  EXPECT_TRUE(becomes([&] { return page().item("auto-mix-applied")->isVisible(); }));
  page().hover(QPoint(600, 640));
  page().hover(QPoint(604, 330));
  shootBoth(page(), "multitrack-4");
  page().window().resize(900, 600);
  shootBoth(page(), "multitrack-small");
}
