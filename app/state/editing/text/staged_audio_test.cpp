#include "app/state/editing/text/staged_audio.h"

#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/text_edits.h"
#include "packages/file_picker/file_picker.h"
#include "testing/wait_for.h"

namespace {

struct StagedAudioTest : TenWordRecording {
  void pick(const QStringList& files) {
    const auto person = FilePicker::answerWith([&](const FileQuestion&) { return files; });
    resultOf(editing->stagedAudio().pickAndStageAudioFile(me()));
  }
};

TEST_F(StagedAudioTest, WaitsForItsPlaceAndBecomesAPartOfTheTranscript) {
  pick({});
  EXPECT_FALSE(state().text.pendingImport);
  EXPECT_EQ(resultOf(editing->stagedAudio().insertStagedAudioAtPosition(me(), 0)), EditResult::NothingToDo);

  pick({writeSound("jingle.wav", 2)});
  ASSERT_TRUE(state().text.pendingImport);
  EXPECT_EQ(state().text.pendingImport->name, "jingle");
  EXPECT_FALSE(state().text.isImporting);

  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  EXPECT_FALSE(state().hasArrived);
  const quint64 end = state().transcript.size();
  EXPECT_EQ(resultOf(editing->stagedAudio().insertStagedAudioAtPosition(me(), end + 1)), EditResult::Refused);
  EXPECT_TRUE(state().text.pendingImport) << "it can still be placed";
  session.update([](TranscriptEditState& next) { next.playback.isPlaying = true; });
  EXPECT_EQ(resultOf(editing->stagedAudio().insertStagedAudioAtPosition(me(), end)), EditResult::Applied);
  EXPECT_TRUE(state().hasArrived) << "one does other things by now";
  EXPECT_TRUE(state().transcript[quint32(end)].isImported());
  EXPECT_FALSE(state().playback.isPlaying);
  EXPECT_EQ(session.playhead().value().stateIndex, end);
  EXPECT_FALSE(state().text.pendingImport);
  EXPECT_FALSE(state().text.isImporting);
}

TEST_F(StagedAudioTest, IsCalledOffByAnUndoUntilItHasItsPlace) {
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  pick({writeSound("jingle.wav", 2)});
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_FALSE(state().text.pendingImport);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");

  // It waits behind the undo.
  pick({writeSound("jingle.wav", 2)});
  auto undoing = editing->undoRedo().undoLastEdit(me());
  EXPECT_EQ(resultOf(editing->stagedAudio().insertStagedAudioAtPosition(me(), 0)), EditResult::Cancelled);
  EXPECT_EQ(resultOf(std::move(undoing)), EditResult::Applied);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
}

TEST_F(StagedAudioTest, MusicBeginsWhereThePlayheadStoodWhateverIsEditedUntilItIsReady) {
  session.playhead().set({.position = state().transcript[quint32(at("w5"))].time().start});
  const auto person = FilePicker::answerWith([&](const FileQuestion&) {
    resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
    return QStringList(writeSound("music.wav", 1));
  });
  EXPECT_EQ(resultOf(editing->stagedAudio().pickAndImportBackgroundMusic(me())), EditResult::Applied);
  const auto clips = resultOf(session.engine(me()).getBackgroundMusicClips());
  ASSERT_EQ(clips.size(), 1);
  EXPECT_NEAR(clips[0].timelineStart, state().transcript[quint32(at("w5"))].time().start.count(), 0.001);
}

TEST_F(StagedAudioTest, MusicIsCalledOffByAnUndoWhileItIsMadeReady) {
  resultOf(editing->text().deleteAtIndices(me(), {at("w1")}));
  const auto person =
      FilePicker::answerWith([&](const FileQuestion&) { return QStringList(writeSound("music.wav", 30)); });
  auto adding = editing->stagedAudio().pickAndImportBackgroundMusic(me());
  ASSERT_TRUE(waitFor([&] { return state().text.isImporting; }));
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_FALSE(state().text.isImporting);
  EXPECT_EQ(resultOf(std::move(adding)), EditResult::NothingToDo);
  EXPECT_EQ(text(), "w0 w2 w3 w4 w5 w6 w7 w8 w9");
  EXPECT_EQ(resultOf(editing->stagedAudio().pickAndImportBackgroundMusic(me())), EditResult::Applied);
  EXPECT_EQ(resultOf(session.engine(me()).getBackgroundMusicClips()).size(), 1);
  EXPECT_EQ(resultOf(editing->undoRedo().undoLastEdit(me())), EditResult::Applied);
  EXPECT_EQ(resultOf(session.engine(me()).getBackgroundMusicClips()).size(), 0);
}

}  // namespace
