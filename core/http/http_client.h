#pragma once

#include <QByteArray>
#include <QHash>
#include <QList>
#include <QString>
#include <QUrl>
#include <QUrlQuery>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <variant>

#include "core/waiting/clock.h"

class QNetworkAccessManager;

/// A stretch of a file, streamed from the disk. A negative length reaches to the file's end.
struct HttpFileRange {
  QString path;
  qint64 offset = 0;
  qint64 length = -1;
};

/// One field of a multipart form. With a file name it arrives as an uploaded file.
struct HttpFormField {
  QByteArray name;
  std::variant<QByteArray, HttpFileRange> content;
  QByteArray fileName = {};
  QByteArray contentType = {};
};

struct HttpRequest {
  using Progress = std::function<void(qint64 done, qint64 total)>;

  QByteArray method = "GET";
  /// A path below the client's base address, or a whole http(s) address.
  QString address = {};
  QUrlQuery query = {};
  QList<QPair<QByteArray, QByteArray>> headers = {};
  std::variant<std::monostate, QByteArray, HttpFileRange, QList<HttpFormField>> body = {};
  QByteArray contentType = "application/json";
  /// Milliseconds for everything from the start to the last byte. 0: no limit.
  int limit = 30'000;
  /// Large transfers go over connections of their own, so that small calls never queue behind them.
  bool bulk = false;
  /// Bytes of the answer's body that send() takes, so that no server can fill the memory.
  qint64 largestBody = 64 << 20;
  /// False for a request that must not carry the bearer token. Other hosts than the base never get it.
  bool signedIn = true;
  Cancellation cancellation = {};
  Progress uploadProgress = {};
  Progress downloadProgress = {};
};

struct HttpResponse {
  int status = 0;
  /// Names in lower case.
  QHash<QByteArray, QByteArray> headers = {};
  QByteArray body = {};
  /// The status in the server's words, for texts.
  QString reason = {};

  bool isSuccess() const { return status >= 200 && status < 300; }
};

/// An answer whose body is taken piece by piece, so that no more than one piece is ever held. Destroying it
/// breaks the transfer off.
class HttpStream {
 public:
  struct State;
  explicit HttpStream(std::shared_ptr<State> state) : state_(std::move(state)) {}

  int status() const;
  /// Names in lower case.
  const QHash<QByteArray, QByteArray>& headers() const;
  /// Of the whole body, where the server told it.
  std::optional<qint64> length() const;
  /// The next piece; an empty one is the end. Throws HttpFailure or Cancelled.
  Task<QByteArray> next();

 private:
  std::shared_ptr<State> state_;
};

/// A request that got no usable answer. The text names method, host and path, and nothing secret.
class HttpFailure : public std::runtime_error {
 public:
  enum Kind {
    Unreachable,  ///< No connection, or it broke.
    TimedOut,
    Redirected,  ///< The server pointed elsewhere. Redirects are never followed.
    TooLarge,    ///< The answer's body is larger than the request takes.
    Status,      ///< HttpClient::fetch only: the answer's status is not a success.
    LocalFile    ///< The file to send can't be read.
  };

  HttpFailure(Kind kind, const QString& text, int status = 0)
      : std::runtime_error(text.toStdString()), kind(kind), status(status) {}

  const Kind kind;
  const int status;
  /// Whether asking again later may help.
  bool isTemporary() const {
    return kind == Unreachable || kind == TimedOut || status >= 500 || status == 429;
  }
};

/// Asks HTTP servers. Lives on the user-interface thread; a request outlives the client that started it.
///
///   HttpClient client(AppConfig::djangoUrl(), [] { return accessToken(); });
///   const HttpResponse answer = co_await client.send({.address = "/api/app-version", .limit = 10'000});
class HttpClient {
 public:
  /// Gives the bearer token. Asked anew for every request, so that none is kept beyond its life.
  using TokenSource = std::function<Task<QString>()>;

  explicit HttpClient(QUrl base = {}, TokenSource token = {}, Clock& clock = SystemClock::instance());
  ~HttpClient();

  const QUrl& base() const { return base_; }

  /// The whole answer, whatever its status. Throws HttpFailure, Cancelled, or what the token source throws.
  Task<HttpResponse> send(HttpRequest request) const;
  /// The answer of a success. Any other throws HttpFailure::Status, beside what send() throws.
  Task<HttpResponse> fetch(HttpRequest request) const;
  /// The answer as soon as its head is there, whatever its status. `limit` is the longest silence, before the
  /// head and before each piece. The progress functions and the largest body aren't used.
  Task<std::unique_ptr<HttpStream>> open(HttpRequest request) const;

 private:
  QUrl base_;
  TokenSource token_;
  Clock* clock_;
  std::shared_ptr<QNetworkAccessManager> calls_;
  std::shared_ptr<QNetworkAccessManager> bulk_;
};
