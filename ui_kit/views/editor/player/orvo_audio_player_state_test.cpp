/*
 * Tests the player against a fake engine and a clock that is moved by hand. The engine's handlers
 * work on a shared Project: they read and change its playback state and note play, pause and seek
 * in `calls`. Tests set that state, advance the clock past the player's timers and compare the
 * calls and the positions collected in `told`. The last test goes through the QML strip instead.
 */
#include "ui_kit/views/editor/player/orvo_audio_player_state.h"

#include "testing/fake_engine.h"
#include "testing/test_clock.h"
#include "testing/view_driver.h"
#include "ui_kit/views/editor/model/testing/fake_timeline_delegate.h"

using namespace std::chrono_literals;

namespace {

// The recording as the engine sees it. `playback` is what the next snapshot returns, so a test
// moves playback by writing to it.
struct Project {
  PlaybackSnapshot playback;
  QStringList calls;
  // Runs ahead of an operation with its name; a test makes the operation fail by throwing here.
  std::function<void(const char*)> fail = [](const char*) {};
  /// While set, seeks wait in `seeks`.
  bool holdsSeeks = false;
  std::vector<std::pair<double, Reply<void>>> seeks;

  void note(const char* what) {
    // Comes first, so that a failed call isn't noted.
    fail(what);
    calls << QString::fromLatin1(what);
  }
  void answerSeek(size_t which) {
    // The position changes with the answer, not with the request, so polls in between still see
    // the old place.
    playback.positionSeconds = seeks[which].first;
    seeks[which].second();
  }
};

}  // namespace

struct AudioPlayer : testing::Test {
  AudioPlayer() {
    engine.on<editor_operation::playbackSnapshot>([](Project& project) {
      // Reads can fail but aren't noted, else the polls would fill `calls`.
      project.fail("read");
      return project.playback;
    });
    engine.on<editor_operation::playAudio>([](Project& project) {
      project.note("play");
      project.playback.isPlaying = true;
    });
    engine.on<editor_operation::pauseAudio>([](Project& project) {
      project.note("pause");
      project.playback.isPlaying = false;
    });
    engine.on<editor_operation::seekAudio>([](Project& project, double to, Reply<void> reply) {
      project.note(qPrintable(QStringLiteral("seek %1").arg(to)));
      if (project.holdsSeeks) return project.seeks.emplace_back(to, reply), void();
      project.playback.positionSeconds = to;
      reply();
    });
    engine.on<editor_operation::setPlaybackSpeed>(
        [](Project& project, double speed) { project.playback.speed = speed; });
    // Two units a second: 20 s is unit 40.
    engine.on<editor_operation::getUnitIndexAtPosition>(
        [](Project&, double position) { return std::optional(quint64(position * 2)); });
    engine.on<editor_operation::resolveVideoPosition>(
        [](Project&, double) { return std::optional<VideoSourcePosition>(); });
    editor.handle = engine.handle<OrvoEditorHandle>(project);
    editor.length = Seconds(100);
    QObject::connect(player.get(), &OrvoAudioPlayerState::positionChanged,
                     [this](const OrvoAudioPlayerState::Position& at) {
                       told << QStringLiteral("%1%2").arg(at.isSeek ? "seek " : "").arg(at.time.count());
                     });
  }
  // Ends the player's timers while the clock and the editor still exist.
  ~AudioPlayer() override { player->close(); }

  void open(double position = 0, bool isPlaying = false) {
    // Has to be set before start(), whose first read takes the position over.
    project->playback.positionSeconds = position;
    project->playback.isPlaying = isPlaying;
    player->start();
    settle();
  }
  void settle() {
    TestClock::settle();
    TestClock::settle();
  }
  void toggle() { resultOf(player->togglePlayback()); }
  // Empties the list, so each expectation sees only what came since the last call. Called alone,
  // it discards the calls of the preparation.
  QStringList calls() { return std::exchange(project->calls, {}); }

  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  FakeTimelineDelegate editor;
  TestClock clock;
  // Declared after the editor and the clock because it is built from both.
  std::shared_ptr<OrvoAudioPlayerState> player = std::make_shared<OrvoAudioPlayerState>(&editor, clock);
  QStringList told;
};

TEST_F(AudioPlayer, PlaysFromWhereItMakesSense) {
  struct Case {
    double position;
    std::optional<TimeRange> range;
    QStringList calls;
  };
  const TimeRange range{Seconds(30), Seconds(40)}, empty{Seconds(5), Seconds(5)};
  // Selection 30 to 40 and a length of 100. 39.96 and 99.96 lie within the last 0.05 seconds and
  // start over, from the range's start or from 0. The empty range at 5 counts as no selection, so
  // 12 stays.
  for (const auto& [position, selected, expected] : std::vector<Case>{{12, {}, {"play", "seek 12"}},
                                                                      {99.96, {}, {"play", "seek 0"}},
                                                                      {12, range, {"play", "seek 30"}},
                                                                      {35, range, {"play", "seek 35"}},
                                                                      {39.96, range, {"play", "seek 30"}},
                                                                      {12, empty, {"play", "seek 12"}}}) {
    editor.setMark(EditorMark::Kind::Words, selected);
    project->playback = {};
    // A new player for each case, as only the first read takes its position from the snapshot.
    player = std::make_shared<OrvoAudioPlayerState>(&editor, clock);
    open(position);
    toggle();
    EXPECT_EQ(calls(), expected) << position;
    EXPECT_TRUE(player->isActive());
    toggle();
    EXPECT_EQ(calls(), QStringList("pause"));
    player->close();
  }
}

