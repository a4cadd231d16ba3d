/*
 * Sends single requests to the upload service and the object store, and sorts their failures for
 * retries. Calls to the service go through ask, which checks the address, adds the bearer token
 * and sets a time limit. Transfers go through store, which has a watchdog for stalls instead and
 * sends no token of its own. On both ways an HttpFailure becomes an UploadRequestFailure that
 * names its endpoint, while a caller's cancellation passes through unchanged. Coroutines here hold
 * a shared pointer to the connection, so it must be owned by one.
 */
#include "app/attachments/transfers/upload_connection.h"

#include <QHostAddress>

#include "core/files/disk_full.h"
#include "core/waiting/failure.h"
#include "core/waiting/wait.h"

namespace {

/// The service's own calls are small: one that hangs must not hold up a queue for ever.
constexpr int kLongestCall = 120'000;
constexpr BackOff kWaits(std::chrono::seconds(2), std::chrono::seconds(30));

/// A service whose disk is full answers 507.
QString textOfStatus(int status) {
  const QString text = QStringLiteral("status %1").arg(status);
  return status == 507 ? text + ": " + kDiskFull : text;
}

}  // namespace

// This differs from isWorthRepeating: a 401 isn't repeated at once, because the same sign-in would
// be refused again, but the upload may continue after a new one.
bool mayGoOnLater(const std::exception_ptr& failure) {
  if (const auto answer = failureAs<HttpFailure>(failure))
    return answer->isTemporary() || answer->status == 401;  // Whoever is signed in again has another token.
  return failureAs<AuthHeadersUnavailable>(failure) || failureAs<TransferStalledException>(failure);
}

bool isWorthRepeating(std::exception_ptr failure) {
  // Comes before the statuses, since a full disk can answer 507, which the check for 500 and above
  // would let through.
  if (isDiskFull(failure)) return false;
  try {
    std::rethrow_exception(failure);
  } catch (const Cancelled&) {
    return false;
  } catch (const UnsafeServiceAddress&) {
    return false;
  } catch (const UploadFileMissing&) {
    return false;
  } catch (const HttpFailure& error) {
    // Status 0 means that no answer came. So a lost connection, 429 and 503 are repeated, but 403
    // and 404 are not.
    return error.status == 0 || error.status == 408 || error.status == 429 || error.status >= 500;
  } catch (...) {
    // A plain runtime_error, such as unexpectedAnswer makes, ends up here.
    return true;
  }
}

void requireSafeAddress(const QUrl& address) {
  if (address.scheme() == QLatin1String("https")) return;
  const bool isLocal =
      address.host() == QLatin1String("localhost") || QHostAddress(address.host()).isLoopback();
  if (address.scheme() != QLatin1String("http") || !isLocal) throw UnsafeServiceAddress();
}

// Takes the extension without its dot and in any case: "WAV" gives audio/wav. Unknown ones count
// as plain bytes.
QString contentTypeOf(const QString& extension) {
  static const QHash<QString, QString> types = {
      {"mp3", "audio/mpeg"},        {"wav", "audio/wav"},       {"m4a", "audio/m4a"},
      {"mp4", "video/mp4"},         {"mov", "video/quicktime"}, {"m4v", "video/x-m4v"},
      {"json", "application/json"}, {"jpg", "image/jpeg"},      {"jpeg", "image/jpeg"},
      {"png", "image/png"},         {"gif", "image/gif"},       {"webp", "image/webp"},
      {"pdf", "application/pdf"},
  };
  return types.value(extension.toLower(), QStringLiteral("application/octet-stream"));
}

std::runtime_error unexpectedAnswer(const char* what, const HttpResponse& answer) {
  return std::runtime_error(std::string(what) + " failed: " + std::to_string(answer.status) + " " +
                            answer.reason.toStdString());
}

// A folder counts as missing too. An empty file is fine and gives 0.
qint64 lengthOf(const QString& path) {
  const QFileInfo file(path);
  if (!file.isFile()) throw UploadFileMissing();
  return file.size();
}

// The client takes its clock from setup_, as the parameter has been moved from by then. This needs
// setup_ to be declared before client_.
UploadConnection::UploadConnection(OrvoApiService::Setup setup)
    : setup_(std::move(setup)), client_({}, {}, setup_.clock) {}

std::chrono::milliseconds UploadConnection::waitAfter(int attempt) {
  return kWaits.atMostAfter(attempt, setup_.random());
}

// The cause of a failed sign-in goes to the log, and callers get one exception type to decide by.
Task<QByteArray> UploadConnection::bearer() {
  const auto self = shared_from_this();
  try {
    const QString token = co_await setup_.token();
    co_return "Bearer " + token.toUtf8();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("OrvoApiService: Error getting Auth0 credentials"), error);
  }
  throw AuthHeadersUnavailable();
}

Task<HttpResponse> UploadConnection::ask(HttpRequest request, QString endpoint, AcceptedStatus accepted) {
  const auto self = shared_from_this();
  const QUrl address = setup_.address();
  // Checked before the token is fetched, so that none is sent over an unencrypted connection to
  // another computer.
  requireSafeAddress(address);
  // The base loses its trailing slash because the path brings its own: "/api/" and "/presign"
  // become "/api/presign".
  request.address = address.toString(QUrl::StripTrailingSlash) + request.address;
  const QByteArray authorization = co_await waitUnlessCancelled(bearer(), request.cancellation);
  request.headers = {{"Authorization", authorization}, {"Content-Type", "application/json"}};
  request.limit = kLongestCall;
  // Put together now, because the request is moved away when it is sent.
  const QString what = QString::fromLatin1(request.method) + QLatin1Char(' ') + request.address;
  std::optional<UploadRequestFailure> failure;
  HttpResponse answer;
  try {
    answer = co_await client_.send(std::move(request));
  } catch (const HttpFailure& error) {
    failure.emplace(error, endpoint);
  }
  if (failure) throw *failure;
  if (!accepted(answer.status))
    throw UploadRequestFailure(what + ": " + textOfStatus(answer.status), endpoint, answer);
  co_return answer;
}

