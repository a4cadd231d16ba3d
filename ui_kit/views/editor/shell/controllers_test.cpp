/*
 * Tests the small controllers of the editor's shell: zoom, the collapsing timeline, the volume
 * panel and the list of shortcuts. Zoom and collapse are set and read directly. The volume tests
 * put fakes of the timeline, the document and the compositions behind the controller and compare
 * the calls that these logged. Their time is a TestClock, which moves only by advance(), so a test
 * can stop one millisecond before something is due.
 */
#include <gtest/gtest.h>

#include "testing/print_text.h"
#include "testing/test_clock.h"
#include "ui_kit/theme/motion.h"
#include "ui_kit/views/editor/model/testing/fake_editor_page.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/shell/levels/volume_adjust.h"
#include "ui_kit/views/editor/shell/shortcuts/shortcut_groups.h"
#include "ui_kit/views/editor/shell/timeline/editor_zoom.h"
#include "ui_kit/views/editor/shell/timeline/timeline_collapse.h"

using namespace std::chrono_literals;

// A long recording begins at 4 pixels per second and not at the scale that shows all of it. Of the
// view's width 57 pixels don't count in these tests: 1257 leaves 1200, and 1200 / 3600 s is the
// lower bound.
TEST(EditorZoomTest, BeginsOnceAndKeepsToItsBounds) {
  EditorZoom zoom;
  zoom.setViewWidth(1257);
  zoom.setDurationSeconds(7200);
  EXPECT_EQ(zoom.pixelsPerSecond(), 4);
  zoom.setDurationSeconds(3600);  // An edit changes nothing that the user sees.
  EXPECT_EQ(zoom.pixelsPerSecond(), 4);
  for (int i = 0; i < 50; i++) zoom.zoomIn();
  EXPECT_EQ(zoom.pixelsPerSecond(), 100);
  EXPECT_FALSE(zoom.canZoomIn());
  zoom.setPercent(0);
  EXPECT_NEAR(zoom.pixelsPerSecond(), 1200.0 / 3600, 1e-9);
  EXPECT_FALSE(zoom.canZoomOut());
}

// Until the user zooms, the scale follows the width: (1093 - 57) / 148 = 7 and (1389 - 57) / 148 =
// 9. One step in makes 7 into 8.75. The width of 1157 would need about 7.4 to show all, which is
// less, so the user's scale stays.
TEST(EditorZoomTest, AShortRecordingIsSeenWholeAtAnyWidth) {
  EditorZoom zoom;
  zoom.setViewWidth(1093);
  zoom.setDurationSeconds(148);
  EXPECT_EQ(zoom.pixelsPerSecond(), 7);
  zoom.setViewWidth(1389);
  EXPECT_EQ(zoom.pixelsPerSecond(), 9);
  zoom.setViewWidth(1093);
  EXPECT_EQ(zoom.pixelsPerSecond(), 7);
  zoom.zoomIn();
  zoom.setViewWidth(1157);
  EXPECT_EQ(zoom.pixelsPerSecond(), 8.75);
}

TEST(EditorZoomTest, AWiderViewIsFilled) {
  EditorZoom zoom;
  zoom.setViewWidth(1057);
  zoom.setDurationSeconds(1000);  // So 1000 pixels show all of it.
  zoom.setPercent(10);
  const double zoomed = zoom.pixelsPerSecond();
  // To fill this width takes 1100 / 1000 = 1.1, which the chosen scale exceeds. The next width
  // takes 2000 / 1000 = 2, which it doesn't reach, so it is raised.
  zoom.setViewWidth(1157);
  EXPECT_EQ(zoom.pixelsPerSecond(), zoomed);
  zoom.setViewWidth(2057);
  EXPECT_EQ(zoom.pixelsPerSecond(), 2);
}

TEST(EditorZoomTest, WhatALargeCutLeavesFillsTheView) {
  EditorZoom zoom;
  zoom.setViewWidth(1257);
  zoom.setDurationSeconds(600);
  zoom.setDurationSeconds(30);
  // 1200 pixels for 30 s make 40. When the 600 s are back, the view goes on showing all of it:
  // 1200 / 600 = 2.
  EXPECT_EQ(zoom.pixelsPerSecond(), 40);
  zoom.setDurationSeconds(600);
  EXPECT_EQ(zoom.pixelsPerSecond(), 2);
}

