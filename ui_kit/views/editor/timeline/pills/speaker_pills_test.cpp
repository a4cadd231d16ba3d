/*
 * Checks the layout as plain text through `runs`, and `SpeakerPills` in a view 700 pixels wide at
 * 10 pixels a second. Time is handed in as a number, so motion is tested without waiting. Sums
 * with 41 rely on the moment 0 lying 41 pixels into the unscrolled view.
 */
#include "ui_kit/views/editor/timeline/pills/speaker_pills.h"

#include <gtest/gtest.h>

namespace {

// The name serves as id and label, so `runs` shows whose pill it is.
VideoTimelineSpeakerSegment speech(double start, double end, const QString& speaker) {
  return {{Seconds(start), Seconds(end)}, speaker, speaker, Qt::red};
}

/// "A 0-60" for each pill.
QString runs(const std::vector<SpeakerPillLayout>& pills) {
  QStringList texts;
  for (const auto& pill : pills)
    texts << QStringLiteral("%1 %2-%3")
                 .arg(pill.segment.label)
                 .arg(pill.span.start.count())
                 .arg(pill.span.end.count());
  return texts.join(QStringLiteral(", "));
}

}  // namespace

TEST(SpeakerPills, SwallowInterjectionsThatAreShortOrTooNarrow) {
  const auto talk = [](double pause) {
    return std::vector{speech(0, 30, "A"), speech(30, 30 + pause, "B"), speech(30 + pause, 60, "A")};
  };
  // Five seconds are 50 pixels here, far above the least width, so B is swallowed for being short.
  EXPECT_EQ(runs(layoutSpeakerPills(talk(5), {}, 10)), "A 0-60");
  EXPECT_EQ(runs(layoutSpeakerPills(talk(15), {}, 10)), "A 0-30, B 30-45, A 45-60");
  EXPECT_EQ(runs(layoutSpeakerPills(talk(5), {}, 1)), "A 0-60");
  // Fifteen seconds are still 15 pixels at this zoom, enough for a pill of its own.
  EXPECT_EQ(runs(layoutSpeakerPills(talk(15), {}, 1)), "A 0-30, B 30-45, A 45-60");
  EXPECT_TRUE(layoutSpeakerPills(talk(15), {}, 0).empty());
}

TEST(SpeakerPills, AreMostlyTheirSpeakersOwnSpeech) {
  std::vector<VideoTimelineSpeakerSegment> quick;
  for (int i = 0; i < 20; i++) quick.push_back(speech(i * 3, i * 3 + 3, i % 2 ? "B" : "A"));
  // Each turn of 3 s is 60 pixels wide here, but only 3 in the next check, where all share one
  // pill.
  EXPECT_EQ(layoutSpeakerPills(quick, {}, 20).size(), 20u);
  EXPECT_EQ(runs(layoutSpeakerPills(quick, {}, 1)), "A, B 0-60") << "too quick to be shown one by one";
  quick.push_back(speech(60, 120, "A"));
  quick.push_back(speech(120, 121, "B"));
  quick.push_back(speech(121, 150, "A"));
  // A's long run gets its own pill after the shared one, and takes in the single second of B at
  // 120.
  EXPECT_EQ(runs(layoutSpeakerPills(quick, {}, 1)), "A, B 0-60, A 60-150");
}

TEST(SpeakerPills, EndWhereAnAddedSoundBegins) {
  const std::vector talk{speech(0, 16, "A"), speech(25, 40, "B"), speech(40, 60, "A"), speech(61, 90, "A")};
  const std::vector<TimeRange> added{{Seconds(16), Seconds(25)}, {Seconds(60), Seconds(61)}};
  const auto pills = layoutSpeakerPills(talk, added, 10);
  ASSERT_EQ(runs(pills), "A 0-16, B 25-40, A 40-90") << "a short one lies under the speech around it";
  // The pill stops at the sound, 2 pixels short of second 16, and doesn't reach up to B at 25.
  EXPECT_EQ(pills[0].right.x(10), 160 - 2);
  // However short the speech beside it is.
  EXPECT_EQ(runs(layoutSpeakerPills({speech(0, 0.5, "A"), speech(9.5, 10, "B")},
                                    {{Seconds(0.5), Seconds(9.5)}}, 10)),
            "A 0-0.5, B 9.5-10");
}

