#include "core/http/http_client.h"

#include <QFile>
#include <QHttpMultiPart>
#include <QMetaEnum>
#include <QNetworkAccessManager>
#include <QNetworkReply>
#include <QNetworkRequest>
#include <QPointer>
#include <QTimer>
#include <optional>
#include <utility>

#include "core/files/read_ahead_device.h"
#include "core/waiting/wait.h"

namespace {

constexpr qint64 kPiece = 1 << 20;

/// Shows a stretch of a file as if it were the whole file. For forms, which can't wait for a worker.
class FileRangeDevice : public QIODevice {
 public:
  explicit FileRangeDevice(const HttpFileRange& range) : file_(range.path), offset_(range.offset) {
    if (!file_.open(QIODevice::ReadOnly)) return;
    const qint64 rest = file_.size() - offset_;
    length_ = range.length < 0 ? rest : range.length;
    if (offset_ < 0 || length_ < 0 || length_ > rest || !file_.seek(offset_)) return;
    open(QIODevice::ReadOnly | QIODevice::Unbuffered);
  }

  qint64 size() const override { return length_; }
  bool seek(qint64 position) override { return QIODevice::seek(position) && file_.seek(offset_ + position); }
  void letGo() { file_.close(); }

 protected:
  qint64 readData(char* data, qint64 longest) override {
    if (!file_.isOpen()) return -1;
    const qint64 left = offset_ + length_ - file_.pos();
    return left <= 0 ? 0 : file_.read(data, std::min(longest, left));
  }
  qint64 writeData(const char*, qint64) override { return -1; }

