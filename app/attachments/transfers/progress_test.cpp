/*
 * Drives the speed measure and the upload and download trackers with made-up byte counts and a
 * clock moved by hand, so each expected number can be worked out on paper. The tests feed a
 * tracker, move the clock where time matters, and then compare what a watcher was told with what
 * progressOf gives at that moment. The two can differ, because watchers are told at a limited pace
 * and a finished download group is cleared.
 */
#include <gtest/gtest.h>

#include "app/attachments/transfers/download_tracker.h"
#include "app/attachments/transfers/upload_progress_tracker.h"
#include "testing/test_clock.h"

using std::chrono::milliseconds;

// Both additions count for the first speed: 60'000 + 40'000 bytes in 100 ms make 1'000'000 a
// second. The speed then doubles, and 29 more samples must bring the result within 1000 of it.
TEST(TransferRate, SettlesAtTheSpeedOfTheBytes) {
  TransferRate rate;
  rate.sample(0);
  rate.add(60'000);
  rate.sample(40);  // too soon: the next one counts from the first
  EXPECT_FALSE(rate.bytesPerSecond());
  rate.add(40'000);
  rate.sample(100);
  EXPECT_EQ(rate.bytesPerSecond(), 1'000'000);
  for (int i = 2; i <= 30; i++) {
    rate.add(200'000);
    rate.sample(i * 100);
  }
  EXPECT_NEAR(*rate.bytesPerSecond(), 2'000'000, 1000);
}

TEST(UploadProgressTracker, TellsAtMostFourTimesASecondAndNeverGoesBack) {
  TestClock clock;
  UploadProgressTracker tracker(clock);
  QList<UploadBytes> told;
  const auto listening = tracker.watch("r", [&](const auto& upload) {
    if (upload) told.append(*upload);
  });
  // Ten reports in one second may lead to four calls, so a watcher can't count on seeing every
  // value.
  for (int i = 0; i <= 9; i++) {
    tracker.report("r", i * 100, 1000);
    clock.advance(milliseconds(100));
  }
  EXPECT_EQ(told.size(), 4);
  tracker.report("r", 50, 1000);  // a new attempt
  EXPECT_EQ(tracker.progressOf("r")->sentBytes, 900);

  clock.advance(std::chrono::seconds(3));
  EXPECT_EQ(told.last(), (UploadBytes{900, 1000}));  // it stands still
  // The clock does not move here: the last bytes have to be told at once.
  tracker.report("r", 1000, 1000);
  EXPECT_EQ(told.last(), (UploadBytes{1000, 1000}));
  tracker.finish("r");
  EXPECT_FALSE(tracker.progressOf("r"));
  // A total of zero gives 0 instead of a division by zero, and more bytes than the total still
  // give 1.
  EXPECT_EQ((UploadBytes{0, 0}.fraction()), 0);
  EXPECT_EQ((UploadBytes{150, 100}.fraction()), 1);
}

// The order of the members matters: watchByTag calls back at once, so told must exist before
// listening, and the clock before the tracker that uses it.
struct Downloads : testing::Test {
  TestClock clock;
  DownloadTracker tracker{clock};
  QList<DownloadGroupProgress> told;
  Subscription listening =
      tracker.watchByTag("r", [this](const DownloadGroupProgress& progress) { told.append(progress); });
};

TEST_F(Downloads, AddUpPerTag) {
  EXPECT_EQ(told, QList<DownloadGroupProgress>{{}});
  // The repeated "a" counts once, which leaves two expected files.
  tracker.expect({"a", "b", "a"}, "r");
  EXPECT_EQ(told.size(), 2);
  const auto a = tracker.start("a", "r", 1000);
  a->update(500);
  // The average runs over the expected files, also those not started: (0.5 + 0) / 2 = 0.25.
  EXPECT_EQ(tracker.progressOf("r"), (DownloadGroupProgress{.expectedFiles = 2,
                                                            .activeFiles = 1,
                                                            .bytesDownloaded = 500,
                                                            .bytesTotal = 1000,
                                                            .averageFraction = 0.25}));
  EXPECT_FALSE(tracker.progressOf("r").fraction());
  // The size of b comes only with its first update. From then on the fraction is (500 + 1500) /
  // (1000 + 3000) = 0.5.
  const auto b = tracker.start("b", "r");
  b->update(1500, 3000);
  EXPECT_EQ(tracker.progressOf("r").fraction(), 0.5);

  // A failed file loses its 500 bytes but keeps its 1000 in the total, so the total stays at 4000.
  a->fail();
  EXPECT_EQ(tracker.progressOf("r").bytesDownloaded, 1500);
  EXPECT_EQ(tracker.progressOf("r").bytesTotal, 4000);
  const auto again = tracker.start("a", "r");
  a->update(900);
  b->complete();
  again->complete();
  EXPECT_EQ(told.last().completedFiles, 2);
  EXPECT_EQ(told.last().fraction(), 1);
  EXPECT_FALSE(told.last().bytesPerSecond);
  EXPECT_EQ(tracker.progressOf("r"), DownloadGroupProgress{});  // for whoever comes now, nothing runs

  // A start without expect counts as an expected file, and the finished round before it is not
  // added.
  tracker.start("b", "r");
  EXPECT_EQ(told.last().expectedFiles, 1);
  tracker.forgetTag("r");
  EXPECT_EQ(told.last(), DownloadGroupProgress{});
}

TEST_F(Downloads, AnEarlierStartOfTheSameFileChangesNothing) {
  const auto old = tracker.start("a", "r", 1000);
  const auto now = tracker.start("a", "r");
  old->update(700);
  old->complete();
  EXPECT_EQ(tracker.progressOf("r").bytesDownloaded, 0);
  EXPECT_EQ(tracker.progressOf("r").activeFiles, 1);
}

TEST_F(Downloads, TellTenTimesASecondAndNothingWithoutNews) {
  const auto a = tracker.start("a", "r", 1'000'000);
  // Drops what the start itself told, so that only the updates are counted: 200 of them, 5 ms
  // apart, 1000 bytes each, which is 200'000 bytes a second.
  told.clear();
  for (int i = 1; i <= 200; i++) {
    a->update(i * 1000);
    clock.advance(milliseconds(5));
  }
  EXPECT_EQ(told.size(), 10);
  EXPECT_NEAR(*told.last().bytesPerSecond, 200'000, 10'000);
  clock.advance(milliseconds(1000));
  EXPECT_LE(told.size(), 11);
}

TEST_F(Downloads, HaveNoSpeedWhileNothingComes) {
  const auto a = tracker.start("a", "r", 1'000'000);
  const auto comes = [&](const std::shared_ptr<DownloadHandle>& file) {
    for (int i = 1; i <= 4; i++) {
      file->update(i * 1000);
      clock.advance(milliseconds(100));
    }
    return told.last().bytesPerSecond.has_value();
  };
  ASSERT_TRUE(comes(a));
  clock.advance(std::chrono::seconds(3));
  EXPECT_FALSE(told.last().bytesPerSecond) << "it stands still";
  EXPECT_EQ(told.last().bytesDownloaded, 4000);
  a->fail();
  const auto again = tracker.start("a", "r");
  ASSERT_TRUE(comes(again));
  again->fail();
  EXPECT_FALSE(told.last().bytesPerSecond) << "it waits for the network";
  // With b still expected, the end of a does not end the group, so the speed has to go by itself.
  tracker.expect({"b"}, "r");
  const auto whole = tracker.start("a", "r");
  ASSERT_TRUE(comes(whole));
  whole->complete();
  clock.advance(std::chrono::seconds(3));
  EXPECT_FALSE(told.last().bytesPerSecond) << "the next one waits for the network";
}

// After dispose, late calls from handles and expect are ignored, but a new start is an error.
TEST_F(Downloads, EndWithTheTracker) {
  const auto a = tracker.start("a", "r");
  tracker.dispose();
  a->update(5);
  a->complete();
  tracker.expect({"b"}, "r");
  EXPECT_THROW(tracker.start("a", "r"), std::logic_error);
  EXPECT_EQ(tracker.progressOf("r"), DownloadGroupProgress{});
}
