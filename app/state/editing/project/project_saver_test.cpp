#include "app/state/editing/project/project_saver.h"

#include <QScopedValueRollback>

#include "app/repositories/search/search_repository.h"
#include "app/services/engine/saved_files/pending_saved_files.h"
#include "app/services/lifecycle/unfinished_work.h"
#include "app/state/editing/history/undo_redo.h"
#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/treatments.h"
#include "app/state/editing/testing/scripted_voice.h"
#include "app/state/editing/testing/stored_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/staged_audio.h"
#include "packages/file_picker/file_picker.h"
#include "testing/full_disk.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

struct Saving : StoredRecording {
  void SetUp() override {
    StoredRecording::SetUp();
    ASSERT_TRUE(opens());
    // What the import wrote is kept by now.
    ASSERT_TRUE(waitFor([&] { return projectFile() != "-"; }));
    imported = projectFile();
  }
  bool isSaved() {
    return waitFor([&] { return !editing->saver().hasUnsavedChanges() && projectFile() != imported; });
  }
  /// Nothing is written for now, however long one waits.
  bool staysUnsaved() {
    TestClock::settle();
    return editing->saver().hasUnsavedChanges() && projectFile() == imported;
  }
  Task<> savedAtQuit() { EXPECT_TRUE((co_await quitSaves.flushAll()).empty()); }
  /// The engine opens another recording in its place. With none, this one would be opened again.
  void theEngineLosesIt() {
    const QString root = AppPaths::storageRoot();
    resultOf(editor.importOrReloadRecording({.recordingId = QStringLiteral("other"),
                                             .audioPath = root + "/attachments/original.wav",
                                             .transcriptPath = root + "/transcripts/r.json",
                                             .projectDir = folder.path("other"),
                                             .audioFileId = QStringLiteral("other"),
                                             .generation = SavedFilesGeneration::capture("other")}));
  }

  QString imported;
};

TEST_F(Saving, ComesTenSecondsAfterTheLastChange) {
  for (int edit = 0; edit < 3; ++edit) {
    clock.advance(edit == 0 ? 0s : 4s);
    EXPECT_EQ(resultOf(erase(0)).result, EditResult::Applied);
  }
  clock.advance(9900ms);
  EXPECT_TRUE(staysUnsaved());
  clock.advance(100ms);
  EXPECT_TRUE(isSaved());
}

TEST_F(Saving, LetsCorrectedWordsBeFound) {
  account.run("UPDATE recordings SET transcript_text = '[voice]: w0 w1 w2 w3 w4 w5 w6 w7 w8 w9'");
  const auto found = [&](const QString& query) {
    return resultOf(SearchRepository(account.database()).searchRecordings("ann", query)).size();
  };
  resultOf(editing->corrections().replaceAtIndices(editing->scope(), {0}, "lighthouse", false));
  resultOf(editing->saver().save());
  EXPECT_EQ(found("lighthouse"), 1);
  resultOf(editing->undoRedo().undoLastEdit(editing->scope()));
  resultOf(editing->saver().save());
  EXPECT_EQ(found("lighthouse"), 0);
}

TEST_F(Saving, LeavesAnEditUnsavedThatComesWhileItRuns) {
  resultOf(erase(0));
  auto saving = editing->saver().save();
  editing->session().unsaved().emit();
  resultOf(std::move(saving));
  EXPECT_TRUE(editing->saver().hasUnsavedChanges());
}

TEST_F(Saving, KeepsWhatWaitedWhenTheRecordingIsOpenedAgain) {
  resultOf(editing->close());
  const QString file = AppPaths::attachments() + "/late.bin";
  ASSERT_TRUE(QFile::copy(AppPaths::attachments() + "/" + imported + ".bin", file));
  EditorSavedFilesWriter::clearAllPending();
  const Json late = {{"uuid", "late"}, {"fileType", "orvoProject"}, {"path", file}, {"attempts", 0}};
  writeFileAtomically(SavedFilesJournal::pathIn(AppPaths::attachments(), "r"),
                      toJsonText({{"version", 1}, {"files", Json::array({late})}}));
  editing = newEditing();
  ASSERT_TRUE(opens());
  EXPECT_TRUE(waitFor([&] {
    clock.advance(10s);
    return projectFile() == "late";
  }));
}

