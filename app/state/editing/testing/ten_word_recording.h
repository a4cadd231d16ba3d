#pragma once

#include <gtest/gtest.h>

#include "app/services/storage/app_paths.h"
#include "app/state/editing/project/project_saver.h"
#include "app/state/editing/testing/ten_words.h"
#include "app/state/editing/transcript_edit_cubit.h"
#include "app/testing/notices.h"
#include "testing/fake_engine.h"
#include "testing/print_text.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"
#include "testing/test_clock.h"

/// The words as the engine has them, without the silences between them.
inline QString textOf(const OrvoEditorHandle& engine) {
  QStringList words;
  for (const ApiSpeakerGroup& group : resultOf(engine.getSpeakerGroups()))
    for (const ApiWordEntry& word : group.words)
      if (!word.isSilence) words << word.text;
  return words.join(u' ');
}

/// The editing state of a recording that is open in the real engine: the words "w0" to "w9", the first five
/// by the speaker "aaaa", the others by "bbbb". Each begins 400 ms after the one before.
///
///   struct Cuts : TenWordRecording {};
///   TEST_F(Cuts, TakeWordsOut) {
///     resultOf(editing->text().deleteAtIndices(me(), {1, 2}));
///     EXPECT_EQ(text(), "w0 w3 w4 w5 w6 w7 w8 w9");
///   }
struct TenWordRecording : testing::Test {
  TemporaryFolder folder;
  TestClock clock;
  Preferences preferences;
  AnalyticsService analytics{preferences, clock};
  QuitSaveFlusher quitSaves{clock};
  OrvoEditorService editor{startedEngine(), builtAssets()};
  std::shared_ptr<TranscriptEditCubit> editing = newEditing();
  EditSession& session = editing->session();

  std::shared_ptr<TranscriptEditCubit> newEditing() {
    return TranscriptEditCubit::create(QStringLiteral("r"),
                                       {.editor = editor,
                                        .runtime = startedEngine(),
                                        .assets = builtAssets(),
                                        .analytics = analytics,
                                        .quitSaves = quitSaves,
                                        .clock = clock,
                                        .accessToken = []() -> Task<QString> { co_return "token"; }});
  }

  void SetUp() override {
    if (FakeEngine::isInUse()) GTEST_SKIP() << "needs a process of its own";
    OrvoToast::reset(clock);
    AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
    AppPaths::setActiveAccountId(QStringLiteral("ann"));
    const ImportedRecording imported = resultOf(
        editor.importOrReloadRecording({.recordingId = QStringLiteral("r"),
                                        .audioPath = writeSound(QStringLiteral("talk.wav"), 4),
                                        .transcriptPath = writeTranscript(),
                                        .projectDir = folder.path("project"),
                                        .audioFileId = QStringLiteral("original"),
                                        .generation = SavedFilesGeneration::capture(QStringLiteral("r"))}));
    resultOf(session.refresh(session.open(imported.handle)));
  }
  void TearDown() override {
    editing->saver().abandonUnsavedChanges();  // There is no account that would keep the files.
    resultOf(editing->close());
    resultOf(editor.disposeSharedHandle());
    // Ends when no save runs any more.
    resultOf(EditorSavedFilesWriter::clearPendingForRecording(QStringLiteral("r")));
    OrvoToast::reset();
  }

  EditScope me() const { return editing->scope(); }
  const TranscriptEditState& state() const { return editing->state(); }
  /// The index of a word in the state.
  quint64 at(const QString& word) const {
    for (const TranscriptUnit& unit : state().transcript)
      if (unit.text() == word) return unit.index();
    throw std::runtime_error("no such word");
  }
  /// The words as the engine has them.
  QString text() const { return textOf(session.engine(me())); }

  QString writeSound(const QString& name, int seconds) const {
    writeTone(folder.path(name), seconds);
    return folder.path(name);
  }
  QString writeTranscript() const {
    writeTenWords(folder.path("transcript.json"));
    return folder.path("transcript.json");
  }
};