TEST_F(AudioPlayer, PlaysOnWithTheSameSoundAfterAnEdit) {
  open(12);
  project->playback.positionSeconds = 8;  // Four seconds before it were cut out.
  // The player is paused, so no follower runs and the edit alone causes the read. The first read
  // emits no positionChanged, hence the single entry in `told`.
  Q_EMIT editor.dataChanged();
  settle();
  EXPECT_EQ(told, QStringList("8"));
  toggle();
  EXPECT_EQ(calls(), QStringList({"play", "seek 8"}));
}

TEST_F(AudioPlayer, StopsAtTheEndOfTheSelectedRange) {
  editor.setMark(EditorMark::Kind::Range, TimeRange{Seconds(30), Seconds(40)});
  open(35);
  toggle();
  calls();
  // Just short of the limit of 39.95.
  project->playback.positionSeconds = 39.9;
  clock.advance(100ms);
  EXPECT_EQ(calls(), QStringList());
  project->playback.positionSeconds = 39.96;
  clock.advance(100ms);
  EXPECT_EQ(calls(), QStringList("pause"));
  // The pause was sent by the follower; that playback has stopped is learnt by the state check.
  clock.advance(250ms);
  EXPECT_FALSE(player->isActive());
  EXPECT_EQ(told.last(), "39.96");
}

TEST_F(AudioPlayer, LeavesPlaybackToWhoHasStartedIt) {
  open(10);
  // The assignment starts playback and also returns true, which tells the player to leave the
  // engine alone.
  player->playRequested = [this] { return project->playback.isPlaying = true; };
  toggle();
  EXPECT_EQ(calls(), QStringList());
  clock.advance(100ms);
  EXPECT_TRUE(player->isActive());
  // One report, from the follower's first tick: toggle() returns without a read of its own.
  EXPECT_EQ(told, QStringList("10"));
}

TEST_F(AudioPlayer, TwoQuickPressesPlayAndPause) {
  open();
  // Isn't waited for, so the second press arrives while the first is at work. Only because it
  // queues does it find playback active and pause it.
  player->playPause();
  toggle();
  EXPECT_EQ(calls(), QStringList({"play", "seek 0", "pause"}));
}

TEST_F(AudioPlayer, PlaysTheSoundThatTheRecordingWasJustGiven) {
  open(12);
  // Holds back catchUp(), which has to end before the engine may play.
  const SharedResult<> isOpen = editor.newSound.emplace();
  player->playPause();
  settle();
  EXPECT_EQ(calls(), QStringList());
  isOpen.set();
  settle();
  EXPECT_EQ(calls(), QStringList({"play", "seek 12"}));
}

TEST_F(AudioPlayer, SendsOnlyTheNewestOfQuickSeeksWhilePlaying) {
  open();
  // While paused each seek goes out at once.
  for (const double to : {10, 20, 30}) resultOf(player->seekTo(Seconds(to)));
  EXPECT_EQ(calls(), QStringList({"seek 10", "seek 20", "seek 30"}));
  toggle();
  calls();
  for (const double to : {40, 50, 60}) resultOf(player->seekTo(Seconds(to)));
  EXPECT_EQ(calls(), QStringList());
  // The timer runs from the first of the three seeks, and by now the last has replaced the target.
  clock.advance(60ms);
  EXPECT_EQ(calls(), QStringList("seek 60"));
}

TEST_F(AudioPlayer, OnlyTheNewestSeekSaysWherePlaybackIs) {
  open();
  project->holdsSeeks = true;
  // The player is a parameter, not a capture: the lambda is gone after this line, while the
  // coroutine's parameters live on with it.
  launch([](auto player) -> Task<> { co_await player->seekTo(Seconds(10)); }(player), "an older seek");
  launch([](auto player) -> Task<> { co_await player->seekTo(Seconds(20)); }(player), "a newer seek");
  settle();
  ASSERT_EQ(project->seeks.size(), 2u);
  // Answers the newer seek first. The older one then ends without a signal and without moving the
  // position back.
  project->answerSeek(1);
  settle();
  EXPECT_EQ(player->position(), 20);
  project->answerSeek(0);
  settle();
  EXPECT_EQ(player->position(), 20);
  EXPECT_EQ(told, QStringList("seek 20"));
}

