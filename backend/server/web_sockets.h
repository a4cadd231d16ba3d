#pragma once

#include <QThread>

#include "backend/server/http_server.h"
#include "backend/server/service.h"

class QWebSocketServer;

/// The services' web sockets, on the HTTP server's port and a thread of their own. Only a caller with a valid
/// bearer token gets one; everybody else is answered 401.
class WebSockets {
 public:
  /// Before the server listens. Destroy it after the server has ended: that closes the sockets.
  WebSockets(const BackendContext& context, WebSocketRoutes routes, HttpServer& http);
  ~WebSockets();

 private:
  bool isForUs(const QByteArray& head) const;
  void handOut(QWebSocket* socket) const;

  const BackendContext& context_;
  const WebSocketRoutes routes_;
  QThread thread_;
  QWebSocketServer* server_;  ///< Lives and ends on that thread.
};
