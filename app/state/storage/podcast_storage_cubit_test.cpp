#include "app/state/storage/podcast_storage_cubit.h"

#include <gtest/gtest.h>

#include "app/testing/scripted_transfers.h"
#include "app/testing/test_session.h"
#include "core/files/files.h"
#include "testing/print_text.h"
#include "testing/wait_for.h"

namespace {

/// An account with its real queues.
struct DeviceStorage : testing::Test {
  void SetUp() override {
    test.server.on("PATCH /api/upload_data/", {.status = 503});
    test.signIn("ann");
    storage = std::make_shared<PodcastStorageCubit>(PodcastStorageCubit::Setup{
        .files = test.cubit->state().recordingQueue,
        .multitrack = test.cubit->state().multitrackQueue,
        .service = PodcastStorageService(
            {.files = test.cubit->state().recordingQueue->repository(),
             .multitrack = MultitrackRepository(test.cubit->db(), "ann"),
             .storageRoot = AppPaths::storageRoot(),
             .volumeUsage = [](QString) -> Task<VolumeUsage> { co_return VolumeUsage{500, 1000}; }}),
        .clock = test.clock});
  }
  void TearDown() override { storage->close(); }

  /// A recording whose audio is here and in the cloud.
  void addRecording(const QString& id, const QString& createdAt) {
    cloud.files[id] = "a talk";
    test.run("INSERT INTO recordings(id, owner_id, title, created_at) VALUES (?1, 'ann', ?1, ?2)",
             {id, createdAt});
    test.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext) VALUES ('v-' || ?1, 'ann', ?1, "
        "?1, 'wav')",
        {id});
    test.run("DELETE FROM ps_crud WHERE id > 0");
    test.run(
        "INSERT INTO podcast_sync_intent(id, owner_id, enabled, cleanup_pending) VALUES (?, 'ann', 1, 0)",
        {id});
    ASSERT_TRUE(
        waitFor([&] { return test.text("SELECT group_concat(id) FROM local_podcast_files").contains(id); }));
  }
  /// One of two tracks, whose only file takes 4 bytes.
  void addPreparation(const QString& id, std::optional<QString> recordingId,
                      const char* trackContent = "ABCD") {
    const MultitrackPreparation preparation{.id = id,
                                            .title = id,
                                            .editedAt = "2026-01-05T10:00:00Z",
                                            .revisionId = "r",
                                            .project = {id + "-project", 1},
                                            .sources = {{id + "-track", "Ann", "wav", {{id + "-chunk", 4}}}}};
    test.run(
        "INSERT OR REPLACE INTO local_multitrack_preparations(id, owner_id, document, recording_id) VALUES "
        "(?, 'ann', "
        "?, ?)",
        {id, preparation.document(), recordingId});
    write("multitrack/" + id + "-project.bin", "P");
    write("multitrack/" + id + "-chunk.bin", trackContent);
  }
  void write(const QString& name, const QByteArray& content) {
    writeFileAtomically(AppPaths::storageRoot() + '/' + name, content);
  }
  QStringList entries() {
    resultOf(storage->refresh());
    QStringList shown;
    for (const LocalStorageEntry& entry : storage->state().snapshot->localEntries())
      shown << entry.id + ' ' + QString::number(entry.bytes);
    return shown;
  }

  ScriptedCloud cloud;
  TestSession test{transfersWith(cloud)};
  std::shared_ptr<PodcastStorageCubit> storage;
};

}  // namespace

TEST_F(DeviceStorage, CountsWhatIsOnTheDiskForWhomItBelongsTo) {
  addRecording("old", "2026-01-01T10:00:00Z");
  addRecording("new", "2026-01-09T10:00:00Z");
  addPreparation("linked", "new");
  addPreparation("alone", {}, "ABC");  // not whole yet
  write("audio_working_copies/old_old_6_1.wav", "ready");
  write("multitrack/unknown.cache.wav", "123456789");
  EXPECT_EQ(entries(), QStringList({"new 11", "alone 4", "old 11"}));

  const PodcastStorageSnapshot& snapshot = *storage->state().snapshot;
  EXPECT_EQ(snapshot.localBytes(), 26);
  EXPECT_EQ(snapshot.appBytes, 35);
  EXPECT_EQ(snapshot.volumeFreeBytes, 500u);
  EXPECT_EQ(snapshot.completeMultitrack, QSet<QString>{"linked"});
  EXPECT_EQ(snapshot.removableMultitrack.size(), 2);
  EXPECT_TRUE(snapshot.copies["old"].isComplete());
}

TEST_F(DeviceStorage, OnlyGoesOnceTheCloudHasEverything) {
  addRecording("r", "2026-01-01T10:00:00Z");
  addPreparation("p", "r");
  test.run(
      "INSERT INTO multitrack_preparations(id, owner_id, recording_id, document) SELECT id, owner_id, "
      "recording_id, document FROM local_multitrack_preparations");
  resultOf(storage->remove("r"));
  EXPECT_EQ(storage->notice(), PodcastStorageNotice::RemovalBlocked);
  EXPECT_EQ(entries(), QStringList("r 11"));
  test.run("DELETE FROM ps_crud WHERE id > 0");
  test.run("UPDATE recordings SET title = 'Changed' WHERE id = 'r'");
  resultOf(storage->remove("r"));
  EXPECT_EQ(storage->noticeSerial(), 2);
  EXPECT_EQ(entries(), QStringList("r 6"));

  test.run("DELETE FROM ps_crud WHERE id > 0");
  addPreparation("p", "r");
  auto first = storage->remove("r");
  resultOf(storage->removeAll());  // one at a time
  resultOf(std::move(first));
  EXPECT_EQ(entries(), QStringList());
  EXPECT_FALSE(storage->isBusy());
  resultOf(storage->restore("r"));
  EXPECT_TRUE(waitFor([&] { return entries() == QStringList("r 6"); }));
  EXPECT_EQ(storage->noticeSerial(), 2);
}

TEST_F(DeviceStorage, ReadsOnceForManyChanges) {
  int reads = 0;
  auto shown = storage->state().snapshot;
  QObject::connect(storage.get(), &CubitBase::stateChanged, storage.get(), [&] {
    const auto now = storage->state().snapshot;
    reads += std::exchange(shown, now) != now;
  });
  const auto settles = [&](int expected) {
    return waitFor([&] { return reads == expected && !storage->isRefreshing(); });
  };
  int told = 0;
  const auto watch = test.cubit->state().recordingQueue->repository().watchCopies([&] { ++told; });
  ASSERT_TRUE(waitFor([&] { return told == 2; }));  // The rows and the uploads, as they are.
  const auto change = [&] {
    for (int i = 0; i < 5; i++) {
      const int before = told;
      test.run("INSERT OR REPLACE INTO podcast_sync_intent(id, owner_id, enabled) VALUES ('r', 'ann', ?)",
               {i});
      ASSERT_TRUE(waitFor([&] { return told > before; }));
    }
  };
  change();
  ASSERT_TRUE(test.clock.comesToWait(std::chrono::milliseconds(300)));
  test.clock.advance(std::chrono::milliseconds(300));
  EXPECT_TRUE(settles(1));
  change();
  ASSERT_TRUE(test.clock.comesToWait(std::chrono::seconds(3)));
  test.clock.advance(std::chrono::milliseconds(2900));
  EXPECT_EQ(reads, 1);
  test.clock.advance(std::chrono::milliseconds(100));
  EXPECT_TRUE(settles(2));
}
