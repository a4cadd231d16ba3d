/*
 * Drives a PageTimeline against a scripted engine and checks what reaches the engine, which
 * signals come out and which notices the user gets. Each test first scripts the engine's answers
 * or changes the project, then runs a task to its end with resultOf. The last test uses the same
 * fixture for the bar of pending edits.
 */
#include "app/state/editor_page/page_timeline.h"

#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editor_page/page_pending_edits.h"
#include "app/testing/account_database.h"
#include "bridge/wire/bridge_errors.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

// The speakers are given a null contact cubit, so tests built on this fixture can't count on
// contacts that come from one.
struct PageTimelineTest : ScriptedRecording {
  AccountDatabase account;
  PageTimeline timeline{
      editing, std::make_shared<PageSpeakers>(
                   editing,
                   AudioService(
                       ContactRepository(account.database()), [] { return QStringLiteral("ann"); }, "talk"),
                   nullptr)};
};

TEST_F(PageTimelineTest, MusicIsSeparatedInTheWordsOfItsRangeOnly) {
  using namespace editor_operation;
  engine.on<awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
  // Writes down the range it is asked for. The end is the index behind the last word, so words 1
  // and 2 appear as 1-3.
  engine.on<authorMusicSeparation>([](Project& project, quint64 start, quint64 end) {
    project.calls << QString("music %1-%2").arg(start).arg(end);
    return AuthoringResult{1};
  });
  // Each word takes 0.4 s; the fourth one begins where the music ends.
  resultOf(timeline.separateMusic({Seconds(0.4), Seconds(1.2)}));
  // Begins at word 9 (9 x 0.4 = 3.6) and stops where the tenth and last word does, which gives
  // 9-10.
  resultOf(timeline.separateMusic({Seconds(3.6), Seconds(4)}));
  EXPECT_EQ(takeCalls(), (QStringList{"music 1-3", "music 9-10"}));
}

TEST_F(PageTimelineTest, WaveformsAreAskedForAgainWhenMoreSeparatedSoundIsThere) {
  using namespace editor_operation;
  engine.on<awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
  engine.on<authorNoiseSeparation>([](Project&, quint64, quint64) { return AuthoringResult{1}; });
  engine.on<getStemCacheStatus>(
      [](Project&) { return StemCacheStatus{.state = StemCacheState::complete, .coverageEpoch = 1}; });
  int asked = 0;
  // Declared after the counter and so destroyed before it, which ends the connection while the
  // counter still exists.
  const QObject here;
  QObject::connect(&timeline, &TimelineDelegate::waveformCacheChanged, &here, [&] { ++asked; });
  resultOf(editing->separation().applySeparation(me(), false, true));
  // The separation alone doesn't signal. Once the clock has moved on, the coverage of 1 reaches
  // the state, differs from the one kept and is signalled.
  EXPECT_EQ(asked, 0);
  clock.advance(500ms);
  EXPECT_TRUE(waitFor([&] { return asked == 1; }));
}

TEST_F(PageTimelineTest, WhatIsNotDoneIsToldOnceInItsOwnWords) {
  using namespace editor_operation;
  // Both level calls throw, so that the edits begin and then fail, which is another path than a
  // refusal.
  engine.on<setClipGainDb>([](Project&, const QString&, double) { throw EngineException("no such clip"); });
  engine.on<setMusicRangeDb>([](Project&, quint64, quint64, std::optional<double>) -> bool {
    throw EngineException("No music plays there");
  });
  const LevelTarget clip{LevelTarget::MusicClip, "separated_1", VolumeLayer::Music};
  const LevelTarget words{
      .kind = LevelTarget::LayerRange, .layer = VolumeLayer::Music, .range = {Seconds(1), Seconds(2)}};
  EXPECT_EQ(resultOf(timeline.commitLevel(clip, {-6})), EditResult::Failed);
  // Comparing the whole list shows that the failure is told once: the operation's notice is there
  // and tellRefusal has added none.
  EXPECT_EQ(notices(), QStringList("Couldn't change the level of this clip"));
  // Clears the notices, so that the next list holds just what the next edit tells.
  OrvoToast::reset(clock);
  EXPECT_EQ(resultOf(timeline.commitLevel(words, {-6})), EditResult::Failed);
  EXPECT_EQ(notices(), QStringList("Couldn't change the level of the music"));
  OrvoToast::reset(clock);
  {
    // The mark lasts until the end of the block; outside it the edits below would be refused for
    // being busy.
    const BusyMark pasting = session.busy().mark(BusyReason::pasting);
    EXPECT_EQ(resultOf(timeline.commitLevel(words, {-6})), EditResult::Refused);
    EXPECT_EQ(notices(), QStringList("The editor is busy."));
  }
  OrvoToast::reset(clock);
  // The words end at 4 s, so a range from 5 to 6 s has none to cut, though it is a valid time.
  EXPECT_EQ(resultOf(timeline.cutTimeRange({Seconds(5), Seconds(6)})), EditResult::NothingToDo);
  EXPECT_EQ(notices(), QStringList("The range is past the end of the recording")) << "only music plays there";
  OrvoToast::reset(clock);
  // Stays set for the rest of the test, which is why this case comes last.
  session.update([](TranscriptEditState& next) { next.project.isAnalyzingAudio = true; });
  EXPECT_EQ(resultOf(timeline.cutTimeRange({Seconds(1), Seconds(2)})), EditResult::Refused);
  EXPECT_EQ(notices(), QStringList("The editor is not accepting edits right now."));
}

TEST_F(PageTimelineTest, NoiseHasTheLevelOfItsSectionOrThatOfAllNoise) {
  using namespace editor_operation;
  engine.on<getBackgroundNoiseSections>(
      [](Project&) { return WireList<ApiBackgroundNoiseSection>{{"bgn_2", 1, 2, -30}}; });
  project->noiseDb = -12;
  resultOf(session.refresh(me()));
  const auto level = [&](const QString& id, double start, double end) {
    // The result is dereferenced unchecked, so each place asked about has to have a level.
    return resultOf(timeline.readLevel(
                        {LevelTarget::LayerRange, id, VolumeLayer::Noise, {Seconds(start), Seconds(end)}}))
        ->value;
  };
  EXPECT_EQ(level("bgn_2", 1, 2), -30);
  // Without an id the place decides: 1.2 to 1.5 lies within the section from 1 to 2 and gets its
  // -30.
  EXPECT_EQ(level("", 1.2, 1.5), -30);
  // This range runs on to 3, past the section's end at 2, so the level of all noise applies, -12.
  EXPECT_EQ(level("", 1.5, 3), -12);
  EXPECT_EQ(resultOf(timeline.readLevel({.kind = LevelTarget::NoiseLayer, .layer = VolumeLayer::Noise})),
            Decibels{-12});
}

TEST_F(PageTimelineTest, TheBarCountsFromTheEditThatIsOpen) {
  // Units 0, 2, 4, 6 and 8 become the groups 1 to 5, each a deletion of its own because an
  // untouched word lies between them.
  for (int i = 0; i < 5; i++) {
    project->units[i * 2].groupId = quint64(i + 1);
    project->units[i * 2].isPendingDelete = true;
  }
  project->version++;
  resultOf(session.refresh(me()));
  editing->pendingEdits().selectGroup(4);
  const PagePendingEdits bar(editing);
  EXPECT_EQ(bar.total(), 5);
  // Group 4 is the fourth of five, and the index counts from 0.
  EXPECT_EQ(bar.currentIndex(), 3);
}
