// A recording with all that the engine hears beside speech: treated, saved, and heard by another process.
#include <QFileInfo>

#include "app/repositories/recording_repository.h"
#include "app/services/editor/editor_breath_service.h"
#include "app/services/engine/imports/early_music_detection_service.h"
#include "app/services/storage/app_paths.h"
#include "app/testing/account_database.h"
#include "testing/heard_project.h"

namespace {

/// In seconds of the recording.
constexpr double kKept = 17.6, kReduced = 30.03, kBreath = 0.3, kThump = 13;

class Journey : public HeardProject {
 protected:
  void SetUp() override {
    // The test sets up the engine's runtime itself, so it can't share a process with one that has
    // already done so.
    if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
    resultOf(runtime_.ensureInitialized());
    AppPaths::setRoots({folder_.path("support"), folder_.path("cache"), {}});
    AppPaths::setActiveAccountId("ann");
  }

  /// An intro, then speech in faint hiss, with three breaths and a thump.
  void makeEpisode() const {
    Samples speech = recordedSpeech();
    // Measured before breaths and silence go in, so that the hiss and the thump are scaled to
    // speech alone.
    const double loudness = std::sqrt(powerOf(speech, 0, 40));
    // Later insertions push earlier ones back. The first breath moves by the 3 s of silence and by
    // the 0.3 s of each of the two later breaths, from 21.73 to 25.33; the second moves to 22.03.
    // Speech starts 8 s into the episode, so the breaths end up at 17.6 (`kKept`), 30.03
    // (`kReduced`) and 33.33.
    insertBreath(speech, 21.73);
    speech.insert(speech.begin() + ptrdiff_t(at(21.73)), at(3), 0.0f);
    insertBreath(speech, 21.73);
    insertBreath(speech, 9.6);

    Samples episode;
    add(episode, recordedMusic("macroform-cold_day", 8), 0, 0.5f);
    add(episode, speech, 8, 0.5f);
    Samples more(episode.size() - at(8));
    // A fixed seed, so that each run hears the same hiss.
    std::mt19937 random(5);
    // 40 dB below the speech: 10^(-40/20) is 0.01 of its amplitude. The factor 0.5 further down is
    // the gain that the speech gets, too.
    std::normal_distribution<double> hiss(0, loudness * std::pow(10, -40 / 20.0));
    for (float& sample : more) sample = float(0.5 * hiss(random));
    add(episode, more, 8);
    addThump(episode, kThump, 0.5 * loudness * 7.9);
    record(episode, {{8830, 17500}, {18050, 29900}, {33760, 51900}});
  }

