/*
 * Runs the purge of a recording, the deletion of working copies and the migration of an older
 * account on real files in a test folder, then compares what is left on disk and in the tables.
 * The fixture writes files of 3 bytes and adds a recording with one orvo for each audio id;
 * present() lists the whole folder for comparison.
 */
#include "app/attachments/recordings/recording_local_files.h"

#include <gtest/gtest.h>

#include <QCryptographicHash>
#include <QDir>
#include <QDirIterator>

#include "app/attachments/attachment_migration.h"
#include "app/services/storage/app_paths.h"
#include "app/services/storage/working_copies.h"
#include "app/testing/account_database.h"
#include "core/files/files.h"

namespace {

struct RecordingLocalFiles : testing::Test {
  AccountDatabase account;
  PodcastFilesRepository files{account.database(), "me"};
  QString root = account.path("root");

  void put(const QStringList& names) {
    for (const QString& name : names) writeFileAtomically(root + '/' + name, "abc");
  }
  QStringList present() {
    QStringList names;
    // Hidden files are included, so that ".a.wav" is seen, and the names are sorted because the
    // iterator promises no order.
    for (QDirIterator all(root, QDir::Files | QDir::Hidden, QDirIterator::Subdirectories); all.hasNext();)
      names << QDir(root).relativeFilePath(all.next());
    names.sort();
    return names;
  }
  void addAudio(const QString& recording, const QStringList& ids) {
    account.run("INSERT INTO recordings(id, owner_id) VALUES (?, 'me')", {recording});
    for (const QString& id : ids)
      account.run(
          "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES ('v-' || ?1, 'me', ?2, "
          "?1, 'wav')",
          {id, recording});
  }
};

TEST_F(RecordingLocalFiles, ADeletedRecordingTakesItsFilesAlongAndNoOthers) {
  addAudio("r", {"a"});
  addAudio("other", {"b"});
  // These files are named by other columns than audio_key, so the purge has to follow those
  // references as well.
  account.run("UPDATE orvos SET units_file_id = 'u' WHERE id = 'v-a'");
  account.run("UPDATE recordings SET orvoproj_file_id = 'p', transcript_file_id = 't' WHERE id = 'r'");
  const QString journal =
      "attachments/assistant_commands/" + QCryptographicHash::hash("r", QCryptographicHash::Sha256).toHex();
  // Each one is close to a file that goes: a name that starts with a dot, a longer id, another
  // recording's audio, and an audio id in the folder where just transcript ids are deleted. They
  // stand in sorted order, as present() returns them.
  const QStringList others = {"attachments/.a.wav", "attachments/ab.wav", "attachments/b.wav",
                              "transcripts/a.json"};
  put(others + QStringList{"attachments/a.wav", "attachments/a.wav.peaks", "attachments/u.bin",
                           "attachments/p.bin", "attachments/healed.wav", "transcripts/t.json",
                           journal + "/1.json"});
  // Only "healed" is a usable id here. The number and the path are skipped, so b.wav stays, and
  // the manifest itself has to go.
  writeFileAtomically(root + "/attachments/healed_audio_ids_r.json", R"(["healed", 3, "../b"])");

  // The waveform cache lies outside root, so its place must be set before the path is asked for.
  AppPaths::setRoots({account.path("data"), account.path("cache"), {}});
  const QDir waveforms(AppPaths::waveformCache("me"));
  for (const char* name : {"a.480.peaks", "b.480.peaks"})
    writeFileAtomically(waveforms.filePath(name), "peaks");

  resultOf(purgeLocalFilesForRecording(files, "r", root));
  EXPECT_EQ(present(), others);
  EXPECT_EQ(waveforms.entryList(QDir::Files), QStringList("b.480.peaks"));
  EXPECT_EQ(account.row("SELECT id FROM orvos"), "v-b");
}

TEST_F(RecordingLocalFiles, WorkingCopiesAreFoundByTheNameThatTheyGot) {
  // The id "a/b" appears as "a_b" in the file name. "a_bc.wav" starts with the same letters but
  // belongs to another id, so a plain prefix match would delete too much.
  put({"audio_working_copies/a_b_1.wav", "audio_working_copies/a_bc.wav"});
  resultOf(deleteWorkingCopies(workingCopiesIn(root), "a/b"));
  EXPECT_EQ(present(), QStringList("audio_working_copies/a_bc.wav"));
}

TEST_F(RecordingLocalFiles, AnAccountOfAnEarlierVersionKeepsItsFilesAndWhatTheyWaitFor) {
  // "settled" has a file and no queue row, "up" has both, "lost" and "deleted" are queued without
  // a file, and "elsewhere" stands in the project queue without one. "healed" is known from the
  // manifest alone.
  addAudio("r", {"settled", "up", "lost", "deleted", "elsewhere"});
  account.run("INSERT INTO orvo_attachments_queue(id, state) VALUES ('up', 0), ('lost', 0), ('deleted', 2)");
  account.run("INSERT INTO project_attachments_queue(id, state) VALUES ('elsewhere', 3)");
  put({"attachments/settled.wav", "attachments/up.wav", "attachments/healed.wav"});
  writeFileAtomically(root + "/attachments/healed_audio_ids_r.json", R"(["healed"])");

  resultOf(AttachmentMigration(files, root).run());
  const auto rows = [&] {
    return account.rows("SELECT id, state, has_synced, local_uri, size FROM podcast_attachments ORDER BY id");
  };
  const QStringList expected = {"deleted 2 0 - -", "healed 3 1 attachments/healed.wav 3",
                                "lost 1 0 attachments/lost.wav -", "settled 3 1 attachments/settled.wav 3",
                                "up 1 0 attachments/up.wav 3"};
  EXPECT_EQ(rows(), expected);
  // Rows are expected for the three files that are on disk; "lost" gets none here although it is
  // still queued above.
  EXPECT_EQ(account.rows("SELECT id, remote_safe FROM local_podcast_files ORDER BY id"),
            QStringList({"healed -1", "settled -1", "up 0"}));
  EXPECT_TRUE(resultOf(files.isEnabled("r")));
  EXPECT_FALSE(resultOf(files.hasUnmigratedUploads()));

  // A second run changes nothing, even though the file of "elsewhere" has turned up since.
  put({"attachments/elsewhere.wav"});
  resultOf(AttachmentMigration(files, root).run());
  EXPECT_EQ(rows(), expected);
}

}  // namespace
