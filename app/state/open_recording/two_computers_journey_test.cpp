// One recording on two computers of the same account. The second one is a process of its own.
#include <QDirIterator>
#include <QProcess>

#include "app/services/editor/exports/audio_export_service.h"
#include "app/state/editing/history/compositions.h"
#include "app/state/editing/history/pending_edits.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/sound/breaths.h"
#include "app/state/editing/sound/effects.h"
#include "app/state/editing/sound/levels.h"
#include "app/state/editing/sound/separation.h"
#include "app/state/editing/testing/ten_word_recording.h"
#include "app/state/editing/text/corrections.h"
#include "app/state/editing/text/staged_audio.h"
#include "app/state/editing/text/text_edits.h"
#include "app/state/editor_page/page_speakers.h"
#include "app/state/editor_page/page_sync.h"
#include "app/state/open_recording/open_recording.h"
#include "app/testing/journey.h"
#include "app/testing/recorded_talk.h"
#include "core/sqlite/connection.h"
#include "packages/file_picker/file_picker.h"
#include "testing/wait_for.h"
#include "ui_kit/views/editor/frame/sync/sync_indicator_state.h"

namespace {

/// A program in which the recording is open.
struct Computer {
  Journey& program;
  OrvoEditorService editor{startedEngine(), builtAssets()};
  std::shared_ptr<OpenRecording> recording;
  QString projectFile;  ///< As the recording's row names it.
  bool isAnalyzed = false;
  Subscription analyzed;

  // Opens the recording from its full row in the library. The services refer to the program and to
  // the editor of this object, so both have to outlive the recording.
  Computer(Journey& program, const QString& id) : program(program) {
    recording = OpenRecording::create(program.session, *resultOf(program.library().getFullRecording(id)),
                                      {.editor = editor,
                                       .runtime = startedEngine(),
                                       .assets = builtAssets(),
                                       .analytics = program.analytics,
                                       .quitSaves = program.saves,
                                       .accessToken = [&program] { return program.auth.accessToken(); }});
    follow();
    // A replacement brings a new session, and the subscription to the former one would hear
    // nothing of it.
    QObject::connect(recording.get(), &OpenRecording::editingReplaced, [this] { follow(); });
    QObject::connect(recording.get(), &OpenRecording::read,
                     [this](const Recording& row) { projectFile = row.orvoprojFileId.value_or(QString()); });
  }
  ~Computer() {
    // Closed and waited for here, because the recording's own destructor merely launches the
    // closing. The engine's handle goes last, when nothing uses it any more.
    resultOf(editing().close());
    recording.reset();
    resultOf(editor.disposeSharedHandle());
  }