TEST(SpeakerPills, TellWhoIsHeardUnderThePointer) {
  SpeakerPills pills;
  pills.setSegments({speech(5, 30, "A"), speech(30, 33, "B"), speech(35, 60, "A")});
  pills.show({.pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 700}, 0, false);
  const auto heard = [&](double seconds) { return pills.heardAt(41 + 10 * seconds)->label; };
  EXPECT_EQ(pills.at(41 + 310)->segment.label, "A");
  // Second 1 lies before all speech and gives the first speaker. Second 31 is B's, though the pill
  // there is A's, and 34 lies in the pause after B.
  EXPECT_EQ(heard(1) + heard(29) + heard(31) + heard(34) + heard(36), "AABBA");
}

TEST(SpeakerPills, ReachUpToTheNextAndNeverOverlap) {
  const auto pills = layoutSpeakerPills(
      {speech(10, 20, "A"), speech(10.01, 20, "B"), speech(10.02, 20, "C"), speech(90, 80, "D")}, {}, 10);
  // D ends before it starts and gets no pill.
  ASSERT_EQ(pills.size(), 3u);
  const auto place = [&](int i) { return std::pair(pills[i].left.x(10), pills[i].right.x(10)); };
  // The starts are a tenth of a pixel apart. Each pill is held at 8 pixels and pushes the next one
  // on by 12, which leaves gaps of 4; the last still ends at 200 - 2.
  EXPECT_EQ(place(0), std::pair(102.0, 110.0));
  EXPECT_EQ(place(1), std::pair(114.0, 122.0));
  EXPECT_EQ(place(2), std::pair(126.0, 198.0));
}

TEST(SpeakerPills, GlideAndFadeToWhereAnEditPutsThem) {
  SpeakerPills pills;
  const TimelineGeometry view{.pixelsPerSecond = 10, .duration = Seconds(60), .viewportWidth = 700};
  pills.setSegments({speech(0, 20, "A"), speech(20, 40, "B"), speech(40, 60, "A")});
  pills.show(view, 0, true);
  EXPECT_FALSE(pills.isMoving());  // The first are simply there.

  pills.setSegments({speech(0, 20, "A"), speech(29, 40, "C"), speech(40, 60, "A")});
  pills.show(view, 1000, true);
  const auto before = pills.shown();
  // B on its way out comes first, then A, C and A. Both A's are known again by speaker and start.
  ASSERT_EQ(before.size(), 4u);
  EXPECT_TRUE(before[0].isFading);
  EXPECT_EQ(before[0].layout->segment.label, "B");
  // Nothing has moved yet at the moment of the edit: A still ends before second 20, and will glide
  // on to C at 29.
  EXPECT_EQ(before[1].left + before[1].width, 41 + 200 - 2);
  EXPECT_EQ(before[2].opacity, 0);

  // The same view and speech again, so this only moves time on: 90 of 180 ms.
  pills.show(view, 1090, true);
  EXPECT_TRUE(pills.isMoving());
  pills.show(view, 1180, true);
  EXPECT_FALSE(pills.isMoving());
  const auto after = pills.shown();
  ASSERT_EQ(after.size(), 3u);
  EXPECT_EQ(after[0].left + after[0].width, 41 + 290 - 2);
  EXPECT_EQ(after[1].opacity, 1);
  EXPECT_EQ(pills.at(41 + 350)->segment.label, "C");
}

TEST(SpeakerPills, SayWhoSpeaksWhen) {
  // Times go to the nearest second, and minutes run on past 59 instead of turning into hours.
  EXPECT_EQ(speakerPillTooltip("Alice", {Seconds(65.4), Seconds(3599.6)}), "Alice, 1:05-60:00");
}
