/*
 * Runs the whole import against a fake engine and a dialog that answers by itself. `importFile`
 * writes the chosen file, picks it and waits for the result; the listener's calls gather in
 * `heard` and the toasts are read through `notices`. Single tests replace an engine handler or set
 * `isClosed` to make a certain step fail.
 */
#include "app/services/editor/imports/editor_import_service.h"

#include <gtest/gtest.h>

#include <QFile>

#include "app/services/preferences/picker_directory_store.h"
#include "app/services/storage/app_paths.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/files.h"
#include "packages/file_picker/file_picker.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/temporary_folder.h"
#include "testing/wait_for.h"
#include "ui_kit/views/toasts/orvo_toast.h"

namespace {

using namespace editor_operation;

// The fake engine's handlers write here what they were asked to do, and the tests read it.
struct Project {
  QString wav;
  QStringList imported;
};

struct EditorImportServiceTest : testing::Test {
  EditorImportServiceTest() {
    OrvoToast::reset();
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId("ann");
    engine.on<transcodeToEditorWorkingWav>([](Project& project, const QString&, const QString& target) {
      project.wav = target;
      // The service examines the finished WAV as well, so the handler has to leave content there.
      writeFileAtomically(target, QByteArray(10'000, 'x'));
    });
    engine.on<importAudioAsUnitFromPath>(
        [](Project& project, const QString& wav, const std::optional<QString>& name) {
          // The suffix proves that the temporary WAV still existed when the engine was to read it.
          project.imported << name.value_or("") + (QFile::exists(wav) ? " from a file" : "");
          return quint64(7);
        });
    engine.on<getUnitInfo>([](Project&, quint64) { return OrvoUnitInfo{.durationSeconds = 1.5}; });
  }
  std::optional<ImportedAudioFile> importFile(const QString& name, const QByteArray& content = "sound") {
    // An empty name stands for a user who leaves the dialog: no file is written and the answer is
    // an empty list.
    if (!name.isEmpty()) writeFileAtomically(folder.path(name), content);
    const auto answer = FilePicker::answerWith(
        [&](const FileQuestion&) { return name.isEmpty() ? QStringList() : QStringList(folder.path(name)); });
    return resultOf(EditorImportService::pickAndPrepareAudioFile(
        [this] {
          // Behaves as if another recording had been opened: from then on each request for the
          // editor throws.
          if (isClosed) throw Cancelled("another recording is open");
          return handle;
        },
        {.accepted = [this](const QString& name) { heard << name; },
         .progressed = [this](ImportStage stage,
                              std::optional<double>) { heard << QString::number(int(stage)); }}));
  }
  static QStringList notices() {
    QStringList texts;
    for (const ToastNotice& notice : OrvoToast::instance().rows())
      texts << notice.title + '|' + notice.message;
    return texts;
  }

  TemporaryFolder folder;
  FakeEngine engine;
  std::shared_ptr<Project> project = std::make_shared<Project>();
  // Made from the two members above, so it has to be declared after them.
  OrvoEditorHandle handle = engine.handle<OrvoEditorHandle>(project);
  QStringList heard;
  bool isClosed = false;
};

TEST_F(EditorImportServiceTest, ASoundIsConvertedAndWaitsInTheProject) {
  EXPECT_EQ(importFile("Jingle.final.MP3"), (ImportedAudioFile{"Jingle.final", 7, 1.5}));
  EXPECT_EQ(project->imported, QStringList("Jingle.final from a file"));
  // The name comes from `accepted`, the numbers are stages: Converting (0) at its start and at its
  // end, then Staging (1). The fractions aren't recorded.
  EXPECT_EQ(heard, (QStringList{"Jingle.final", "0", "0", "1"}));
  // The import must not leave its WAV behind, but the removal may come a little after the result,
  // hence the wait.
  EXPECT_TRUE(waitFor([&] { return !QFile::exists(project->wav); }));
}

TEST_F(EditorImportServiceTest, WhatCantBeUsedIsRefusedWithANotice) {
  EXPECT_EQ(importFile(""), std::nullopt);
  EXPECT_EQ(notices(), QStringList());
  EXPECT_EQ(importFile("notes.txt"), std::nullopt);
  EXPECT_TRUE(notices().last().contains("Unsupported file type: .txt. Choose an audio file (MP3, WAV,"));
  EXPECT_EQ(importFile("empty.mp3", ""), std::nullopt);
  EXPECT_TRUE(notices().last().startsWith("That file has no audio|\"empty.mp3\""));
  EXPECT_EQ(importFile("שיחה.mp3", ""), std::nullopt);
  // The detail leads with the file's name. Hebrew letters there must not turn the direction of the
  // whole English sentence.
  EXPECT_FALSE(OrvoToast::instance().rows().back().message.isRightToLeft()) << "only its name is";
  engine.on<transcodeToEditorWorkingWav>(
      [](Project&, const QString&, const QString&) { throw EngineException("no codec"); });
  EXPECT_EQ(importFile("broken.mp3"), std::nullopt);
  EXPECT_TRUE(notices().last().startsWith("Couldn't read that file|\"broken.mp3\""));
  EXPECT_TRUE(project->imported.isEmpty());
}

TEST_F(EditorImportServiceTest, ASecondClickOpensNoSecondDialog) {
  int dialogs = 0;
  const auto answer = FilePicker::answerWith([&](const FileQuestion&) {
    dialogs++;
    return QStringList();
  });
  PickerDirectoryStore::instance().rememberDirectory(PickerScope::MediaImport, folder.path());
  const auto pick = [this] {
    // The listener's functions are empty and calling one would throw. That is fine here, as no
    // file is chosen and the import ends before its first report.
    return EditorImportService::pickAndPrepareAudioFile([this] { return handle; }, {});
  };
  // Left unfinished on purpose: the second pick has to come while this one is still asking, and
  // gets nothing at once.
  auto first = pick();
  resultOf(pick());
  resultOf(std::move(first));
  EXPECT_EQ(dialogs, 1);
}

TEST_F(EditorImportServiceTest, WhatTheProjectCantTakeIsTold) {
  engine.on<importAudioAsUnitFromPath>(
      [](Project&, const QString&, const std::optional<QString>&) -> quint64 {
        throw EngineException("No space left on device");
      });
  EXPECT_EQ(importFile("long.mp3"), std::nullopt);
  // This toast has no title, so the text starts with the bar that `notices` puts between title and
  // message.
  EXPECT_EQ(notices(), QStringList("|Error importing audio: No space left on device"));
}

TEST_F(EditorImportServiceTest, AProjectThatWasClosedMeanwhileGetsNothing) {
  // Here the conversion succeeds and the project closes during it, so the next request for the
  // editor, the one before the import, throws.
  engine.on<transcodeToEditorWorkingWav>([this](Project&, const QString&, const QString& target) {
    writeFileAtomically(target, QByteArray(10'000, 'x'));
    isClosed = true;
  });
  EXPECT_EQ(importFile("late.mp3"), std::nullopt);
  EXPECT_TRUE(project->imported.isEmpty());
  isClosed = false;
  // Now the conversion itself fails because of the closing. Without the check in the service's
  // handler, the user would be told that the file can't be read.
  engine.on<transcodeToEditorWorkingWav>([this](Project&, const QString&, const QString&) {
    isClosed = true;
    throw EngineException("The conversion was cancelled");
  });
  EXPECT_EQ(importFile("later.mp3"), std::nullopt);
  EXPECT_EQ(notices(), QStringList());
}

}  // namespace
