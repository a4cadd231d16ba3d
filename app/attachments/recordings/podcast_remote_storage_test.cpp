/*
 * Checks how a recording's local file is compared with its cloud copy, and that a working copy is
 * refused without a request, using a scripted cloud and a test account. A test sets what the disk,
 * the rows and the cloud hold, then reads the verdict and the transfers it took.
 */
#include "app/attachments/recordings/podcast_remote_storage.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "app/testing/scripted_uploads.h"
#include "core/files/files.h"
#include "testing/scripted_cloud.h"
#include "testing/test_clock.h"

namespace {

struct RemoteStorageTest : testing::Test {
  AccountDatabase account;
  ScriptedCloud cloud;
  PodcastFilesRepository files{account.database(), "me"};
  std::shared_ptr<PodcastRemoteStorage> remote = std::make_shared<PodcastRemoteStorage>(
      PodcastRemoteStorage::Setup{uploadsTo(cloud.server), files, std::make_shared<DownloadTracker>(),
                                  std::make_shared<UploadBackoffRegistry>(), account.path("root")});
  const PodcastAsset asset{"a", "me", "r", PodcastAssetKind::Audio, "wav"};

  // Clears the transfers first, so that a count taken afterwards belongs to this check alone.
  bool isVerified() {
    cloud.transfers.clear();
    return resultOf(remote->verifyRemoteCopy(asset));
  }
};

TEST_F(RemoteStorageTest, AFileIsComparedWithItsCopyInTheCloud) {
  EXPECT_FALSE(isVerified());
  writeFileAtomically(account.path("root/attachments/a.wav"), "content");
  resultOf(files.recordFile(asset, 7));
  EXPECT_FALSE(isVerified());
  // "shorter" and "contenT" have 7 bytes like "content", so equal sizes prove nothing; the last
  // one starts with the same 7 bytes and runs on.
  for (const char* other : {"shorter", "contenT", "content and more"}) {
    cloud.files["a"] = other;
    EXPECT_FALSE(isVerified()) << other;
  }
  EXPECT_TRUE(resultOf(files.getInventory()).first().isUnsafe());

  cloud.files["a"] = "content";
  EXPECT_TRUE(isVerified());
  EXPECT_EQ(cloud.transfers.size(), 1);  // The digest of the whole came with one byte.
  EXPECT_FALSE(resultOf(files.getInventory()).first().isUnsafe());
  // Without such a digest a second transfer is needed for the same answer. The switch stays off
  // for the checks below.
  cloud.hasPlainDigests = false;
  EXPECT_TRUE(isVerified());
  EXPECT_EQ(cloud.transfers.size(), 2);
  cloud.next("a", {.status = 416});
  EXPECT_TRUE(isVerified());
  cloud.next("a", {.body = "content"});  // A store that knows no ranges.
  EXPECT_TRUE(isVerified());
  cloud.next("a", {.status = 500});
  EXPECT_FALSE(isVerified());
}

TEST_F(RemoteStorageTest, AWorkingCopyNeverLeavesThisComputer) {
  const PodcastAsset copy{"w", "me", "r", PodcastAssetKind::WorkingCopy, "wav"};
  EXPECT_THROW(
      resultOf(remote->uploadFile({.id = "w", .filename = "attachments/w.wav", .metaData = copy.metadata()})),
      std::logic_error);
  EXPECT_TRUE(cloud.server.requests().isEmpty());
}

}  // namespace
