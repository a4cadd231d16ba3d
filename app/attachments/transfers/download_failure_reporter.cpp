/*
 * Sorts the exception of a failed download into a short category and passes it to the crash
 * reporter, once for each pair of file and category. report() rethrows the exception to get at its
 * type, asks downloadFailureCategory for the category and looks the pair up in reported_. What is
 * new goes out wrapped in an AttachmentDownloadFailure, with the category deciding level,
 * fingerprint and tags.
 */
#include "app/attachments/transfers/download_failure_reporter.h"

#include <QRegularExpression>

#include "app/attachments/transfers/unexpected_file_size.h"
#include "app/attachments/transfers/upload_failures.h"
#include "core/files/files.h"
#include "core/reports/crash_reporter.h"
#include "core/values/json.h"
#include "core/values/type_name.h"
#include "core/waiting/wait.h"

namespace {

/// Addresses lose what stands behind their path: it opens the file to whoever reads it.
QString withoutQueries(QString text) {
  static const QRegularExpression query(QStringLiteral(R"((https?://[^\s?]+)\?[^\s,]*)"));
  return text.replace(query, QStringLiteral("\\1?…"));
}

/// What all failed downloads are to the crash-report service.
struct AttachmentDownloadFailure : std::runtime_error {
  explicit AttachmentDownloadFailure(const std::exception& error)
      : std::runtime_error(
            (typeNameOf(error) + ": " + withoutQueries(QString::fromUtf8(error.what()))).toStdString()) {}
};

bool isTransient(const QString& category) {
  // These names have to match those that downloadFailureCategory returns. Categories made from an
  // HTTP status, like "http-503", aren't among them and are sent as errors.
  static const QSet<QString> transient = {"network",   "timeout",         "connection",
                                          "disk-full", "service-timeout", "service-connection"};
  return transient.contains(category);
}

}  // namespace

QString downloadFailureCategory(std::exception_ptr error) {
  try {
    // The pointer must hold an exception, as rethrowing a null one is undefined.
    std::rethrow_exception(error);
  } catch (const HttpFailure& failure) {
    // A status goes before type and kind: an UploadRequestFailure with status 503 is "http-503",
    // not "service-connection".
    if (failure.status > 0) return QStringLiteral("http-%1").arg(failure.status);
    if (dynamic_cast<const AttachmentDownloadError*>(&failure)) return QStringLiteral("connection");
    const bool isLate = failure.kind == HttpFailure::TimedOut;
    if (dynamic_cast<const UploadRequestFailure*>(&failure))
      return isLate ? QStringLiteral("service-timeout") : QStringLiteral("service-connection");
    if (failure.kind == HttpFailure::LocalFile) return QStringLiteral("file-system");
    return isLate ? QStringLiteral("timeout") : QStringLiteral("network");
  } catch (const TimedOut&) {
    return QStringLiteral("timeout");
  } catch (const FileError& failure) {
    return failure.isDiskFull() ? QStringLiteral("disk-full") : QStringLiteral("file-system");
  } catch (const JsonError&) {
    return QStringLiteral("format");
  } catch (const UnexpectedFileSize&) {
    return QStringLiteral("format");
  } catch (const std::exception& failure) {
    return typeNameOf(failure);
  }
}

void DownloadFailureReporter::report(const QString& fileId, std::exception_ptr error,
                                     std::map<QString, QString> context) {
  try {
    std::rethrow_exception(error);
  } catch (const UploadBackoffDeferred&) {
  } catch (const std::exception& failure) {
    const QString category = downloadFailureCategory(error);
    // A file that fails twice with "http-404" is reported once; if it then fails with "network",
    // that is a new key and is reported too.
    const QString key = fileId + '/' + category;
    if (reported_.contains(key)) return;
    reported_.insert(key);
    // insert() leaves a "fileId" that the caller has put into the context as it is.
    context.insert({"fileId", fileId});
    CrashReporter::instance().captureException(
        AttachmentDownloadFailure(failure),
        {.level = isTransient(category) ? ReportLevel::Warning : ReportLevel::Error,
         .fingerprint = {"attachment-download", queue_, category},
         .tags = {{"subsystem", "attachment-download"},
                  {"download.queue", queue_},
                  {"download.category", category}},
         .contexts = {{"download", std::move(context)}}});
  }
}
