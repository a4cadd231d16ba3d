/*
 * Drives the service with a test account's database and files on the disk, a fake engine and a
 * clock moved by hand. The fixture prepares one recording; `watch` copies what the listener gets
 * into `snapshot`, and `eventually` waits until it shows what is expected. Retries, stalls and
 * progress depend on the clock being advanced, while the fake decides when a job ends and how.
 * What the engine was asked to do is read from the fake's lists.
 */
#include "app/attachments/normalization/recording_attachment_sync_service.h"

#include <gtest/gtest.h>

#include "app/testing/account_database.h"
#include "core/files/files.h"
#include "testing/crash_reports.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

/// Files with "raw" in them need a working copy. What `held` names waits for `release`.
struct FakeNormalizer : LocalAudioNormalizer {
  Task<bool> needsWorkingCopy(QString file, QString) override { co_return readFile(file).contains("raw"); }
  Task<QString> normalizeToWorkingCopy(QString file, QString id, QString job) override {
    jobs.append(job);
    started.append(id);
    // Waits on the result that is in place now; `cancelJob` may put a fresh one there for later
    // jobs.
    if (held) co_await release;
    // Checked after the wait, so a job that was cancelled while held ends with an error, as one
    // that obeys does.
    if (cancelled.contains(job)) throw std::runtime_error("cancelled");
    if (failures > 0) {
      failures--;
      throw std::runtime_error(failure);
    }
    const QString copy = file + ".copy";
    writeFileAtomically(copy, "copy");
    co_return copy;
  }
  std::optional<Progress> jobProgress(const QString&) override { return frames; }
  void cancelJob(const QString& job) override {
    cancelled.append(job);
    // The fresh result is in place before the old one is set. Jobs begun from now on wait for
    // their own release instead of passing straight through.
    if (obeys) std::exchange(release, {}).set();
  }
  void forgetJob(const QString&) override {}
  Task<> deleteWorkingCopiesForRecording(QString id) override {
    deleted.append(id);
    co_return;
  }

  bool held = false;
  bool obeys = true;
  int failures = 0;
  std::string failure = "Failed to normalize";
  std::optional<Progress> frames;
  SharedResult<> release;
  QStringList jobs, started, cancelled, deleted;
};

/// A recording, "r", with one audio version, "a", whose file is here.
struct RecordingSync : testing::Test {
  RecordingSync() {
    account.run("INSERT INTO recordings(id, owner_id, orvoproj_file_id) VALUES ('r', 'me', NULL)");
    addAudio("a");
    resultOf(files.setEnabled("r", true));
  }

  // The file is written before the row, so a look brought about by the row already finds it.
  void addAudio(const QString& id, const QByteArray& content = "raw") {
    writeFileAtomically(pathOf(id), content);
    account.run(
        "INSERT INTO orvos(id, owner_id, recording_id, audio_key, audio_ext, created_at) VALUES ('v-' || ?1, "
        "'me', "
        "'r', ?1, 'wav', ?1)",
        {id});
  }
  QString pathOf(const QString& id) { return account.path("root/attachments/" + id + ".wav"); }

  // Assigning to `watching` drops the former subscription, so a second call watches anew.
  void watch() {
    watching = service->watch("r", [this](const RecordingAttachmentSyncSnapshot& next) {
      snapshot = next;
      shown.append(next);
    });
  }
  // On failure it names the copies that were begun, which tells a run that never started from one
  // that got stuck.
  testing::AssertionResult eventually(std::function<bool()> isTrue) {
    if (waitFor(std::move(isTrue))) return testing::AssertionSuccess();
    return testing::AssertionFailure() << "started " << normalizer->started.join(' ').toStdString();
  }
  testing::AssertionResult opens() {
    return eventually([&] { return snapshot.filesReady; });
  }
  QString workingPath(const QString& id) { return resultOf(service->resolveWorkingAudioPath(id, "r")); }

  TestClock clock;
  CrashReports reports;
  AccountDatabase account;
  PodcastFilesRepository files{account.database(), "me"};
  std::shared_ptr<FakeNormalizer> normalizer = std::make_shared<FakeNormalizer>();
  std::shared_ptr<RecordingAttachmentSyncService> service =
      std::make_shared<RecordingAttachmentSyncService>(RecordingAttachmentSyncService::Setup{
          files, std::make_shared<AtomicLocalStorage>(account.path("root"), "attachments"), normalizer,
          clock});
  RecordingAttachmentSyncSnapshot snapshot;
  QList<RecordingAttachmentSyncSnapshot> shown;
  // Declared last and so destroyed first: the listener writes to `snapshot` and `shown`, which
  // have to outlive it.
  Subscription watching;
};

