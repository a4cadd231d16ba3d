#include "app/state/editing/project/auto_loader.h"

#include "app/attachments/recordings/recording_local_files.h"
#include "app/state/editing/playback/transport.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/testing/stored_recording.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

struct Opening : StoredRecording {
  /// Edits the recording, and leaves it.
  void editOnce() {
    ASSERT_TRUE(opens());
    ASSERT_EQ(resultOf(erase(0)).result, EditResult::Applied);
    resultOf(editing->close());
    editing = newEditing();
  }
  void begin() { launch(editing->files().startSync(), "startSync"); }
  bool fails(ProjectInitErrorKind kind) {
    return waitFor([&] {
      return state().project.projectInitError == ProjectInitError{kind} &&
             state().project.syncStatus == RecordingSyncStatus::Error;
    });
  }
  QString pathOf(const QString& name) const { return AppPaths::attachments() + '/' + name; }
};

TEST_F(Opening, IsTriedAgainAWhileAfterItFailed) {
  editOnce();
  const QString project = pathOf(projectFile() + ".bin");
  const QByteArray content = readFile(project);
  writeFileAtomically(project, "no project");
  begin();
  ASSERT_TRUE(fails(ProjectInitErrorKind::Lost)) << "the cloud doesn't have it yet";
  EXPECT_FALSE(state().project.isLoading);

  writeFileAtomically(project, content);
  account.run("UPDATE recordings SET last_modified = 'later'");  // Its files are reported anew.
  ASSERT_TRUE(clock.comesToWait(31s));
  clock.advance(29s);
  EXPECT_FALSE(editing->session().isOpen());
  // Each report of its files begins the wait anew.
  ASSERT_TRUE(waitFor([&] {
    clock.advance(1s);
    return editing->session().isOpen();
  }));
  EXPECT_TRUE(waitFor([&] { return !state().project.projectInitError; }));
}

TEST_F(Opening, SaysThatItWaitsForAnExportForAsLongAsItDoes) {
  SharedResult<> end;
  const Task<> exporting = editor.holdProjectDuring([&]() -> Task<> { co_await end; });
  begin();
  ASSERT_TRUE(waitFor([&] { return !state().project.loadingHint().isEmpty(); }));
  clock.advance(1min);  // The notice is long gone.
  EXPECT_EQ(state().project.loadingHint(), QString::fromUtf8("Opening once the export finishes…"));
  end.set();
  ASSERT_TRUE(waitFor([&] { return editing->session().isOpen() && !state().project.isLoading; }));
  EXPECT_EQ(state().project.loadingHint(), QString());
}

TEST_F(Opening, FetchesADamagedProjectAgain) {
  resultOf(queue->init());
  editOnce();
  const QString id = projectFile(), project = pathOf(id + ".bin");
  const auto comes = [&](std::function<bool()> is) {
    return waitFor([&] {
      clock.advance(1s);
      return is();
    });
  };
  ASSERT_TRUE(comes([&] {
    return account.row("SELECT remote_safe FROM local_podcast_files WHERE id = '" + id + "'") == "1";
  }));
  const QByteArray content = readFile(project), damaged = QByteArray(512, '\0') + content.mid(512);
  writeFileAtomically(project, damaged);
  begin();
  ASSERT_TRUE(comes([&] { return editing->session().isOpen(); }));
  EXPECT_EQ(readFile(project), content);
  resultOf(editing->close());

  // It was damaged before it was sent: only then has it to be reset.
  resultOf(editor.disposeSharedHandle());
  editing = newEditing();
  cloud.files[id] = damaged;
  writeFileAtomically(project, damaged);
  begin();
  EXPECT_TRUE(comes(
      [&] { return state().project.projectInitError == ProjectInitError{ProjectInitErrorKind::Lost}; }));
}

TEST_F(Opening, IsTriedAgainAfterTheOpenProjectCouldNotBeRead) {
  const auto isReadable = std::make_shared<bool>(false);  // The session outlives the test's body.
  editing->session().refreshes().add([isReadable](EditScope) -> Task<StateChange> {
    if (!*isReadable) throw std::runtime_error("the engine is tired");
    co_return StateChange();
  });
  begin();
  ASSERT_TRUE(fails(ProjectInitErrorKind::Unknown));
  *isReadable = true;
  editing->files().retry();
  EXPECT_TRUE(waitFor([&] { return state().history.currentCommitId.has_value(); }));
  EXPECT_FALSE(state().project.projectInitError);
}

