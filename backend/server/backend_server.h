#pragma once

#include <functional>
#include <stdexcept>
#include <thread>

#include "backend/server/http_server.h"
#include "backend/server/service.h"

class WebSockets;

struct BackendStartError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

/// Serves the back end's services over HTTP and web sockets on one port of the loopback address, from the
/// constructor's end until stop().
class BackendServer {
 public:
  using MakeServices = std::function<std::vector<std::unique_ptr<BackendService>>(BackendContext&)>;
  /// How many requests are served at a time. Each part of an upload is one, and so is a client that waits for
  /// changes.
  static constexpr int kThreads = 64;

  /// Port 0 takes a free one. Throws BackendStartError when the port is taken or the folder can't be used.
  BackendServer(const QString& dataFolder, int port, const MakeServices& makeServices);
  ~BackendServer();

  int port() const { return port_; }
  const BackendContext& context() const { return context_; }
  /// Lets running requests end, then ends the services.
  void stop();

 private:
  HttpServer http_;
  BackendContext context_;
  std::vector<std::unique_ptr<BackendService>> services_;
  std::unique_ptr<WebSockets> webSockets_;
  std::thread thread_;
  int port_ = 0;
};
