/*
 * Runs both export services against a fake engine, a test clock and a real temporary folder. The
 * fake keeps back the reply to a sound export until a test calls project->finish(), so that a test
 * can look at the progress, change the edit or press buttons while the export is under way. Then
 * resultOf() brings the export to its end, and the test checks the files and the notices.
 */
#include <gtest/gtest.h>

#include <QDir>

#include "app/services/editor/exports/audio_export_service.h"
#include "app/services/editor/exports/cut_list_export_service.h"
#include "app/testing/notices.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/files.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"
#include "ui_kit/views/dialogs/ui_helpers.h"

namespace {

using namespace editor_operation;
using namespace std::chrono_literals;

// `finish` is empty until the engine is asked for a sound; calling it earlier would throw.
struct Project {
  double progress = 0;
  bool isCancelled = false;
  QString text = "old edit";
  std::function<void()> finish;
};

struct Exports : testing::Test {
  Exports() {
    OrvoToast::reset(clock);
    engine.on<getExportProgress>([](Project& project) { return project.progress; });
    engine.on<cancelExportRender>([](Project& project) { project.isCancelled = true; });
    // Writes the edit of the moment of the call, when `finish` is called.
    engine.on<editor_operation::exportNormalized>([](Project& project, std::optional<quint64>, bool,
                                                     const std::optional<ExportRange>&, std::optional<double>,
                                                     double, const QString& path, const QString&, quint32,
                                                     quint32, quint32, Reply<NormalizedExportSource> reply) {
      // The text is copied now and written later, so an edit in between must not show up in the
      // file.
      project.finish = [=, text = project.text] {
        writeFileAtomically(path, text.toUtf8());
        reply({path});
      };
    });
    engine.on<exportCutList>([](Project& project, std::optional<quint64>, double, const QString&,
                                const QString& sound, const QString& path) {
      // Answers at once, and writes down which sound name it was given so that a test can check
      // it.
      writeFileAtomically(path, (project.text + " with " + sound).toUtf8());
      return CutListExportResult{path, 3, 1, 1};
    });
  }
  QString content(const QString& name) { return QString::fromUtf8(readFile(folder.path(name))); }
  // Hidden files are listed too, so that a leftover unfinished file can't be missed.
  QStringList files() const { return QDir(folder.path()).entryList(QDir::Files | QDir::Hidden); }

