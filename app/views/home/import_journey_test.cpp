/*
 * Takes spoken audio and video files through the library's import until they are editable, and
 * checks what stays behind when an import is refused, cancelled or interrupted. ffmpeg makes the
 * inputs, several of them as a small and a large form of the same talk. Most tests step in through
 * onCreated, which hands them the new id while the import still runs; there they remove the
 * source, cancel, or hold the import up. Then they wait for the outcome in the library, the files
 * and the back end.
 */
#include "app/testing/journey.h"
#include "core/files/files.h"
#include "core/sqlite/connection.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

constexpr const char* kTalk = "Welcome to the program. Today we talk about the history of the city.";

// ASSERT_EQ needs a void function, and a failure leaves only this one: the test is marked as
// failed but runs on. A negative result, as when ffmpeg can't be started, fails here, too.
void convert(const QStringList& arguments) {
  ASSERT_EQ(QProcess::execute("ffmpeg", QStringList{"-v", "error", "-y"} + arguments), 0);
}

/// The talk as a file that is sent in one piece, and as one so large that it is sent in parts.
QStringList smallAndLargeTalk(const TemporaryFolder& folder, int times = 1) {
  const QString small = folder.path("talk.wav"), large = folder.path("large.wav");
  speakToFile(QString(kTalk).repeated(times), small);
  // apad lengthens the sound to 8 seconds if it is shorter. With 192000 samples a second, 2
  // channels and 8 bytes a sample, that is at least 192000 * 2 * 8 * 8 = 24,576,000 bytes.
  convert({"-i", small, "-af", "apad=whole_dur=8", "-ar", "192000", "-ac", "2", "-c:a", "pcm_f64le", large});
  return {small, large};
}

/// Whether the editor can open it: it is transcribed, and its audio has its working copy.
bool becomesEditable(Journey& journey, const QString& id) {
  const auto& sync = journey.session->state().recordingAttachmentSyncService;
  // The order matters: the working path is asked for only once the files are reported ready, and
  // those only once the status is Ready.
  return journey.becomes(id, RecordingStatus::Ready) &&
         waitFor([&] { return resultOf(sync->getSnapshot(id)).filesReady; }) &&
         QFileInfo::exists(resultOf(sync->resolveWorkingAudioPath(id, id)));
}

// Takes the strings by value, because a coroutine goes on after its caller has returned and
// references to the caller's strings could dangle.
Task<> removeOnceCopied(Journey& journey, QString file, QString recordingId) {
  while (!journey.files().contains(recordingId + ".wav"))
    co_await SystemClock::instance().wait(std::chrono::milliseconds(5));
  QFile::remove(file);
}

/// Every row, file and preference that an import makes. Writes count until the back end has taken them.
QStringList leftovers(Journey& journey) {
  QStringList left = resultOf(journey.session->db()->read([](Reader& reader) {
    QStringList tables;
    for (const QString table : {"recordings", "orvos", "local_podcast_files", "podcast_attachments",
                                "podcast_sync_intent", "local_early_music_detection", "ps_crud"})
      if (reader.number("SELECT count(*) FROM " + table) > 0) tables << table;
    return tables;
  }));
  for (const QString& tree : AppPaths::mediaTrees())
    left += QDir(AppPaths::storageRoot() + '/' + tree).entryList(QDir::Files | QDir::Hidden);
  return left + journey.preferences.keys("import_") + journey.preferences.keys("video_");
}

// Waits, as clearing up may go on after a cancelled import has returned. The message reads the
// leftovers anew, so it can be empty when only the library still held something.
testing::AssertionResult leavesNothing(Journey& journey) {
  const auto isClear = [&] {
    return leftovers(journey).isEmpty() && journey.library().state().watchedPodcasts.isEmpty() &&
           !journey.library().isImportStarting();
  };
  if (waitFor(isClear)) return testing::AssertionSuccess();
  return testing::AssertionFailure() << "left: " << leftovers(journey).join(' ').toStdString();
}

}  // namespace

