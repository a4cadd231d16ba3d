// A recording's way through the real engine and the account's rows.
#include <gtest/gtest.h>

#include <QFileInfo>
#include <QProcess>

#include "app/repositories/orvo_repository.h"
#include "app/repositories/recording_repository.h"
#include "app/services/engine/orvo_editor_service.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/services/engine/working_copies/engine_audio_normalizer.h"
#include "app/services/storage/app_paths.h"
#include "app/testing/account_database.h"
#include "bridge/engine_bridge.h"
#include "core/files/files.h"
#include "core/wire/transcript.h"
#include "testing/built_file.h"
#include "testing/print_text.h"

namespace {

// The groups are joined with blanks, so two states of a project compare as one string. The
// comparison covers the words and their order, not where one group ends and the next begins.
QString textOf(const OrvoEditorHandle& project) {
  QStringList text;
  for (const ApiSpeakerGroup& group : resultOf(project.getSpeakerGroups())) text << group.text;
  return text.join(' ');
}

TEST(EngineJourney, ARecordingIsMadeReadyEditedSavedAndOpenedAgain) {
  // Another test of the same process may have started the engine already. This one brings its own
  // runtime with the real library, so it steps aside then.
  if (EngineBridge::isInitialized()) GTEST_SKIP() << "needs a process of its own";
  OrvoEditorRuntime runtime(PlatformAssets(QFileInfo(builtFile("liborvoeditor.so")).path()));
  resultOf(runtime.ensureInitialized());
  TemporaryFolder folder;
  // Roots and account come before anything that asks AppPaths for a folder: the import and the
  // queue below both build their paths from them.
  AppPaths::setRoots({folder.path("support"), folder.path("cache"), {}});
  AppPaths::setActiveAccountId("ann");
  AccountDatabase account;
  account.run("INSERT INTO recordings(id, owner_id) VALUES ('r', 'ann')");
  // The audio key 'original' is the same id that the import and the reopening pass as audioFileId.
  // The row names no units file, which tells it apart from the version that the edit adds.
  account.run(
      "INSERT INTO orvos(id, owner_id, recording_id, audio_key, created_at) "
      "VALUES ('o', 'ann', 'r', 'original', '2026-01-01T00:00:00Z')");

  const QString source = folder.path("talk.mp3");
  // Four seconds of a tone at 44.1 kHz as MP3: the engine can't work on it directly, so a working
  // copy must be made. The copy itself must not ask for another one.
  ASSERT_EQ(QProcess::execute("ffmpeg", {"-v", "error", "-f", "lavfi", "-i", "sine=d=4:r=44100", source}), 0);
  EngineAudioNormalizer normalizer;
  EXPECT_TRUE(resultOf(normalizer.needsWorkingCopy(source)));
  const QString audio = resultOf(normalizer.normalizeToWorkingCopy(source, "r_original"));
  EXPECT_FALSE(resultOf(normalizer.needsWorkingCopy(audio)));

  Transcript transcript{"en", 4000, {"aaaa"}, {}};
  // Word i begins at i * 400 and lasts 300, so w0 spans 0 to 300 and w4 spans 1600 to 1900. All
  // five end well within the 4000 given as the length.
  for (int i = 0; i < 5; i++) transcript.words.append({QString("w%1").arg(i), i * 400, i * 400 + 300, 0, 1});
  writeFileAtomically(folder.path("transcript.json"), transcript.toFile());

  // The queue finds every saved file in its place, and records it.
  const auto queue = [&](PodcastAsset asset, qint64 bytes, std::function<void(Transaction&)> record) {
    // QFileInfo gives size 0 for a file that isn't there, so this also fails when a file with
    // content was announced but never put in its place.
    EXPECT_EQ(QFileInfo(AppPaths::storageRoot() + '/' + asset.filename()).size(), bytes);
    return account.database()->write([record](Transaction& transaction) { record(transaction); });
  };
  OrvoEditorService editor;
  // Captured once before the import. The import, the reopening and each handling of saved files
  // get this same generation.
  const auto generation = SavedFilesGeneration::capture("r");
  // Handles the files as the app would, with the queue above writing the rows, and hands back the
  // id of the project file among them.
  const auto keep = [&](const QList<SavedFile>& files) {
    resultOf(EditorSavedFilesWriter::processSavedFiles(files, generation, {"ann", queue}));
    return EditorSavedFilesWriter::orvoprojUuidOf(files);
  };
  const ImportedRecording imported =
      resultOf(editor.importOrReloadRecording({.recordingId = "r",
                                               .audioPath = audio,
                                               .transcriptPath = folder.path("transcript.json"),
                                               .projectDir = AppPaths::attachments(),
                                               .audioFileId = "original",
                                               .generation = generation}));
  EXPECT_TRUE(keep(imported.savedFiles));

  const OrvoEditorHandle project = imported.handle;
  // Two edits of different kinds: a range is deleted, then a second sound becomes a unit and is
  // inserted. The insertion needs the id that importing the jingle returned, so the order is
  // fixed.
  resultOf(project.deleteRangeAndCommit(1, 2, 0));
  const quint64 jingle = resultOf(project.importAudioAsUnitFromPath(source, "jingle"));
  resultOf(project.insertUnitAndCommit(jingle, 1, 1));
  EXPECT_TRUE(resultOf(editor.hasPendingChangesForRecording("r")));
  const auto saved = resultOf(editor.saveProjectForRecording("r"));
  ASSERT_TRUE(saved);
  // The rows are written here, through the queue. The query for orvoproj_file_id below finds the
  // new id only after this.
  const auto projectFile = keep(*saved);
  const int versionsOfTheEdit = int(resultOf(project.getCommits()).size());
  EXPECT_FALSE(resultOf(editor.hasPendingChangesForRecording("r")));
  EXPECT_EQ(account.row("SELECT orvoproj_file_id FROM recordings"), projectFile);
  // Text and number of commits are taken while the edited project is still open, because its
  // handle is disposed of next. They are what the reopened project is measured against.
  const QString text = textOf(project);
  resultOf(editor.disposeSharedHandle());

  // Two versions are expected: the row inserted by hand and the one recorded for the edit. Only
  // the second has a units file, so versions[1] must be the edit for the paths below to be built.
  const QList<Orvo> versions = resultOf(OrvoRepository(account.database()).getForRecording("ann", "r"));
  ASSERT_EQ(versions.size(), 2);
  const auto fileOf = [](const QString& id, const char* extension) {
    return AppPaths::attachments() + '/' + id + extension;
  };
  // Opened from the files that were saved, with the sound and units of the edit given as session
  // files. The jingle isn't in the recording's own audio, so the project depends on these.
  const OrvoEditorHandle opened =
      resultOf(editor.loadOrReloadProject({.recordingId = "r",
                                           .orvoprojPath = fileOf(*projectFile, ".bin"),
                                           .audioPath = audio,
                                           .projectDir = AppPaths::attachments(),
                                           .sessionAudioPaths = {fileOf(*versions[1].audioKey, ".wav")},
                                           .sessionUnitsPaths = {fileOf(*versions[1].unitsFileId, ".bin")},
                                           .audioFileId = "original",
                                           .generation = generation}));
  EXPECT_EQ(textOf(opened), text);
  EXPECT_EQ(int(resultOf(opened.getCommits()).size()), versionsOfTheEdit);
  resultOf(editor.disposeSharedHandle());
}

}  // namespace