TEST_F(Saving, KeepsWhatWasHeardInTheBackgroundOnce) {
  const auto time = [&] { return account.row("SELECT last_modified FROM recordings"); };
  const auto keep = [&](const QString& id) {
    const QString file = AppPaths::attachments() + "/" + id + ".bin";
    resultOf(
        editing->saver().keepDetectorResult({SavedFile{id, SavedFileType::detectorState, file, {}}, "r"}));
    return account.row("SELECT detector_state_file_id FROM recordings");
  };
  for (const char* id : {"first", "second"})
    writeFileAtomically(AppPaths::attachments() + "/" + id + ".bin", "music");
  account.run("UPDATE recordings SET detector_state_file_id = NULL");
  const QString before = time();
  EXPECT_EQ(keep("first"), "first");
  EXPECT_EQ(time(), before) << "opening a recording is no edit";
  EXPECT_EQ(keep("second"), "second");
  EXPECT_NE(time(), before) << "without a time the back end would set it back, and each opening listens anew";

  // Whoever shows the recording again hears of the first one again.
  EXPECT_TRUE(QFile::remove(AppPaths::attachments() + "/first.bin"));
  EXPECT_EQ(keep("first"), "second");
  EXPECT_FALSE(resultOf(EditorSavedFilesWriter::hasPending("r")));
}

TEST_F(Saving, WritesAProjectAnewWhoseFileVanishedBeforeItWasKept) {
  resultOf(editing->close());
  EditorSavedFilesWriter::clearAllPending();
  const Json gone = {{"uuid", "gone"},
                     {"fileType", "orvoProject"},
                     {"path", AppPaths::attachments() + "/gone.bin"},
                     {"attempts", 0}};
  writeFileAtomically(SavedFilesJournal::pathIn(AppPaths::attachments(), "r"),
                      toJsonText({{"version", 1}, {"files", Json::array({gone})}}));
  editing = newEditing();
  ASSERT_TRUE(opens());
  resultOf(editing->saver().save());
  EXPECT_NE(projectFile(), imported);
  EXPECT_FALSE(resultOf(EditorSavedFilesWriter::hasPending("r")));
}

TEST_F(Saving, BeforeAnExportWritesOnlyWhatWasEdited) {
  resultOf(editing->saver().saveDraftsForExport());
  EXPECT_EQ(projectFile(), imported);
  resultOf(erase(0));
  resultOf(editing->saver().saveDraftsForExport());
  EXPECT_NE(projectFile(), imported);
  theEngineLosesIt();
  EXPECT_THROW(resultOf(editing->saver().saveDraftsForExport()), std::runtime_error);
}

TEST_F(Saving, ComesAfterAMinuteOfSteadyWork) {
  editing->session().unsaved().emit();
  for (int second = 0; second < 59; ++second) {
    clock.advance(1s);
    editing->session().unsaved().emit();
  }
  EXPECT_EQ(resultOf(erase(0)).result, EditResult::Applied);
  EXPECT_TRUE(staysUnsaved());
  clock.advance(1s);
  EXPECT_TRUE(isSaved());
}

TEST_F(Saving, IsTriedAgainAndToldWhenTheEngineHasLostIt) {
  resultOf(erase(0));
  theEngineLosesIt();
  clock.advance(10s);
  ASSERT_TRUE(clock.comesToWait(10s));
  ASSERT_EQ(notices(), QStringList("Couldn't save your changes, we'll keep retrying"));
  clock.advance(10s);
  ASSERT_TRUE(clock.comesToWait(10s));
  EXPECT_EQ(notices(), QStringList()) << "the second failure isn't told so soon";
  EXPECT_TRUE(editing->saver().hasUnsavedChanges());
  for (int tries = 0; tries < 6; ++tries) {
    clock.advance(10s);
    ASSERT_TRUE(clock.comesToWait(10s));
  }
  clock.advance(5s);
  editing->session().unsaved().emit();
  EXPECT_TRUE(clock.comesToWait(10s)) << "an edit brings no save of its own, however long none has worked";

  const auto failed = resultOf(quitSaves.flushAll());
  ASSERT_EQ(failed.size(), 1u);
  EXPECT_EQ(failed[0].title, "The talk");
  EXPECT_THROW(resultOf(editing->saver().saveDraftsForExport()), std::runtime_error);
  resultOf(editing->close());
  EXPECT_EQ(notices(), QStringList("Couldn't save your changes"));
}

#ifdef Q_OS_LINUX
TEST_F(Saving, NamesAFullDiskAsWhatStoppedIt) {
  const auto title = [] { return OrvoToast::instance().rows().at(0).title; };
  resultOf(erase(0));
  {
    const FullDisk disk;
    clock.advance(10s);
    ASSERT_TRUE(clock.comesToWait(10s));
    ASSERT_EQ(notices(), QStringList("Couldn't save your changes, we'll keep retrying"));
    EXPECT_EQ(title(), "Your device ran out of space");
    OrvoToast::reset(clock);
    resultOf(editing->close());
    ASSERT_EQ(notices(), QStringList("Couldn't save your changes"));
    EXPECT_EQ(title(), "Your device ran out of space");
  }
}

