/*
 * Checks which crash events come out of failed uploads and downloads: their level, fingerprint,
 * tags and contexts. CrashReports collects the events, and the tests read them back by position,
 * so the order of the reports matters. Two tests walk through tables that pair an exception with
 * the expected grouping and level. The third checks that repeated download failures don't flood
 * the reports.
 */
#include <gtest/gtest.h>

#include "app/attachments/transfers/download_failure_reporter.h"
#include "app/attachments/transfers/unexpected_file_size.h"
#include "app/attachments/transfers/upload_failure_report.h"
#include "app/attachments/transfers/upload_failures.h"
#include "core/files/files.h"
#include "testing/crash_reports.h"

TEST(UploadFailureReport, TellsWhoseFaultItWas) {
  const HttpFailure offline(HttpFailure::Unreachable, "offline");
  const HttpResponse broken{.status = 503, .headers = {{"x-amz-request-id", "id7"}}};
  const HttpResponse refused{.status = 403};
  // Trouble with the network or the sign-in is a warning, while an answer from a server is an
  // error, whether it is 403 or 503. The fingerprint ends with the endpoint where the exception
  // carries one. The last case has no exception, hence no category.
  const struct {
    std::exception_ptr error;
    ReportLevel level;
    QStringList fingerprint;
  } cases[] = {
      {std::make_exception_ptr(UploadRequestFailure("text", "s3", broken)),
       ReportLevel::Error,
       {"upload", "transfer", "server", "s3"}},
      {std::make_exception_ptr(UploadRequestFailure("text", "jobs:complete", refused)),
       ReportLevel::Error,
       {"upload", "transfer", "rejected", "jobs:complete"}},
      {std::make_exception_ptr(UploadRequestFailure(offline, "presign:upload")),
       ReportLevel::Warning,
       {"upload", "transfer", "network", "presign:upload"}},
      {std::make_exception_ptr(AuthHeadersUnavailable()),
       ReportLevel::Warning,
       {"upload", "transfer", "auth"}},
      {std::make_exception_ptr(TransferStalledException()),
       ReportLevel::Warning,
       {"upload", "transfer", "network"}},
      {std::make_exception_ptr(std::runtime_error("?")), ReportLevel::Error, {"upload", "transfer", "other"}},
      {{}, ReportLevel::Error, {"upload", "transfer"}},
  };
  CrashReports reports;
  for (const auto& [error, level, fingerprint] : cases) {
    reportUploadFailure("transfer", {.error = error, .extension = "wav", .recordingId = "r"});
    // Each case adds one event, so the last event belongs to the case at hand.
    EXPECT_EQ(reports.events.back().fingerprint, fingerprint);
    EXPECT_EQ(reports.events.back().level, level) << fingerprint.join(' ').toStdString();
  }
  // The last event comes from the case without an exception, the one that is sent as a message.
  // Moving that case within the table would break this check.
  EXPECT_EQ(reports.events.back().message, "Upload failed: transfer");
  // The first event is the 503 with a response, from which both the status and the request ID are
  // taken.
  EXPECT_EQ(reports.events[0].tags.at("upload.http_status"), "503");
  EXPECT_EQ(reports.events[0].tags.at("upload.request_id"), "id7");
  EXPECT_EQ(reports.events[0].contexts.at("upload").at("recordingId"), "r");
}

// Seven reports leave four events: the deferred one gives none, three equal timeouts give one, and
// the refusal, the other file and the other reporter give one each.
TEST(DownloadFailureReporter, ReportsEachFileOnceForEachKindOfFailure) {
  const auto timeout = std::make_exception_ptr(HttpFailure(HttpFailure::TimedOut, "late"));
  const auto refused = std::make_exception_ptr(HttpFailure(
      HttpFailure::Status, "GET https://store/a?signature=s3cret, 403 from https://store/b", 403));
  CrashReports reports;
  DownloadFailureReporter podcast("podcast");
  // A download that is merely put off by its back-off isn't a failure. If it were reported, it
  // would take the first place below.
  podcast.report("a", std::make_exception_ptr(UploadBackoffDeferred("a", std::chrono::seconds(9))));
  for (int i = 0; i < 3; i++) podcast.report("a", timeout, {{"kind", "audio"}});
  // The same file again, but another kind of failure, so it counts anew.
  podcast.report("a", refused);
  podcast.report("b", timeout);
  // What was already reported is not shared with this reporter, so the same file and failure give
  // another event.
  DownloadFailureReporter("multitrack").report("a", timeout);

  ASSERT_EQ(reports.events.size(), 4);
  const CrashEvent& first = reports.events[0];
  EXPECT_EQ(first.level, ReportLevel::Warning);
  EXPECT_EQ(first.fingerprint, QStringList({"attachment-download", "podcast", "timeout"}));
  EXPECT_EQ(first.contexts.at("download"), (std::map<QString, QString>{{"fileId", "a"}, {"kind", "audio"}}));
  EXPECT_EQ(reports.events[1].level, ReportLevel::Error);
  EXPECT_EQ(reports.events[1].tags.at("download.category"), "http-403");
  // The query of an address is cut from the text, because a signature in it grants access. The
  // rest of the message stays, including the second address.
  EXPECT_EQ(reports.events[1].exceptions,
            QStringList("HttpFailure: GET https://store/a?…, 403 from https://store/b"));
}

TEST(DownloadFailureReporter, TellsPassingTroubleFromFaults) {
  const HttpFailure offline(HttpFailure::Unreachable, "offline");
  // The same lost connection has two categories: bare it is "network", and wrapped with a presign
  // endpoint it is "service-connection". A full disk is a warning, but denied access to a file is
  // an error. A download error has the category "connection" without a status and "http-404" with
  // 404.
  const struct {
    std::exception_ptr error;
    const char* category;
    ReportLevel level;
  } cases[] = {
      {std::make_exception_ptr(FileError("no room", ENOSPC)), "disk-full", ReportLevel::Warning},
      {std::make_exception_ptr(FileError("no access", EACCES)), "file-system", ReportLevel::Error},
      {std::make_exception_ptr(offline), "network", ReportLevel::Warning},
      {std::make_exception_ptr(UploadRequestFailure(offline, "presign:download")), "service-connection",
       ReportLevel::Warning},
      {std::make_exception_ptr(AttachmentDownloadError()), "connection", ReportLevel::Warning},
      {std::make_exception_ptr(AttachmentDownloadError(404)), "http-404", ReportLevel::Error},
      {std::make_exception_ptr(UnexpectedFileSize("too short")), "format", ReportLevel::Error},
  };
  CrashReports reports;
  for (const auto& [error, category, level] : cases) {
    // A new reporter for each case keeps it independent of what earlier cases reported for file
    // "a".
    DownloadFailureReporter("podcast").report("a", error);
    EXPECT_EQ(reports.events.back().tags.at("download.category"), category);
    EXPECT_EQ(reports.events.back().level, level) << category;
  }
}
