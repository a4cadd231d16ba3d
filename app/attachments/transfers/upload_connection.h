#pragma once

#include <QFileInfo>

#include "app/attachments/transfers/orvo_api_service.h"
#include "core/values/json.h"

/// Whether a status counts as an answer. Any other is a failure.
using AcceptedStatus = bool (*)(int status);
inline bool isSuccessStatus(int status) { return status >= 200 && status < 300; }
inline bool isBelowServerError(int status) { return status < 500; }

/// The requests below the upload-service client, each sent once, and the rule by which they are retried.
class UploadConnection : public std::enable_shared_from_this<UploadConnection> {
 public:
  explicit UploadConnection(OrvoApiService::Setup setup);

  // ---- The upload service

  Task<HttpResponse> presign(PresignRequest request, AcceptedStatus accepted = isSuccessStatus,
                             Cancellation cancellation = {});
  /// Without a last part it asks for the job's status.
  Task<HttpResponse> job(QString jobId, QString lastPart, Json body, AcceptedStatus accepted,
                         Cancellation cancellation = {});

  // ---- The object store, at addresses that the service gave

  /// Throws TransferStalledException after 120 s without progress. Statuses up to 399 are answers.
  Task<HttpResponse> store(HttpClient client, HttpRequest request, Cancellation cancellation);
  /// Posts a whole file as a form.
  Task<> postForm(PresignUploadResponse target, QString path, HttpRequest::Progress onProgress,
                  Cancellation cancellation);

  /// Runs it up to five times. A cancellation, and an answer that a repetition won't change, aren't retried.
  template <class T>
  Task<T> retryTransient(QString label, std::function<Task<T>()> operation, Cancellation cancellation);
  /// A random time that may grow with each failed attempt: at most 2, 4, 8 and 16 s.
  std::chrono::milliseconds waitAfter(int attempt);

  Clock& clock() { return setup_.clock; }
  /// Connections for one file. Its own, so that files don't wait for each other's.
  HttpClient newClient() { return HttpClient({}, {}, setup_.clock); }

  static constexpr int attempts = 5;
  /// By upload: what the store has of those that may go on later.
  QHash<QString, QList<UploadedPart>> storedParts;
  /// False once the service has refused to presign several parts at once.
  bool presignsBatches = true;

 private:
  Task<HttpResponse> ask(HttpRequest request, QString endpoint, AcceptedStatus accepted);
  Task<QByteArray> bearer();

  OrvoApiService::Setup setup_;
  HttpClient client_;
};

/// False for a failure that a repetition won't change.
bool isWorthRepeating(std::exception_ptr failure);
/// Whether an upload that failed so may go on later: the service can't be reached now, is in trouble itself,
/// or no longer takes the sign-in.
bool mayGoOnLater(const std::exception_ptr& failure);
/// Throws UnsafeServiceAddress unless it is encrypted or on this computer.
void requireSafeAddress(const QUrl& address);
QString contentTypeOf(const QString& extension);
/// "<what> failed: <status> <reason>", for an answer that is neither a success nor an error.
std::runtime_error unexpectedAnswer(const char* what, const HttpResponse& answer);
/// Throws UploadFileMissing.
qint64 lengthOf(const QString& path);

template <class T>
Task<T> UploadConnection::retryTransient(QString label, std::function<Task<T>()> operation,
                                         Cancellation cancellation) {
  const auto self = shared_from_this();
  for (int attempt = 1;; attempt++) {
    std::exception_ptr failure;
    QString text;
    try {
      co_return co_await operation();
    } catch (const std::exception& error) {
      failure = std::current_exception();
      text = QString::fromUtf8(error.what());
    }
    if (attempt == attempts || !isWorthRepeating(failure)) std::rethrow_exception(failure);
    const auto wait = waitAfter(attempt);
    AppLogger::warning(QStringLiteral("OrvoApiService: %1 attempt %2 failed, retrying in %3ms: %4")
                           .arg(label)
                           .arg(attempt)
                           .arg(wait.count())
                           .arg(text));
    co_await clock().wait(wait, cancellation);
  }
}
