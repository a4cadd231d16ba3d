/*
 * Runs the persistence service against a fake engine with one loaded project, real files in a
 * temporary folder and an upload queue that only notes ids. The fixture loads recording "a" in its
 * constructor; the tests then read the order of engine calls from `calls` and the queued files
 * from `queued`.
 */
#include "app/services/engine/editor_persistence_service.h"

#include <gtest/gtest.h>

#include "app/services/storage/app_paths.h"
#include "core/files/files.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"

namespace {

using namespace editor_operation;
using OptionalText = std::optional<QString>;

// Stands for the engine's project behind the handle; the handlers need no state from it.
struct Project {};

/// Recording "a" is open; each save writes its project file "p".
struct EditorPersistenceServiceTest : testing::Test {
  EditorPersistenceServiceTest() {
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId("ann");
    // The writer's pending state is static and would otherwise carry over from one test to the
    // next.
    EditorSavedFilesWriter::clearAllPending();
    engine.on<loadProject>(
        [this](const QString&, const QString&, const QString&, const WireList<QString>&,
               const WireList<QString>&, const OptionalText&, const OptionalText&, const OptionalText&,
               const OptionalText&, const OptionalText&,
               const OptionalText&) { return engine.handle<OrvoEditorHandle>(std::make_shared<Project>()); });
    engine.on<saveProject>([this](Project&) {
      calls << "save";
      // The file is really written, so the path given to the writer exists.
      const QString file = AppPaths::attachments() + "/p.bin";
      writeFileAtomically(file, "project");
      return WireList<SavedFile>({{"p", SavedFileType::orvoProject, file, {}}});
    });
    // Two commits, which is where the 2 in the expected SaveResult comes from.
    engine.on<getCommits>([](Project&) { return WireList<CommitInfo>({CommitInfo(), CommitInfo()}); });
    engine.on<stopAudio>([this](Project&) { calls << "stop"; });
    engine.on<editor_operation::restoreCommit>([this](Project&, quint64 target, quint64 active) {
      calls << QStringLiteral("restore %1 over %2").arg(target).arg(active);
    });
    handle = resultOf(editor.loadOrReloadProject({.recordingId = "a",
                                                  .orvoprojPath = "a",
                                                  .audioPath = "a.wav",
                                                  .projectDir = "a",
                                                  .generation = SavedFilesGeneration::capture("a")}));
  }

  EditorPersistenceService serviceOf(const QString& recordingId) {
    // Takes the place of the real queue: it notes the asset's id and never runs the transaction
    // callback.
    const auto queue = [this](PodcastAsset asset, qint64, std::function<void(Transaction&)>) -> Task<> {
      queued << asset.id;
      return nextTurn();
    };
    return EditorPersistenceService(recordingId, {"ann", queue}, {}, editor);
  }

  // Members are destroyed in reverse order, so the handle goes before the editor and the engine,
  // and the folder goes last.
  TemporaryFolder folder;
  FakeEngine engine;
  OrvoEditorService editor;
  OrvoEditorHandle handle;
  QStringList calls, queued;
};

TEST_F(EditorPersistenceServiceTest, SavesTheOpenRecordingUntilItIsCleared) {
  EditorPersistenceService service = serviceOf("a");
  EXPECT_EQ(resultOf(service.saveOrvoProj(handle)), (SaveResult{2, "p"}));
  EXPECT_EQ(queued, QStringList("p"));

  // The engine has "a" open, so for "b" the full save throws while the project-only save returns
  // nothing.
  EXPECT_THROW(resultOf(serviceOf("b").saveOrvoProj(handle)), std::runtime_error);
  EXPECT_EQ(resultOf(serviceOf("b").saveProjectFiles()), std::nullopt);

  calls.clear();
  // Clearing ends the generation that `service` captured when it was made. Its next save returns
  // an empty result without asking the engine, so `calls` stays empty.
  resultOf(EditorSavedFilesWriter::clearPendingForRecording("a"));
  EXPECT_EQ(resultOf(service.saveOrvoProj(handle)), SaveResult());
  EXPECT_EQ(calls, QStringList());
}

TEST_F(EditorPersistenceServiceTest, StopsPlaybackBeforeAnEarlierVersionComesBack) {
  resultOf(EditorPersistenceService::restoreCommit(handle, 3, 7));
  // The order matters here: the stop has to come before the restore.
  EXPECT_EQ(calls, QStringList({"stop", "restore 3 over 7"}));
}

}  // namespace
