#include <gtest/gtest.h>

#include <QDir>
#include <QProcess>

#include "app/attachments/recordings/podcast_local_copies.h"
#include "app/state/home/home_imports.h"
#include "app/state/testing/recordings_fixture.h"
#include "core/files/files.h"
#include "core/files/waiting_for_room.h"
#include "packages/file_picker/file_picker.h"
#include "testing/fake_engine.h"
#include "testing/wait_for.h"

using namespace editor_operation;

namespace {

/// The upload service makes the recording "r" of whatever it gets; the engine says what a test wants.
struct Imports : Recordings {
  FakeEngine engine;
  std::optional<AudioMetadata> metadata = AudioMetadata{.codec = "pcm_s16le", .durationSeconds = 2.0};
  ChannelActivityInfo activity = {.totalFrames = 1, .layout = "all_active"};
  std::vector<QString> visible;

  QDir sounds;  ///< Where those of videos are made.

  Imports() {
    engine.on<probeAudioMetadata>([this](const QString&) { return metadata; });
    engine.on<probeChannelActivity>(
        [this](const QString&, const QString&) { return std::optional(activity); });
    engine.on<normalizeAudioToWorkingWav>(
        [](const QString&, const QString& target, const QString&) { writeFileAtomically(target, "sound"); });
    session.server.on(
        "POST /presign",
        {.body = toJsonText(
             {{"upload", {{"url", session.server.url("/form").toString()}, {"fields", Json::object()}}},
              {"key", "k"},
              {"recordingId", "r"},
              {"maxBytes", 100000},
              {"expiresIn", 60}})});
    engine.on<forgetAudioJob>([](const QString&) {});
    session.server.on("GET /jobs/r",
                      {.body = R"({"jobId": "r", "upload": {"status": "IN_PROGRESS", "s3Key": "k"}})"});
    session.server.on("POST /jobs/r/abort", {.body = "{}"});
    session.server.on("POST /form", {.status = 204});
    session.server.on("POST /jobs/r/complete", {.status = 202, .body = R"({"executionArn": "run"})"});
    session.signIn("ann");
    sounds = AppPaths::workingCopies(true);
  }

  QString file(const QString& name, const QByteArray& content = "sound") {
    writeFileAtomically(session.folder.path(name), content);
    return session.folder.path(name);
  }
  Task<std::optional<QString>> import(const QString& path) {
    return library->createFromAudioFile(path,
                                        {.onFirstVisible = [this](QString id) { visible.push_back(id); }});
  }
  int sent() { return int(session.server.requests("POST /presign").size()); }
  bool gets(const char* request) {
    return waitFor([&] { return !session.server.requests(request).isEmpty(); });
  }
  bool leavesNoTemporaryFile() {
    return waitFor([this] { return sounds.entryList({"import_*"}, QDir::Files).isEmpty(); });
  }
  /// As on a full disk.
  void refuseCopies() { files->refused = "stage r talk.w wav"; }
};

}  // namespace

TEST_F(Imports, AFileIsSentKeptAndSelectedWhenItArrives) {
  EXPECT_EQ(resultOf(import(file("talk.MP3"))), "r");
  EXPECT_EQ(calls, QStringList({"stage r talk.M mp3", "uploaded r"}));
  EXPECT_TRUE(library->isImportStarting());
  add("r", RecordingStatus::Transcoding);
  EXPECT_TRUE(waitFor([&] { return library->selectedPodcast().id == "r"; }));
  EXPECT_FALSE(library->isImportStarting());
  EXPECT_EQ(visible, std::vector<QString>{"r"});
}

TEST_F(Imports, AFileHasArrivedOnlyWhenTheServiceSaysSo) {
  std::function<void()> answer;
  session.server.on("POST /form",
                    {.status = 204, .hold = [&](std::function<void()> send) { answer = std::move(send); }});
  add("r", RecordingStatus::Uploading);
  auto running = import(file("talk.wav"));
  const auto shows = [&](const char* percent) {
    return waitFor(
        [&] { return session.text("SELECT upload_progress FROM recordings") == QLatin1String(percent); });
  };
  ASSERT_TRUE(waitFor([&] { return bool(answer); }));
  EXPECT_TRUE(shows("99")) << "all of it was sent";
  answer();
  EXPECT_EQ(resultOf(std::move(running)), "r");
  EXPECT_TRUE(shows("100"));
}