TEST_F(AudioPlayer, PollsDontCountUntilASeekIsAnswered) {
  open();
  toggle();
  project->holdsSeeks = true;
  project->playback.positionSeconds = 1;
  // The follower ticks at 100 ms. The seek made at 70 goes out at 130, so the ticks at 100 and 200
  // fall before it is sent and before it is answered; both read 1 and must not show it.
  clock.advance(70ms);
  resultOf(player->seekTo(Seconds(50)));
  clock.advance(100ms);  // Neither before it is sent nor before it has an answer.
  ASSERT_EQ(project->seeks.size(), 1u);
  clock.advance(100ms);
  EXPECT_EQ(player->position(), 50);
  project->answerSeek(0);
  settle();
  project->playback.positionSeconds = 50.2;
  clock.advance(100ms);
  EXPECT_EQ(player->position(), 50.2);
}

TEST_F(AudioPlayer, FollowsAgainWhenTheRecordingWasClosedDuringASeek) {
  open();
  toggle();
  resultOf(player->seekTo(Seconds(50)));
  const auto handle = std::exchange(editor.handle, std::nullopt);
  // The delayed seek comes due without an engine and is never sent. Were its target kept as open,
  // the polls after the handle's return would be ignored and the position would stay at 50.
  clock.advance(60ms);
  editor.handle = handle;
  project->playback.positionSeconds = 2;
  clock.advance(250ms);
  EXPECT_EQ(player->position(), 2);
}

TEST_F(AudioPlayer, AFailedFirstReadIsMadeGood) {
  project->fail = [](const char*) { throw EngineException("busy"); };
  open(12);
  EXPECT_FALSE(player->isReady());
  project->fail = [](const char*) {};
  // The next state check repeats the first read, position included.
  clock.advance(250ms);
  EXPECT_TRUE(player->isReady());
  EXPECT_EQ(player->position(), 12);
}

TEST_F(AudioPlayer, SkipsStayInsideTheSelectedRange) {
  const TimeRange range{Seconds(30), Seconds(40)};
  const struct {
    double from;
    std::optional<TimeRange> range;
    double back, forward;
  } cases[] = {{10, {}, 0, 25}, {92, {}, 77, 100}, {5, range, 0, 30}, {35, range, 30, 40}};
  open();
  for (const auto& [from, selected, back, forward] : cases) {
    editor.setMark(EditorMark::Kind::Words, selected);
    resultOf(player->seekTo(Seconds(from)));
    player->skipBack();
    settle();
    EXPECT_EQ(player->position(), back);
    // The skip back has moved the player, so it returns to the same start.
    resultOf(player->seekTo(Seconds(from)));
    player->skipForward();
    settle();
    EXPECT_EQ(player->position(), forward);
  }
}

TEST_F(AudioPlayer, GoesFromTopicToTopic) {
  open(0);
  QStringList reached;
  QObject::connect(player.get(), &OrvoAudioPlayerState::topicReached,
                   [&](const TranscriptTopic& topic) { reached << topic.title; });
  player->setTopics({{"Hello", 5s, 20s}, {"Work", 20s, 50s}, {"Home", 50s, 70s}, {"Goodbye", 70s, 100s}});
  EXPECT_FALSE(player->hasPreviousTopic());
  project->holdsSeeks = true;
  // The first press seeks to Work. The second queues Home, and the third replaces it with Goodbye
  // before the seek is answered.
  for (int i = 0; i < 3; i++) player->goToNextTopic();  // The ones between are passed over.
  // The queued topic already counts as the current one.
  EXPECT_FALSE(player->hasNextTopic());
  for (size_t i = 0; i < 2; i++) {
    settle();
    ASSERT_EQ(project->seeks.size(), i + 1);
    project->answerSeek(i);
  }
  settle();
  EXPECT_EQ(reached, QStringList({"Work", "Goodbye"}));
  EXPECT_EQ(player->position(), 70);
  // Playback is at 70, but looking at 21 makes Work the current topic, so the previous one is
  // Hello.
  player->setBrowsedTime(21s);
  project->holdsSeeks = false;
  player->goToPreviousTopic();
  settle();
  EXPECT_EQ(reached.last(), "Hello");
}

TEST_F(AudioPlayer, TheStripPlaysAndTellsWhatIsMissing) {
  player->setTopics({{"Hello", 0s, 20s}, {"Work", 20s, 100s}});
  ViewDriver view("EditorPlayer", "OrvoAudioPlayer",
                  {{"player", QVariant::fromValue(player.get())}, {"width", 900}});
  open(3);
  view.click("speed");
  EXPECT_TRUE(view.waitFor([&] { return player->speedLabel() == "1.5x"; }));
  view.click("nextTopic");
  EXPECT_TRUE(view.waitFor([&] { return view.item("position")->property("text") == "00:20/"; }));
  view.click("playPause");
  EXPECT_TRUE(view.waitFor([&] { return player->isActive(); }));
  view.shoot("player");
  // Pauses, so that the next click tries to play again.
  toggle();
  project->fail = [](const char* what) {
    // Only starting playback fails; reads go on, and the strip has to explain the silence with one
    // toast.
    if (qstrcmp(what, "play") == 0) throw EngineException("Audio output not available: no device");
  };
  view.click("playPause");
  EXPECT_TRUE(view.waitFor([&] { return OrvoToast::instance().rowCount() == 1; }));
}