  // The order of these three matters: the runtime is built from the assets, and the service from
  // both.
  const PlatformAssets beside_{QFileInfo(builtFile("liborvoeditor.so")).path()};
  OrvoEditorRuntime runtime_{beside_};
  OrvoEditorService editor_{runtime_, beside_};
};

/// What the second process does with the files of the first: it opens the project and exports it.
void goOnElsewhere(const QStringList& files, const QString& folder) {
  // The indices follow the list that the first process builds: saved project, audio, music model,
  // noise model, saved detections, and the path to export to.
  const OrvoEditorHandle project = resultOf(OrvoEditorHandle::loadProject(
      files[0], files[1], folder, {}, {}, {}, {}, files[4], files[2], "audio", "r"));
  resultOf(project.setEnhancementModelPath(files[3]));
  const auto detected = resultOf(project.awaitDetectors());
  EXPECT_TRUE(detected && !detected->savedFile) << "nothing is looked for again";
  resultOf(project.exportNormalized({}, true, {}, {}, -1, files[5], ".wav", 48000, 24, 0));
}

TEST_F(Journey, Listening) {
  // The test plays both parts. It starts its own program again with this variable set, and that
  // second run only opens and exports.
  if (qEnvironmentVariableIsSet("ORVO_LISTENING_JOURNEY"))
    return goOnElsewhere(qEnvironmentVariable("ORVO_LISTENING_JOURNEY").split('\n'), folder_.path());
  makeEpisode();
  AccountDatabase account;
  account.run("INSERT INTO recordings(id, owner_id) VALUES ('r', 'ann')");
  const auto recordings = std::make_shared<RecordingRepository>(account.database());
  resultOf(EarlyMusicDetectionService(recordings, {}, editor_).run("ann", "r", audio()));
  const auto early = EarlyMusicDetectionService::toEngine(resultOf(recordings->getEarlyMusic("r")), audio());
  ASSERT_TRUE(early && early->ranges.size() == 1);

  const auto musicModel = resultOf(editor_.resolveMusicDetectModelPath());
  const auto noiseModel = resultOf(editor_.resolveEnhancementModelPath());
  ASSERT_TRUE(musicModel && noiseModel);
  const OrvoEditorHandle project =
      resultOf(editor_.importOrReloadRecording({.recordingId = "r",
                                                .audioPath = audio(),
                                                .transcriptPath = folder_.path("transcript.json"),
                                                .projectDir = folder_.path(),
                                                .musicModelPath = musicModel,
                                                .audioFileId = "audio",
                                                .precomputedMusic = early,
                                                .generation = SavedFilesGeneration::capture("r")}))
          .handle;
  resultOf(project.setEnhancementModelPath(*noiseModel));
  const auto detected = resultOf(project.awaitDetectors());
  ASSERT_TRUE(detected && detected->savedFile);

  // The untreated export is the yardstick: its bytes for what must change nothing, its samples for
  // how much each treatment changes.
  const QByteArray first = bytesOf(exportOf(project));
  const Samples before = decoded(exportOf(project));
  const quint64 end = resultOf(project.getCurrentState()).size();
  EXPECT_EQ(resultOf(project.authorMusicSeparation(0, end)).regionsAuthored, 1u);
  EXPECT_GT(resultOf(project.authorNoiseSeparation(0, end)).regionsAuthored, 0u);
  EXPECT_EQ(bytesOf(exportOf(project)), first) << "separating changes nothing";

  const auto music = resultOf(project.getMusicClips());
  ASSERT_EQ(music.size(), 1);
  resultOf(project.setClipGainDb(music[0].clipId, -20));
  // Turns the hiss down everywhere, then the loop sets two ranges back to 0. For the breath at
  // 17.6 s that is 17500 to 18000 ms, which covers its 0.3 s and stays between the neighbouring
  // speech, which ends at 17500 and resumes at 18050.
  resultOf(project.setBackgroundNoiseGlobalDb(-40));
  // These breaths are made of tones: nobody takes them for a person's.
  for (const double breath : {kKept, kReduced})
    resultOf(
        project.setBackgroundNoiseRangeDb(quint64(breath * 1000) - 100, quint64(breath * 1000) + 400, 0));
  resultOf(project.setPlosiveRepairEnabled(true));

  EditorBreathService breathService(beside_);
  const auto breaths = resultOf(breathService.scan([&] { return project; }, [](quint64) {}));
  ASSERT_EQ(breaths.size(), 3);
  const auto treat = [&](const BreathOccurrence& breath, const char* action) {
    resultOf(project.treatBreath(breath.stateIndex, breath.unitId, QLatin1String(action), breath.eventId, 1));
  };
  // Applies to all three breaths. The next two calls make exceptions of the first and the last, so
  // only the middle one is reduced.
  resultOf(project.setBreathReduction(QStringLiteral("medium"), 0));
  treat(breaths[0], "keep");
  treat(breaths[2], "remove");
  const auto units = resultOf(project.getSpeakerGroups())[0].words;
  const ApiWordEntry& sentence = units[units.size() - 1];
  const double moved = double(sentence.endMs - sentence.startMs) / 1000;
  resultOf(project.moveUnitAndCommit(sentence.unitId, 0, 1));
  const QString treated = exportOf(project);

  // Another decoder finds each change at its place, behind the sentence that was moved to the front.
  const Samples after = decoded(treated);
  // Compares the same sound in both exports, in decibels: 0 is unchanged, -20 a hundredth of the
  // power. The shift by `moved` holds only before the removed breath at 33.33 s; whatever follows
  // it lies 0.3 s earlier, so no range may reach that far.
  const auto change = [&](double from, double to) {
    return decibels(powerOf(after, moved + from, moved + to) / powerOf(before, from, to));
  };
  EXPECT_NEAR(change(1, 6), -20, 0.1) << "music";
  // Leaves out 0.05 s at either end of the breath, where its edges would blur the measurement.
  EXPECT_NEAR(change(kKept + 0.05, kKept + 0.25), 0, 1);
  EXPECT_NEAR(change(kReduced + 0.05, kReduced + 0.25), -12, 1);
  // Lies in the inserted silence, where there is nothing but hiss.
  EXPECT_LT(change(31, 32.5), -15) << "noise";
  EXPECT_LT(change(kThump, kThump + 0.2), -8);
  EXPECT_LT(change(kThump + 0.25, kThump + 0.38), -8) << "a thump dies away; it isn't cut off";
  EXPECT_NEAR(change(20, 28), 0, 0.1) << "speech";
  // Two samples make up one moment, hence the halving. The file may be shorter by the removed
  // breath alone.
  EXPECT_NEAR(double(before.size() - after.size()) / 2 / kRate, kBreath, 0.05);
  // The moved sentence began at 33.76 s and now begins at 0. Both ranges leave out its first and
  // last second.
  EXPECT_NEAR(decibels(powerOf(after, 1, moved - 1) / powerOf(before, 34.76, 33.76 + moved - 1)), 0, 0.1);

  const QString elsewhere = folder_.path("elsewhere.wav");
  const QStringList files = {saved(project), audio(), *musicModel, *noiseModel, detected->savedFile->path,
                             elsewhere};
  QProcess other;
  QProcessEnvironment environment = QProcessEnvironment::systemEnvironment();
  environment.insert("ORVO_LISTENING_JOURNEY", files.join('\n'));
  other.setProcessEnvironment(environment);
  other.setProcessChannelMode(QProcess::ForwardedChannels);
  other.start(QCoreApplication::applicationFilePath(), {"--gtest_filter=Journey.Listening"});
  ASSERT_TRUE(other.waitForFinished(120'000));
  EXPECT_EQ(other.exitCode(), 0);
  // The exit code isn't enough, since a skipped test also ends with 0.
  ASSERT_TRUE(QFile::exists(elsewhere));
  EXPECT_EQ(bytesOf(elsewhere), bytesOf(treated));

  // Takes back the last four edits: the move, the two treated breaths and the breath reduction.
  // The other settings are reset by hand; the two noise ranges already stand at 0.
  for (int step = 0; step < 4; ++step) resultOf(project.undo());
  resultOf(project.setClipGainDb(music[0].clipId, 0));
  resultOf(project.setBackgroundNoiseGlobalDb(0));
  resultOf(project.setPlosiveRepairEnabled(false));
  EXPECT_EQ(bytesOf(exportOf(project)), first);
  resultOf(editor_.disposeSharedHandle());
}

}  // namespace