  TestClock clock;
  TemporaryFolder folder;
  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  OrvoEditorHandle handle = engine.handle<OrvoEditorHandle>(project);
  OrvoEditorService projects;
  // The services keep references to `projects` and `clock`, so these have to be declared first.
  AudioExportService audio{projects, clock};
  CutListExportService timeline{projects, clock};
};

TEST_F(Exports, TheProgressOnlyRises) {
  Task<> exporting = audio.runEngineExport(handle, {.format = ".wav"}, folder.path("talk.wav"));
  QList<double> shown;
  // 0.4 lies below 0.5 and is dropped; 1.3 is clamped to 1.
  for (const double progress : {0.2, 0.5, 0.4, 1.3}) {
    project->progress = progress;
    clock.advance(100ms);
    shown << audio.progress.value();
  }
  EXPECT_EQ(shown, (QList<double>{0.2, 0.5, 0.5, 1}));
  // The render is still pending, so the project is held and another one has to wait.
  EXPECT_TRUE(projects.loadWaitsForExport("another project", false));
  project->finish();
  resultOf(std::move(exporting));
  EXPECT_EQ(content("talk.wav"), "old edit");
  EXPECT_EQ(notices(), QStringList("Export successful!"));
  EXPECT_FALSE(audio.isExporting.value());
}

TEST_F(Exports, ACancelledExportLeavesTheOlderFile) {
  writeFileAtomically(folder.path("talk.wav"), "older");
  QString answer = "Keep exporting";
  // Reads `answer` by reference at each question, so the test can change its mind between the two
  // presses.
  const auto person = UIHelpers::answerWith([&](const QString&) { return std::optional(answer); });
  Task<> exporting = audio.runEngineExport(handle, {.format = ".wav"}, folder.path("talk.wav"));
  const auto pressClose = [] {
    OrvoToast::instance().pressClose(OrvoToast::instance().rows().front().item);
    // Lets the launched confirmThenCancel() run before the checks.
    TestClock::settle();
  };
  pressClose();
  EXPECT_FALSE(project->isCancelled);
  EXPECT_EQ(notices(), QStringList("Exporting audio…"));
  answer = "Cancel export";
  pressClose();
  EXPECT_TRUE(project->isCancelled);
  project->finish();  // It was too late for the engine.
  // The render comes out whole, yet write() throws because of the request.
  resultOf(std::move(exporting));
  EXPECT_EQ(notices(), QStringList("Export cancelled"));
  EXPECT_EQ(content("talk.wav"), "older");
  // The unfinished file may be removed a little later, hence the wait.
  EXPECT_TRUE(waitFor([&] { return files() == QStringList("talk.wav"); }));
}

TEST_F(Exports, AFailureIsToldAndACancelledRenderIsNone) {
  const auto failWith = [&](const QString& message) {
    engine.on<editor_operation::exportNormalized>(
        [=](Project&, std::optional<quint64>, bool, const std::optional<ExportRange>&, std::optional<double>,
            double, const QString&, const QString&, quint32, quint32,
            quint32) -> NormalizedExportSource { throw EngineException(message); });
    OrvoToast::reset(clock);
    resultOf(audio.runEngineExport(handle, {.format = ".wav"}, folder.path("talk.wav")));
    return notices();
  };
  EXPECT_EQ(failWith("no encoder"), QStringList("Export failed"));
  // The message fits both known reasons, and the full disk wins.
  EXPECT_EQ(failWith("The disk is full. The file can't be written"),
            QStringList("Your device ran out of space. Free up space and try again."));
  EXPECT_TRUE(
      failWith("The file can't be written: Permission denied").front().contains("Choose another folder"));
  // Nobody pressed a button here: the engine's message alone marks the cancellation.
  EXPECT_EQ(failWith("Export render cancelled"), QStringList("Export cancelled"));
  OrvoToast::reset(clock);
  // An empty handle makes exportNormalized() throw before the engine is asked.
  resultOf(audio.runEngineExport({}, {.format = ".wav"}, folder.path("talk.wav")));
  EXPECT_EQ(notices(), QStringList("Export failed"));
  EXPECT_TRUE(files().isEmpty());
}

TEST_F(Exports, ABundleShowsTheEditAsItWasWhenItBegan) {
  Task<> exporting = timeline.runBundleExport(handle, {.folder = folder.path(), .baseName = "talk"});
  TestClock::settle();
  // Both calls have been made by now, so neither file may show the new text.
  project->text = "new edit";
  project->progress = 1;
  clock.advance(100ms);
  EXPECT_EQ(timeline.progress.value(), 0.95);
  project->finish();
  resultOf(std::move(exporting));
  EXPECT_EQ(content("talk.wav"), "old edit");
  // The timeline refers to the sound by its final name, without the path of the unfinished file.
  EXPECT_EQ(content("talk.otio"), "old edit with talk.wav");
  EXPECT_TRUE(content("talk - READ ME.txt").contains("only hear \"talk.wav\".\n"));
  EXPECT_EQ(notices(), QStringList("Timeline exported (3 clips, 1 generated-audio gap)"));
}

TEST_F(Exports, AFailedBundleLeavesTheOlderFiles) {
  writeFileAtomically(folder.path("talk.wav"), "older");
  engine.on<exportCutList>(
      [](Project&, std::optional<quint64>, double, const QString&, const QString&,
         const QString&) -> CutListExportResult { throw EngineException("no frame rate"); });
  Task<> exporting = timeline.runBundleExport(handle, {.folder = folder.path(), .baseName = "talk"});
  TestClock::settle();
  // The sound is awaited before the timeline, so the timeline's failure only comes out once the
  // sound is done.
  project->finish();
  resultOf(std::move(exporting));
  EXPECT_EQ(notices(), QStringList("Timeline export failed"));
  // The new sound was rendered whole and still doesn't replace the older one.
  EXPECT_EQ(content("talk.wav"), "older");
  EXPECT_TRUE(waitFor([&] { return files() == QStringList("talk.wav"); }));
}

}  // namespace
