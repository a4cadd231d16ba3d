#include "app/state/editor_page/page_timeline.h"

#include "app/state/editing/scripted_recording.h"
#include "app/testing/account_database.h"

TEST_F(ScriptedRecording, MusicIsSeparatedInTheWordsOfItsRangeOnly) {
  using namespace editor_operation;
  engine.on<awaitDetectors>([](Project&) { return std::optional<DetectorRunResult>(); });
  engine.on<authorMusicSeparation>([](Project& project, quint64 start, quint64 end) {
    project.calls << QString("music %1-%2").arg(start).arg(end);
    return AuthoringResult{1};
  });
  AccountDatabase account;
  PageTimeline timeline(
      editing,
      std::make_shared<PageSpeakers>(
          editing, AudioService(ContactRepository(account.database()), [] { return QStringLiteral("ann"); }),
          nullptr));
  // Each word takes 0.4 s; the fourth one begins where the music ends.
  resultOf(timeline.separateMusic({Seconds(0.4), Seconds(1.2)}));
  resultOf(timeline.separateMusic({Seconds(3.6), Seconds(4)}));
  EXPECT_EQ(takeCalls(), (QStringList{"music 1-3", "music 9-10"}));
}