TEST_F(Journey, Import) {
  const QString wav = folder.path("talk.wav"), video = folder.path("talk.mp4");
  speakToFile(kTalk, wav);
  convert({"-i", wav, folder.path("talk.mp3")});
  convert({"-i", wav, folder.path("talk.m4a")});
  convert({"-f", "lavfi", "-i", "color=black:s=64x64:d=2", "-i", wav, video});

  QString id;
  for (const char* name : {"talk.wav", "talk.mp3", "talk.m4a", "talk.mp4"}) {
    SCOPED_TRACE(name);
    id = resultOf(library().createFromAudioFile(folder.path(name))).value();
    ASSERT_TRUE(becomesEditable(*this, id));
    EXPECT_TRUE(waitFor([&] { return library().state().find(id)->title == "talk"; }));
    EXPECT_TRUE(resultOf(library().getFullRecording(id))->transcriptText->contains("history of the city"));
  }
  EXPECT_TRUE(resultOf(library().resetRecording(id)));
  EXPECT_TRUE(becomesEditable(*this, id));
}

TEST_F(Journey, ImportRefusesWhatHoldsNoSound) {
  for (const char* name : {"empty.wav", "empty.flac"})
    convert({"-f", "lavfi", "-i", "anullsrc=d=0.01", "-t", "0", folder.path(name)});
  convert({"-f", "lavfi", "-i", "color=black:s=64x64:d=1", folder.path("mute.mp4")});
  convert({"-f", "lavfi", "-i", "color=black:s=64x64:d=1", "-f", "lavfi", "-i", "anullsrc=d=1",
           folder.path("silent.mov")});
  for (const char* name : {"text.wav", "text.mp3"})
    writeFileAtomically(folder.path(name), "These are only words.");
  // silent.mov does have an audio track, but of pure silence, and is refused in the same words as
  // mute.mp4, which has no track at all. gone.wav is never made.
  const std::pair<const char*, const char*> cases[] = {
      {"empty.wav", "That file has no audio"}, {"empty.flac", "That file has no audio"},
      {"mute.mp4", "That video has no audio"}, {"silent.mov", "That video has no audio"},
      {"text.wav", "That file can't be read"}, {"text.mp3", "That file can't be read"},
      {"gone.wav", "That file is gone"}};
  QStringList questions;
  const auto person = UIHelpers::answerWith([&](const QString& title) {
    questions << title;
    return QStringLiteral("OK");
  });
  // Gathers the dialogs and notices of one attempt. Joined, a refusal that is told twice differs
  // from the expected title, and a silent one gives an empty string. Both sources are emptied each
  // time, so no message counts for the next file.
  const auto refusalOf = [&](const QString& path) {
    OrvoToast::reset();
    EXPECT_FALSE(resultOf(library().createFromAudioFile(path)));
    QStringList titles = std::exchange(questions, {});
    for (const auto& notice : OrvoToast::instance().rows()) titles << notice.title;
    return titles.join(" and ");
  };
  for (const auto& [name, title] : cases) EXPECT_EQ(refusalOf(folder.path(name)), title) << name;
  EXPECT_EQ(leftovers(*this), QStringList());
  OrvoToast::reset();
}

TEST_F(Journey, ImportNeedsItsFileOnlyUntilItIsCopied) {
  for (const QString& talk : smallAndLargeTalk(folder)) {
    // The source goes as soon as the program's own copy shows up, so the rest of the import has to
    // work from that copy.
    const auto remove = [&, talk](QString id) { return removeOnceCopied(*this, talk, id); };
    const auto id = resultOf(library().createFromAudioFile(talk, {.onCreated = remove}));
    ASSERT_TRUE(id);
    EXPECT_TRUE(becomesEditable(*this, *id));
  }
}