TEST_F(Saving, ThatFailedAtTheCloseComesBeforeAnotherRecordingIsOpened) {
  const QString transcripts = AppPaths::storageRoot() + "/transcripts/";
  ASSERT_TRUE(QFile::copy(transcripts + "r.json", transcripts + "s.json"));
  account.run("INSERT INTO recordings(id, owner_id, title) VALUES ('s', 'ann', 'Another')");
  account.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) "
      "VALUES ('p', 'ann', 's', 'original', 'wav', '2026-01-01T00:00:00Z')");
  resultOf(queue->repository().setEnabled("s", true));
  const QString files = AppPaths::attachments(), away = folder.path("away");
  for (const bool isFull : {true, false}) {
    SCOPED_TRACE(isFull ? "a full disk" : "a folder in which nobody may write");
    resultOf(erase(0));
    const QString edited = text();
    {
      std::optional<FullDisk> disk;
      if (isFull)
        disk.emplace();
      else
        ASSERT_TRUE(QFile::rename(files, away) && QFile::link("/proc", files));
      resultOf(editing->close());
      const auto left = std::exchange(editing, newEditing("s"));  // A view may still have it.
      EXPECT_THROW(resultOf(editing->saver().saveOthers()), std::exception);
      EXPECT_EQ(resultOf(quitSaves.flushAll()).size(), 1u) << "the program asks before it ends";
      if (!isFull) ASSERT_TRUE(QFile::remove(files) && QFile::rename(away, files));
    }
    ASSERT_TRUE(opens());
    resultOf(editing->close());
    editing = newEditing();
    ASSERT_TRUE(opens());
    EXPECT_EQ(text(), edited);
  }
}
#endif

TEST_F(Saving, OfARecordingThatWasJustLeftIsWaitedForWhenTheProgramEnds) {
  resultOf(erase(0));
  auto closing = editing->close();
  EXPECT_TRUE(resultOf(quitSaves.flushAll()).empty());
  EXPECT_NE(projectFile(), imported);
  resultOf(std::move(closing));
}

TEST_F(Saving, IncludesWhatStillWaitedForItsTurnWhenOneQuitsOrLeaves) {
  for (const bool quits : {true, false}) {
    SCOPED_TRACE(quits ? "quits" : "leaves");
    const SharedResult<> separated;
    EditSession& session = editing->session();
    auto separating = session.edit(editing->scope(), {.name = "separate"}, [&](EditTurn) -> Task<EditResult> {
      co_await separated;
      co_return EditResult::NothingToDo;
    });
    const quint32 units = state().transcript.size();
    auto edit = erase(0);
    auto ending = quits ? savedAtQuit() : editing->close();
    clock.advance(9s);
    separated.set();
    resultOf(std::move(ending));
    EXPECT_EQ(resultOf(std::move(edit)).result, EditResult::Applied);
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
    editing = newEditing();
    ASSERT_TRUE(opens());
    EXPECT_EQ(state().transcript.size(), units - 1);
  }
}

TEST_F(Saving, IncludesTreatmentsThatAreStillPreparedWhenOneQuitsOrLeaves) {
  for (const bool quits : {false, true}) {
    SCOPED_TRACE(quits ? "quits" : "leaves");
    const auto level = quits ? BreathReductionLevel::Strong : BreathReductionLevel::Medium;
    auto breaths = editing->breaths().setBreathReduction(editing->scope(), level);
    auto plosives = editing->treatments().setPlosiveRepairEnabled(editing->scope(), !quits);
    resultOf(quits ? savedAtQuit() : editing->close());
    EXPECT_EQ(resultOf(std::move(breaths)), EditResult::Applied);
    EXPECT_EQ(resultOf(std::move(plosives)), EditResult::Applied);
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
    editing = newEditing();
    ASSERT_TRUE(opens());
    EXPECT_EQ(state().sound.breaths.breathPreset.level, level);
    EXPECT_TRUE(waitFor([&] { return state().sound.treatments.plosiveRepairEnabled != quits; }));
  }
}

TEST_F(Saving, IncludesASoundThatIsStillImportedWhenOneLeaves) {
  const QString file = folder.path("jingle.wav");
  writeTone(file, 2);
  const auto person = FilePicker::answerWith([&](const FileQuestion&) { return QStringList(file); });
  launch(editing->stagedAudio().pickAndStageAudioFile(editing->scope()), "importing");
  ASSERT_TRUE(waitFor([&] { return state().text.isImporting; }));
  resultOf(editing->close());
  editing = newEditing();
  ASSERT_TRUE(opens());
  EXPECT_EQ(state().transcript.importedStretches().size(), 1u);
}