TEST_F(Opening, HappensAnewWhenAnotherDeviceReplacedTheAudio) {
  ASSERT_TRUE(opens());
  const EditScope first = editing->scope();
  ASSERT_EQ(resultOf(erase(0)).result, EditResult::Applied);
  resultOf(editing->transport().seekToTime(first, 2s));
  writeTone(pathOf("other.wav"), 5);
  account.run("UPDATE orvos SET audio_key = 'other'");
  ASSERT_TRUE(
      waitFor([&] { return first.isOver() && editing->session().isOpen() && !state().project.isLoading; }));
  EXPECT_FALSE(editing->saver().hasUnsavedChanges()) << "what was edited is saved first";
  EXPECT_EQ(editing->session().playhead().value().position, Seconds(2));
  EXPECT_EQ(resultOf(editing->session().engine(editing->scope()).getPlaybackPosition()), 2);
}

TEST_F(Opening, OfReplacedAudioWaitsWhileSomebodyEdits) {
  ASSERT_TRUE(opens());
  const EditScope first = editing->scope();
  QTimer edits;
  edits.callOnTimeout([&] { editing->session().unsaved().emit(); });
  edits.start(0);
  writeTone(pathOf("other.wav"), 5);
  account.run("UPDATE orvos SET audio_key = 'other'");
  resultOf(editing->files().catchUpBriefly());
  EXPECT_FALSE(first.isOver());
}

TEST_F(Opening, IsAwaitedByWhoPlaysWhatWasJustReplaced) {
  ASSERT_TRUE(opens());
  const EditScope first = editing->scope();
  writeTone(pathOf("other.wav"), 5);
  account.run("UPDATE orvos SET audio_key = 'other'");
  resultOf(editing->files().catchUpBriefly());
  EXPECT_TRUE(first.isOver() && editing->session().isOpen());
}

/// As after the end of the program in the middle of a spoken correction.
TEST_F(Opening, KnowsTheSoundThatTheLastSaveBrings) {
  ASSERT_TRUE(opens());
  writeTone(folder.path("jingle.wav"), 1);
  const OrvoEditorHandle engine = editing->session().engine(editing->scope());
  const quint64 jingle = resultOf(engine.importAudioAsUnitFromPath(folder.path("jingle.wav"), "jingle"));
  resultOf(engine.insertUnitAndCommit(jingle, 1, 0));
  resultOf(editing->close());
  editing = newEditing();
  resultOf(editing->loader().initializeForRecording());  // Nobody has looked at the files since.
  EXPECT_TRUE(editing->session().isOpen());
}

TEST_F(Opening, LetsGoOfAnAddedSoundThatNoUndoBringsBack) {
  resultOf(queue->init());
  const auto comes = [&](std::function<bool()> is) {
    return waitFor([&] {
      clock.advance(1s);
      return is();
    });
  };
  const auto engine = [&] { return editing->session().engine(editing->scope()); };
  const auto opensAgain = [&] {
    resultOf(editing->close());
    editing = newEditing();
    begin();
    return comes([&] { return editing->session().isOpen() && !state().project.isLoading; });
  };
  ASSERT_TRUE(opens());
  writeTone(folder.path("jingle.wav"), 1);
  const quint64 jingle = resultOf(engine().importAudioAsUnitFromPath(folder.path("jingle.wav"), "jingle"));
  resultOf(engine().insertUnitAndCommit(jingle, 1, 0));
  ASSERT_TRUE(opensAgain());
  const QString sound = account.row("SELECT audio_key FROM orvos WHERE audio_key <> 'original'");
  ASSERT_TRUE(comes([&] { return cloud.files.contains(sound); }));
  resultOf(engine().undo());

  ASSERT_TRUE(opensAgain());
  resultOf(engine().redo());
  resultOf(engine().undo());
  EXPECT_EQ(account.row("SELECT count(*) FROM orvos"), "2");

  // Another computer lets go of it, and knows of no undo here.
  resultOf(editing->close());
  account.run("DELETE FROM orvos WHERE audio_key <> 'original'");
  ASSERT_TRUE(comes([&] { return !QFile::exists(pathOf(sound + ".wav")); }));
  ASSERT_TRUE(opensAgain());
  resultOf(engine().redo());
  ASSERT_TRUE(opensAgain());
  EXPECT_EQ(account.row("SELECT audio_key FROM orvos WHERE audio_key <> 'original'"), sound);
  EXPECT_TRUE(QFile::exists(pathOf(sound + ".wav")));
  resultOf(engine().undo());
  ASSERT_TRUE(comes([&] {
    return account.row("SELECT remote_safe FROM local_podcast_files WHERE id = '" + sound + "'") == "1";
  }));

  resultOf(editing->close());
  resultOf(editor.disposeSharedHandle());  // As at the program's end.
  ASSERT_TRUE(opensAgain());
  EXPECT_TRUE(comes([&] { return !QFile::exists(pathOf(sound + ".wav")); }));
  EXPECT_EQ(account.row("SELECT count(*) FROM orvos"), "1");
  EXPECT_TRUE(cloud.files.contains(sound)) << "another computer may still edit with it";
}

