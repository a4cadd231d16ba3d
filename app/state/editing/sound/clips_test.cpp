/*
 * Drives `Clips` through an edit session and checks the outcome in three places: the `EditResult`,
 * the session state, and what the engine holds or was asked. The first fixture works on a ten-word
 * recording and puts sounds straight into the engine before `Clips` changes them. The second
 * replaces single engine operations with lambdas, so a test can refuse a level, note the order of
 * calls or hold back a reply. Two tests overlap edits on purpose, and there the order in which
 * tasks are started and awaited is the thing under test.
 */
#include "app/state/editing/sound/clips.h"

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/testing/scripted_recording.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "testing/wait_for.h"

namespace {

struct ClipsBesideTheWords : TenWordRecording {
  // Initialized while the fixture is constructed, so the base must have made `editing` in its
  // constructor; SetUp() would be too late.
  Clips& clips = editing->clips();
  const OrvoEditorHandle& engine() { return session.engine(me()); }
  ApiBackgroundClip clip(qsizetype index = 0) { return resultOf(engine().getBackgroundMusicClips())[index]; }
};

TEST_F(ClipsBesideTheWords, MusicIsMovedTrimmedLevelledCopiedAndRemoved) {
  const QString id = resultOf(engine().importBackgroundMusicClip(writeSound("music.wav", 2), 0.5, "music"));
  EXPECT_EQ(resultOf(clips.repositionBackgroundClips(me(), {{id, Seconds(1)}})), EditResult::Applied);
  EXPECT_EQ(clip().timelineStart, 1);
  // The import went straight to the engine. Once the move is applied, the state must list the clip
  // too.
  EXPECT_EQ(state().sound.background.importedMusicClipIds, QStringList(id));
  EXPECT_EQ(resultOf(clips.setBackgroundClipTrim(me(), id, {Seconds(0.5), Seconds(1)}, Seconds(2))),
            EditResult::Applied);
  // The source range is a start and an end, not a length: 1 - 0.5 leaves 0.5 s, and placed at 2
  // that ends at 2.5.
  EXPECT_EQ(clip().timelineEnd, 2.5);
  EXPECT_EQ(resultOf(clips.setBackgroundClipGainDb(me(), id, {-6})), EditResult::Applied);
  EXPECT_EQ(resultOf(clips.getBackgroundClipGainDb(me(), id)), Decibels{-6});
  EXPECT_EQ(state().sound.background.backgroundMusicGlobalDb, -6);

  EXPECT_EQ(resultOf(clips.duplicateBackgroundClip(me(), id)), EditResult::Applied);
  EXPECT_EQ(resultOf(clips.removeBackgroundClip(me(), id)), EditResult::Applied);
  EXPECT_EQ(state().sound.background.importedMusicClipIds.size(), 1);
  // A clip that is gone fails a removal but only yields nothing when its level is read.
  // `removeImport` differs: it answers NothingToDo.
  EXPECT_EQ(resultOf(clips.removeBackgroundClip(me(), id)), EditResult::Failed);
  EXPECT_EQ(resultOf(clips.getBackgroundClipGainDb(me(), id)), std::nullopt);
}

TEST_F(ClipsBesideTheWords, AnUndoThatFollowsAtOnceTakesBackThatChangeAndNoOlderEdit) {
  for (const double start : {0.0, 2.0})
    resultOf(engine().importBackgroundMusicClip(writeSound("music.wav", 2), start, "music"));
  // This is the older edit, which none of the undos below may take back.
  EXPECT_EQ(resultOf(editing->text().deleteAtIndices(me(), {0, 1})).result, EditResult::Applied);
  const TranscriptSnapshot edited = state().transcript;
  const auto music = [&] { return resultOf(engine().getBackgroundMusicClips()).items(); };
  const TimeRange words = {state().transcript[2].time().start, state().transcript[3].time().end};
  // Reads the same speech level in two ways, over a time range and by state index, as the changes
  // below set it by either.
  const auto levels = [&] {
    return std::pair(resultOf(editing->levels().getRangeDb(me(), VolumeLayer::Speech, words)),
                     resultOf(clips.getChannelGainsForStateIndex(me(), 2))->speechGain);
  };
  const auto before = music();
  const auto levelsBefore = levels();
  const QString first = before[0].clipId, second = before[1].clipId;
  // Kept as functions so that each change starts only in its own round, after the one before was
  // undone.
  const std::function<Task<EditResult>()> changes[] = {
      [&] { return clips.removeBackgroundClip(me(), first); },
      [&] { return clips.setBackgroundClipGainDb(me(), first, {-6}); },
      [&] { return clips.repositionBackgroundClips(me(), {{first, Seconds(1)}, {second, Seconds(4)}}); },
      [&] { return editing->levels().setRangeDb(me(), VolumeLayer::Speech, words, {-4}); },
      [&] { return clips.setUnitGainDb(me(), 2, {-4}); },
      [&] { return clips.setChannelGainsForStateIndices(me(), "speech", {2, 4}, -4); }};
  for (const auto& change : changes) {
    // Both are started before either is awaited, so the undo is asked for while the change may
    // still be under way.
    auto changing = change();
    auto undoing = editing->undoRedo().undoLastEdit(me());
    EXPECT_EQ(resultOf(std::move(changing)), EditResult::Applied);
    EXPECT_EQ(resultOf(std::move(undoing)), EditResult::Applied);
    EXPECT_EQ(music(), before);
    EXPECT_EQ(levels(), levelsBefore);
    // Had the undo gone one edit too far, the two deleted words would be back and this difference
    // wouldn't be empty.
    EXPECT_TRUE(state().transcript.changeSince(edited).isEmpty());
  }
}

TEST_F(ClipsBesideTheWords, ASoundInTheTranscriptIsMovedAndTakenOut) {
  const quint64 jingle = resultOf(engine().importAudioAsUnitFromPath(writeSound("jingle.wav", 1), "jingle"));
  resultOf(engine().insertUnitAndCommit(jingle, 0, 0));
  // The unit was inserted behind the session's back, so the state has to be read again before an
  // index means anything.
  resultOf(session.refresh(me()));
  EXPECT_EQ(resultOf(clips.moveImport(me(), jingle, 4)), EditResult::Applied);
  // The sound stood ahead of its target. Taking it out shifts the unit at 4 down to 3, and the
  // sound lands just before that one.
  EXPECT_EQ(state().transcript.indexOf(jingle), 3u) << "before the unit that stood there";
  EXPECT_EQ(resultOf(clips.removeImport(me(), jingle)), EditResult::Applied);
  EXPECT_EQ(state().transcript.indexOf(jingle), std::nullopt);
  EXPECT_EQ(resultOf(clips.removeImport(me(), jingle)), EditResult::NothingToDo);
  EXPECT_EQ(resultOf(clips.moveImport(me(), jingle, 0)), EditResult::NothingToDo);

  // The same id that was NothingToDo a moment ago can be moved again once the state names it as
  // pending.
  session.update(
      [=](TranscriptEditState& next) { next.text.pendingImport = {.name = "jingle", .unitId = jingle}; });
  // One past the last unit is a valid target. Nothing shifts, as the sound isn't in the transcript
  // yet, so it ends up at exactly this index.
  const quint64 end = state().transcript.size();
  EXPECT_EQ(resultOf(clips.moveImport(me(), jingle, end)), EditResult::Applied);
  EXPECT_EQ(state().transcript.indexOf(jingle), end);
  EXPECT_EQ(state().text.pendingImport, std::nullopt);
}

struct ClipsInAScriptedEngine : ScriptedRecording {};

TEST_F(ClipsInAScriptedEngine, AreHeardAsTheyAreKeptOnceALevelCouldNotBeKept) {
  using namespace editor_operation;
  QStringList& calls = project->calls;
  const auto live = [&](Project&, const QString& clip, double gain) {
    calls << clip + " live " + QString::number(gain);
  };
  // Notes the call before it throws, so a refused level shows in the list too. -6 itself passes;
  // only lower ones are refused.
  const auto keep = [&](Project&, const QString& clip, double gain) {
    calls << clip + ' ' + QString::number(gain);
    if (gain < -6) throw EngineException(QStringLiteral("The level can't be kept"));
  };
  const auto kept = [](Project&, const QString&) { return -6.0; };
  engine.on<setClipGainDbLive>(live);
  engine.on<setClipGainDb>(keep);
  engine.on<getClipGainDb>(kept);
  engine.on<setBackgroundClipGainDbLive>(live);
  engine.on<setBackgroundClipGainDb>(keep);
  engine.on<getBackgroundClipGainDb>(kept);
  Clips& clips = editing->clips();
  clips.setClipGainDbLive(me(), "found", {-30});
  EXPECT_EQ(resultOf(clips.setClipGainDb(me(), "found", {-30})), EditResult::Failed);
  // After the refusal of -30 the kept level, -6, is read and set again through the keeping call.
  // Without that the sound would stay at the -30 of the drag.
  EXPECT_EQ(takeCalls(), (QStringList{"found live -30", "found -30", "found -6"}));
  clips.setBackgroundClipGainDbLive(me(), "added", {-30});
  EXPECT_EQ(resultOf(clips.setBackgroundClipGainDb(me(), "added", {-30})), EditResult::Failed);
  EXPECT_EQ(takeCalls(), (QStringList{"added live -30", "added -30", "added -6"}));
}

TEST_F(ClipsInAScriptedEngine, ASoundKeepsItsPlaceWhenAnotherEditEndsWhilePlaybackStops) {
  std::optional<Reply<void>> pause;
  std::optional<quint64> place;
  // Holds the reply, which leaves the move waiting for playback to stop until the test answers.
  engine.on<editor_operation::pauseAudio>([&](Project&, Reply<void> reply) { pause = reply; });
  engine.on<editor_operation::moveUnitAndCommit>([&](Project& project, quint64, quint64 index, quint64) {
    place = index;
    ++project.version;
    return CommittedEdit();
  });
  // Ids run one ahead of indices: unit 1 stands at 0, and the target at index 5 is unit 6.
  for (int i = 0; i < 10; i++) project->units[i].id = i + 1;
  session.update([](TranscriptEditState& next) { next.playback.isPlaying = true; });

  const SharedResult<> cut;
  auto cutting = session.edit(me(), {.name = "cut"}, [&](EditTurn) -> Task<EditResult> {
    co_await cut;
    project->units.removeAt(2);
    ++project->version;
    co_return EditResult::Applied;
  });
  auto moving = editing->clips().moveImport(me(), 1, 5);
  // Lets the event loop run once with both edits started, before the cut is allowed to go on.
  QTest::qWait(0);
  cut.set();
  ASSERT_TRUE(waitFor([&] { return pause.has_value(); }));
  // The cut has to end before the pause is answered, so that the transcript changes while the move
  // is waiting.
  resultOf(std::move(cutting));
  (*pause)();
  EXPECT_EQ(resultOf(std::move(moving)), EditResult::Applied);
  // Removing index 2 moved unit 6 from 5 to 4. The move must follow that unit and not the number
  // it was given.
  EXPECT_EQ(place, 4u);
}

}  // namespace
