#pragma once

#include <httplib.h>

#include <QByteArray>
#include <functional>

/// A request that is refused before its body is read.
struct RequestRefused {
  int status;
  std::string reason;
};

/// An HTTP server that can give a connection away before it has read from it. A connection serves one
/// request: an idle one would hold up the end for seconds.
class HttpServer : public httplib::Server {
 public:
  /// Is shown the head of each request, on the server's threads. True takes the connection, with the head
  /// still unread. Set it before the server listens.
  std::function<bool(int socket, const QByteArray& head)> takeOver;
  /// Is shown each other request before its body is read, and may change or refuse it.
  std::function<void(httplib::Request& request)> admit;
  /// Who sends the request that this thread reads has shown who he is, and may take his time. All that others
  /// send has to come within seconds.
  static void senderIsKnown();

 private:
  bool process_and_close_socket(socket_t socket) override;
  /// Empty when none comes in time, the other side has left or the server ends.
  QByteArray peekHead(socket_t socket) const;
  static void refuse(httplib::Stream& stream, const RequestRefused& refused);
};
