/*
 * Checks what the editor service asks of the engine, and when, while requests to open, save,
 * export and close overlap. The fixture answers engine operations with handlers that write a short
 * text into a list of calls; a test drives the service and compares that list with the texts it
 * expects. Tasks are often started without waiting for them, since the order of the calls decides
 * which request wins. The last test needs no engine: it checks how the path of a state file is
 * found.
 */
#include "app/services/engine/orvo_editor_service.h"

#include <gtest/gtest.h>

#include <QDir>

#include "app/services/engine/saved_files/project_state_files.h"
#include "core/files/files.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"

namespace {

using namespace editor_operation;
using OptionalText = std::optional<QString>;
using Texts = WireList<QString>;

// The object behind a handle. It is empty, as the handlers answer from the fixture's own fields.
struct Project {};

// An export's work that lasts until the test sets its end. The parameter is a copy sharing its
// state with the test's own variable.
Task<> until(SharedResult<> end) { co_await end; }

/// An engine that notes what it is asked to do with projects.
struct OrvoEditorServiceTest : testing::Test {
  OrvoEditorServiceTest() {
    engine.on<loadProject>([this](const QString& file, const QString&, const QString&, const Texts&,
                                  const Texts&, const OptionalText&, const OptionalText&, const OptionalText&,
                                  const OptionalText&, const OptionalText&, const OptionalText&) {
      note("load " + file);
      return engine.handle<OrvoEditorHandle>(std::make_shared<Project>());
    });
    // Answers with a result, so that the service has something to hand to onDetectorResult.
    engine.on<reloadProject>([this](Project&, const QString& file, const QString&, const QString&,
                                    const Texts&, const Texts&, const OptionalText&, const OptionalText&,
                                    const OptionalText&, const OptionalText&, const OptionalText&) {
      note("reload " + file);
      return std::optional<DetectorRunResult>({.recordingId = "before"});
    });
    engine.on<importRecording>([this](const QString& audio, const QString&, const QString&,
                                      const OptionalText&, const OptionalText&, const OptionalText&,
                                      const std::optional<PrecomputedMusic>&) {
      note("import " + audio);
      return ImportedRecording{engine.handle<OrvoEditorHandle>(std::make_shared<Project>()), {}};
    });
    // Asked for instead of importRecording while a project is open, hence its own text in the
    // list.
    engine.on<reloadFromImport>([this](Project&, const QString& audio, const QString&, const QString&,
                                       const OptionalText&, const OptionalText&, const OptionalText&,
                                       const std::optional<PrecomputedMusic>&) {
      note("import anew " + audio);
      return ReloadedRecording();
    });
    engine.on<stopStemWorkerAndClose>([this](Project&) { note("close"); });
    // Reads the field at each call, so a test can change the answer midway.
    engine.on<hasUnsavedProjectChanges>([this](Project&) { return dirty; });
    engine.on<saveProject>([this](Project&) {
      note("save");
      return WireList<SavedFile>({{.uuid = "file"}});
    });
    engine.on<initVstHostsManaged>([this](Project&, const Texts& paths) {
      note("effects " + QString::number(paths.size()));
      return WireList<VstHostInfo>();
    });
  }

  // Notes the call before refusing it, so a refused call is in the list as well.
  void note(const QString& call) {
    calls << call;
    if (call == failing) throw EngineException("refused");
  }
  // Empties the list too: each check sees only the calls since the last one.
  QStringList newCalls() { return std::exchange(calls, {}); }

