/*
 * Turns a failed upload into a crash event that groups with others of its kind.
 * UploadFailureDetails::of sorts the exception into a category and collects status, endpoint and
 * request ID. reportUploadFailure builds fingerprint, tags and contexts from these and from the
 * caller's context, then sends an exception, or a message if there is none.
 */
#include "app/attachments/transfers/upload_failure_report.h"

#include "app/attachments/transfers/upload_failures.h"
#include "core/waiting/wait.h"

namespace {

std::optional<QString> requestIdOf(const HttpResponse& response) {
  // The first header with a value wins, so the gateway's ID goes before that of the store.
  for (const char* name : {"apigw-requestid", "x-amzn-requestid", "x-amz-request-id"})
    if (const QByteArray value = response.headers.value(name); !value.isEmpty())
      return QString::fromLatin1(value);
  return std::nullopt;
}

}  // namespace

// The pointer must not be null, as rethrowing a null one is undefined. reportUploadFailure checks
// this first.
UploadFailureDetails UploadFailureDetails::of(std::exception_ptr error) {
  const QString network = QStringLiteral("network");
  try {
    std::rethrow_exception(error);
  } catch (const HttpFailure& failure) {
    UploadFailureDetails details{.category = network};
    if (failure.kind == HttpFailure::LocalFile) details.category = QStringLiteral("other");
    // A status outweighs the kind of failure: 403 gives "rejected" and 503 gives "server", while 0
    // leaves the category chosen above.
    if (failure.status > 0) {
      details.category = failure.status < 500 ? QStringLiteral("rejected") : QStringLiteral("server");
      details.httpStatus = failure.status;
    }
    // The handler also catches this derived type, which alone knows the endpoint and perhaps the
    // response.
    if (const auto* request = dynamic_cast<const UploadRequestFailure*>(&failure)) {
      details.endpoint = request->endpoint;
      if (request->response) details.requestId = requestIdOf(*request->response);
    }
    return details;
  } catch (const AuthHeadersUnavailable&) {
    return {.category = QStringLiteral("auth")};
  } catch (const TransferStalledException&) {
    return {.category = network};
  } catch (const TimedOut&) {
    return {.category = network};
  } catch (const Cancelled&) {
    return {.category = network};
  } catch (...) {
    return {.category = QStringLiteral("other")};
  }
}

void reportUploadFailure(const QString& stage, UploadFailureContext context) {
  CrashEvent event{.fingerprint = {QStringLiteral("upload"), stage},
                   .tags = {{"subsystem", "upload"}, {"upload.stage", stage}},
                   .contexts = {{"upload", {{"stage", stage}}}}};
  if (context.error) {
    const auto details = UploadFailureDetails::of(context.error);
    if (details.category == QLatin1String("network") || details.category == QLatin1String("auth"))
      event.level = ReportLevel::Warning;
    // The order of appending is part of the grouping: a 503 from the store in stage "transfer"
    // gives upload, transfer, server, s3. Changing it would split existing groups.
    event.fingerprint.append(details.category);
    event.tags["upload.category"] = details.category;
    if (details.httpStatus) event.tags["upload.http_status"] = QString::number(*details.httpStatus);
    if (details.requestId) event.tags["upload.request_id"] = *details.requestId;
    if (details.endpoint) {
      event.fingerprint.append(*details.endpoint);
      event.tags["upload.endpoint"] = *details.endpoint;
    }
  }
  // Comes after the category, so a level given by the caller prevails.
  if (context.level) event.level = *context.level;
  if (!context.extension.isEmpty()) event.tags["upload.ext"] = context.extension;
  auto& more = event.contexts["upload"];
  if (context.fileSizeBytes) more["fileSizeBytes"] = QString::number(*context.fileSizeBytes);
  if (context.recordingId) more["recordingId"] = *context.recordingId;

  CrashReporter& reporter = CrashReporter::instance();
  if (!context.error) {
    // Copied first, because the event is moved in the same call and the order in which arguments
    // are evaluated isn't fixed.
    const ReportLevel level = event.level;
    reporter.captureMessage(QStringLiteral("Upload failed: ") + stage, level, std::move(event));
    return;
  }
  // Rethrown to get at the exception object itself, which the reporter takes by reference.
  try {
    std::rethrow_exception(context.error);
  } catch (const std::exception& error) {
    reporter.captureException(error, std::move(event));
  }
}
