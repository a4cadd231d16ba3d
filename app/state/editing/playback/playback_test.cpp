
/*
 * Checks playing, seeking, speed, previews and speaker levels against the engine with a virtual
 * output device. Two times run side by side: the device plays at its own pace, while polling and
 * the end of a preview hang on a clock that the tests advance by hand. So a test that waits for
 * playback to get somewhere has to move both, which comesTo() does.
 */
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/playback/meters.h"
#include "app/state/editing/playback/previews.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "bridge/engine_functions.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

/// Over the engine's silent sound device, which takes as long as a real one.
struct Playback : TenWordRecording {
  void SetUp() override {
    qputenv("ORVO_VIRTUAL_AUDIO", "1");
    TenWordRecording::SetUp();
    resultOf(setAudioOutputDevice("Virtual output"));
  }
  Transport& transport() { return editing->transport(); }
  Previews& previews() { return editing->previews(); }
  double position() { return session.playhead().value().position.count(); }
  PlaybackSnapshot engineState() { return resultOf(session.engine(me()).playbackSnapshot()); }
  /// Lets time pass for the state too, until something is so.
  template <class Condition>
  bool comesTo(Condition condition) {
    // Each try advances the clock by 100 ms, the interval at which Transport polls. With waitFor()
    // alone the engine would play on, but the playhead and the playing state would never hear of
    // it.
    return waitFor([&] {
      clock.advance(100ms);
      return condition();
    });
  }
};

TEST_F(Playback, AnswersWhetherItWorked) {
  const auto set = [&](PlaybackAction action) { return resultOf(transport().setPlayback(me(), action)); };
  // Nothing is heard and the position is 0, so there is nothing to stop. Further down the same
  // action is Applied although playback is paused, because the position is then beyond 0.2 and has
  // to go back.
  EXPECT_EQ(set(PlaybackAction::Stop), EditResult::NothingToDo);
  EXPECT_EQ(set(PlaybackAction::Play), EditResult::Applied);
  EXPECT_EQ(set(PlaybackAction::Play), EditResult::NothingToDo);
  EXPECT_TRUE(comesTo([&] { return position() > 0.2; }));
  EXPECT_EQ(set(PlaybackAction::Pause), EditResult::Applied);
  EXPECT_EQ(set(PlaybackAction::Pause), EditResult::NothingToDo);
  EXPECT_GT(position(), 0.2);
  EXPECT_FALSE(state().playback.isPlaying);
  EXPECT_EQ(set(PlaybackAction::Stop), EditResult::Applied);
  EXPECT_EQ(position(), 0);

  session.update([](TranscriptEditState& next) { next.project.isLoading = true; });
  EXPECT_EQ(set(PlaybackAction::Play), EditResult::Refused);
}

TEST_F(Playback, OfACompositionBeginsWhileItsAudioIsStillAnalysed) {
  session.update([](TranscriptEditState& next) { next.project.isAnalyzingAudio = true; });
  EXPECT_EQ(resultOf(transport().setPlayback(me(), PlaybackAction::Play)), EditResult::Refused);
  resultOf(editing->compositions().playComposition(me(), 0));
  EXPECT_TRUE(state().playback.isPlaying);
  EXPECT_TRUE(engineState().isPlaying);
}

TEST_F(Playback, IsFollowedToItsEndWithoutANewState) {
  const double length = state().transcript.duration().count();
  resultOf(transport().seekToTime(me(), Seconds(length - 0.5)));
  resultOf(transport().setPlayback(me(), PlaybackAction::Play));
  int states = 0;
  // Positions go to the playhead's own observable, so following playback must not raise this
  // signal. The one change that is allowed is isPlaying turning false at the end.
  QObject::connect(&session, &EditSession::stateChanged, [&] { ++states; });
  EXPECT_TRUE(comesTo([&] { return position() > length - 0.2; }));
  EXPECT_EQ(states, 0);
  EXPECT_TRUE(comesTo([&] { return !state().playback.isPlaying; }));
  EXPECT_EQ(states, 1);

  EXPECT_EQ(resultOf(transport().setPlayback(me(), PlaybackAction::Play)), EditResult::Applied);
  EXPECT_LT(engineState().positionSeconds, 1) << "at the end it begins again";
}

TEST_F(Playback, IsFollowedBeyondAnEdit) {
  resultOf(transport().setPlayback(me(), PlaybackAction::Play));
  resultOf(session.edit(me(), {.name = "cut", .units = UnitRange::at(8)},
                        [this](EditTurn turn) -> Task<EditResult> {
                          // Lets one polling interval pass within the edit. Transport must keep
                          // its timer when it finds the engine paused, or the state wouldn't show
                          // below that playback goes on.
                          clock.advance(100ms);
                          EXPECT_FALSE(state().playback.isPlaying);
                          co_await session.engine(turn.scope).deleteRangeAndCommit(8, 8, turn.compositionId);
                          co_return EditResult::Applied;
                        }));
  EXPECT_TRUE(comesTo([&] { return state().playback.isPlaying; }));
  const double now = position();
  EXPECT_TRUE(comesTo([&] { return position() > now; }));
}