TEST_F(RecordingSync, ARecordingOpensOnceItsAudioIsReady) {
  // The project file "p" is on record but not on the disk, so two of three files are here and no
  // run may begin yet.
  account.run("UPDATE recordings SET orvoproj_file_id = 'p', last_modified = 'x' WHERE id = 'r'");
  addAudio("b", "canonical");
  normalizer->held = true;
  watch();
  ASSERT_TRUE(eventually([&] { return snapshot.totalFileCount == 3; }));
  EXPECT_EQ(snapshot.downloadedFileCount, 2);
  EXPECT_FALSE(snapshot.isNormalizing);
  EXPECT_THROW(workingPath("a"), std::runtime_error);

  writeFileAtomically(account.path("root/attachments/p.bin"), "project");
  resultOf(files.recordFile({"p", "me", "r", PodcastAssetKind::Project, "bin"}, 7));
  ASSERT_TRUE(eventually([&] { return !normalizer->jobs.isEmpty(); }));
  normalizer->frames = {{50, 100}};
  // One look interval, enough for the frames to be read once.
  clock.advance(250ms);
  // "b" needs no copy and counts as done, "a" is at 50 of 100: (1 + 0.5) / 2 = 0.75 of the
  // transcoding part.
  EXPECT_TRUE(eventually([&] { return snapshot.normalizationFraction == 0.2 + 0.75 * 0.8; }));
  EXPECT_FALSE(snapshot.filesReady);
  EXPECT_EQ(snapshot.totalNormalizationCount, 1);
  normalizer->release.set();
  EXPECT_TRUE(opens());
  EXPECT_EQ(snapshot.normalizationFraction, 1);
  EXPECT_EQ(workingPath("a"), pathOf("a") + ".copy");
  EXPECT_EQ(workingPath("b"), pathOf("b"));
  // "b" was scanned but not transcoded, as its content lacks "raw".
  EXPECT_EQ(normalizer->started, QStringList("r_a"));
}

TEST_F(RecordingSync, TheThirdFailureIsFinalUntilSomeoneAsks) {
  normalizer->failures = 3;
  watch();
  // Waits for the report as well: the try has then been settled, not merely begun.
  const auto failsAgain = [&](int times) {
    return eventually(
        [&] { return normalizer->started.size() == times && reports.events.size() == size_t(times); });
  };
  ASSERT_TRUE(failsAgain(1));
  // One millisecond short of the first pause of 2 s. A look in that time must not begin a try.
  clock.advance(1999ms);
  resultOf(service->getSnapshot("r"));
  EXPECT_TRUE(failsAgain(1));
  clock.advance(1ms);
  ASSERT_TRUE(failsAgain(2));
  clock.advance(8s);
  ASSERT_TRUE(failsAgain(3));
  EXPECT_TRUE(eventually([&] { return snapshot.normalizationFailed; }));
  EXPECT_FALSE(snapshot.normalizationStalled || snapshot.normalizationLacksRoom);
  // No timer is left after the third failure, and neither time nor another look brings a fourth
  // try.
  clock.advance(600s);
  resultOf(service->getSnapshot("r"));
  EXPECT_EQ(normalizer->started.size(), 3);
  EXPECT_EQ(reports.events[2].contexts["normalization"]["attempts"], "3");
  EXPECT_TRUE(reports.events[2].contexts["normalization_trace"]["events"].contains("run.fail"));
  // The three failures are used up, so the try that this allows succeeds.
  service->retryNormalization("r");
  EXPECT_TRUE(opens());
}

TEST_F(RecordingSync, AFullDiskIsNamed) {
  normalizer->failures = 3;
  normalizer->failure = "The disk is full. The file can't be written";
  watch();
  for (const auto pause : {2s, 8s}) {
    // The clock may move only once the timer is set. Moved earlier, the pause would count from the
    // later time and not run out.
    ASSERT_TRUE(clock.comesToWait(pause));
    clock.advance(pause);
  }
  EXPECT_TRUE(eventually([&] { return snapshot.normalizationFailed; }));
  EXPECT_TRUE(snapshot.normalizationLacksRoom);
}

TEST_F(RecordingSync, ATimerThatComesEarlyStillBringsTheNextTry) {
  // As the system's timers of some seconds may.
  static struct : TestClock {
    // When 2 s have passed, this shows 1900 ms. A retry that measured the time again on being
    // woken would find it too early and wait for good.
    qint64 elapsed() const override { return TestClock::elapsed() * 95 / 100; }
  } hasty;
  // The service keeps a reference to `hasty`, which is static because the fixture outlives the
  // test's own variables.
  service = std::make_shared<RecordingAttachmentSyncService>(RecordingAttachmentSyncService::Setup{
      files, std::make_shared<AtomicLocalStorage>(account.path("root"), "attachments"), normalizer, hasty});
  normalizer->failures = 1;
  watch();
  ASSERT_TRUE(eventually([&] { return !reports.events.empty(); }));
  hasty.advance(2s);
  EXPECT_TRUE(opens());
}