TEST_F(Saving, WhoQuitsIsAskedAboutACorrectionThatTakesLong) {
  ScriptedVoice voice;
  voice.holds = true;
  resultOf(editing->session()
               .engine(editing->scope())
               .setTtsConfig(voice.server.url().toString(), "token", {}, true));
  for (const bool leavesFirst : {false, true}) {
    SCOPED_TRACE(leavesFirst);
    resultOf(erase(0));
    const QString before = projectFile();
    auto correction = editing->corrections().replaceAtIndices(editing->scope(), {2}, "Hello");
    ASSERT_TRUE(waitFor([&] { return voice.isAsked(); }));
    auto closing = leavesFirst ? editing->close() : Task<>();
    auto ending = quitSaves.flushAll();
    EXPECT_TRUE(waitFor([&] { return projectFile() != before; })) << "what was edited is kept at once";
    clock.advance(5s);
    const auto unfinished = resultOf(std::move(ending));
    ASSERT_EQ(unfinished.size(), 1u);
    EXPECT_TRUE(UnfinishedWork::isWhy(unfinished[0]));
    EXPECT_FALSE(correction.isReady()) << "one may stay";

    const QScopedValueRollback quits(quitSaves.givesUpUnfinished, true);
    resultOf(savedAtQuit());
    EXPECT_EQ(resultOf(std::move(correction)).result, EditResult::Cancelled);
    voice.answer();  // Too late.
    if (leavesFirst) resultOf(std::move(closing));
  }
}

TEST_F(Saving, OfARecordingThatWasJustLeftIsAskedAboutWhenItFails) {
  resultOf(erase(0));
  theEngineLosesIt();
  auto closing = editing->close();
  EXPECT_EQ(resultOf(quitSaves.flushAll()).size(), 1u);
  resultOf(std::move(closing));
}

TEST_F(Saving, OfARecordingThatWasShownTwiceIsWaitedForUntilBothHaveEnded) {
  const auto first = std::exchange(editing, newEditing());
  ASSERT_TRUE(opens());
  auto one = first->close(), other = editing->close();
  resultOf(std::move(one));
  resultOf(ProjectSaver::settled("r"));
  EXPECT_TRUE(other.isReady());
  resultOf(std::move(other));
}

TEST_F(Saving, IsOverWhenAnotherDevicesEditTakesOver) {
  resultOf(erase(0));
  editing->saver().abandonUnsavedChanges();
  clock.advance(60s);
  resultOf(quitSaves.flushAll());
  resultOf(editing->close());
  EXPECT_EQ(projectFile(), imported);
  EXPECT_FALSE(editing->saver().isForeignOrvoprojFileId(imported));
  EXPECT_FALSE(editing->saver().isForeignOrvoprojFileId({}));
  EXPECT_TRUE(editing->saver().isForeignOrvoprojFileId("theirs"));
}

/// The effects get all their values again with each opening.
TEST_F(Saving, NothingIsWrittenWhenARecordingWasOnlyOpened) {
  ASSERT_TRUE(resultOf(editing->effects().retryEffectsSetup(editing->scope())));
  EXPECT_EQ(editing->effects().setSubliftAmount(editing->scope(), 0.3), EditResult::Applied);
  resultOf(erase(0));
  ASSERT_TRUE(waitFor([&] {
    clock.advance(10s);
    return !editing->saver().hasUnsavedChanges() && projectFile() != imported;
  }));
  const QString saved = projectFile();
  for (int round = 0; round < 2; ++round) {
    resultOf(editing->close());
    editing = newEditing();
    ASSERT_TRUE(opens());
    ASSERT_TRUE(resultOf(editing->effects().retryEffectsSetup(editing->scope())));
    clock.advance(60s);
    EXPECT_FALSE(editing->saver().hasUnsavedChanges());
  }
  resultOf(editing->close());
  EXPECT_EQ(projectFile(), saved);
}

TEST_F(Saving, NothingIsLostWhenTheRecordingIsLeftRightAfterAnEditAndOpenedAgain) {
  for (int round = 0; round < 3; ++round) {
    auto edit = erase(0);
    auto closing = editing->close();
    editing = newEditing();
    EXPECT_TRUE(opens());
    EXPECT_EQ(resultOf(std::move(edit)).result, EditResult::Applied);
    resultOf(std::move(closing));
  }
  const QString text = this->text();
  EXPECT_EQ(text, "w2 w3 w4 w5 w6 w7 w8 w9") << "two words and the silence between them";
  resultOf(editing->close());
  resultOf(editor.disposeSharedHandle());
  editing = newEditing();
  ASSERT_TRUE(opens());
  EXPECT_EQ(this->text(), text);
}

}  // namespace