  void follow() {
    // Otherwise opens() could take the analysis of the former editing state for that of the new
    // one.
    isAnalyzed = false;
    analyzed = editing().session().analyzed().listen([this](const EditScope&) { isAnalyzed = true; });
  }
  TranscriptEditCubit& editing() const { return *recording->editing(); }
  const TranscriptEditState& state() const { return editing().state(); }
  EditScope me() const { return editing().scope(); }
  bool opens() const {
    // Also waits until nothing is unsaved, since opening a recording can itself make a project
    // that has to be saved.
    return waitFor(
        [&] { return isAnalyzed && !state().busy.isBusy && !editing().saver().hasUnsavedChanges(); },
        120'000);
  }
  /// Waits until the other computer has noted its project in a file, this one has heard of it, and opens it.
  bool opensProjectNotedIn(const QString& file) const {
    // The file is written atomically, so once it exists its content is whole. Its name for the
    // project is compared with the one the row gave last.
    return waitFor([&] { return QFile::exists(file) && projectFile == QString::fromUtf8(readFile(file)); },
                   300'000) &&
           opens();
  }
  QString text() const { return textOf(editing().session().engine(me())); }
  /// The place of a word, counted from the first.
  QList<quint64> word(int number) const {
    // Silences are passed over without counting. With the units word, silence, word, word and the
    // number 2, the count goes 2, 1, 0 over the words alone, and the last unit's index is
    // returned. If there are too few words the list is empty.
    for (const TranscriptUnit& unit : state().transcript)
      if (!unit.isSilence() && number-- == 0) return {unit.index()};
    return {};
  }

  /// The sound of the edit, and its text with the names of the speakers.
  void exportTo(const QString& path) const {
    const auto speakers = std::make_shared<PageSpeakers>(
        recording->editing(),
        AudioService(
            ContactRepository(program.session->db()), [this] { return program.session->getUserId(); },
            recording->editing()->recordingId()),
        program.account->sharedContacts());
    // The names have to be there before the subtitles are written, or the text would lack them.
    resultOf(speakers->syncNames());
    const OrvoEditorHandle engine = editing().session().engine(me());
    resultOf(engine.exportSubtitles({}, "txt", path + ".txt", 10, {}, {}));
    resultOf(exportNormalized(engine, {.format = ".wav", .bitDepth = 24}, path + ".wav"));
  }
};

/// What the editor's cloud says.
struct Cloud {
  // Declared before the state that points to it, so it is destroyed after it.
  PageSync sync;
  SyncIndicatorState state;

  explicit Cloud(const Computer& computer)
      : sync(computer.recording->editing(),
             {computer.program.session->db(), *computer.program.session->getUserId()},
             computer.program.connectivity) {
    state.setSource(&sync);
  }
  bool saysSaved() const {
    return waitFor([this] { return state.visual() == SyncVisual::Saved; }, 120'000);
  }
};

// Written to stderr, which isn't held back in a buffer as stdout may be when it leads into a pipe.
// The first computer waits for these lines.
void tell(const char* what) { fprintf(stderr, "%s\n", what); }

/// The second computer exports the recording as it finds it, and again once it has heard of the project that
/// the first one names at the end. Then it edits it.
void beTheSecond(Journey& program) {
  // The first process hands over the recording, the back end's address and the folder for exports
  // in the environment.
  const QString id = qEnvironmentVariable("SECOND_ID"), exports = qEnvironmentVariable("SECOND_EXPORTS");
  // Has a data folder of its own, so what it knows of the recording must come from the back end.
  program.goOnWith(program.folder.path("second"), qEnvironmentVariable("SECOND_BACKEND"));
  ASSERT_TRUE(program.becomes(id, RecordingStatus::Ready));
  resultOf(program.session->state().orvoQueue->restore(id));
  const Computer second(program, id);
  ASSERT_TRUE(second.opens());
  // Taken before any edit from here, to be compared with the first computer's export of the same
  // state.
  second.exportTo(exports + "second-1");
  EXPECT_TRUE(program.isAllUploaded());
  // Comes after the export and the check of the uploads, so the first computer can read the files
  // and look at the back end once it hears this.
  tell("exported");
  // The first computer notes its project just before it goes back online. Until then this one
  // waits with the old project open.
  ASSERT_TRUE(second.opensProjectNotedIn(exports + "first-project"));
  second.exportTo(exports + "second-2");
  EXPECT_TRUE(program.isAllUploaded());
  const QString before = second.projectFile;
  resultOf(second.editing().text().deleteAtIndices(second.me(), second.word(1)));
  EXPECT_TRUE(Cloud(second).saysSaved());
  // The name is noted below only once the row has another one; before that it would still be the
  // first computer's project.
  EXPECT_TRUE(waitFor([&] { return second.projectFile != before; }));
  writeFileAtomically(exports + "second-project", second.projectFile.toUtf8());
  second.exportTo(exports + "second-3");
}

/// All that the back end keeps of the account's recordings.
QStringList keptBy(const QString& backend) {
  Connection rows(backend + "/rows.db", Connection::Role::Reader);
  // Type, id and number of each row go into one text, so a row that was added or written with
  // another number makes a difference.
  QStringList kept = {rows.text("SELECT group_concat(type || ' ' || id || ' ' || number) FROM rows")};
  // Paths are compared, not contents. The database and the files beside it are left out, as they
  // may come and go without a change to what is kept.
  for (QDirIterator file(backend, QDir::Files, QDirIterator::Subdirectories); file.hasNext();)
    if (const QString path = file.next(); !path.contains(".db")) kept << path;
  // The iterator gives no order to rely on.
  kept.sort();
  return kept;
}

}  // namespace

TEST_F(Journey, TwoComputers) {
  // Both computers run this same test. The variable, set further down for the child process alone,
  // tells which one this is.
  if (qEnvironmentVariableIsSet("SECOND_ID")) return beTheSecond(*this);

  recordTalk(folder.path("talk.wav"));
  writeTone(folder.path("music.wav"), 6);
  const QString id = resultOf(library().createFromAudioFile(folder.path("talk.wav"))).value();
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
  // Held beyond the end of the program so that its closing can be waited for.
  const auto database = session->db();
  endProgram();
  resultOf(database->close());
  // Read before the wire is laid; the second computer gets this address.
  const QString address = backend->context().address;
  const auto wire = layWire();
  startProgram();

  const QString exports = folder.path("exports/");
  // The path ends in a slash, so file names are simply appended to it.
  QDir().mkpath(exports);
  const auto isDone = [](EditResult result) { return result == EditResult::Applied; };
  const auto uploads = [&] { return waitFor([&] { return isAllUploaded(); }, 120'000); };
  {
    // The block ends this computer, closing the recording, before the uploads are waited for.
    const Computer first(*this, id);
    ASSERT_TRUE(first.opens());
    TranscriptEditCubit& edit = first.editing();
    EXPECT_TRUE(isDone(resultOf(edit.text().deleteAtIndices(first.me(), first.word(2))).result));
    // The replacement is only proposed at first. It comes with the id of a group, which has to be
    // accepted to become part of the edit.
    const Replacement spoken =
        resultOf(edit.corrections().replaceAtIndices(first.me(), first.word(5), "mountain"));
    ASSERT_TRUE(spoken.groupId) << spoken.reason.toStdString();
    EXPECT_TRUE(isDone(resultOf(edit.pendingEdits().acceptGroup(first.me(), *spoken.groupId))));
    {
      const auto person =
          FilePicker::answerWith([&](const FileQuestion&) { return QStringList(folder.path("music.wav")); });
      EXPECT_TRUE(isDone(resultOf(edit.stagedAudio().pickAndImportBackgroundMusic(first.me()))));
    }
    EXPECT_TRUE(
        isDone(resultOf(edit.breaths().setBreathReduction(first.me(), BreathReductionLevel::Strong))));
    EXPECT_FALSE(first.state().sound.breaths.breaths.isEmpty());
    EXPECT_GT(resultOf(edit.separation().applySeparation(first.me(), false, true)).noiseRegionsAuthored, 0u);
    EXPECT_TRUE(isDone(resultOf(edit.levels().setBackgroundNoiseGlobalDb(first.me(), {-30}))));
    ASSERT_TRUE(resultOf(edit.effects().retryEffectsSetup(first.me())));
    EXPECT_TRUE(isDone(resultOf(edit.effects().autoEnhance(first.me()))));
    // The settings of the mix are written out before the composition is made, rather than left
    // waiting.
    resultOf(edit.effects().flushMixSettings(first.me()));
    EXPECT_TRUE(isDone(resultOf(edit.compositions().createCommit(first.me(), "Short"))));
    // Comes after the composition "Short" was made, so the second computer has to find both the
    // composition and an edit that goes beyond it.
    EXPECT_TRUE(isDone(resultOf(edit.text().deleteAtIndices(first.me(), first.word(0))).result));
    const auto ann = resultOf(account->contacts()->createContact({.firstName = "Ann", .lastName = "Adams"}));
    // Names the speaker of the first run, so the exported text shows whether names travel as well.
    resultOf(ContactRepository(session->db())
                 .nameVoice(first.state().transcript.speakerRuns()[0].speakerId, id, ann->id,
                            session->getUserId().value()));
    first.exportTo(exports + "first-1");
    EXPECT_TRUE(readFile(exports + "first-1.txt").contains("Ann Adams: "));
  }
  ASSERT_TRUE(uploads());
  // The state to compare with after the recording was merely opened, first here and then on the
  // second computer.
  const QStringList kept = keptBy(folder.path("backend"));
  {
    const Computer again(*this, id);
    ASSERT_TRUE(again.opens());
  }
  ASSERT_TRUE(uploads());
  EXPECT_EQ(keptBy(folder.path("backend")), kept) << "opening uploads nothing";

  QProcess second;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("SECOND_ID", id);
  environment.insert("SECOND_BACKEND", address);
  environment.insert("SECOND_EXPORTS", exports);
  // Puts the temporary files of the child under this test's own folder.
  environment.insert("TMPDIR", folder.path());
  second.setProcessEnvironment(environment);
  // Lines from tell() and the output of the test framework arrive in one stream, which is searched
  // below and printed on failure.
  second.setProcessChannelMode(QProcess::MergedChannels);
  // Starts the same program again, limited to this one test.
  second.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=Journey.TwoComputers"});
  QByteArray told;
  const auto hears = [&](const QByteArray& what) {
    return waitFor(
        [&] {
          // Output is gathered over all calls. The wait also ends when the process does, so a
          // failure there doesn't use up the whole time. That is why the next check asks for a
          // running process as well.
          told += second.readAll();
          return told.contains(what) || second.state() == QProcess::NotRunning;
        },
        300'000);
  };
  ASSERT_TRUE(hears("exported\n") && second.state() == QProcess::Running) << told.toStdString();
  // Compares byte by byte. The equality is computed inside EXPECT_TRUE, so a failure prints the
  // number and the kind instead of the content of a sound file.
  const auto expectSame = [&](const char* number) {
    for (const char* kind : {".txt", ".wav"})
      EXPECT_TRUE(readFile(exports + "first-" + number + kind) ==
                  readFile(exports + "second-" + number + kind))
          << number << kind;
  };
  expectSame("1");
  EXPECT_EQ(keptBy(folder.path("backend")), kept) << "nor there";

  // Without a network the first one goes on, also after a restart.
  wire->cut();
  {
    const Computer offline(*this, id);
    ASSERT_TRUE(offline.opens());
    EXPECT_TRUE(
        isDone(resultOf(offline.editing().text().deleteAtIndices(offline.me(), offline.word(3))).result));
    EXPECT_TRUE(isDone(resultOf(offline.editing().levels().setMasterGain(offline.me(), {-3}))));
    // Holds the deletion and the gain of -3, neither of which has left this computer yet.
    offline.exportTo(exports + "first-2");
  }
  endProgram();
  startProgram();
  {
    const Computer restarted(*this, id);
    ASSERT_TRUE(restarted.opens());
    // Compared with the export before the restart: what was edited offline must sound the same
    // when read back from disk. The final part of the test writes this file again.
    restarted.exportTo(exports + "first-3");
    EXPECT_TRUE(readFile(exports + "first-3.wav") == readFile(exports + "first-2.wav"));
    // Made while the wire is still cut, so it follows the sync from before the first upload.
    const Cloud cloud(restarted);
    writeFileAtomically(exports + "first-project", restarted.projectFile.toUtf8());
    // Back online; the lid is closed as soon as the edits are called saved.
    wire->mend();
    // Saying "saved" is a promise to the person: from here on the other computer must be able to
    // get the edits without this one. Cutting the wire at once puts that to the test.
    ASSERT_TRUE(cloud.saysSaved());
    wire->cut();
  }
  endProgram();
  wire->mend();
  // The second computer gets this far only if it received the project of the first one, which is
  // cut off by now.
  ASSERT_TRUE(hears("[==========] 1 test from 1 test suite ran."));
  second.waitForFinished();
  // Its own expectations failed if this isn't 0, and the gathered output says which.
  EXPECT_EQ(second.exitCode(), 0) << told.toStdString();
  expectSame("2");

  // What was edited there meanwhile stands.
  startProgram();
  // Opens with the project from before it was cut off, and has to move on to the one the second
  // computer named after its deletion.
  const Computer atLast(*this, id);
  ASSERT_TRUE(atLast.opensProjectNotedIn(exports + "second-project"));
  atLast.exportTo(exports + "first-3");
  expectSame("3");
}

TEST_F(Journey, AnEditStandsWhenTheRecordingIsOnlyLookedAtElsewhere) {
  // With music, which each opening separates.
  recordTalk(folder.path("speech.wav"));
  // Up to ten seconds of music come first, followed by the speech, joined into one file.
  ASSERT_EQ(QProcess::execute(
                "ffmpeg", {"-v", "error", "-f", "g722", "-t", "10", "-i",
                           "/usr/share/asterisk/moh/macroform-cold_day.g722", "-i", folder.path("speech.wav"),
                           "-filter_complex", "concat=v=0:a=1", folder.path("talk.wav")}),
            0);
  const QString id = resultOf(library().createFromAudioFile(folder.path("talk.wav"))).value();
  const auto isHere = [&] {
    return resultOf(session->state().recordingAttachmentSyncService->getSnapshot(id)).filesReady;
  };
  const auto project = [&] { return resultOf(library().getFullRecording(id))->orvoprojFileId; };
  // Two data folders play two computers that run one after the other in this process. The cache
  // folder is the same for both.
  const auto startOn = [&](const char* computer) {
    AppPaths::setRoots({folder.path(computer), folder.path("cache"), {}});
    startProgram();
  };
  const auto uploadAndEnd = [&] {
    EXPECT_TRUE(waitFor([&] { return isAllUploaded(); }, 60'000));
    endProgram();
  };
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready) && waitFor(isHere, 60'000));
  endProgram();
  const auto wire = layWire();
  // One round: an edit is made offline on "data", "second" then opens the recording without
  // knowing of it, and at last the edit is uploaded. The edit has to win although the other
  // computer was there later.
  const auto expectToStand = [&](const std::function<void(const Computer&)>& lookAt) {
    wire->cut();
    startOn("data");
    QString text;
    {
      const Computer offline(*this, id);
      ASSERT_TRUE(offline.opens());
      resultOf(offline.editing().text().deleteAtIndices(offline.me(), offline.word(2)));
      text = offline.text();
    }
    // Noted after the computer was closed; the row on "second" has to name this project in the
    // end.
    const auto edited = project();
    endProgram();

    wire->mend();
    startOn("second");
    ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
    resultOf(session->state().orvoQueue->restore(id));
    {
      const Computer second(*this, id);
      ASSERT_TRUE(second.opens());
      // Shows that the edit hasn't arrived yet, without which the rest would prove nothing.
      EXPECT_NE(second.text(), text);
      lookAt(second);
    }
    // What the opening made is sent first, so the edit from "data" meets it on the back end.
    uploadAndEnd();
    startOn("data");
    uploadAndEnd();
    startOn("second");
    // The row must come round to the edit's project before the recording is opened, so that its
    // text is the edit's.
    ASSERT_TRUE(waitFor([&] { return project() == edited; }, 60'000));
    {
      const Computer second(*this, id);
      ASSERT_TRUE(second.opens());
      EXPECT_EQ(second.text(), text);
    }
    endProgram();
  };
  expectToStand([](const Computer&) {});
  // Going back to composition 0 changes what is shown, yet it counts as looking: the edit must
  // stand here too.
  expectToStand([](const Computer& second) {
    resultOf(second.editing().compositions().restoreCommit(second.me(), 0));
    EXPECT_EQ(second.state().history.currentCommitId, 0);
  });
}

TEST_F(Journey, OfTwoEditsThatDontKnowEachOtherNoneIsLost) {
  recordTalk(folder.path("talk.wav"));
  const QString id = resultOf(library().createFromAudioFile(folder.path("talk.wav"))).value();
  const auto isHere = [&] {
    return resultOf(session->state().recordingAttachmentSyncService->getSnapshot(id)).filesReady;
  };
  ASSERT_TRUE(becomes(id, RecordingStatus::Ready) && waitFor(isHere, 60'000));
  endProgram();
  const auto wire = layWire();
  const auto startOn = [&](const char* computer) {
    AppPaths::setRoots({folder.path(computer), folder.path("cache"), {}});
    startProgram();
    ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
    resultOf(session->state().orvoQueue->restore(id));
  };
  // Ends the program only when everything has been sent, so the next computer can find it.
  const auto uploadAndEnd = [&] {
    EXPECT_TRUE(waitFor([&] { return isAllUploaded(); }, 120'000));
    endProgram();
  };
  /// What the recording says without this word, from now on.
  const auto edit = [&](int word) {
    const Computer computer(*this, id);
    EXPECT_TRUE(computer.opens());
    resultOf(computer.editing().text().deleteAtIndices(computer.me(), computer.word(word)));
    return computer.text();
  };
  /// All that can be found: the compositions of all recordings.
  const auto found = [&] {
    QStringList texts;
    for (const Recording& recording : library().state().watchedPodcasts) {
      resultOf(session->state().orvoQueue->restore(recording.id));
      const Computer computer(*this, recording.id);
      EXPECT_TRUE(computer.opens());
      for (const CommitInfo& composition :
           resultOf(computer.editing().compositions().getCommits(computer.me()))) {
        resultOf(computer.editing().compositions().restoreCommit(computer.me(), composition.commitId));
        texts << computer.text();
      }
    }
    return texts;
  };
  const auto project = [&] { return resultOf(library().getFullRecording(id))->orvoprojFileId; };
  // Each round should add one recording, which holds the older of the two edits: 2 after the first
  // round and 3 after the second.
  size_t recordings = 1;
  for (const bool isOfflineEditNewer : {false, true}) {
    recordings++;
    QString offline, online;
    std::optional<QString> newest;
    // The program ends before the wire is mended, so the edit stays unsent until "data" is started
    // again.
    const auto editOffline = [&] {
      wire->cut();
      startOn("data");
      // The words differ between the computers and the rounds, 3 and 6 first, then 2 and 5, so
      // that each text can be told from the others.
      offline = edit(isOfflineEditNewer ? 2 : 3);
      newest = project();
      endProgram();
      wire->mend();
    };
    const auto editOnline = [&] {
      startOn("second");
      online = edit(isOfflineEditNewer ? 5 : 6);
      newest = project();
      uploadAndEnd();
    };
    // Whichever runs second also sets newest last. In the first round that is the online edit, in
    // the second the offline one.
    isOfflineEditNewer ? editOnline() : editOffline();
    isOfflineEditNewer ? editOffline() : editOnline();
    // Now the offline edit is uploaded and meets the one that is already there.
    startOn("data");
    uploadAndEnd();
    for (const char* computer : {"second", "data"}) {
      startOn(computer);
      EXPECT_TRUE(waitFor([&] { return project() == newest; }, 60'000)) << "the newer one stands";
      // Waits for at least this many; the exact number is checked after all have been opened, so
      // one too many fails as well.
      EXPECT_TRUE(waitFor([&] { return library().state().watchedPodcasts.size() >= recordings; }, 60'000));
      const QStringList texts = found();
      EXPECT_EQ(library().state().watchedPodcasts.size(), recordings);
      // Exactly once: 0 would mean that the edit was lost, 2 that it was kept twice.
      EXPECT_EQ(texts.count(offline), 1) << computer << ", offline newer: " << isOfflineEditNewer;
      EXPECT_EQ(texts.count(online), 1) << computer << ", offline newer: " << isOfflineEditNewer;
      uploadAndEnd();
    }
  }
}