TEST_F(Imports, IsOverOnceItsCopyIsThere) {
  files->copied.emplace();
  auto done = import(file("talk.mp3"));
  EXPECT_TRUE(gets("POST /jobs/r/complete"));
  TestClock::settle();
  EXPECT_EQ(calls, QStringList("stage r talk.m mp3"));
  files->copied->set();
  resultOf(std::move(done));
  EXPECT_EQ(calls.last(), "uploaded r");
}

TEST_F(Imports, OfAVideoOnlyTheSoundIsSentUnderItsName) {
  engine.on<normalizeAudioToWorkingWav>([](const QString&, const QString& target, const QString&) {
    EXPECT_TRUE(isInside(target, AppPaths::storageRoot())) << "where other users of the computer may read";
    writeFileAtomically(target, "sound");
  });
  EXPECT_EQ(resultOf(import(file("talk.mov"))), "r");
  EXPECT_EQ(parseJson(session.server.requests("POST /presign").first().body)["title"], "talk");
  EXPECT_EQ(calls, QStringList({"stage r import wav", "uploaded r"}));
  EXPECT_EQ(session.preferences.text("video_source_path_r"), session.folder.path("talk.mov"));
  EXPECT_TRUE(leavesNoTemporaryFile());
}

TEST_F(Imports, OfAVideoWithSeveralSoundTracksSaysThatItTakesOne) {
  const QString path = session.folder.path("screen.mp4");
  ASSERT_EQ(QProcess::execute(
                "ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=d=0.1", "-map", "0", "-map", "0", path}),
            0);
  EXPECT_EQ(resultOf(import(path)), "r");
  EXPECT_EQ(notices(),
            QStringList{"\"screen.mp4\" has 2 audio tracks. Only the first one with sound is imported."});
}

TEST_F(Imports, OfAMixIsCalledLikeItsTracks) {
  EXPECT_EQ(resultOf(library->createFromAudioFile(file("3f2504e0.mix.wav"), {.title = "Ann"})), "r");
  EXPECT_EQ(parseJson(session.server.requests("POST /presign").first().body)["title"], "Ann");
}