TEST_F(Playback, GoesOnAfterAnEditUnlessSomebodyPausedIt) {
  const auto playsAfter = [&](std::function<Task<>(EditScope)> during) {
    resultOf(transport().setPlayback(me(), PlaybackAction::Play));
    resultOf(session.edit(me(), {.name = "speak", .units = UnitRange::at(0)},
                          [&](EditTurn turn) -> Task<EditResult> {
                            // This report emits silenced() but not playbackTaken(), so it doesn't
                            // count as somebody pausing. pausePlayback() and pauseForEdit() do
                            // emit playbackTaken(), and after them playback stays paused.
                            transport().updatePlayingState(false);  // As the editor's player sees it.
                            co_await during(turn.scope);
                            co_return EditResult::NothingToDo;
                          }));
    return !engineState().isPaused;
  };
  EXPECT_TRUE(playsAfter([](EditScope) -> Task<> { co_return; }));
  EXPECT_FALSE(playsAfter([this](EditScope scope) { return transport().pausePlayback(scope); }));
  EXPECT_FALSE(playsAfter([this](EditScope scope) { return transport().pauseForEdit(scope); }));
  EXPECT_TRUE(playsAfter([this](EditScope scope) -> Task<> {
    co_await transport().seekToTime(scope, 2s);
    co_await transport().setPlayback(scope, PlaybackAction::Play);
  }));
  EXPECT_GE(engineState().positionSeconds, 2) << "it was moved there";
}

TEST_F(Playback, TakesOnlySpeedsThatItCanPlay) {
  // The first two lie just outside 0.5 to 2. NaN fails every comparison, so it tests that the
  // range is checked in a form that refuses it.
  for (const double speed : {0.49, 2.01, std::nan("")})
    EXPECT_EQ(resultOf(transport().setPlaybackSpeed(me(), speed)), EditResult::Refused);
  EXPECT_EQ(resultOf(transport().setPlaybackSpeed(me(), 1.5)), EditResult::Applied);
  EXPECT_EQ(resultOf(transport().setPlaybackSpeed(me(), 1.5)), EditResult::NothingToDo);
  // As long as this mark lives the editor is busy. setPlaybackSpeed() is refused, but
  // playAtNormalSpeed() doesn't ask and brings the speed from 1.5 to 1.
  const BusyMark busy = session.busy().mark(BusyReason::pasting);
  EXPECT_EQ(resultOf(transport().setPlaybackSpeed(me(), 1)), EditResult::Refused);
  resultOf(transport().playAtNormalSpeed(me()));
  EXPECT_EQ(engineState().speed, 1);
}

TEST_F(Playback, APreviewStopsItselfUnlessTheUserTakesOver) {
  // 300 ms on both sides make -100 ms to 1300 ms. The start is cut to 0, which leaves 1300 ms, so
  // the timer must not fire at 1299 ms but one millisecond later.
  EXPECT_EQ(resultOf(previews().previewRangeInContext(me(), {200ms, 1s})), 1300ms);
  EXPECT_TRUE(state().playback.isPlaying);
  clock.advance(1299ms);
  EXPECT_TRUE(engineState().isPlaying);
  clock.advance(1ms);
  EXPECT_TRUE(waitFor([&] { return !state().playback.isPlaying; }));
  EXPECT_FALSE(engineState().isPlaying);

  resultOf(previews().previewRangeInContext(me(), {1s, 2s}));
  // Seeking emits playbackTaken(), which drops the timer that would have ended the preview. Even
  // 10 s later on the clock it still plays.
  resultOf(transport().seekToTime(me(), 0s));
  clock.advance(10s);
  EXPECT_TRUE(engineState().isPlaying);
  EXPECT_EQ(resultOf(previews().previewRangeInContext(me(), {1s, 1s})), std::nullopt);
}

TEST_F(Playback, AWordThatWasTriedIsNoLongerHeardAfterwards) {
  const double length = engineState().durationSeconds;
  resultOf(previews().previewTargetWordRange(me(), 0, {0s, 200ms}));
  // The tried range of 200 ms is shorter than the word in the edit, so the whole gets shorter.
  // That makes the duration a sign of whether the engine still has the tried word.
  EXPECT_LT(engineState().durationSeconds, length);
  // Another preview has to clear the tried word before it plays. The second round below checks the
  // other way out, ending the preview.
  resultOf(previews().previewRangeInContext(me(), {1s, 2s}));
  EXPECT_EQ(engineState().durationSeconds, length);
  resultOf(previews().previewTargetWordRange(me(), 0, {0s, 200ms}));
  resultOf(previews().endTargetWordPreview(me()));
  EXPECT_EQ(engineState().durationSeconds, length);
  EXPECT_FALSE(engineState().isPlaying);
}

TEST_F(Playback, SpeakersAreMeasuredWhileSomebodyWatches) {
  Meters& meters = editing->meters();
  auto mixer = meters.watchSpeakerAmplitudes();
  auto radar = meters.watchSpeakerAmplitudes();
  resultOf(transport().setPlayback(me(), PlaybackAction::Play));
  // Both watchers hold the same subscription, so letting go of one must not stop the measuring.
  // Only the reset of the second one empties the levels, and it does so at once.
  mixer.reset();
  EXPECT_TRUE(comesTo([&] { return meters.speakerAmplitudes().value().value("aaaa") > 0.05f; }));
  radar.reset();
  EXPECT_TRUE(meters.speakerAmplitudes().value().isEmpty());
  // Time for ten slow looks or about sixty quick ones. A timer that was left running would fill
  // the levels again.
  clock.advance(1s);
  EXPECT_TRUE(meters.speakerAmplitudes().value().isEmpty());
}

}  // namespace