  // The id doubles as the path of the project file, so opening a is noted as "load a". The
  // generation is taken here: ending it afterwards makes the request stale.
  static ProjectToLoad project(const QString& id) {
    return {.recordingId = id,
            .orvoprojPath = id,
            .audioPath = id + ".wav",
            .projectDir = "p",
            .generation = SavedFilesGeneration::capture(id)};
  }
  static RecordingToImport recording(const QString& id, const QString& folder = "p") {
    return {.recordingId = id,
            .audioPath = id + ".wav",
            .transcriptPath = "t",
            .projectDir = folder,
            .generation = SavedFilesGeneration::capture(id)};
  }
  /// "done", "overtaken" or the failure.
  template <class T>
  static QString outcome(Task<T> task) {
    // The overtaken case must be caught first, because its type derives from std::runtime_error
    // and the second handler would take it.
    try {
      resultOf(std::move(task));
    } catch (const StaleEngineLoadException&) {
      return "overtaken";
    } catch (const std::exception& error) {
      return QString::fromUtf8(error.what());
    }
    return "done";
  }
  OptionalText open() { return resultOf(service.currentlyLoadedRecordingId()); }

  FakeEngine engine;
  TemporaryFolder folder;
  // Built after the folder, whose path it needs. Each test has its own service, so no open project
  // carries over to the next.
  OrvoEditorService service{OrvoEditorRuntime::instance(), PlatformAssets(folder.path())};
  QStringList calls;
  // The one call, worded as in note(), that the engine refuses.
  QString failing;
  bool dirty = true;
};

// All three requests are made before the first result is waited for, so c overtakes a and b, which
// never reach the engine.
TEST_F(OrvoEditorServiceTest, OfSeveralWaitingRequestsOnlyTheNewestRuns) {
  Task<OrvoEditorHandle> first = service.loadOrReloadProject(project("a"));
  Task<ImportedRecording> second = service.importOrReloadRecording(recording("b"));
  Task<OrvoEditorHandle> third = service.loadOrReloadProject(project("c"));
  EXPECT_EQ(outcome(std::move(first)), "overtaken");
  EXPECT_EQ(outcome(std::move(second)), "overtaken");
  const OrvoEditorHandle opened = resultOf(std::move(third));
  EXPECT_EQ(newCalls(), QStringList("load c"));

  EXPECT_EQ(resultOf(service.loadOrReloadProject(project("c"))), opened);
  EXPECT_EQ(newCalls(), QStringList());

  // A request can be stale without a newer one: its recording's generation ended after it was
  // captured.
  ProjectToLoad stale = project("d");
  SavedFilesGeneration::end("d");
  EXPECT_EQ(outcome(service.loadOrReloadProject(stale)), "overtaken");
  EXPECT_EQ(newCalls(), QStringList());
}

// The handler comes with the request for b, but the generation it gets must be that of a, which b
// replaces.
TEST_F(OrvoEditorServiceTest, WhatTheDetectorsFoundGoesToTheRecordingThatWasOpen) {
  resultOf(service.loadOrReloadProject(project("a")));
  ProjectToLoad next = project("b");
  std::optional<SavedFilesGeneration> generation;
  next.onDetectorResult = [&](DetectorRunResult, std::optional<SavedFilesGeneration> of) -> Task<> {
    generation = of;
    co_return;
  };
  resultOf(service.loadOrReloadProject(next));
  EXPECT_EQ(generation, SavedFilesGeneration::capture("a"));
}

TEST_F(OrvoEditorServiceTest, AFailedReloadClosesTheProjectAndAFailedImportKeepsIt) {
  resultOf(service.loadOrReloadProject(project("a")));
  failing = "import anew b.wav";
  EXPECT_NE(outcome(service.importOrReloadRecording(recording("b"))), "done");
  EXPECT_EQ(open(), "a");
  failing = "reload b";
  EXPECT_NE(outcome(service.loadOrReloadProject(project("b"))), "done");
  EXPECT_EQ(open(), std::nullopt);
  newCalls();
  // The engine would still refuse "reload b", but with nothing open it is asked to "load b"
  // instead, which passes.
  resultOf(service.loadOrReloadProject(project("b")));
  EXPECT_EQ(newCalls(), QStringList("load b"));
}

TEST_F(OrvoEditorServiceTest, AnExportKeepsItsProjectUntilTheLastOneHasEnded) {
  resultOf(service.loadOrReloadProject(project("a")));
  SharedResult<> one, other;
  Task<> firstExport = service.holdProjectDuring([&] { return until(one); });
  Task<> secondExport = service.holdProjectDuring([&] { return until(other); });
  // The open project can be had during an export, since giving it out again replaces nothing.
  EXPECT_FALSE(service.loadWaitsForExport("a", false));
  EXPECT_EQ(outcome(service.loadOrReloadProject(project("a"))), "done");

  Task<OrvoEditorHandle> load = service.loadOrReloadProject(project("b"));
  one.set();
  // One of two holds is left, so b still waits.
  EXPECT_EQ(open(), "a");
  other.set();
  EXPECT_EQ(outcome(std::move(load)), "done");
  EXPECT_EQ(open(), "b");
}

// Here the load is asked for first, but the export takes its hold before the load has its turn.
TEST_F(OrvoEditorServiceTest, AnExportThatBeginsWhileALoadWaitsForItsTurnIsWaitedFor) {
  resultOf(service.loadOrReloadProject(project("a")));
  Task<OrvoEditorHandle> load = service.loadOrReloadProject(project("b"));
  SharedResult<> end;
  Task<> exporting = service.holdProjectDuring([&] { return until(end); });
  // Asked after the load, so the answer a shows that the load let go of its turn instead of
  // blocking the queue while it waits.
  EXPECT_EQ(open(), "a");
  end.set();
  EXPECT_EQ(outcome(std::move(load)), "done");
  EXPECT_EQ(open(), "b");
}

TEST_F(OrvoEditorServiceTest, ALoadThatWaitsForAnExportIsOvertakenByAReturnToTheOpenProject) {
  resultOf(service.loadOrReloadProject(project("a")));
  SharedResult<> end;
  Task<> exporting = service.holdProjectDuring([&] { return until(end); });
  Task<OrvoEditorHandle> load = service.loadOrReloadProject(project("b"));
  // Going back to a needs no engine call, yet it counts as the newest request and so cancels the
  // waiting one for b.
  EXPECT_EQ(outcome(service.loadOrReloadProject(project("a"))), "done");
  end.set();
  EXPECT_EQ(outcome(std::move(load)), "overtaken");
  EXPECT_EQ(open(), "a");
}

TEST_F(OrvoEditorServiceTest, LetsGoOfNoOtherRecording) {
  engine.on<engine_operation::forgetClosedEdits>([&](const OptionalText& id) { note("forget " + *id); });
  // The folder's path contains the words "projects" and "a", so a match by path instead of by id
  // would close the project at the next line.
  resultOf(service.importOrReloadRecording(recording("a", R"(C:\projects\a\files)")));
  resultOf(service.invalidateForRecording("projects"));
  resultOf(service.disposeIfHoldsRecording("b"));
  EXPECT_EQ(open(), "a");
  resultOf(service.invalidateForRecording("a"));
  EXPECT_EQ(open(), std::nullopt);
  // Closed edits are forgotten for recordings that aren't open too, and for the open one only
  // after it was closed.
  EXPECT_EQ(newCalls(), QStringList({"import a.wav", "forget projects", "forget b", "close", "forget a"}));
}

TEST_F(OrvoEditorServiceTest, SavesOnlyTheRecordingThatIsOpen) {
  resultOf(service.loadOrReloadProject(project("a")));
  EXPECT_EQ(resultOf(service.saveProjectForRecording("b")), std::nullopt);
  EXPECT_EQ(resultOf(service.saveProjectForRecording("a", true))->size(), 1);
  dirty = false;
  // An empty list means that nothing had changed, while no list at all means that the recording
  // isn't open.
  EXPECT_EQ(resultOf(service.saveProjectForRecording("a", true))->size(), 0);
  EXPECT_EQ(resultOf(service.saveProjectForRecording("a"))->size(), 1);
  EXPECT_EQ(outcome(service.assistantCommandForRecording("b", "{}")),
            "The assistant recording is not loaded");
}

TEST_F(OrvoEditorServiceTest, WhatCouldntBeSavedIsStillThereWhenTheRecordingIsOpenedAgain) {
  resultOf(service.loadOrReloadProject(project("a")));
  resultOf(service.saveProjectForRecording("a"));
  ProjectToLoad saved = project("a");
  // The save above gave a file with the id "file", so this path names a state of the project that
  // is open, and its unsaved changes are kept.
  saved.orvoprojPath = "p/file.bin";
  newCalls();
  resultOf(service.loadOrReloadProject(saved));
  EXPECT_EQ(newCalls(), QStringList());

  service.forgetChanges("a");
  resultOf(service.loadOrReloadProject(saved));
  EXPECT_EQ(newCalls(), QStringList("reload p/file.bin")) << "the user took another device's version";
}

TEST_F(OrvoEditorServiceTest, AProjectGetsItsEffectsOnceAndOnlyWhenBothAreThere) {
  const OrvoEditorHandle handle = resultOf(service.loadOrReloadProject(project("a")));
  newCalls();
  // Only one of the two effects is there, so the engine must not be asked at all.
  QDir().mkpath(folder.path("VST3/Brivel.vst3"));
  resultOf(service.ensureVstInitialized(handle));
  EXPECT_EQ(newCalls(), QStringList());
  EXPECT_EQ(VstChainBundles::resolve(service.resolveVelmorVstPluginPath(), {}).missing,
            QStringList("Dravelor"));

  // The second effect lies in the second place that is searched.
  QDir().mkpath(folder.path("data/VST3/Marlisk.vst3"));
  // Both are started before either has ended; the later one must find the work done, not repeat
  // it.
  Task<> first = service.ensureVstInitialized(handle);
  Task<> second = service.ensureVstInitialized(handle);
  resultOf(std::move(first));
  resultOf(std::move(second));
  EXPECT_EQ(newCalls(), QStringList("effects 2"));
}

TEST_F(OrvoEditorServiceTest, AProjectIsOnlyClosedOnceItsEffectsLoadNoMore) {
  std::optional<Reply<WireList<VstHostInfo>>> loading;
  // Replaces the fixture's handler by one that keeps the reply, so the effects go on loading until
  // the test answers.
  engine.on<initVstHostsManaged>(
      [&](Project&, const Texts&, Reply<WireList<VstHostInfo>> reply) { loading = reply; });
  QDir().mkpath(folder.path("VST3/Brivel.vst3"));
  QDir().mkpath(folder.path("VST3/Marlisk.vst3"));
  const OrvoEditorHandle handle = resultOf(service.loadOrReloadProject(project("a")));
  const Task<> effects = service.ensureVstInitialized(handle);
  ASSERT_TRUE(waitFor([&] { return loading.has_value(); }));

  Task<> closing = service.disposeSharedHandle();
  ASSERT_TRUE(waitFor([&] { return newCalls().contains("close"); }));
  resultOf(handle.hasUnsavedProjectChanges());  // Answered after the close.
  // The engine has closed the project, but closing has to last until the effects have been
  // answered.
  EXPECT_FALSE(closing.isReady());
  (*loading)({});
  resultOf(std::move(closing));
  EXPECT_TRUE(effects.isReady());
}

// Four cases: the file is there, no id was given, an optional file is absent, a required file is
// absent. Only the last throws; having no id is fine even for a required one.
TEST(ProjectStateFiles, OnlyARequiredOneThatHasNotArrivedStopsALoad) {
  const TemporaryFolder folder;
  const auto localFile = [&](const QString& id) { return folder.path(id); };
  writeFileAtomically(folder.path("here"), "state");
  EXPECT_EQ(ProjectStateFiles::resolve("here", localFile, "Working state", true), folder.path("here"));
  EXPECT_EQ(ProjectStateFiles::resolve({}, localFile, "Working state", true), std::nullopt);
  EXPECT_EQ(ProjectStateFiles::resolve("late", localFile, "Detector state", false), std::nullopt);
  EXPECT_THROW(ProjectStateFiles::resolve("late", localFile, "Working state", true), std::runtime_error);
}

}  // namespace
