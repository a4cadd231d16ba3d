/*
 * Checks what becomes of an account's files and unsent writes when its user signs out, another one
 * signs in or the program restarts. Audio comes from a scripted cloud, while the server answers
 * uploads with 503. Recordings are added as plain rows, and the tests then wait for the audio to
 * appear in the attachments folder.
 */
#include <gtest/gtest.h>

#include <QDir>

#include "app/models/record_stamps.h"
#include "app/services/engine/saved_files/editor_saved_files_writer.h"
#include "app/services/engine/saved_files/pending_saved_files.h"
#include "app/testing/scripted_transfers.h"
#include "app/testing/test_session.h"
#include "core/files/files.h"
#include "testing/wait_for.h"

namespace {

/// A session whose accounts have their real queues.
struct AccountFiles : testing::Test {
  void SetUp() override {
    // Set before the session starts. A 503 is no refusal for good, so writes stay queued instead
    // of being dropped.
    test.server.on("PUT /api/upload_data/", {.status = 503});
    resultOf(test.cubit->init());
  }

  /// The signed-in user gets a recording whose audio bears its id.
  void addRecording(const QString& owner, const QString& id) {
    test.run("INSERT INTO recordings(id, owner_id, created_at) VALUES (?, ?, ?)",
             {id, owner, TimeFormatUtils::toStored(test.clock.now())});
    // For the id "long" this makes the row "v-long" with the audio key "long", which arrives as
    // long.wav.
    test.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES ('v-' || ?1, ?2, ?1, ?1, "
        "'wav')",
        {id, owner});
  }
  bool arrives(const QString& name, const QByteArray& content) {
    const QString path = AppPaths::storageRoot() + "/attachments/" + name;
    return waitFor([&] { return QFile::exists(path) && readFile(path) == content; });
  }

  ScriptedCloud cloud;
  TestSession test{transfersWith(cloud)};
};

TEST_F(AccountFiles, AnotherAccountsTransfersAreBrokenOffAndResumedWhenItIsBack) {
  cloud.files = {{"long", "a long talk"}, {"short", "a word"}};
  // Only 3 of the 11 bytes come through, so the download is still under way when Ann signs out.
  cloud.next("long", {.body = "a long talk", .sends = 3});
  test.signIn("ann");
  addRecording("ann", "long");
  ASSERT_TRUE(
      waitFor([&] { return test.cubit->state().downloadTracker->progressOf("long").bytesDownloaded == 3; }));

  resultOf(test.cubit->signOut({.keepLocalData = true}));
  test.signIn("bob");
  addRecording("bob", "short");
  EXPECT_TRUE(arrives("short.wav", "a word"));
  EXPECT_EQ(QDir(AppPaths::storageRoot() + "/attachments").entryList(QDir::Files), QStringList("short.wav"));
  resultOf(test.cubit->signOut({.keepLocalData = true}));
  test.signIn("ann");
  EXPECT_TRUE(arrives("long.wav", "a long talk"));
}

TEST_F(AccountFiles, SigningOutKeepsWhatIsNotUploadedYet) {
  cloud.files["talk"] = "a talk";
  test.server.on("PUT /api/upload_data/", {.status = 503});
  test.signIn("ann");
  addRecording("ann", "talk");
  ASSERT_TRUE(arrives("talk.wav", "a talk"));
  // The recording's rows are still queued, so a sign-out that would remove the local data has to
  // fail and leave the file in place.
  EXPECT_THROW(resultOf(test.cubit->signOut({})), LocalCopyRemovalBlocked);
  EXPECT_TRUE(arrives("talk.wav", "a talk"));
  // Emptying the queue by hand has the effect of a finished upload.
  test.run("DELETE FROM ps_crud WHERE id > 0");
  // Taken before signing out, so that the check below looks into Ann's folder whatever the root is
  // by then.
  const QString folder = AppPaths::storageRoot();
  resultOf(test.cubit->signOut({}));
  EXPECT_FALSE(QFile::exists(folder + "/attachments/talk.wav"));
}

TEST_F(AccountFiles, AProjectSavedRightBeforeACrashIsTheRecordingsProjectFromTheNextStartOn) {
  test.signIn("ann");
  addRecording("ann", "talk");
  test.run("UPDATE recordings SET orvoproj_file_id = 'old' WHERE id = 'talk'");
  const QString folder = AppPaths::attachments(true), project = folder + "/new.bin";
  // The file and its journal are written but the row still says "old", as if the process had ended
  // between the two steps.
  writeFileAtomically(project, "the last edit");
  resultOf(SavedFilesJournal().write(folder, "talk", {{{"new", SavedFileType::orvoProject, project, {}}}}));

  test.restart();
  EditorSavedFilesWriter::clearAllPending();  // A new process remembers no journal.
  resultOf(test.cubit->init());
  EXPECT_EQ(test.text("SELECT orvoproj_file_id FROM recordings"), "new");
  EXPECT_FALSE(QFile::exists(SavedFilesJournal::pathIn(folder, "talk")));
}

}  // namespace
