/*
 * Checks the follower, and the annotation review that shares its view, against a fake view and a
 * clock that moves only when told. A test puts the view or the playhead somewhere, calls the
 * follower as the editor would, and lets frames() run the scrolling to its end. Places are
 * compared as parts of the view's height, which are the shares that topFor aims at.
 */
#include "ui_kit/views/editor/transcript/scrolling/playhead_follower.h"

#include <gtest/gtest.h>

#include "testing/test_clock.h"
#include "ui_kit/views/editor/model/testing/fake_transcript_viewer_delegate.h"
#include "ui_kit/views/editor/model/testing/words.h"
#include "ui_kit/views/editor/transcript/annotations/annotation_review.h"
#include "ui_kit/views/editor/transcript/scrolling/transcript_times.h"
#include "ui_kit/views/editor/transcript/testing/fake_scrolled_view.h"

using namespace std::chrono_literals;

namespace {

/// 400 words of 0.3 seconds, one on each line of 28.8 pixels.
struct Following : testing::Test {
  // The order counts: scroll and follower are given references to the members above them.
  TestClock clock;
  FakeTranscriptViewerDelegate delegate;
  EditorScrollSync sync{clock};
  TranscriptFlow flow{TranscriptFlow::Style{}};
  FakeScrolledView view;
  ScrollOwnership scroll{view, sync, clock};
  PlayheadFollower follower{delegate, flow, view, scroll, sync};

  Following() {
    // followPlayback chases nothing while the delegate is paused.
    delegate.plays = true;
    flow.setTranscript(transcriptOf("ann: " + QStringLiteral("word ").repeated(400)));
    // Hardly wider than one word, so that every word gets its own line and a line's number is the
    // word's. The height is read only afterwards, since the width decides it.
    flow.setWidth(flow.wordRect(0).width() + 2);
    view.last = flow.height() - view.high;
  }
  void frames() {
    while (scroll.isMoving()) {
      clock.advance(16ms);
      scroll.advance();
    }
  }
  /// Where a word stands, as a part of the view's height.
  double placeOf(int word) { return (flow.lineTop(word) - view.at) / view.high; }
  void userScrollsTo(double top) {
    // The view has to move first, because scrolled() reads the new top to find the time that it
    // reports.
    view.at = top;
    scroll.claimForUser();
    follower.scrolled(true);
  }
};

}  // namespace

TEST_F(Following, AWordInSightMovesNothingAndOneBelowIsBroughtToTheMiddle) {
  follower.followPlayback(10);
  EXPECT_FALSE(scroll.isMoving());
  // Keys is stronger than PlaybackChase, so the chase is refused although the word is out of
  // sight.
  view.held = ScrollOwner::Keys;
  follower.followPlayback(200);
  EXPECT_FALSE(scroll.isMoving());
  view.held = ScrollOwner::None;
  delegate.plays = false;
  follower.followPlayback(200);
  EXPECT_FALSE(scroll.isMoving()) << "an edit moved it";
  delegate.plays = true;
  follower.followPlayback(200);
  frames();
  EXPECT_NEAR(placeOf(200), 0.45, 0.01);
  // The state index wins over the position: 3 s would be word 10. Word 100 lies above the view by
  // now, hence 0.15 and not 0.45.
  follower.followSeek(3s, 100);
  frames();
  EXPECT_NEAR(placeOf(100), 0.15, 0.01);
}

TEST_F(Following, ImportedSoundComesIntoSightWhenItPlays) {
  QList<TranscriptUnitRecord> units = unitsOf("ann: " + QStringLiteral("word ").repeated(400));
  const int imported = *flow.firstWordBelow(480);  // The line before it is still in sight.
  // This splits the text: the words before it are segment 0, the imported one is segment 1.
  units[imported].isImported = true;
  flow.setTranscript(ShownTranscript(makeTranscript(units)));
  follower.followPlayback(imported);
  frames();
  EXPECT_NEAR((flow.segment(1).top - view.at) / view.high, 0.45, 0.01);
}

