#pragma once

#include <QHash>
#include <QHostAddress>
#include <QList>
#include <QPointer>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTimer>
#include <QUrl>
#include <QUrlQuery>
#include <functional>
#include <optional>
#include <stdexcept>

/// A request as the server of a test received it.
struct ScriptedRequest {
  QByteArray method;
  QString path;
  QUrlQuery query;
  /// Names in lower case.
  QHash<QByteArray, QByteArray> headers;
  QByteArray body;
};

struct ScriptedAnswer {
  int status = 200;
  QByteArray body = {};
  QByteArray contentType = "application/json";
  QList<QPair<QByteArray, QByteArray>> headers = {};
  /// Milliseconds before the answer. Below 0 none ever comes.
  int delay = 0;
  /// In place of a delay: gets what sends the answer.
  std::function<void(std::function<void()> send)> hold = {};
  /// The connection ends without an answer, or after what `sends` lets through.
  bool hangUp = false;
  /// Only so many bytes of the body are sent; then the connection stays silent, unless it hangs up.
  std::optional<qsizetype> sends = {};
};

/// A loopback HTTP server that answers as a test tells it to, in the test's own thread.
///
///   HttpScript server;
///   server.on("GET /api/app-version", {.body = R"({"api_version": 2})"});
///   HttpClient client(server.url());
///
/// A route without an answer gets 404.
class HttpScript {
 public:
  using Answering = std::function<ScriptedAnswer(const ScriptedRequest&)>;

  HttpScript() {
    QObject::connect(&server_, &QTcpServer::newConnection, &server_, [this] {
      while (QTcpSocket* socket = server_.nextPendingConnection()) serve(socket);
    });
    start();
  }

  QUrl url(const QString& path = {}) const {
    return QUrl(QStringLiteral("http://127.0.0.1:%1%2").arg(port_).arg(path));
  }

  /// Answers every request of this route, given as "METHOD /path".
  void on(const QByteArray& route, ScriptedAnswer answer) {
    handle(route, [answer = std::move(answer)](const ScriptedRequest&) { return answer; });
  }
  void handle(const QByteArray& route, Answering answering) { always_[route] = std::move(answering); }
  /// Answers one request of this route, before what on() says. Several are used in their order.
  void once(const QByteArray& route, ScriptedAnswer answer) { next_[route].append(std::move(answer)); }

  const QList<ScriptedRequest>& requests() const { return requests_; }
  /// The requests of one route, in the order of their arrival.
  QList<ScriptedRequest> requests(const QByteArray& route) const {
    QList<ScriptedRequest> result;
    for (const auto& request : requests_)
      if (request.method + ' ' + request.path.toUtf8() == route) result.append(request);
    return result;
  }

  /// Refuses all connections, as a server that is down. start() brings it back at the same address.
  void stop() {
    server_.close();
    for (auto* socket : server_.findChildren<QTcpSocket*>()) socket->abort();
  }
  void start() {
    if (!server_.listen(QHostAddress::LocalHost, port_)) throw std::runtime_error("no loopback port");
    port_ = server_.serverPort();
  }

 private:
  void serve(QTcpSocket* socket) {
    auto received = std::make_shared<QByteArray>();
    QObject::connect(socket, &QTcpSocket::disconnected, socket, &QObject::deleteLater);
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [this, socket, received] {
      received->append(socket->readAll());
      const qsizetype headEnd = received->indexOf("\r\n\r\n");
      if (headEnd < 0) return;
      ScriptedRequest request;
      const QList<QByteArray> lines = received->left(headEnd).split('\n');
      for (qsizetype i = 1; i < lines.size(); i++) {
        const qsizetype colon = lines[i].indexOf(':');
        request.headers.insert(lines[i].left(colon).trimmed().toLower(), lines[i].mid(colon + 1).trimmed());
      }
      const qsizetype length = request.headers.value("content-length").toLongLong();
      if (received->size() < headEnd + 4 + length) return;
      request.body = received->mid(headEnd + 4, length);
      received->remove(0, headEnd + 4 + length);
      const QList<QByteArray> first = lines[0].trimmed().split(' ');
      const QUrl target = QUrl::fromEncoded(first.value(1));
      request.method = first.value(0);
      request.path = target.path();
      request.query = QUrlQuery(target);
      requests_.append(request);
      answer(socket, request);
    });
  }
  void answer(QTcpSocket* socket, const ScriptedRequest& request) {
    const QByteArray route = request.method + ' ' + request.path.toUtf8();
    ScriptedAnswer answer{.status = 404};
    if (auto& queue = next_[route]; !queue.isEmpty())
      answer = queue.takeFirst();
    else if (auto found = always_.constFind(route); found != always_.cend())
      answer = (*found)(request);
    if (answer.delay < 0) return;
    const auto send = [socket = QPointer(socket), answer, isHead = request.method == "HEAD"] {
      if (!socket) return;
      if (answer.hangUp && !answer.sends) return socket->abort();
      QByteArray head = "HTTP/1.1 " + QByteArray::number(answer.status) + " Scripted\r\n";
      head += "Content-Type: " + answer.contentType + "\r\n";
      head += "Content-Length: " + QByteArray::number(answer.body.size()) + "\r\nConnection: close\r\n";
      for (const auto& [name, value] : answer.headers) head += name + ": " + value + "\r\n";
      socket->write(head + "\r\n");
      if (!isHead) socket->write(answer.body.left(answer.sends.value_or(answer.body.size())));
      if (!answer.sends || answer.hangUp) socket->disconnectFromHost();
    };
    if (answer.hold) return answer.hold(send);
    QTimer::singleShot(answer.delay, socket, send);
  }

  QTcpServer server_;
  quint16 port_ = 0;
  QHash<QByteArray, Answering> always_;
  QHash<QByteArray, QList<ScriptedAnswer>> next_;
  QList<ScriptedRequest> requests_;
};