Task<HttpResponse> UploadConnection::presign(PresignRequest request, AcceptedStatus accepted,
                                             Cancellation cancellation) {
  return ask({.method = "POST",
              .address = QStringLiteral("/presign"),
              .body = toJsonText(request.toJson()),
              .cancellation = std::move(cancellation)},
             QStringLiteral("presign:") + presignOperationName(request.operation), accepted);
}

// With "complete" as last part, job "r" is posted to at /jobs/r/complete. With an empty one the
// body is ignored.
Task<HttpResponse> UploadConnection::job(QString jobId, QString lastPart, Json body, AcceptedStatus accepted,
                                         Cancellation cancellation) {
  HttpRequest request{
      .address = QStringLiteral("/jobs/") + QString::fromLatin1(QUrl::toPercentEncoding(jobId)),
      .cancellation = std::move(cancellation)};
  if (!lastPart.isEmpty()) {
    request.method = "POST";
    request.address += QLatin1Char('/') + lastPart;
    request.body = toJsonText(body);
  }
  return ask(std::move(request), QStringLiteral("jobs:") + (lastPart.isEmpty() ? jobId : lastPart), accepted);
}

// Two things can end the transfer early, the caller's cancellation and the stall timer. Both
// cancel the watchdog's own source, whose token is the one the request gets, and the stalled flag
// later tells them apart. The time counts from the last progress, not from the start.
Task<HttpResponse> UploadConnection::store(HttpClient client, HttpRequest request,
                                           Cancellation cancellation) {
  const auto self = shared_from_this();
  cancellation.throwIfCancelled();
  requireSafeAddress(QUrl(request.address));

  struct Watchdog {
    CancellationSource transfer;
    Clock::Timer timer;
    bool stalled = false;
  };
  const auto watchdog = std::make_shared<Watchdog>();
  // Has to live until the transfer ends, or the caller's cancellation would no longer reach it.
  const auto registration =
      cancellation.onCancel([watchdog, cancellation] { watchdog->transfer.cancel(cancellation.reason()); });
  // The watchdog owns the timer, so a strong pointer in the timer's callback would keep both alive
  // in a cycle. Progress that arrives after the end finds nothing and does nothing.
  const std::function<void()> progressed = [weak = std::weak_ptr(watchdog), &clock = setup_.clock] {
    const auto watchdog = weak.lock();
    if (!watchdog) return;
    watchdog->timer = clock.startTimer(TransferStalledException::stall, [weak] {
      const auto watchdog = weak.lock();
      if (!watchdog) return;
      watchdog->stalled = true;
      watchdog->transfer.cancel(
          QStringLiteral("no upload progress for %1s").arg(TransferStalledException::stall.count()));
    });
  };
  // Starts the timer before the first byte, so a connection that never makes progress ends as
  // well.
  progressed();

  request.limit = 0;
  request.bulk = true;
  request.cancellation = watchdog->transfer.token();
  // The caller's callback is copied into the closure before the assignment replaces it, so it
  // still gets each report.
  request.uploadProgress = [progressed, report = request.uploadProgress](qint64 sent, qint64 total) {
    progressed();
    if (report) report(sent, total);
  };
  // Texts leave the address out: it opens the object to whoever reads it.
  const QString what = QString::fromLatin1(request.method) + QStringLiteral(" to the object store: ");
  const QString endpoint = QStringLiteral("s3");
  std::optional<UploadRequestFailure> failure;
  HttpResponse answer;
  try {
    answer = co_await client.send(std::move(request));
  } catch (const HttpFailure& error) {
    // Keeps what follows the first ": ", which drops the address in front of it: "a: b: c" gives
    // "b: c".
    const QString detail = QString::fromUtf8(error.what()).section(QStringLiteral(": "), 1);
    failure.emplace(HttpFailure(error.kind, what + detail, error.status), endpoint);
  } catch (const Cancelled&) {
    // If the caller has cancelled too, the cancellation wins, so that an upload given up on
    // purpose doesn't look like a stall.
    if (watchdog->stalled && !cancellation.isCancelled()) throw TransferStalledException();
    throw;
  }
  if (failure) throw *failure;
  if (answer.status >= 400) throw UploadRequestFailure(what + textOfStatus(answer.status), endpoint, answer);
  co_return answer;
}

Task<> UploadConnection::postForm(PresignUploadResponse target, QString path,
                                  HttpRequest::Progress onProgress, Cancellation cancellation) {
  // Called for its exception alone: a missing file fails here as UploadFileMissing, which isn't
  // repeated, before a connection is opened.
  lengthOf(path);
  QList<HttpFormField> form;
  // The file goes last, because S3 ignores form fields that come after it.
  for (const auto& [name, value] : target.fields) form.append({name.toUtf8(), value.toUtf8()});
  form.append({"file", HttpFileRange{path}, QFileInfo(path).fileName().toUtf8()});
  const HttpResponse answer = co_await store(
      newClient(),
      {.method = "POST", .address = target.url, .body = std::move(form), .uploadProgress = onProgress},
      cancellation);
  // store also returns redirects as answers, but for a form they don't mean that the object was
  // stored.
  if (answer.status != 200 && answer.status != 204) throw unexpectedAnswer("S3 upload", answer);
}
