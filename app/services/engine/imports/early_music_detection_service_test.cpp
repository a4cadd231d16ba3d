/*
 * Drives the detection service with a fake engine, a real database and a temporary folder. The
 * runs cover a missing model, a failing engine, a file used as it is, a converted file and one
 * deleted during detection. Their order matters, because the fake engine counts its calls and
 * fails on the first.
 */
#include "app/services/engine/imports/early_music_detection_service.h"

#include <gtest/gtest.h>

#include <QCryptographicHash>
#include <QDir>

#include "app/services/storage/app_paths.h"
#include "app/testing/account_database.h"
#include "core/files/files.h"
#include "core/values/json.h"
#include "testing/fake_engine.h"

namespace {

TEST(EarlyMusicDetection, IsKeptForTheVeryFileThatWasHeardAndRunsOneByOne) {
  TemporaryFolder folder;
  AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
  AppPaths::setActiveAccountId("ann");
  AccountDatabase account;
  const auto recordings = std::make_shared<RecordingRepository>(account.database());
  const PlatformAssets assets(folder.path());
  // The editor looks for the model in the temporary folder, so the test decides when there is one.
  OrvoEditorService editor(OrvoEditorRuntime::instance(), assets);
  EarlyMusicDetectionService service(recordings, {}, editor);

  FakeEngine engine;
  // The sample rate depends on the name: 44100 for an MP3, which leads to a working copy, and
  // 48000 otherwise, which lets the file be heard as it is.
  engine.on<editor_operation::probeAudioMetadata>([](const QString& path) {
    return std::optional<AudioMetadata>({.sampleRate = path.contains("mp3") ? 44100u : 48000u,
                                         .channels = 2,
                                         .codec = "pcm_s24le",
                                         .bitsPerSample = 24});
  });
  engine.on<editor_operation::normalizeAudioToWorkingWav>(
      [](const QString&, const QString& target, const QString&) { writeFileAtomically(target, "copy"); });
  QStringList heard;
  // The path tells which file was really heard. For the recording "cancelled" the staged file is
  // deleted in the middle of detection; its working copy bears the recording's id, which is how
  // the fake recognizes it.
  engine.on<engine_operation::detectMusicForAudio>([&](const QString& path, const QString&) {
    heard << path;
    if (path.contains("cancelled")) QFile::remove(folder.path("d.mp3"));
    if (heard.size() == 1) throw EngineException("out of memory");
    return PrecomputedMusic{.detectorVersion = "3",
                            .ranges = {{{.start = 1, .end = 2.5, .confidence = 0.75}}}};
  });

  for (const char* name : {"a.wav", "b.wav", "c.mp3", "d.mp3"})
    writeFileAtomically(folder.path(name), "sound");
  // Without a model the run ends quietly and the engine isn't asked. The count stays 0, so the
  // failure on the first call is left for the run named "first".
  resultOf(service.run("ann", "no-model", folder.path("a.wav")));
  EXPECT_EQ(heard.size(), 0);

  const QByteArray model = "model";
  writeFileAtomically(assets.musicDetectModelCandidates().first(), model);
  const Json entry = {
      {"asset", "assets/music_detect/orvo-music-detect.onnx"},
      {"version", "1.0.0"},
      {"sha256", QCryptographicHash::hash(model, QCryptographicHash::Sha256).toHex().toStdString()},
      {"inference_contract", "music"}};
  writeFileAtomically(assets.packaged("assets/models/models.json"), toJsonText({{"music", entry}}));

  Task<> failing = service.run("ann", "first", folder.path("a.wav"));
  Task<> asItIs = service.run("ann", "second", folder.path("b.wav"));
  Task<> converted = service.run("ann", "third", folder.path("c.mp3"));
  // Only the last run is waited for. As they go through the queue in order, the other two are over
  // by then, and three files have been heard. The failure of the first didn't stop those behind
  // it.
  resultOf(std::move(converted));
  EXPECT_EQ(heard.size(), 3);
  EXPECT_FALSE(resultOf(recordings->getEarlyMusic("first")));

  const auto second = resultOf(recordings->getEarlyMusic("second"));
  const auto music = EarlyMusicDetectionService::toEngine(second, folder.path("b.wav"));
  ASSERT_TRUE(music);
  EXPECT_EQ(music->ranges.items(), QList<MusicRange>({{.start = 1, .end = 2.5, .confidence = 0.75}}));
  // The same result is withheld for another path, even in the same folder.
  EXPECT_FALSE(EarlyMusicDetectionService::toEngine(second, folder.path("c.wav")));

  const auto third = resultOf(recordings->getEarlyMusic("third"));
  // The key of the copy holds the id twice, "third_third_", because the recording's id also serves
  // as the file's.
  EXPECT_TRUE(third->audioPath.startsWith(AppPaths::workingCopies() + "/third_third_"));

  // The fourth call shows that detection did run. Its row and its working copy must be gone all
  // the same, since the file vanished meanwhile.
  resultOf(service.run("ann", "cancelled", folder.path("d.mp3")));
  EXPECT_EQ(heard.size(), 4);
  EXPECT_FALSE(resultOf(recordings->getEarlyMusic("cancelled")));
  EXPECT_EQ(QDir(AppPaths::workingCopies()).entryList({"cancelled*"}), QStringList());
}

}  // namespace