 private:
  QFile file_;
  qint64 offset_ = 0;
  qint64 length_ = 0;
};

QByteArray quoted(QByteArray text) {
  return '"' + text.replace('\\', "\\\\").replace('"', "%22").replace('\r', "%0D").replace('\n', "%0A") + '"';
}

/// Null when a file of the form can't be read.
std::unique_ptr<QHttpMultiPart> multiPart(const QList<HttpFormField>& fields) {
  auto form = std::make_unique<QHttpMultiPart>(QHttpMultiPart::FormDataType);
  for (const HttpFormField& field : fields) {
    QHttpPart part;
    QByteArray disposition = "form-data; name=" + quoted(field.name);
    if (!field.fileName.isEmpty()) disposition += "; filename=" + quoted(field.fileName);
    part.setRawHeader("Content-Disposition", disposition);
    if (!field.contentType.isEmpty()) part.setRawHeader("Content-Type", field.contentType);
    if (auto* bytes = std::get_if<QByteArray>(&field.content)) {
      part.setBody(*bytes);
    } else {
      auto* device = new FileRangeDevice(std::get<HttpFileRange>(field.content));
      device->setParent(form.get());
      if (!device->isOpen()) return nullptr;
      part.setBodyDevice(device);
    }
    form->append(part);
  }
  return form;
}

bool sameOrigin(const QUrl& a, const QUrl& b) {
  const auto port = [](const QUrl& url) {
    return url.port(url.scheme() == QLatin1String("https") ? 443 : 80);
  };
  return a.scheme() == b.scheme() && a.host() == b.host() && port(a) == port(b);
}

QUrl resolve(const QUrl& base, const HttpRequest& request) {
  QUrl url(request.address);
  if (url.isRelative()) {
    QString path = base.toString(QUrl::StripTrailingSlash);
    if (!request.address.startsWith(QLatin1Char('/')) && !request.address.isEmpty()) path += QLatin1Char('/');
    url = QUrl(path + request.address);
  }
  if (!request.query.isEmpty()) url.setQuery(request.query);
  return url;
}

/// Starts the request. Null when its file can't be read.
QNetworkReply* start(QNetworkAccessManager& manager, QNetworkRequest& head, const HttpRequest& request) {
  if (auto* bytes = std::get_if<QByteArray>(&request.body)) {
    head.setRawHeader("Content-Type", request.contentType);
    return manager.sendCustomRequest(head, request.method, *bytes);
  }
  if (auto* range = std::get_if<HttpFileRange>(&request.body)) {
    auto device = std::make_unique<ReadAheadDevice>(range->path, range->offset, range->length);
    if (!device->isOpen()) return nullptr;
    head.setRawHeader("Content-Type", request.contentType);
    head.setHeader(QNetworkRequest::ContentLengthHeader, device->size());
    QNetworkReply* reply = manager.sendCustomRequest(head, request.method, device.get());
    device.release()->setParent(reply);
    return reply;
  }
  if (auto* fields = std::get_if<QList<HttpFormField>>(&request.body)) {
    auto form = multiPart(*fields);
    if (!form) return nullptr;
    QNetworkReply* reply = manager.sendCustomRequest(head, request.method, form.get());
    form.release()->setParent(reply);
    return reply;
  }
  if (request.method == "GET") return manager.get(head);
  if (request.method == "HEAD") return manager.head(head);
  if (request.method == "DELETE") return manager.deleteResource(head);
  return manager.sendCustomRequest(head, request.method, QByteArray());
}

/// Closes the files that were sent. The reply lives on for a moment, and Windows removes no file that is
/// open.
void letGoOfFiles(const QNetworkReply& reply) {
  for (QObject* const part : reply.findChildren<QObject*>()) {
    if (auto* const range = dynamic_cast<FileRangeDevice*>(part)) range->letGo();
    if (auto* const whole = dynamic_cast<ReadAheadDevice*>(part)) whole->letGo();
  }
}

/// For texts: everything that may be secret is left out.
QString nameOf(const QByteArray& method, const QUrl& url) {
  return QString::fromLatin1(method) + QLatin1Char(' ') +
         url.toString(QUrl::RemoveQuery | QUrl::RemoveFragment | QUrl::RemoveUserInfo);
}

HttpFailure timedOut(const QString& what) {
  return {HttpFailure::TimedOut, what + QStringLiteral(": no answer in time")};
}

/// The source lives until it has answered, also when nobody waits any more.
Task<QString> keeping(HttpClient::TokenSource token) { co_return co_await token(); }

/// A token may have to be renewed first: the request's limit and its cancellation hold for that wait too.
Task<QString> tokenFor(HttpRequest request, HttpClient::TokenSource token, Clock* clock, QString what) {
  SharedResult<QString> outcome;
  passOn(keeping(std::move(token)), outcome);
  const auto cancelled = request.cancellation.onCancel([outcome, cancellation = request.cancellation] {
    outcome.fail(std::make_exception_ptr(Cancelled(cancellation.reason())));
  });
  Clock::Timer limit;
  if (request.limit > 0)
    limit = clock->startTimer(std::chrono::milliseconds(request.limit),
                              [outcome, what] { outcome.fail(std::make_exception_ptr(timedOut(what))); });
  co_return co_await outcome;
}

/// The request's head, with the bearer token where it belongs.
Task<QNetworkRequest> makeHead(QUrl url, QUrl base, HttpClient::TokenSource token, Clock* clock,
                               HttpRequest request) {
  request.cancellation.throwIfCancelled();
  QNetworkRequest head(url);
  head.setAttribute(QNetworkRequest::RedirectPolicyAttribute, QNetworkRequest::ManualRedirectPolicy);
  head.setAttribute(QNetworkRequest::CookieLoadControlAttribute, QNetworkRequest::Manual);
  head.setAttribute(QNetworkRequest::CookieSaveControlAttribute, QNetworkRequest::Manual);
  for (const auto& [name, value] : request.headers) head.setRawHeader(name, value);
  if (request.signedIn && token && sameOrigin(url, base)) {
    const QString bearer = co_await tokenFor(request, token, clock, nameOf(request.method, url));
    head.setRawHeader("Authorization", "Bearer " + bearer.toUtf8());
    request.cancellation.throwIfCancelled();
  }
  co_return head;
}

struct DeleteReply {
  std::shared_ptr<QNetworkAccessManager> manager = {};