TEST_F(RecordingSync, AJobThatHangsIsCancelledAndFinal) {
  normalizer->held = true;
  normalizer->obeys = false;  // The engine never answers.
  normalizer->frames = {{1, 100}};
  watch();
  ASSERT_TRUE(eventually([&] { return !normalizer->jobs.isEmpty(); }));
  // The count stays at 1 for longer than a job may stand still.
  clock.advance(91s);
  EXPECT_TRUE(eventually([&] { return snapshot.normalizationFailed; }));
  EXPECT_TRUE(snapshot.normalizationStalled);
  // The one job was cancelled, and just once, though looks go on being due.
  EXPECT_EQ(normalizer->cancelled, normalizer->jobs);
  // A stall isn't tried again, so there is a single report.
  ASSERT_EQ(reports.events.size(), 1);
  EXPECT_EQ(reports.events[0].fingerprint, QStringList({"audio-normalization", "stalled", "transcoding"}));
  normalizer->release.set();  // The engine's late answer is heard by nobody.
}

TEST_F(RecordingSync, OtherAudioOvertakesTheRun) {
  normalizer->held = true;
  watch();
  ASSERT_TRUE(eventually([&] { return normalizer->started.size() == 1; }));
  // A second audio file changes the set that the run was started for, which makes the run
  // outdated.
  writeFileAtomically(pathOf("b"), "raw");
  resultOf(files.addExtraAssets({{"b", "me", "r", PodcastAssetKind::Audio, "wav"}}));
  ASSERT_TRUE(eventually([&] { return normalizer->started.size() == 2; }));
  EXPECT_EQ(normalizer->cancelled, normalizer->jobs.first(1));
  // The second run's job for "a" waits on the fresh `release`. The one for "b" begins afterwards
  // and isn't held any more.
  normalizer->held = false;
  normalizer->release.set();
  EXPECT_TRUE(opens());
  EXPECT_EQ(normalizer->started, QStringList({"r_a", "r_a", "r_b"}));
  // The first job ended with the error "cancelled", but a run that was overtaken reports nothing.
  EXPECT_TRUE(reports.events.empty());
}

TEST_F(RecordingSync, AParkedRecordingIsLeftAloneAndMadeReadyAnewAfterwards) {
  watch();
  ASSERT_TRUE(opens());
  const auto look = [](RecordingSync* test) -> Task<> {
    // The step runs after the reset, so the copies are already deleted.
    EXPECT_EQ(test->normalizer->deleted, QStringList("r"));
    EXPECT_FALSE((co_await test->service->getSnapshot("r")).filesReady);
    // The look just made was refused: still only the first run's copy was begun.
    EXPECT_EQ(test->normalizer->started.size(), 1);
    // The error has to reach the caller, and the recording must be released all the same, which
    // the second run below shows.
    throw std::runtime_error("the removal failed");
  };
  EXPECT_THROW(resultOf(service->withRecordingParked("r", [&] { return look(this); })), std::runtime_error);
  EXPECT_TRUE(eventually([&] { return normalizer->started.size() == 2 && snapshot.filesReady; }));
}

TEST_F(RecordingSync, WhatVanishedIsMadeOrDownloadedAgain) {
  watch();
  ASSERT_TRUE(opens());
  // "a" is raw, so its working path is the copy. The recording itself stays, and only the copy is
  // made again.
  QFile::remove(workingPath("a"));
  EXPECT_THROW(workingPath("a"), std::runtime_error);
  EXPECT_TRUE(eventually([&] { return normalizer->started.size() == 2 && snapshot.filesReady; }));

  // Records the file as synced, since only then is its loss answered with another download.
  resultOf(files.adoptAttachment({"a", "me", "r", PodcastAssetKind::Audio, "wav"},
                                 {.synced = true, .local = true}));
  QFile::remove(pathOf("a"));
  EXPECT_FALSE(resultOf(service->getSnapshot("r")).filesReady);
  // The look has put the row back to state 0, without a local path.
  EXPECT_EQ(account.row("SELECT state, local_uri FROM podcast_attachments"), "0 -");
}

TEST_F(RecordingSync, AfterAWipeNothingBeginsUntilSomeoneWatches) {
  watch();
  ASSERT_TRUE(opens());
  service->forgetAllLocalState();
  EXPECT_FALSE(service->hasWorkingCopy("r", "a"));
  // The files are all still here, but the run is refused and the earlier outcome is gone.
  EXPECT_FALSE(resultOf(service->getSnapshot("r")).filesReady);
  EXPECT_EQ(normalizer->started.size(), 1);
  watch();
  EXPECT_TRUE(eventually([&] { return normalizer->started.size() == 2 && snapshot.filesReady; }));
}

}  // namespace