TEST_F(Imports, WhatHoldsNoSoundIsRefusedBeforeAnythingIsSent) {
  const AudioMetadata noSamples = {.codec = "pcm_s16le", .durationSeconds = 0.0};
  const struct {
    const char* name;
    int bytes;
    std::optional<AudioMetadata> metadata;
    const char* layout;
    const char* notice;
  } cases[] = {
      {"empty.mp3", 0, metadata, "all_active", "That file has no audio"},
      {"header.wav", 8'192, noSamples, "all_active", "That file has no audio"},
      {"text.wav", 50, std::nullopt, "all_active", "That file can't be read"},
      {"mute.mp4", 50, std::nullopt, "all_active", "That video has no audio"},
      {"silent.m4v", 50, metadata, "all_dead", "That video has no audio"},
      {"gone.wav", -1, metadata, "all_active", "That file is gone"},
  };
  for (const auto& given : cases) {
    SCOPED_TRACE(given.name);
    OrvoToast::reset(session.clock);
    metadata = given.metadata;
    activity.layout = given.layout;
    const QString path =
        given.bytes < 0 ? session.folder.path(given.name) : file(given.name, QByteArray(given.bytes, 'a'));
    EXPECT_EQ(resultOf(import(path)), std::nullopt);
    EXPECT_EQ(notices(), QStringList{given.notice});
    EXPECT_FALSE(library->isImportStarting());
    EXPECT_FALSE(library->isLoading());
  }
  EXPECT_EQ(sent(), 0);
  EXPECT_TRUE(leavesNoTemporaryFile());
  metadata = noSamples;  // As some recorders write it while they run.
  EXPECT_EQ(resultOf(import(file("long.wav", QByteArray(8'193, 'a')))), "r");
}

TEST_F(Imports, WhatIsIncompleteIsntTakenForWhole) {
  const QByteArray wav("RIFF\0\0\0\0WAVEdata\0\1\0\0sound", 25), video("\0\0\1\0mdatsound", 13);
  for (const QString& path : {file("copied.wav", wav), file("copied.mp4", video)}) {
    EXPECT_EQ(resultOf(import(path)), std::nullopt);
    EXPECT_EQ(notices(), QStringList{"This file isn't complete yet"});
    OrvoToast::reset(session.clock);
  }
  // A recorder says only at the end how long it was.
  const QString path = file("recording.wav", QByteArray("RIFF\0\0\0\0WAVEdata\0\0\0\0sound", 25));
  const auto recorder = SystemClock::instance().every(std::chrono::milliseconds(20), [path] {
    QFile sound(path);
    sound.open(QIODevice::Append);
    sound.write("more");
  });
  EXPECT_EQ(resultOf(import(path)), std::nullopt);
  EXPECT_EQ(notices(), QStringList{"This file isn't complete yet"});
  EXPECT_EQ(sent(), 0);
}

TEST_F(Imports, ALongFileIsDecodedNoFurtherThanToItsFirstSamples) {
  using Activity = std::optional<ChannelActivityInfo>;
  std::optional<Reply<Activity>> decoding;
  engine.on<probeChannelActivity>(
      [&](const QString&, const QString&, Reply<Activity> reply) { decoding = reply; });
  engine.on<audioJobProgress>([](const QString&) { return std::optional(AudioJobProgress{1, 1'000'000}); });
  engine.on<cancelAudioJob>([&](const QString&) {
    if (decoding) (*std::exchange(decoding, {}))(std::nullopt);
  });
  EXPECT_EQ(resultOf(import(file("talk.mp3"))), "r");
}

TEST_F(Imports, ABrokenUploadIsAFailedRecordingAtOnce) {
  QStringList questions;
  const auto answers = UIHelpers::answerWith([&](const QString& title) {
    questions << title;
    return std::optional<QString>("OK");
  });
  session.server.on("POST /form", {.status = 400});
  EXPECT_EQ(resultOf(import(file("talk.wav"))), std::nullopt);
  EXPECT_EQ(questions, QStringList{"Upload failed"});
  EXPECT_EQ(calls.last(), "failed r");
  EXPECT_TRUE(gets("POST /jobs/r/abort"));
  EXPECT_FALSE(library->isImportStarting());
  add("r", RecordingStatus::Uploading);  // It arrives only now.
  EXPECT_TRUE(waitFor([&] { return session.text("SELECT status FROM recordings") == "201"; }));
}

TEST_F(Imports, AnUploadWaitsForTheServiceAndGoesOn) {
  int waitsForRoom = 0;
  const auto telling = waitingForRoom().listen([&] { ++waitsForRoom; });
  session.server.on("POST /form", {.status = 503});
  add("r", RecordingStatus::Uploading);
  auto running = import(file("talk.wav"));
  const auto becomes = [&](std::function<bool()> is) {
    return waitFor([&] {
      session.clock.advance(5s);
      return is();
    });
  };
  constexpr int kAttempts = 5;
  EXPECT_TRUE(becomes([&] { return session.server.requests("POST /form").size() > kAttempts; }));
  EXPECT_TRUE(library->isUploadingHere("r"));
  EXPECT_TRUE(notices().isEmpty());
  EXPECT_EQ(session.text("SELECT status FROM recordings"), "200");
  EXPECT_EQ(waitsForRoom, 0);
  session.server.on("POST /form", {.status = 507});
  EXPECT_TRUE(becomes([&] { return waitsForRoom > 0; }));
  EXPECT_TRUE(waitFor([&] { return session.text("SELECT upload_progress FROM recordings") == "0"; }))
      << "nothing has arrived";
  session.server.on("POST /form", {.status = 204});
  EXPECT_TRUE(becomes([&] { return calls.last() == "uploaded r"; }));
  EXPECT_EQ(resultOf(std::move(running)), "r");
  EXPECT_TRUE(session.server.requests("POST /jobs/r/abort").isEmpty());
}

TEST_F(Imports, OneThatIsBegunWithoutAConnectionWaitsForItAlsoOverTheProgramsEnd) {
  constexpr int inTrouble = 503, signedOut = 401;  // By a new password, or since a clock is wrong.
  for (const auto& [answer, hasEnded] :
       {std::pair(inTrouble, false), std::pair(inTrouble, true), std::pair(signedOut, false)}) {
    SCOPED_TRACE(testing::Message() << answer << " " << hasEnded);
    OrvoToast::reset(session.clock);
    session.run("DELETE FROM recordings");
    calls.clear();
    session.server.once("POST /presign", {.status = answer});
    const QString path = file("talk.wav");
    auto running = library->createFromAudioFile(path, {.folderId = "talks", .mayWait = true});
    ASSERT_TRUE(waitFor([] { return notices() == QStringList("Import waits"); }));
    QFile::remove(path);  // It lay on a memory card.
    EXPECT_FALSE(library->isImportStarting()) << "others may begin";
    EXPECT_FALSE(library->isLoading());
    if (hasEnded) {
      restart();
      EXPECT_EQ(resultOf(std::move(running)), std::nullopt);
    }
    connect();
    add("r", RecordingStatus::Uploading);
    EXPECT_TRUE(waitFor([&] {
      session.clock.advance(5s);
      return calls == QStringList({"stage r talk.w wav", "uploaded r"}) && notes().all().isEmpty();
    }));
    EXPECT_EQ(session.text("SELECT folder_id FROM recordings"), "talks");
    EXPECT_FALSE(library->hasSelectedPodcast());
  }
}

TEST_F(Imports, OneThatWaitsOutlivesASignOutUnlessTheUserGivesItUp) {
  std::vector<Task<std::optional<QString>>> running;
  const auto waits = [&] {
    OrvoToast::reset(session.clock);
    session.server.once("POST /presign", {.status = 503});
    running.push_back(library->createFromAudioFile(file("talk.wav"), {.mayWait = true}));
    return waitFor([] { return notices() == QStringList("Import waits"); });
  };
  ASSERT_TRUE(waits());
  EXPECT_THROW(resultOf(session.cubit->signOut({})), LocalCopyRemovalBlocked);
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  const auto annsFiles = std::exchange(files->unfinished, {});
  session.signIn("ben");
  connect();
  resultOf(session.cubit->signOut({}));
  EXPECT_FALSE(calls.contains("uploaded r"));
  files->unfinished = annsFiles;
  session.signIn("ann");
  connect();
  EXPECT_TRUE(waitFor([&] { return calls.contains("uploaded r"); }));

  ASSERT_TRUE(waits());
  resultOf(session.cubit->signOut({.discardUnsynced = true}));
  for (const ImportNote& note : notes().all()) EXPECT_NE(note.outcome, ImportNote::Outcome::Waiting);
}

TEST_F(Imports, WithoutACopyAFileMustStayAndIsWaitedFor) {
  for (const bool hasEnded : {false, true}) {
    SCOPED_TRACE(hasEnded);
    OrvoToast::reset(session.clock);
    calls.clear();
    const QString path = file("talk.wav");
    refuseCopies();
    session.server.once("POST /presign", {.status = 503});
    auto running = library->createFromAudioFile(path, {.mayWait = true});
    ASSERT_TRUE(waitFor([] { return notices() == QStringList("Import waits"); }));
    EXPECT_TRUE(OrvoToast::instance().rows().front().message.contains("Leave its file where it is"));
    QFile::remove(path);
    OrvoToast::reset(session.clock);
    if (hasEnded) restart();
    connect();
    if (hasEnded) ASSERT_TRUE(waitFor([] { return notices() == QStringList("Import waits"); }));
    session.clock.advance(60s);
    EXPECT_EQ(calls, QStringList());
    files->refused.clear();
    file("talk.wav");
    EXPECT_TRUE(waitFor([&] {
      session.clock.advance(5s);
      return calls.contains("uploaded r");
    }));
    EXPECT_EQ(resultOf(std::move(running)), hasEnded ? std::nullopt : std::optional<QString>("r"));
  }
}

TEST_F(Imports, AFileMayVanishWhileItIsSentOnceItIsCopied) {
  const QString path = file("talk.wav");
  const auto remove = [path](QString) -> Task<> {
    QFile::remove(path);
    co_return;
  };
  EXPECT_EQ(resultOf(library->createFromAudioFile(path, {.onCreated = remove})), "r");
  EXPECT_TRUE(session.server.requests("POST /form").last().body.contains("sound"));

  // Without a copy it leaves no recording.
  refuseCopies();
  file("talk.wav");
  QStringList told;
  const auto answers = UIHelpers::answerWith([&](const QString& title) {
    told << title;
    return std::optional<QString>("OK");
  });
  EXPECT_EQ(resultOf(library->createFromAudioFile(path, {.onCreated = remove})), std::nullopt);
  EXPECT_EQ(told, QStringList{"That file is gone"});
  EXPECT_FALSE(calls.contains("delete r"));  // Deleted before its row is here, it would come back.
  restart();
  add("r");
  EXPECT_TRUE(waitFor([&] { return calls.contains("delete r"); }));
  EXPECT_FALSE(library->hasSelectedPodcast());
  EXPECT_TRUE(notes().all().isEmpty());
}

TEST_F(Imports, AnEngineThatFailsOnAVideoIsAFailedImport) {
  QStringList questions;
  const auto answers = UIHelpers::answerWith([&](const QString& title) {
    questions << title;
    return std::optional<QString>("OK");
  });
  engine.on<probeAudioMetadata>(
      [](const QString&) -> std::optional<AudioMetadata> { throw EngineException("out of memory"); });
  EXPECT_EQ(resultOf(import(file("talk.mp4"))), std::nullopt);
  EXPECT_EQ(questions, QStringList{"Upload failed"});
  EXPECT_FALSE(library->isLoading());
  engine.on<probeAudioMetadata>([this](const QString&) { return metadata; });
  engine.on<normalizeAudioToWorkingWav>([](const QString&, const QString&, const QString&) {
    throw EngineException("The disk is full. The file can't be written");
  });
  EXPECT_EQ(resultOf(import(file("talk.mp4"))), std::nullopt);
  EXPECT_EQ(questions.last(), "Your device ran out of space");
  EXPECT_TRUE(notices().isEmpty()) << "the video has sound";
  EXPECT_EQ(sent(), 0);
}

TEST_F(Imports, WhatTheProgramsEndBrokeOffGoesOnFromItsCopy) {
  files->unfinished["r"] = file("r.wav");
  connect();
  EXPECT_TRUE(waitFor([&] { return calls == QStringList("uploaded r"); }));
  EXPECT_TRUE(session.server.requests("POST /form").last().body.contains("sound"));
}

TEST_F(Imports, WhatTheProgramsEndBrokeOffBeforeItWasCopiedBeginsAnewAsTheSameRecording) {
  for (const char* const endsAt : {"POST /presign", "POST /form"})
    for (const bool signsOut : {false, true}) {
      SCOPED_TRACE(endsAt + std::string(signsOut ? ", signed out" : ", restarted"));
      session.run("DELETE FROM recordings");
      session.cubit->db()->status().update([](SyncStatus& status) { status.connected = false; });
      refuseCopies();
      session.server.once(endsAt, {.delay = -1});
      const qsizetype asked = session.server.requests(endsAt).size();
      auto running = library->createFromAudioFile(file("talk.wav"), {.folderId = "talks", .title = "Ann"});
      ASSERT_TRUE(waitFor([&] { return session.server.requests(endsAt).size() > asked; }));
      if (signsOut) {
        resultOf(session.cubit->signOut({.keepLocalData = true}));
        session.signIn("ann");
      } else {
        restart();
      }
      EXPECT_EQ(resultOf(std::move(running)), std::nullopt);
      file("talk.wav", "another sound");
      calls.clear();
      files->refused.clear();

      add("r", RecordingStatus::Uploading);
      connect();
      EXPECT_TRUE(waitFor([&] { return notes().all().isEmpty(); }));
      EXPECT_EQ(calls, QStringList({"stage r talk.w wav", "uploaded r"}));
      EXPECT_TRUE(session.server.requests("POST /form").last().body.contains("another sound"));
      const Json begun = parseJson(session.server.requests("POST /presign").last().body);
      EXPECT_EQ(begun["recordingId"], "r");
      EXPECT_EQ(begun["title"], "Ann");
      EXPECT_EQ(session.text("SELECT status || folder_id FROM recordings"), "200talks");
    }
}

TEST_F(Imports, ASignOutEndsTheExtractionOfAVideoAndMakesNoRecording) {
  std::optional<Reply<void>> extraction;
  bool isCancelled = false;
  engine.on<normalizeAudioToWorkingWav>(
      [&](const QString&, const QString& target, const QString&, Reply<void> reply) {
        writeFileAtomically(target, "sound");
        extraction = reply;
      });
  engine.on<cancelAudioJob>([&](const QString&) { isCancelled = true; });
  auto running = import(file("talk.mp4"));
  ASSERT_TRUE(waitFor([&] { return extraction.has_value(); }));
  resultOf(session.cubit->signOut({.keepLocalData = true}));
  EXPECT_TRUE(isCancelled);
  session.signIn("ben");
  (*extraction)();  // It was done just then.
  EXPECT_EQ(resultOf(std::move(running)), std::nullopt);
  EXPECT_EQ(sent(), 0);
  EXPECT_TRUE(notices().isEmpty());
  EXPECT_TRUE(leavesNoTemporaryFile());
}

TEST_F(Imports, AFileThatTheBackEndHasIsNoFailedRecordingWhateverFailsAfterwards) {
  const auto answers = UIHelpers::answerWith([](const QString& title) {
    ADD_FAILURE() << title.toStdString();
    return std::optional<QString>("OK");
  });
  add("r", RecordingStatus::Uploading);
  files->refused = "uploaded r";
  EXPECT_EQ(resultOf(import(file("talk.wav"))), "r");
  EXPECT_TRUE(waitFor([&] { return notes().all().isEmpty(); }));
  EXPECT_FALSE(calls.contains("failed r"));
  EXPECT_EQ(session.text("SELECT status FROM recordings"), "200");
}

TEST_F(Imports, AnUploadFromElsewhereIsFollowedAndFailsWhenItIsBrokenOff) {
  session.server.once("GET /jobs/r", {.body = R"({"jobId": "r", "upload": {"progress": 0.5}})"});
  session.server.on("GET /jobs/r", {.body = R"({"jobId": "r", "upload": {"status": "ABORTED"}})"});
  add("r", RecordingStatus::Uploading);
  ASSERT_TRUE(shows({"r"}));
  library->watchRecording("r");
  const auto becomes = [&](std::function<bool()> is) {
    return waitFor([&] {
      session.clock.advance(1s);
      return is();
    });
  };
  EXPECT_TRUE(becomes([&] { return library->selectedPodcast().status == RecordingStatus::UploadFailed; }));
}

TEST_F(Imports, ACancelledOneLeavesNothingAndSaysNothing) {
  session.server.on("POST /form", {.delay = -1});
  add("r", RecordingStatus::Uploading);
  ASSERT_TRUE(shows({"r"}));
  library->selectPodcastForDetails(at(0));
  auto running = import(file("talk.wav"));
  EXPECT_TRUE(gets("POST /form"));
  EXPECT_TRUE(library->isUploadingHere("r"));
  resultOf(library->cancelCreation("r"));
  EXPECT_EQ(resultOf(std::move(running)), std::nullopt);
  EXPECT_EQ(calls, QStringList({"stage r talk.w wav", "delete r"}));
  EXPECT_TRUE(gets("POST /jobs/r/abort"));
  EXPECT_TRUE(notices().isEmpty());
  EXPECT_TRUE(library->errorMessage().isEmpty());
  EXPECT_FALSE(library->hasSelectedPodcast());
}

TEST_F(Imports, ALateRecordingIsStillSelectedUnlessTheUserChoseAnother) {
  resultOf(import(file("talk.wav")));
  session.clock.advance(29s);
  EXPECT_TRUE(library->isImportStarting());
  session.clock.advance(1s);
  EXPECT_FALSE(library->isImportStarting());
  add("r");
  EXPECT_TRUE(waitFor([&] { return library->selectedPodcast().id == "r"; }));

  session.run("DELETE FROM recordings");
  add("d");
  ASSERT_TRUE(shows({"d"}));
  resultOf(import(file("talk.wav")));
  library->selectPodcastForDetails(at(0), true);
  add("r");
  ASSERT_TRUE(waitFor([&] { return library->state().watchedPodcasts.size() == 2; }));
  EXPECT_EQ(library->selectedPodcast().id, "d");
  EXPECT_EQ(visible.size(), 1u);
}

TEST_F(Imports, AFailedOneIsTriedAgainWithTheFileThatIsKnown) {
  int asked = 0;
  const auto answers = FilePicker::answerWith([&](const FileQuestion&) {
    asked++;
    return QStringList();
  });
  const auto confirmed = UIHelpers::answerWith([](const QString&) { return std::optional<QString>("OK"); });
  session.server.once("POST /form", {.status = 400});
  add("r", RecordingStatus::Uploading);
  EXPECT_EQ(resultOf(import(file("talk.wav"))), std::nullopt);
  ASSERT_TRUE(waitFor([&] { return shows({"r"}) && at(0).status == RecordingStatus::UploadFailed; }));
  restart();
  ASSERT_TRUE(shows({"r"}));
  HomeImports imports(
      {std::make_shared<NavigationCubit>(), std::make_shared<DetailPaneCubit>(), library, {}, {}},
      session.preferences, MultitrackCubit::create(session.cubit));
  resultOf(imports.importInPlaceOf(at(0), true));
  EXPECT_EQ(session.server.requests("POST /form").size(), 2);
  EXPECT_EQ(asked, 0);
  QFile::remove(session.folder.path("talk.wav"));
  resultOf(imports.importInPlaceOf(at(0), true));
  EXPECT_EQ(asked, 1);
}

TEST_F(Imports, AnotherFileTakesTheFailedRecordingsPlaceOnlyOnceItIsThere) {
  add("d", RecordingStatus::UploadFailed);
  session.run("UPDATE recordings SET folder_id = 'talks'");
  ASSERT_TRUE(waitFor([&] { return shows({"d"}) && at(0).folderId == "talks"; }));
  HomeImports imports(
      {std::make_shared<NavigationCubit>(), std::make_shared<DetailPaneCubit>(), library, {}, {}},
      session.preferences, MultitrackCubit::create(session.cubit));
  const auto answers =
      FilePicker::answerWith([&](const FileQuestion&) { return QStringList(file("talk.wav")); });
  const auto recordings = [&] {
    return session.text(
        "SELECT group_concat(id || ifnull(folder_id, '-') || ifnull(substr(deleted_at, 1, 0), '+')) FROM "
        "(SELECT * "
        "FROM recordings ORDER BY id)");
  };
  session.server.on("POST /form", {.status = 400});
  resultOf(imports.importInPlaceOf(at(0), false));
  EXPECT_EQ(recordings(), "dtalks+");
  session.server.on("POST /form", {.status = 204});
  resultOf(imports.importInPlaceOf(at(0), false));
  add("r", RecordingStatus::Transcoding);
  EXPECT_TRUE(waitFor([&] { return recordings() == "dtalks,rtalks+"; })) << recordings().toStdString();
}
