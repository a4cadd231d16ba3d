/*
 * Checks the registry's waits and the functions that sort failures, on a test clock moved by hand,
 * so nothing sleeps. The random source is replaced where exact waits are compared; the other tests
 * ask just whether a file may be tried. The answer helper builds the failures that carry an HTTP
 * response.
 */
#include "app/attachments/upload_backoff_registry.h"

#include <gtest/gtest.h>

#include "core/files/files.h"
#include "core/waiting/wait.h"
#include "testing/test_clock.h"

using namespace std::chrono_literals;

namespace {

// An empty retryAfter leaves the header out, so answer(503) stands for a reply without a hint.
std::exception_ptr answer(int status, const QByteArray& retryAfter = {}, const QByteArray& body = {}) {
  HttpResponse response{.status = status, .body = body};
  if (!retryAfter.isEmpty()) response.headers.insert("retry-after", retryAfter);
  return std::make_exception_ptr(UploadRequestFailure("refused", "s3", response));
}

TEST(UploadBackoff, EachFailureDoublesTheWaitUpToTenMinutes) {
  TestClock clock;
  double chance = 0;
  const auto registry = std::make_shared<UploadBackoffRegistry>(clock, [&] { return chance; });
  for (const auto wait : {10s, 20s, 40s, 80s, 160s, 320s, 600s, 600s})
    EXPECT_EQ(registry->recordFailure("a"), wait);
  // Many more failures show that the wait stays capped however high the count gets. With the 8
  // above and the 1 below they make the 109 expected further down.
  for (int i = 0; i < 100; i++) registry->recordFailure("a");
  // The largest chance adds the full 20 % on top of the cap: 600 s * 1.2 = 720 s.
  chance = 1;
  EXPECT_EQ(registry->recordFailure("a"), 720s);
  EXPECT_TRUE(registry->shouldAttempt("b"));
  // One millisecond short still waits; the file is free at the exact moment.
  clock.advance(720s - 1ms);
  EXPECT_THROW(registry->throwIfWaiting("a"), UploadBackoffDeferred);
  clock.advance(1ms);
  EXPECT_TRUE(registry->shouldAttempt("a"));
  EXPECT_EQ(registry->attemptsFor("a"), 109);
  registry->recordSuccess("a");
  EXPECT_EQ(registry->attemptsFor("a"), 0);
}

TEST(UploadBackoff, TheServiceMayAskForALongerWait) {
  // Two minutes before 08:49:37, the time that the three date forms below share; hence their 120
  // s.
  const QDateTime now = QDateTime::fromString("1994-11-06T08:47:37Z", Qt::ISODate);
  const std::vector<std::pair<std::exception_ptr, std::optional<std::chrono::milliseconds>>> cases = {
      {answer(503, "120"), 120s},
      {answer(429, " 7200 "), 3600s},
      {answer(429, "99999999999999999"), 3600s},
      {answer(503, "-5"), 0s},
      {answer(503, "Sun, 06 Nov 1994 08:49:37 GMT"), 120s},
      {answer(503, "Sunday, 06-Nov-94 08:49:37 GMT"), 120s},
      {answer(503, "Sun Nov  6 08:49:37 1994"), 120s},
      {answer(503, "Sun, 06 Nov 1994 08:00:00 GMT"), 0s},
      {answer(503, "soon"), std::nullopt},
      {answer(503), std::nullopt},
      {answer(500, "120"), std::nullopt},
      {std::make_exception_ptr(TimedOut()), std::nullopt},
  };
  for (size_t i = 0; i < cases.size(); i++) EXPECT_EQ(retryAfter(cases[i].first, now), cases[i].second) << i;

  TestClock clock;
  // The year 26 has to be read as 2026: 1926 would be long past and give 0 s.
  EXPECT_EQ(retryAfter(answer(503, "Thursday, 05-Mar-26 12:02:00 GMT"), clock.now()), 120s);
  const auto registry = std::make_shared<UploadBackoffRegistry>(clock, [] { return 0.0; });
  registry->deferAfter("a", answer(503, "120"));
  EXPECT_EQ(registry->remainingDelay("a"), 120s);
  // 2 s is below the first wait of 10 s, so the hint has no effect.
  registry->deferAfter("b", answer(503, "2"));
  EXPECT_EQ(registry->remainingDelay("b"), 10s);
}

TEST(UploadBackoff, OnlyTroubleOnTheWayMakesAFileWait) {
  TestClock clock;
  const auto registry = std::make_shared<UploadBackoffRegistry>(clock);
  registry->deferAfter("a", std::make_exception_ptr(std::runtime_error("no number")));
  EXPECT_TRUE(registry->shouldAttempt("a"));
  for (const auto& trouble :
       {std::make_exception_ptr(TimedOut()), std::make_exception_ptr(FileError("unreadable")), answer(401)}) {
    registry->deferAfter("a", trouble);
    EXPECT_FALSE(registry->shouldAttempt("a"));
    // Without this the next failure would find the file waiting already and prove nothing.
    registry->clear();
  }
}

TEST(UploadBackoff, SomeUploadsCanNeverSucceed) {
  const QString none;
  EXPECT_EQ(terminalUploadReason(std::make_exception_ptr(FileTooLargeException("a", 2, 1))), "too_large");
  EXPECT_EQ(terminalUploadReason(answer(400, {}, "<Code>EntityTooLarge</Code>")), "too_large");
  for (int status : {400, 413, 415, 422})
    EXPECT_EQ(terminalUploadReason(answer(status)), "rejected") << status;
  for (int status : {401, 403, 404, 429, 500})
    EXPECT_EQ(terminalUploadReason(answer(status)), std::nullopt) << status;
}

TEST(UploadBackoff, EveryWaitEndsWhenTheNetworkIsBack) {
  TestClock clock;
  const auto registry = std::make_shared<UploadBackoffRegistry>(clock);
  SyncStatusHolder status;
  const auto subscription = registry->clearOnReconnect(status);
  status.update([](SyncStatus& next) { next.connected = true; });
  registry->recordFailure("a");
  // Another change while connected must not count as a reconnection; the wait ends at the step
  // from unconnected to connected.
  status.update([](SyncStatus& next) { next.uploading = true; });
  EXPECT_FALSE(registry->shouldAttempt("a"));
  status.update([](SyncStatus& next) { next.connected = false; });
  EXPECT_FALSE(registry->shouldAttempt("a"));
  status.update([](SyncStatus& next) { next.connected = true; });
  EXPECT_TRUE(registry->shouldAttempt("a"));
}

}  // namespace
