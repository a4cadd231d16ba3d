/*
 * Runs the poller against a scripted server and a clock that the tests move by hand. They check
 * how long it waits between requests, which answers end the following and whether that counts as a
 * failure, and that a late answer for an earlier recording is ignored.
 */
#include "app/state/recording/upload_status_poller.h"

#include <gtest/gtest.h>

#include "testing/crash_reports.h"
#include "testing/http_script.h"
#include "testing/print_text.h"
#include "testing/test_clock.h"
#include "testing/wait_for.h"

using namespace std::chrono_literals;

namespace {

/// An answer of the upload service about a job that is so many hours old.
ScriptedAnswer upload(const char* status, int parts = 1, std::optional<int> hours = 0) {
  // Without `hours` the job has no creation time. The age counts back from where a new TestClock
  // starts, not from the fixture's clock, which earlier cases have moved on; 11 and 13 hours leave
  // room around the limit of 12.
  Json job = {{"jobId", "r"},
              {"upload", {{"status", status}, {"partsCompleted", parts}, {"uploadId", "u"}, {"s3Key", "k"}}}};
  if (hours) job["createdAt"] = TestClock().now().addSecs(-3600 * *hours).toString(Qt::ISODate);
  return {.body = toJsonText(job)};
}
// The first two count as misses, the third doesn't.
const ScriptedAnswer kUnknown{.status = 404}, kNoUpload{.body = R"({"jobId": "r"})"}, kBroken{.status = 500};

struct UploadStatus : testing::Test {
  TestClock clock;
  HttpScript server;
  CrashReports reports;
  BackendMaintenance maintenance{clock};
  bool isUploadingHere = false;
  QStringList failed;
  UploadStatusPoller poller{OrvoApiService({.address = [this] { return server.url(); },
                                            .token = []() -> Task<QString> { co_return "token"; },
                                            .clock = clock}),
                            maintenance, clock, [this](const QString&) { return isUploadingHere; },
                            [this](const QString& id) { failed << id; }};

  qsizetype asked() { return server.requests("GET /jobs/r").size(); }
  // Moves the clock by a second per look, so the waits pass without being sat out.
  bool ends() {
    return waitFor([&] {
      clock.advance(1s);
      return poller.followed().isEmpty();
    });
  }
};

}  // namespace

TEST_F(UploadStatus, IsAskedForLessOftenWhileNothingChanges) {
  server.on("GET /jobs/r", upload("IN_PROGRESS"));
  poller.follow("r");
  // The first answer is news and keeps the wait at 2 seconds; the same answer then leads to 4, 8,
  // 10 and 10.
  for (const auto wait : {2s, 2s, 4s, 8s, 10s, 10s, 2s}) {
    ASSERT_TRUE(clock.comesToWait(wait)) << asked();
    // Five answers are in, so the sixth reports a second part, and the wait falls back to 2
    // seconds.
    if (asked() == 5) server.on("GET /jobs/r", upload("IN_PROGRESS", 2));
    clock.advance(wait);
  }
}

TEST_F(UploadStatus, EndsWithTheUploadOrWhenNobodySendsItAnyMore) {
  // `here` stands for a file that this program sends, `fails` for an expected call of the
  // callback. In "known in between" two misses are wiped out by an upload, so the one after it is
  // the first again. Four errors in "unreachable for long" show that they don't add up to giving
  // up.
  const struct {
    const char* what;
    QList<ScriptedAnswer> answers;
    bool here = false, fails = false;
  } cases[] = {
      {"unknown", {kUnknown, kUnknown, kUnknown}},
      {"without upload", {kNoUpload, kUnknown, kNoUpload}},
      {"known in between", {kUnknown, kUnknown, upload("IN_PROGRESS"), kNoUpload, upload("COMPLETED")}},
      {"unreachable for long", {kBroken, kBroken, kBroken, kBroken, upload("COMPLETED")}},
      {"broken off", {upload("ABORTED")}, true, true},
      {"slow", {upload("IN_PROGRESS", 1, 11), upload("COMPLETED")}},
      {"abandoned", {upload("IN_PROGRESS", 1, 13)}, false, true},
      {"sent from here", {upload("IN_PROGRESS", 1, 13), upload("COMPLETED")}, true},
      {"of unknown age", {upload("IN_PROGRESS", 1, {}), upload("COMPLETED")}},
      {"only to be put together", {upload("AWAITING_COMPLETE", 1, 13), upload("COMPLETED")}},
  };
  for (const auto& given : cases) {
    SCOPED_TRACE(given.what);
    // The server's requests add up over the cases, so each case counts from here.
    const qsizetype before = asked();
    for (const ScriptedAnswer& answer : given.answers) server.once("GET /jobs/r", answer);
    isUploadingHere = given.here;
    failed.clear();
    poller.follow("r");
    EXPECT_TRUE(ends());
    // As many requests as answers: it neither stops early nor asks once more after the last.
    EXPECT_EQ(asked() - before, given.answers.size());
    EXPECT_EQ(failed, given.fails ? QStringList("r") : QStringList());
  }
  // Only the abandoned upload is aborted and reported; the one that the service calls aborted
  // already needs neither. The request isn't awaited by the poller, hence the wait.
  EXPECT_TRUE(waitFor([&] { return server.requests("POST /jobs/r/abort").size() == 1; }));
  EXPECT_EQ(reports.events.size(), 1u);
}

TEST_F(UploadStatus, AnAnswerForAnEarlierRecordingChangesNothing) {
  ScriptedAnswer late = upload("ABORTED"), later = upload("IN_PROGRESS");
  // With these delays the answer for "r" comes after "s" is followed, but before the answer for
  // "s".
  late.delay = 50;
  later.delay = 100;
  server.on("GET /jobs/r", late);
  server.on("GET /jobs/s", later);
  poller.follow("r");
  clock.advance(2s);
  poller.follow("s");
  clock.advance(2s);
  // This wait follows the first answer for "s". Had the aborted one for "r" counted, the following
  // would have stopped and `failed` would hold an id.
  EXPECT_TRUE(clock.comesToWait(2s));
  EXPECT_EQ(poller.followed(), "s");
  EXPECT_TRUE(failed.isEmpty());
  // The next turn finds maintenance and stops before it asks, so "s" stays at one request.
  maintenance.enter();
  EXPECT_TRUE(ends());
  EXPECT_EQ(server.requests("GET /jobs/s").size(), 1);
}
