/*
 * Drives a LocalCrashReporter against a temporary folder and reads back the JSON files it leaves.
 * Each test captures something, waits for flush() and only then looks, because the files are
 * written on another thread. The last test adds a scripted HTTP server to see which files leave
 * the folder after an answer.
 */
#include "core/reports/crash_reporter.h"

#include <gtest/gtest.h>

#include <QDir>

#include "core/files/files.h"
#include "core/reports/local_crash_reporter.h"
#include "core/values/json.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

// Sorted by name, which starts with the capture time, so index 0 is the oldest report.
QList<Json> reports(const QString& folder) {
  QList<Json> result;
  for (const QString& name : QDir(folder).entryList(QDir::Files, QDir::Name))
    result.append(parseJson(readFile(folder + "/" + name)));
  return result;
}

}  // namespace

TEST(CrashReporter, KeepsReportsWithUserTagsAndWhatTheFilterMadeOfThem) {
  TemporaryFolder folder;
  auto reporter = std::make_shared<LocalCrashReporter>(
      LocalCrashReporterOptions{.folder = folder.path("reports"),
                                .environment = "dev",
                                .beforeSend = [](CrashEvent event) -> std::optional<CrashEvent> {
                                  // Returning nothing drops the event, so only two of the three
                                  // captures below get a file.
                                  if (event.message == "benign") return {};
                                  event.message.replace("secret", "~");
                                  return event;
                                }});
  reporter->setUser("auth0|7");
  reporter->setTag("build", "12");
  reporter->captureMessage("benign");
  reporter->captureMessage("a secret", ReportLevel::Warning,
                           {.fingerprint = {"x"}, .tags = {{"stage", "1"}}});
  // Clears the user before the second kept report, which must then have no user at all.
  reporter->setUser({});
  reporter->captureException(std::runtime_error("broke"));
  resultOf(reporter->flush());
  const auto kept = reports(folder.path("reports"));
  ASSERT_EQ(kept.size(), 2);
  EXPECT_EQ(kept[0]["message"], "a ~");
  EXPECT_EQ(kept[0]["user"]["id"], "auth0|7");
  // The reporter's tag and the event's own tag are merged.
  EXPECT_EQ(kept[0]["tags"], Json({{"build", "12"}, {"stage", "1"}}));
  EXPECT_EQ(kept[0]["fingerprint"], Json({"x"}));
  EXPECT_EQ(kept[1]["exceptions"], Json({"broke"}));
  EXPECT_FALSE(kept[1].contains("user"));
}

TEST(CrashReporter, ReportsASpanWithItsPartsOnceFinished) {
  TemporaryFolder folder;
  auto reporter = std::make_shared<LocalCrashReporter>(
      LocalCrashReporterOptions{.folder = folder.path(),
                                .tracesSampleRate = 0,
                                .beforeSend = [](CrashEvent event) -> std::optional<CrashEvent> {
                                  event.message.replace("/home/ann", "~");
                                  return event;
                                }});
  // `always` is true, so the span is reported in spite of the rate of 0.
  ReportSpan quit = reporter->startSpan("app.quit", "app.lifecycle", true);
  quit.setTag("quit.route", "windowClose");
  ReportSpan stage = quit.child("quit.flush_saves");
  stage.fail(std::runtime_error("no disk at /home/ann"));
  quit.finish();
  // The second call must not write a second file; the size check below would see it.
  quit.finish();
  reporter->startSpan("not sampled", "task").finish();
  resultOf(reporter->flush());
  const auto kept = reports(folder.path());
  // The child sits inside the quit span's file, and the unsampled span leaves none.
  ASSERT_EQ(kept.size(), 1);
  EXPECT_EQ(kept[0]["tags"]["quit.route"], "windowClose");
  EXPECT_EQ(kept[0]["children"][0]["status"], "internal_error");
  EXPECT_EQ(kept[0]["children"][0]["error"], "no disk at ~");
}

TEST(CrashReporter, SendsWithAProjectKeyAndKeepsWhatWasNotTaken) {
  TemporaryFolder folder;
  HttpScript server;
  // The first request is refused and later ones are taken, so the report must outlive the first
  // flush() and vanish with the second.
  server.once("POST /api/42/reports", {.status = 503});
  server.on("POST /api/42/reports", {});
  QUrl key = server.url("/42");
  key.setUserName("publickey");
  auto reporter = std::make_shared<LocalCrashReporter>(
      LocalCrashReporterOptions{.folder = folder.path(), .projectKey = key});
  reporter->captureMessage("one");
  resultOf(reporter->flush());
  EXPECT_EQ(reports(folder.path()).size(), 1);
  resultOf(reporter->flush());
  EXPECT_EQ(reports(folder.path()).size(), 0);
  EXPECT_EQ(server.requests().back().headers["x-report-key"], "publickey");
}
