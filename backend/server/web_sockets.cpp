/*
 * Shares the HTTP server's port: takeOver gets a connection's head, and one that isForUs accepts
 * is moved to a QWebSocketServer on a thread of its own, where handOut checks the token again and
 * gives the socket to its route's handler. All else stays with the HTTP server. server_ and its
 * sockets belong to that thread once it runs, so other threads reach them through invokeMethod.
 */
#include "backend/server/web_sockets.h"

#include <QTcpSocket>
#include <QTimer>
#include <QWebSocket>
#include <QWebSocketServer>

namespace {

constexpr std::chrono::seconds kBetweenLooks{1};

/// `name` in lower case. Empty when there is no such header.
QByteArray headerOf(const QByteArray& head, const QByteArray& name) {
  for (const QByteArray& line : head.split('\n'))
    if (line.toLower().startsWith(name + ':')) return line.mid(name.size() + 1).trimmed();
  return {};
}

}  // namespace

WebSockets::WebSockets(const BackendContext& context, WebSocketRoutes routes, HttpServer& http)
    : context_(context),
      routes_(std::move(routes)),
      server_(new QWebSocketServer(QString(), QWebSocketServer::NonSecureMode)) {
  // These answer a plain GET of a socket's path: 401 without a valid token, 426 with one.
  for (const auto& route : routes_)
    http.Get(route.first, [&context](const httplib::Request& request, httplib::Response& response) {
      if (context.authorize(request, response))
        answerError(response, 426, QStringLiteral("upgrade_required"));
    });
  http.takeOver = [this](int descriptor, const QByteArray& head) {
    if (!isForUs(head)) return false;
    QMetaObject::invokeMethod(server_, [this, descriptor] {
      auto* connection = new QTcpSocket(server_);
      connection->setSocketDescriptor(descriptor);
      server_->handleConnection(connection);
    });
    return true;
  };
  QObject::connect(server_, &QWebSocketServer::newConnection, server_,
                   [this] { handOut(server_->nextPendingConnection()); });
  // It has to be deleted on its own thread, so the end of that thread does it rather than the
  // destructor.
  QObject::connect(&thread_, &QThread::finished, server_, &QObject::deleteLater);
  server_->moveToThread(&thread_);
  thread_.start();
}

WebSockets::~WebSockets() {
  // The sockets are closed before the loop is told to quit. Waiting then keeps the members alive
  // until no handler can use them.
  QMetaObject::invokeMethod(server_, [this] {
    for (QWebSocket* socket : server_->findChildren<QWebSocket*>())
      socket->close(QWebSocketProtocol::CloseCodeGoingAway);
    thread_.quit();
  });
  thread_.wait();
}

bool WebSockets::isForUs(const QByteArray& head) const {
  if (!head.startsWith("GET ")) return false;
  // For "GET /live?x=1 HTTP/1.1" the space is found at 13, so 9 characters are taken, and the path
  // without its query is /live.
  const QUrl target = QUrl::fromEncoded(head.mid(4, head.indexOf(' ', 4) - 4));
  return routes_.contains(target.path().toStdString()) &&
         headerOf(head, "upgrade").toLower() == "websocket" &&
         context_.isMeant(headerOf(head, "host").toStdString(), headerOf(head, "origin").toStdString()) &&
         context_.callerOf(headerOf(head, "authorization").toStdString());
}

void WebSockets::handOut(QWebSocket* socket) const {
  socket->setParent(server_);
  QObject::connect(socket, &QWebSocket::disconnected, socket, &QObject::deleteLater);
  const auto route = routes_.find(socket->requestUrl().path().toStdString());
  const auto caller = context_.callerOf(socket->request().rawHeader("Authorization").toStdString());
  if (route == routes_.end() || !caller) return socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
  // The token was looked at only now, and the socket may stay open for days.
  auto* look = new QTimer(socket);
  // The socket is the timer's parent and the lambda's context, so the check ends when the socket
  // is deleted.
  QObject::connect(look, &QTimer::timeout, socket, [this, socket, caller = *caller] {
    if (!context_.tokens->isStillSignedIn(caller)) socket->close(QWebSocketProtocol::CloseCodePolicyViolated);
  });
  look->start(kBetweenLooks);
  route->second(*socket, *caller);
}