TEST_F(Journey, ImportCanBeCancelledAtEveryStage) {
  const QStringList talks = smallAndLargeTalk(folder, 4);
  const QString wav = talks.first();
  const auto cancel = [&](const QString& id) { launch(library().cancelCreation(id), "Cancelling"); };

  // Before the first byte, and while it is sent.
  for (const QString& talk : talks) {
    const auto cancelAtOnce = [&](QString id) {
      cancel(id);
      return nextTurn();
    };
    EXPECT_FALSE(resultOf(library().createFromAudioFile(talk, {.onCreated = cancelAtOnce})));
    EXPECT_TRUE(leavesNothing(*this));
  }
  // Lives outside the callback, which may return before any figure comes; a local subscription
  // would end the watch with it.
  Subscription progress;
  const auto cancelUnderWay = [&](QString id) {
    progress = library().uploadProgress().watch(id, [&, id, isFirst = true](const auto& bytes) mutable {
      // Only the first real figure cancels: a notice without bytes doesn't use up isFirst, and
      // later figures find it false.
      if (bytes && std::exchange(isFirst, false)) cancel(id);
    });
    return nextTurn();
  };
  EXPECT_FALSE(resultOf(library().createFromAudioFile(talks.last(), {.onCreated = cancelUnderWay})));
  EXPECT_TRUE(leavesNothing(*this));

  // While the back end converts and transcribes it, and when its files are here.
  for (const RecordingStatus stage :
       {RecordingStatus::Pending, RecordingStatus::Transcribing, RecordingStatus::Ready}) {
    const QString id = resultOf(library().createFromAudioFile(wav)).value();
    // At or past the stage, as the back end may move on between two looks. This relies on the
    // order of the RecordingStatus values.
    ASSERT_TRUE(waitFor([&] { return statusOf(id) >= stage; }, 60'000));
    resultOf(library().cancelCreation(id));
    EXPECT_TRUE(leavesNothing(*this));
  }
  // The back end has long finished with the earlier ones by now, and brought none of them back.
  EXPECT_TRUE(OrvoToast::instance().rows().empty());
}

TEST_F(Journey, ImportGoesOnAfterARestart) {
  const QStringList talks = smallAndLargeTalk(folder);
  const int port = backend->port();
  QStringList ids = {resultOf(library().createFromAudioFile(talks.first())).value()};
  // The back end goes before it has the next two files, and then the program, too.
  const SharedResult<> backendIsGone;
  const auto wait = [](SharedResult<> until) -> Task<> { co_await until; };
  const auto holdUp = [&](QString id) {
    ids << id;
    return wait(backendIsGone);
  };
  for (const QString& talk : talks) library().createFromAudioFile(talk, {.onCreated = holdUp});
  // ids starts with one entry and holdUp adds two. The size is tested first, because ids[1] and
  // ids[2] exist only then.
  ASSERT_TRUE(waitFor([&] {
    return ids.size() == 3 && files().contains(ids[1] + ".wav") && files().contains(ids[2] + ".wav");
  }));
  // The held imports are let go only after the back end is gone, so they can't send their files
  // before the program ends.
  backend.reset();
  backendIsGone.set();
  endProgram();
  for (const QString& talk : talks) QFile::remove(talk);

  backend = std::make_unique<BackendServer>(folder.path("backend"), port, &makeBackendServices);
  startProgram();
  for (const QString& id : ids) EXPECT_TRUE(becomesEditable(*this, id));
  EXPECT_EQ(preferences.keys("import_"), QStringList());
}

TEST_F(Journey, ImportGoesOnOnceWhenTheFirstAnswerNeverCame) {
  const QStringList talks = smallAndLargeTalk(folder);
  endProgram();
  const auto wire = layWire();
  startProgram();
  wire->hang();
  for (const QString& talk : talks) library().createFromAudioFile(talk);
  const auto made = [&] {
    return Connection(folder.path("backend/uploads.db"), Connection::Role::Reader)
        .number("SELECT count(*) FROM incoming");
  };
  ASSERT_TRUE(waitFor([&] { return made() == 2 && files().filter(".wav").size() == 2; }));
  endProgram();
  for (const QString& talk : talks) QFile::remove(talk);

  wire->mend();
  startProgram();
  const auto areReady = [&] {
    const auto& recordings = library().state().watchedPodcasts;
    // Exactly two: a file that was taken in a second time would make a third recording and keep
    // this false.
    return recordings.size() == 2 && std::ranges::all_of(recordings, [](const Recording& recording) {
             return recording.status == RecordingStatus::Ready;
           });
  };
  EXPECT_TRUE(waitFor(areReady, 60'000));
  // Counted again once both are ready: going on after the restart must not have added rows to
  // those of the first attempt.
  EXPECT_EQ(made(), 2);
  EXPECT_EQ(preferences.keys("import_"), QStringList());
}