TEST_F(Opening, FetchesSoundThatOnlyTheHistoryNeeds) {
  ASSERT_TRUE(opens());
  writeTone(folder.path("jingle.wav"), 1);
  const auto engine = [&] { return editing->session().engine(editing->scope()); };
  const quint64 jingle = resultOf(engine().importAudioAsUnitFromPath(folder.path("jingle.wav"), "jingle"));
  resultOf(engine().insertUnitAndCommit(jingle, 1, 0));
  resultOf(editing->close());
  resultOf(editor.disposeSharedHandle());

  // Another device no longer counts it as an audio version.
  const QString audio = account.row("SELECT audio_key FROM orvos WHERE audio_key <> 'original'");
  ASSERT_FALSE(audio.isEmpty());
  cloud.files[audio] = readFile(pathOf(audio + ".wav"));
  account.run("DELETE FROM orvos WHERE audio_key <> 'original'");
  for (const QString& name : QDir(AppPaths::attachments()).entryList({audio + "*"}))
    QFile::remove(pathOf(name));
  account.run("DELETE FROM local_podcast_files WHERE id = ?", {audio});
  account.run("DELETE FROM podcast_attachments WHERE id = ?", {audio});
  resultOf(queue->init());

  editing = newEditing();
  ASSERT_TRUE(opens());
  EXPECT_EQ(resultOf(readHealedAudioIds(AppPaths::storageRoot(), "r")), QStringList(audio));
}

TEST_F(Opening, WaitsForItsFilesAndSaysHowFarTheyAre) {
  const QString audio = pathOf("original.wav");
  const QByteArray content = readFile(audio);
  QFile::remove(audio);
  begin();
  ASSERT_TRUE(waitFor([&] { return state().project.syncStatus == RecordingSyncStatus::Downloading; }));
  const auto download = sync.downloads->start("original", "r", content.size());
  download->update(1000);
  clock.advance(1s);
  EXPECT_EQ(editing->files().downloads().value().bytesDownloaded, 1000);
  EXPECT_FALSE(editing->session().isOpen());

  writeFileAtomically(audio, content);
  resultOf(queue->repository().recordFile({"original", "ann", "r", PodcastAssetKind::Audio, "wav"},
                                          content.size()));
  ASSERT_TRUE(waitFor([&] { return editing->session().isOpen(); }));
  EXPECT_EQ(state().project.syncStatus, RecordingSyncStatus::Synced);
  EXPECT_EQ(editing->files().downloads().value(), DownloadGroupProgress());
}

/// Where "Edit" comes a moment later, a "Cancel" would take the files from this computer.
TEST_F(Opening, TellsOfNoPreparationWhereAllIsReady) {
  ASSERT_TRUE(opens());
  resultOf(editing->close());
  sync.files = newFiles();
  editing = newEditing();
  QSet<RecordingSyncStatus> told;
  const QObject listener;
  QObject::connect(&editing->session(), &CubitBase::stateChanged, &listener,
                   [&] { told.insert(state().project.syncStatus); });
  ASSERT_TRUE(opens());
  EXPECT_TRUE(told.contains(RecordingSyncStatus::Synced));
  EXPECT_FALSE(told.contains(RecordingSyncStatus::Downloading));
}

TEST_F(Opening, GivesWayToTheNextRecording) {
  begin();
  ASSERT_TRUE(waitFor([&] { return state().project.isLoading; }));
  resultOf(editing->close());
  EXPECT_FALSE(editing->session().isOpen());
  editing = newEditing();
  EXPECT_TRUE(opens());
}

TEST_F(Opening, EndsAlsoWhenWhatWasToBeOpenedIsGone) {
  begin();
  ASSERT_TRUE(waitFor([&] { return state().project.isLoading; }));
  account.run("DELETE FROM orvos");
  resultOf(editing->loader().initializeForRecording(true));
  EXPECT_FALSE(state().project.isLoading);
}

TEST(ProjectInitErrors, TellWhatTheUserCanDo) {
  const std::pair<const char*, ProjectInitErrorKind> cases[] = {
      {"Deserialize: block not found", ProjectInitErrorKind::Damaged},
      {"The file has the unsupported version 0", ProjectInitErrorKind::SchemaMismatch},
      {"Working state x is not on this device yet (still syncing)", ProjectInitErrorKind::FilesMissing},
      {"No such file or directory", ProjectInitErrorKind::FilesMissing},
      {"the engine is tired", ProjectInitErrorKind::Unknown}};
  for (const auto& [text, kind] : cases)
    EXPECT_EQ(ProjectInitError::fromException(std::runtime_error(text)).kind, kind) << text;
}

}  // namespace