  /// Ends the transfer, too. Aborting it here would make Qt complain about an answer that is an error itself.
  void operator()(QNetworkReply* reply) const {
    reply->deleteLater();
    // The manager goes behind it: Qt crashes when it takes a reply along whose upload was broken off.
    QTimer::singleShot(0, [manager = manager] {});
  }
};
using Reply = std::unique_ptr<QNetworkReply, DeleteReply>;

int statusOf(const QNetworkReply& reply) {
  return reply.attribute(QNetworkRequest::HttpStatusCodeAttribute).toInt();
}

/// Throws when no whole answer came.
void throwIfBroken(const QNetworkReply& reply, const QString& what) {
  const auto error = reply.error();
  // A status of 400 or more is an "error" to Qt, too, but a whole answer to us. Below 200 none has come.
  const bool broken = error != QNetworkReply::NoError && error < QNetworkReply::ContentAccessDenied;
  if (broken || statusOf(reply) == 0)
    throw HttpFailure(
        HttpFailure::Unreachable,
        what + QStringLiteral(": ") +
            QLatin1String(QMetaEnum::fromType<QNetworkReply::NetworkError>().valueToKey(error)));
}

void throwIfRedirected(const QNetworkReply& reply, const QString& what) {
  const int status = statusOf(reply);
  if (status >= 300 && status < 400 && reply.hasRawHeader("Location"))
    throw HttpFailure(HttpFailure::Redirected, what + QStringLiteral(": redirected"), status);
}

QHash<QByteArray, QByteArray> headersOf(const QNetworkReply& reply) {
  QHash<QByteArray, QByteArray> headers;
  for (const auto& [name, value] : reply.rawHeaderPairs()) headers.insert(name.toLower(), value);
  return headers;
}

Task<HttpResponse> transfer(std::shared_ptr<QNetworkAccessManager> manager, QUrl base,
                            HttpClient::TokenSource token, Clock* clock, HttpRequest request) {
  const qint64 begin = clock->elapsed();
  const QUrl url = resolve(base, request);
  const QString what = nameOf(request.method, url);
  QNetworkRequest head = co_await makeHead(url, base, token, clock, request);

  const Reply reply(start(*manager, head, request), {manager});
  if (!reply) throw HttpFailure(HttpFailure::LocalFile, what + QStringLiteral(": the file can't be read"));

  bool late = false;
  Clock::Timer limit;
  if (request.limit > 0)
    limit = clock->startTimer(
        std::chrono::milliseconds(std::max<qint64>(0, begin + request.limit - clock->elapsed())),
        [&late, reply = reply.get()] {
          late = true;
          reply->abort();
        });
  const auto registration = request.cancellation.onCancel([reply = QPointer(reply.get())] {
    if (reply) reply->abort();
  });
  bool isTooLarge = false;
  const QObject untilOver;  // The reply outlives this function, and may still tell something.
  if (request.uploadProgress)
    QObject::connect(reply.get(), &QNetworkReply::uploadProgress, &untilOver, request.uploadProgress);
  if (request.downloadProgress)
    QObject::connect(reply.get(), &QNetworkReply::downloadProgress, &untilOver, request.downloadProgress);
  QObject::connect(reply.get(), &QNetworkReply::readyRead, &untilOver,
                   [&isTooLarge, reply = reply.get(), largest = request.largestBody] {
                     if (isTooLarge || reply->bytesAvailable() <= largest) return;
                     isTooLarge = true;
                     reply->abort();
                   });

  // From the event loop: whoever aborts must have left its function before this frame goes.
  SharedResult<> finished;
  QObject::connect(
      reply.get(), &QNetworkReply::finished, reply.get(), [finished] { finished.set(); },
      Qt::QueuedConnection);
  co_await finished;
  limit.reset();
  letGoOfFiles(*reply);

  request.cancellation.throwIfCancelled();
  if (late) throw timedOut(what);
  if (isTooLarge)
    throw HttpFailure(HttpFailure::TooLarge, what + QStringLiteral(": the answer is too large"));
  throwIfBroken(*reply, what);
  throwIfRedirected(*reply, what);

  co_return HttpResponse{.status = statusOf(*reply),
                         .headers = headersOf(*reply),
                         .body = reply->readAll(),
                         .reason = reply->attribute(QNetworkRequest::HttpReasonPhraseAttribute).toString()};
}

}  // namespace

struct HttpStream::State {
  Clock* clock = nullptr;
  QString what;
  int limit = 0;
  Cancellation cancellation;
  Cancellation::Registration registration;
  Reply reply;
  int status = 0;
  QHash<QByteArray, QByteArray> headers;
  SharedResult<> news;

