#include "app/views/home/journey.h"
#include "core/files.h"
#include "core/wire/transcript.h"

namespace {

constexpr const char* kTalk = "Welcome to the show. Today we talk about the history of the city.";

void convert(const QStringList& arguments) {
  ASSERT_EQ(QProcess::execute("ffmpeg", QStringList{"-v", "error", "-y"} + arguments), 0);
}

}  // namespace

TEST_F(Journey, Import) {
  const QString wav = folder.path("talk.wav"), video = folder.path("talk.mp4");
  speakToFile(kTalk, wav);
  convert({"-i", wav, folder.path("talk.mp3")});
  convert({"-i", wav, folder.path("talk.m4a")});
  convert({"-f", "lavfi", "-i", "color=black:s=64x64:d=2", "-i", wav, video});

  for (const char* name : {"talk.wav", "talk.mp3", "talk.m4a", "talk.mp4"}) {
    SCOPED_TRACE(name);
    const auto id = resultOf(library().createFromAudioFile(folder.path(name)), 30'000);
    ASSERT_TRUE(id);
    ASSERT_TRUE(becomes(*id, RecordingStatus::Ready));
    EXPECT_EQ(library().state().find(*id)->title, "Welcome to the show today we");
    const auto full = resultOf(library().getFullRecording(*id));
    EXPECT_TRUE(full->transcriptText->contains("history of the city"));
    // The editor can open it: its audio has its working copy, and nothing was downloaded but the transcript.
    const auto& sync = session->state().recordingAttachmentSyncService;
    EXPECT_TRUE(QTest::qWaitFor([&] { return resultOf(sync->getSnapshot(*id)).filesReady; }, 30'000));
    EXPECT_TRUE(QFileInfo::exists(resultOf(sync->resolveWorkingAudioPath(*id, *id))));
  }
}

TEST_F(Journey, ImportRefusesWhatHoldsNoSound) {
  convert({"-f", "lavfi", "-i", "anullsrc=d=0.01", "-t", "0", folder.path("empty.wav")});
  convert({"-f", "lavfi", "-i", "color=black:s=64x64:d=1", folder.path("mute.mp4")});
  writeFileAtomically(folder.path("text.wav"), "These are only words.");
  const std::pair<const char*, const char*> cases[] = {{"empty.wav", "That file has no audio"},
                                                       {"mute.mp4", "That video has no audio"},
                                                       {"gone.wav", "That file is gone"},
                                                       {"text.wav", "That file can't be read"}};
  for (const auto& [name, title] : cases) {
    OrvoToast::reset();
    EXPECT_FALSE(resultOf(library().createFromAudioFile(folder.path(name)), 30'000)) << name;
    ASSERT_EQ(OrvoToast::instance().rows().size(), 1u) << name;
    EXPECT_EQ(OrvoToast::instance().rows()[0].title, title);
  }
  const auto recordings = [&] {
    return resultOf(
        session->db()->read([](Reader& reader) { return reader.number("SELECT count(*) FROM recordings"); }));
  };
  EXPECT_EQ(recordings(), 0);

  // One that vanishes while it is sent was a recording for a moment.
  OrvoToast::reset();
  const QString vanishing = folder.path("talk.wav");
  speakToFile(kTalk, vanishing);
  const auto remove = [vanishing](QString) -> Task<> {
    QFile::remove(vanishing);
    co_return;
  };
  bool wasListed = false;
  QObject::connect(&library(), &CubitBase::stateChanged,
                   [&] { wasListed |= library().state().watchedPodcasts.size() > 0; });
  EXPECT_FALSE(resultOf(library().createFromAudioFile(vanishing, {.onCreated = remove})));
  EXPECT_EQ(OrvoToast::instance().rows()[0].title, "That file is gone");
  OrvoToast::reset();
  EXPECT_TRUE(QTest::qWaitFor([&] { return wasListed && recordings() == 0; }));
  EXPECT_TRUE(files().isEmpty());
}

TEST_F(Journey, ImportCanBeCancelledAtEveryStage) {
  const QString wav = folder.path("talk.wav");
  speakToFile(QString(kTalk).repeated(4), wav);
  const auto leavesNothing = [&] {
    return QTest::qWaitFor([&] {
      return files().isEmpty() && library().state().watchedPodcasts.isEmpty() &&
             !library().isImportStarting();
    });
  };
  QString id;
  const auto isListed = [&] { return library().state().find(id) != nullptr; };

  // While it is sent.
  const auto cancelAtOnce = [&](QString created) -> Task<> {
    id = created;
    launch(library().cancelCreation(created), "Cancelling");
    co_return;
  };
  EXPECT_FALSE(resultOf(library().createFromAudioFile(wav, {.onCreated = cancelAtOnce}), 30'000));
  EXPECT_TRUE(leavesNothing());

  // While the back end converts and transcribes it.
  for (const RecordingStatus stage : {RecordingStatus::Transcoding, RecordingStatus::Transcribing}) {
    id = resultOf(library().createFromAudioFile(wav), 30'000).value();
    ASSERT_TRUE(QTest::qWaitFor(isListed));
    if (stage == RecordingStatus::Transcribing) EXPECT_TRUE(becomes(id, stage));
    resultOf(library().cancelCreation(id));
    EXPECT_TRUE(leavesNothing());
  }
  QTest::qWait(1500);  // What the back end still did of it doesn't bring it back.
  EXPECT_TRUE(leavesNothing());
  EXPECT_TRUE(OrvoToast::instance().rows().empty());
}

TEST_F(Journey, ImportGoesOnAfterARestart) {
  const QString wav = folder.path("talk.wav");
  speakToFile(kTalk, wav);
  const int port = backend->port();
  const QString sent = resultOf(library().createFromAudioFile(wav), 30'000).value();
  // The back end goes before it has the second file, and then the program, too.
  QString unsent;
  const auto end = [&](QString created) -> Task<> {
    unsent = created;
    backend.reset();
    co_return;
  };
  const auto importing = library().createFromAudioFile(wav, {.onCreated = end});
  EXPECT_TRUE(QTest::qWaitFor([&] { return files().contains(unsent + ".wav"); }, 30'000));
  endProgram();
  QFile::remove(wav);
  backend = std::make_unique<BackendServer>(folder.path("backend"), port, &makeBackendServices);
  startProgram();
  for (const QString& id : {sent, unsent}) {
    ASSERT_TRUE(becomes(id, RecordingStatus::Ready));
    const auto& sync = session->state().recordingAttachmentSyncService;
    EXPECT_TRUE(QTest::qWaitFor([&] { return resultOf(sync->getSnapshot(id)).filesReady; }, 30'000));
  }
}
