/*
 * Sets up an editing state on a fake engine whose answers come from a small `Project` that the
 * test can change. SetUp() first registers an answer for the reads, then loads, opens and
 * refreshes the recording, so a test starts with a state that has been read once. What the test
 * does to the engine is noted in the project's calls, as far as the handlers write it there, and
 * is compared as a list in order.
 */
#pragma once

#include <gtest/gtest.h>

#include "app/services/storage/app_paths.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/testing/notices.h"
#include "bridge/transcript/transcript_builder.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

/// The editing state of a recording in an engine that the test scripts, for what the real one doesn't do or
/// does too fast. It has ten words in the composition 1; the test adds the operations that it is about:
///
///   struct Faders : ScriptedRecording {};
///   TEST_F(Faders, GoBackWhenTheirGainIsRefused) {
///     engine.on<editor_operation::setSpeakerGain>(...);
///     EXPECT_EQ(resultOf(editing->levels().setSpeakerGain(me(), "ann", {-3})), EditResult::Failed);
///   }
struct ScriptedRecording : testing::Test {
  // What the fake engine knows of the recording. Handlers get it by reference, so a value that a
  // test changes here is in the next answer.
  struct Project {
    // Goes out with the transcript blocks and as the state version; a handler that changes the
    // project has to raise it.
    quint64 version = 1;
    quint64 composition = 1;
    QList<TranscriptUnitRecord> units;
    QStringList calls;
    ApiBreathPreset preset{QStringLiteral("off"), 0, 0.5};
    WireList<ApiBreathOccurrence> breaths;
    bool isScanNeeded = false;
    double noiseDb = 0;
  };

  FakeEngine engine;
  TemporaryFolder folder;
  TestClock clock;
  Preferences preferences;
  AnalyticsService analytics{preferences, clock};
  QuitSaveFlusher quitSaves{clock};
  OrvoEditorService editor{OrvoEditorRuntime::instance(), PlatformAssets(folder.path("program"))};
  // Shared with the engine handle that loadProject gives out, so the test and the handlers see the
  // same project.
  std::shared_ptr<Project> project = std::make_shared<Project>();
  // Declared behind the services that it is given, and so destroyed before them.
  std::shared_ptr<TranscriptEditCubit> editing =
      TranscriptEditCubit::create(QStringLiteral("r"), {.editor = editor,
                                                        .assets = PlatformAssets(folder.path("program")),
                                                        .analytics = analytics,
                                                        .quitSaves = quitSaves,
                                                        .clock = clock});
  EditSession& session = editing->session();

  void SetUp() override {
    // The skip leaves this function before anything is opened. The test's body isn't run then, but
    // TearDown() still is.
    if (!FakeEngine::isInUse()) GTEST_SKIP() << "needs a process of its own";
    // Notices run on the test's clock. TearDown() resets them without it, since the clock goes
    // away with the fixture.
    OrvoToast::reset(clock);
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    // Ten units of 400 ms make the 4 seconds that the commits and the playback snapshot name as
    // their length.
    for (int i = 0; i < 10; i++)
      project->units.append({.text = QStringLiteral("w%1").arg(i), .durationMs = 400, .speakerId = "ann"});
    // Has to come before the project is loaded, because loading and the first refresh already ask
    // the engine.
    answerReads();
    resultOf(session.refresh(session.open(resultOf(editor.loadOrReloadProject(
        {.recordingId = "r", .orvoprojPath = "r.bin", .generation = SavedFilesGeneration::capture("r")})))));
  }
  // The session is closed before the handle is given up, so that no new work for the engine comes
  // from it while the last is awaited.
  void TearDown() override {
    session.endLoad();
    session.close();
    resultOf(editor.disposeSharedHandle());  // Behind everything that still waits for the engine.
    OrvoToast::reset();
  }

  EditScope me() const { return editing->scope(); }
  const TranscriptEditState& state() const { return editing->state(); }
  // Hands over the calls so far and leaves the list empty, so that each check sees just what
  // happened since the one before.
  QStringList takeCalls() { return std::exchange(project->calls, {}); }

 private:
  // Answers for opening and refreshing. Those that tests want to vary, such as the units, breaths
  // or noise volume, are read from the project; the others are fixed and mostly empty.
  void answerReads() {
    using namespace editor_operation;
    // Whatever paths are asked for, the handle leads to the one project of this fixture.
    engine.on<loadProject>(
        [this](const QString&, const QString&, const QString&, const WireList<QString>&,
               const WireList<QString>&, const std::optional<QString>&, const std::optional<QString>&,
               const std::optional<QString>&, const std::optional<QString>&, const std::optional<QString>&,
               const std::optional<QString>&) { return engine.handle<OrvoEditorHandle>(project); });
    engine.on<getTranscriptBlocks>([](Project& project, const WireList<quint64>&, bool) {
      return makeTranscriptBlocks(project.units, project.version);
    });
    engine.on<getStateVersion>([](Project& project) { return project.version; });
    // The raw recording and two compositions. The active one is 1 at first, so there is one on
    // either side of it.
    engine.on<getCommits>([](Project&) {
      return WireList<CommitInfo>{{.commitId = 0, .durationSeconds = 4, .isRaw = true},
                                  {.commitId = 1, .durationSeconds = 4},
                                  {.commitId = 2, .durationSeconds = 4}};
    });
    engine.on<getActiveCommitId>([](Project& project) { return std::optional(project.composition); });
    engine.on<hasPendingEdits>([](Project&) { return false; });
    engine.on<getHistoryJournal>([](Project&) { return HistoryJournalFfi(); });
    engine.on<getAllInpaintingPreviews>([](Project&) { return WireList<TtsPreviewStateDto>(); });
    engine.on<getMusicClips>([](Project&) { return WireList<ApiSeparatedMusicClip>(); });
    engine.on<getBackgroundMusicClips>([](Project&) { return WireList<ApiBackgroundClip>(); });
    engine.on<hasBackgroundNoise>([](Project&) { return true; });
    engine.on<isNoiseSeparationPending>([](Project&) { return false; });
    engine.on<getBackgroundNoiseSections>([](Project&) { return WireList<ApiBackgroundNoiseSection>(); });
    engine.on<getBackgroundNoiseGlobalDb>([](Project& project) { return project.noiseDb; });
    engine.on<getBreaths>([](Project& project) { return project.breaths; });
    engine.on<getRemovedBreaths>([](Project&) { return WireList<ApiBreathOccurrence>(); });
    engine.on<getBreathPreset>([](Project& project) { return project.preset; });
    engine.on<breathScanNeeded>([](Project& project) { return project.isScanNeeded; });
    engine.on<getEffectsState>([](Project&) { return EffectsStateDto(); });
    engine.on<getWordLevelling>([](Project&) { return WordLevelling(); });
    engine.on<getSpeakerLevelling>([](Project&) { return false; });
    engine.on<isSpatialEnabled>([](Project&) { return false; });
    engine.on<playbackSnapshot>([](Project&) { return PlaybackSnapshot{.durationSeconds = 4}; });
    engine.on<getPlaybackPosition>([](Project&) { return 0.0; });
    // The only answer here that leaves a trace: an operation that pauses the playback first has
    // "pause" at the head of its calls.
    engine.on<pauseAudio>([](Project& project) { project.calls << "pause"; });
  }
};