TEST(TimelineCollapseTest, GoesOnToTheEndThatTheHandMeant) {
  // With reduced motion the end is reached at once, so progress can be read right after endDrag().
  // Motion is shared by the whole test program and has to be put back below.
  Motion::instance().setReduced(true);
  const struct {
    double from, released, velocity;
    // A fast release decides by its direction, upwards being negative: 0.1 still opens at -300. A
    // slow one decides by place: 0.49 closes, and 0.5 opens even at 100 downwards.
    bool expanded;
  } cases[] = {{0, 0.1, -300, true}, {1, 0.9, 300, false}, {1, 0.49, 0, false}, {0, 0.5, 100, true}};
  for (const auto& each : cases) {
    TimelineCollapse collapse;
    int told = 0;
    QObject::connect(&collapse, &TimelineCollapse::userExpanded, [&] { told++; });
    collapse.setExpanded(each.from > 0);
    collapse.beginDrag(500);
    // The full way is 146 pixels, and upwards opens: from 0 to 0.1 the hand goes from 500 to
    // 485.4.
    collapse.dragTo(500 - (each.released - each.from) * 146);
    collapse.endDrag(each.velocity);
    EXPECT_EQ(collapse.isExpanded(), each.expanded) << each.released;
    EXPECT_EQ(collapse.progress(), each.expanded ? 1 : 0);
    // Only the end of the drag counts as the user's doing; setExpanded() above must not tell.
    EXPECT_EQ(told, 1);
  }
  Motion::instance().setReduced(false);
}

namespace {

// `targets` is built from `timeline` and `compositions`, and `adjust` from `clock`, so those must
// be declared first.
struct Volume : testing::Test {
  TestClock clock;
  FakeTimelineDelegate timeline;
  FakeEditorDocument document;
  FakeEditorCompositions compositions;
  LevelTargets targets{timeline, compositions};
  VolumeAdjust adjust{clock};

  void open() {
    adjust.setProperty("targets", QVariant::fromValue(&targets));
    adjust.setProperty("document", QVariant::fromValue<EditorDocument*>(&document));
    // The words lie at 1 to 2 s, and a preview plays 0.5 to 3 s around them.
    adjust.setVolumeSpan(QVariantMap{{"words", QVariantList{1, 2}}, {"preview", QVariantList{0.5, 3}}});
  }
};

}  // namespace

TEST_F(Volume, WhatIsReadNeverReplacesWhatWasSet) {
  timeline.setLevel(LevelTargets::target(VolumeLayer::Speech, {1s, 2s}), {-6});
  // Holds back the read of -6 that open() begins, so that -3 is set before its answer comes.
  timeline.log.hold.emplace();
  open();
  adjust.set(-3);
  timeline.log.hold->set();
  timeline.log.hold.reset();
  // Gives what was held its turn without letting time pass.
  clock.advance(0ms);
  EXPECT_EQ(adjust.level(), -3);
  adjust.commit(-3);
  EXPECT_TRUE(timeline.log.calls.contains("commitLevel  -3"));
}

TEST_F(Volume, NothingIsSetAfterAnotherCompositionWasChosen) {
  open();
  timeline.log.take();
  Q_EMIT compositions.activeChanged();  // Any of them got another length.
  adjust.set(-5);
  EXPECT_EQ(timeline.log.take(), QStringList("previewLevel  -5"));
  // No signal goes with this, so the id itself has to be compared when a level is set.
  compositions.active = "7";
  adjust.set(-3);
  adjust.commit(-3);
  EXPECT_EQ(timeline.log.take(), QStringList());
}

TEST_F(Volume, ALevelIsSetWhereItsWordsAreHeardNow) {
  QList<TranscriptUnitRecord> words = unitsOf("ann: 1s two 1s four");
  timeline.shown = makeTranscript(words);
  open();
  // The first unit now ends at 0.4 s, so the words that were at 1 to 2 s are heard at 0.4 to 1.4
  // s.
  words[0].durationMs = 400;  // An edit of the words before them ends while the panel is open.
  timeline.shown = makeTranscript(words, 2);
  adjust.commit(-5);
  ASSERT_EQ(timeline.levels.size(), 1);
  const TimeRange set = timeline.levels[0].first.range;
  EXPECT_NEAR(set.start.count(), 0.4, 1e-9);
  EXPECT_NEAR(set.end.count(), 1.4, 1e-9);
  adjust.togglePreview();
  EXPECT_EQ(document.log.take(), QStringList{"playInContext 0.4-2"});
}

TEST_F(Volume, APreviewEndsByItselfAndAFailedOneAtOnce) {
  open();
  document.previewLength = 1500ms;
  adjust.togglePreview();
  EXPECT_EQ(document.log.take(), QStringList{"playInContext 0.5-3"});
  clock.advance(1499ms);
  EXPECT_TRUE(adjust.isPreviewing());
  clock.advance(1ms);
  EXPECT_FALSE(adjust.isPreviewing());
  // Without a length the fake's preview fails, and the controller must not go on as if it played.
  document.previewLength.reset();
  adjust.togglePreview();
  EXPECT_FALSE(adjust.isPreviewing());
}

TEST(ShortcutGroupsTest, ListsTheKeysThatAct) {
  // Only the second group is checked, with its rows run together, so another order fails too.
  const auto groups = ShortcutGroups::of({}, {}, {});
  QStringList keys;
  for (const ShortcutRow& row : groups[1].rows)
    for (const OrvoShortcut& shortcut : row.shortcuts) keys << shortcut.display();
  EXPECT_EQ(keys,
            QStringList({"Ctrl+F", "Ctrl+A", "←", "→", "Shift+←", "Shift+→", "Esc", "Menu", "Ctrl+1–9"}));
}
