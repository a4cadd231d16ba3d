/*
 * Checks, with a test database and a scripted cloud, that a saved project file ends up with its id
 * in the recordings row and its bytes in the cloud. The first attempt must throw because the
 * recording isn't enabled; after that, the same file has to get through without being handed over
 * again.
 */
#include "app/state/engine/saved_files_account.h"

#include <gtest/gtest.h>

#include "app/services/storage/app_paths.h"
#include "app/testing/account_database.h"
#include "app/testing/scripted_uploads.h"
#include "core/files/files.h"
#include "testing/print_text.h"
#include "testing/scripted_cloud.h"
#include "testing/wait_for.h"

namespace {

TEST(SavedFilesAccount, ASavedProjectReachesTheCloudAndTheRecordingsRow) {
  AccountDatabase account;
  // Set before the queue is created, since storageRoot() and attachments() are read from these
  // paths below.
  AppPaths::setRoots({account.path("support"), account.path("cache"), {}});
  AppPaths::setActiveAccountId("ann");
  account.run("INSERT INTO recordings(id, owner_id) VALUES ('r', 'ann')");
  ScriptedCloud cloud;
  const PodcastFilesRepository files(account.database(), "ann");
  const auto queue = PodcastAttachmentQueue::create({.service = uploadsTo(cloud.server),
                                                     .repository = files,
                                                     .downloads = std::make_shared<DownloadTracker>(),
                                                     .storageRoot = AppPaths::storageRoot(),
                                                     .arrivalsSince = QDateTime::currentDateTimeUtc()});
  resultOf(queue->init());

  const QString path = AppPaths::attachments() + "/p.bin";
  writeFileAtomically(path, "cuts");
  const QList<SavedFile> saved = {{"p", SavedFileType::orvoProject, path, {}}};
  const auto save = [&](const QList<SavedFile>& files) {
    return EditorSavedFilesWriter::processSavedFiles(files, SavedFilesGeneration::capture("r"),
                                                     savedFilesAccount(queue));
  };
  EXPECT_THROW(resultOf(save(saved)), SavedFileProcessingException) << "the recording isn't wanted here";
  resultOf(files.setEnabled("r", true));
  // The list is empty on purpose: what arrives now can only be left over from the call that threw.
  resultOf(save({}));
  EXPECT_EQ(account.row("SELECT orvoproj_file_id FROM recordings"), "p");
  // The upload isn't finished just because the save is, so the test polls for it.
  EXPECT_TRUE(waitFor([&] { return cloud.files.value("p") == "cuts"; }));
  resultOf(queue->close());
}

}  // namespace