TEST_F(Following, TheUsersScrollingEndsItUntilTheyGoBack) {
  delegate.stateIndex = 20;
  userScrollsTo(flow.lineTop(300));
  EXPECT_EQ(follower.direction(), PlayheadFollower::Direction::Up);
  EXPECT_EQ(follower.browsedPlayStartStateIndex(), 300);
  // Far longer than the 420 ms for which the user owns the view, so what keeps it still here is
  // the paused following alone.
  clock.advance(10s);
  follower.followPlayback(21);
  EXPECT_FALSE(scroll.isMoving());

  follower.returnToPlayhead();
  frames();
  EXPECT_NEAR(placeOf(20), 0.15, 0.01);
  EXPECT_EQ(follower.direction(), PlayheadFollower::Direction::None);
  EXPECT_EQ(follower.browsedPlayStartStateIndex(), std::nullopt);
  // Word 20 begins at 20 times 0.3 seconds.
  EXPECT_EQ(sync.time(), Seconds(6));
}

TEST_F(Following, TheTimelineAndTheTranscriptShowTheSameTime) {
  userScrollsTo(1000);
  // The reported time is that of the view's middle, so heightOf must lead back to it.
  EXPECT_NEAR(TranscriptTimes::heightOf(flow, sync.time()), 1000 + view.high / 2, 0.01);
  userScrollsTo(0);
  EXPECT_EQ(sync.time(), Seconds(0));
  userScrollsTo(view.last);
  EXPECT_EQ(sync.time(), Seconds(120));

  // Until the user's hold has run out, the place that the timeline asks for would be refused.
  clock.advance(420ms);
  sync.takeOver(EditorScrollSync::Origin::Timeline);
  sync.report(EditorScrollSync::Origin::Timeline, 30s);
  // 30 s is word 100, which lies above a view that stands at the end.
  EXPECT_NEAR(placeOf(100), 0.15, 0.01);
}

TEST_F(Following, ASeekThatComesBeforeTheWordsIsFollowedOnceTheyAreThere) {
  const ShownTranscript words = flow.transcript();
  flow.setTranscript(ShownTranscript());
  follower.followSeek(90s, 300);
  EXPECT_FALSE(scroll.isMoving());
  flow.setTranscript(words);
  // The words alone move nothing; the waiting seek is carried out by this call.
  follower.transcriptShown();
  frames();
  EXPECT_NEAR(placeOf(300), 0.45, 0.01);
}

struct Reviewing : Following {
  AnnotationReview review{flow, view, scroll};
  int dismissed = 0;

  Reviewing() {
    QObject::connect(&review, &AnnotationReview::dismissed, [this] { dismissed++; });
    // The word at 200 has the unit id 201. Two annotations on it differ by their key alone.
    annotate({{200, {201}, "a"}, {200, {201}, "b"}});
  }
  void annotate(const std::vector<AnnotationId>& ids) {
    std::vector<TranscriptUnitAnnotation> annotations;
    for (const AnnotationId& id : ids) annotations.push_back({.id = id});
    review.setAnnotations(annotations, false);
    flow.setMarkers(review.markerWidths());
  }
  QString reviewed() { return review.reviewed() ? review.reviewed()->id.key : QString(); }
};

TEST_F(Reviewing, TheTargetComesIntoSightBeforeItsPopoverOpens) {
  review.setTarget(TranscriptAnnotationTarget{{200, {201}, "b"}, 1, true});
  EXPECT_FALSE(review.place());
  frames();
  ASSERT_TRUE(review.place());
  EXPECT_NEAR(placeOf(200), 0.5, 0.01);
  view.at = 0;
  // Out of sight again the popover has no place, but that alone doesn't end the review.
  EXPECT_FALSE(review.place());
  EXPECT_EQ(dismissed, 0);
}

TEST_F(Reviewing, ScrollingAwayOnTheWayEndsTheReview) {
  review.setTarget(TranscriptAnnotationTarget{{200, {201}, "a"}, 1, true});
  // The owner is already User when the way is cleared, so a listener can tell this from an
  // arrival.
  scroll.claimForUser();
  EXPECT_EQ(dismissed, 1);
  EXPECT_EQ(reviewed(), "");
}

TEST_F(Reviewing, ItFollowsAnAnnotationToAnotherUnitAndEndsWithIt) {
  review.activate("201", "a");
  // The same key on another unit is still the same annotation; below, the key itself is gone.
  annotate({{150, {151}, "a"}});
  EXPECT_EQ(reviewed(), "a");
  EXPECT_EQ(review.reviewed()->id.unitId, UnitId{151});
  annotate({{150, {151}, "c"}});
  EXPECT_EQ(reviewed(), "");
}