  /// Throws when nothing is heard for too long. The caller looks what it was.
  static Task<> waitForNews(std::shared_ptr<State> state) {
    bool late = false;
    Clock::Timer timer;
    if (state->limit > 0)
      timer = state->clock->startTimer(std::chrono::milliseconds(state->limit), [&late, state] {
        late = true;
        state->news.set();
      });
    co_await state->news;
    state->news = {};
    state->cancellation.throwIfCancelled();
    if (late) throw timedOut(state->what);
  }
};

int HttpStream::status() const { return state_->status; }
const QHash<QByteArray, QByteArray>& HttpStream::headers() const { return state_->headers; }

std::optional<qint64> HttpStream::length() const {
  bool isNumber = false;
  const qint64 length = state_->headers.value("content-length").toLongLong(&isNumber);
  return isNumber ? std::optional(length) : std::nullopt;
}

Task<QByteArray> HttpStream::next() {
  const auto state = state_;
  while (state->reply->bytesAvailable() == 0 && !state->reply->isFinished())
    co_await State::waitForNews(state);
  state->cancellation.throwIfCancelled();
  const QByteArray piece = state->reply->read(kPiece);
  if (piece.isEmpty()) throwIfBroken(*state->reply, state->what);
  co_return piece;
}

HttpClient::HttpClient(QUrl base, TokenSource token, Clock& clock)
    : base_(std::move(base)),
      token_(std::move(token)),
      clock_(&clock),
      calls_(std::make_shared<QNetworkAccessManager>()),
      bulk_(std::make_shared<QNetworkAccessManager>()) {}

HttpClient::~HttpClient() = default;

Task<HttpResponse> HttpClient::send(HttpRequest request) const {
  return transfer(request.bulk ? bulk_ : calls_, base_, token_, clock_, std::move(request));
}

Task<std::unique_ptr<HttpStream>> HttpClient::open(HttpRequest request) const {
  const auto manager = request.bulk ? bulk_ : calls_;
  const auto state = std::make_shared<HttpStream::State>();
  state->clock = clock_;
  state->limit = request.limit;
  state->cancellation = request.cancellation;
  const QUrl url = resolve(base_, request);
  state->what = nameOf(request.method, url);
  QNetworkRequest head = co_await makeHead(url, base_, token_, clock_, request);
  head.setRawHeader("Accept-Encoding", "identity");  // the length told is that of the bytes handed out
  state->reply = Reply(start(*manager, head, request), {manager});
  if (!state->reply)
    throw HttpFailure(HttpFailure::LocalFile, state->what + QStringLiteral(": the file can't be read"));
  QNetworkReply* reply = state->reply.get();
  reply->setReadBufferSize(kPiece);
  // From the event loop: whoever aborts must have left its function before the reader goes on.
  const auto tell = [weak = std::weak_ptr(state)] {
    if (const auto state = weak.lock()) state->news.set();
  };
  QObject::connect(reply, &QNetworkReply::metaDataChanged, reply, tell, Qt::QueuedConnection);
  QObject::connect(reply, &QNetworkReply::readyRead, reply, tell, Qt::QueuedConnection);
  QObject::connect(reply, &QNetworkReply::finished, reply, tell, Qt::QueuedConnection);
  state->registration = request.cancellation.onCancel([reply = QPointer(reply)] {
    if (reply) reply->abort();
  });
  while (statusOf(*reply) < 200 && !reply->isFinished()) co_await HttpStream::State::waitForNews(state);
  request.cancellation.throwIfCancelled();
  if (reply->isFinished()) throwIfBroken(*reply, state->what);
  throwIfRedirected(*reply, state->what);
  state->status = statusOf(*reply);
  state->headers = headersOf(*reply);
  co_return std::make_unique<HttpStream>(state);
}

Task<HttpResponse> HttpClient::fetch(HttpRequest request) const {
  const QString what = nameOf(request.method, resolve(base_, request));
  HttpResponse response = co_await send(std::move(request));
  if (!response.isSuccess())
    throw HttpFailure(HttpFailure::Status, QStringLiteral("%1: status %2").arg(what).arg(response.status),
                      response.status);
  co_return response;
}
