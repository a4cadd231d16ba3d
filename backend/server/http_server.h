#pragma once

#include <httplib.h>

#include <QByteArray>
#include <functional>

/// An HTTP server that can give a connection away before it has read from it. A connection serves one
/// request: an idle one would hold up the end for seconds.
class HttpServer : public httplib::Server {
 public:
  /// Is shown the head of each request, on the server's threads. True takes the connection, with the head
  /// still unread. Set it before the server listens.
  std::function<bool(int socket, const QByteArray& head)> takeOver;

 private:
  bool process_and_close_socket(socket_t socket) override;
  /// Empty when none comes in time, the other side has left or the server ends.
  QByteArray peekHead(socket_t socket) const;
};
