#include "app/state/editor_page/page_timeline.h"

#include "app/state/editing/sound/separation.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/testing/account_database.h"

using namespace std::chrono_literals;

struct PageTimelineTest : ScriptedRecording {
  AccountDatabase account;
  PageTimeline timeline{
      editing,
      std::make_shared<PageSpeakers>(
          editing, AudioService(ContactRepository(account.database()), [] { return QStringLiteral("ann"); }),
          nullptr)};
};

TEST_F(PageTimelineTest, MusicIsSeparatedInTheWordsOfItsRangeOnly) {
  using namespace editor_operation;
  engine.on<awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
  engine.on<authorMusicSeparation>([](Project& project, quint64 start, quint64 end) {
    project.calls << QString("music %1-%2").arg(start).arg(end);
    return AuthoringResult{1};
  });
  // Each word takes 0.4 s; the fourth one begins where the music ends.
  resultOf(timeline.separateMusic({Seconds(0.4), Seconds(1.2)}));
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
  QObject::connect(&timeline, &TimelineDelegate::waveformCacheChanged, [&] { ++asked; });
  resultOf(editing->separation().applySeparation(me(), false, true));
  EXPECT_EQ(asked, 0);
  clock.advance(500ms);
  EXPECT_TRUE(QTest::qWaitFor([&] { return asked == 1; }));
}
