/*
 * Brings up one HTTP server with its services and web sockets in the constructor, and takes it
 * down again in stop(). The port is taken before the services are made, so that the shared context
 * already holds the final address when they get it. Listening starts last, on its own thread, once
 * the routes and hooks are in place. The context's forget callbacks pass each call on to the
 * services.
 */
#include "backend/server/backend_server.h"

#include <malloc.h>
#include <sys/socket.h>

#include "backend/server/request_guard.h"
#include "backend/server/web_sockets.h"
#include "core/files/disk_full.h"
#include "core/files/files.h"
#include "core/reports/logger.h"
#include "core/values/json.h"

BackendServer::BackendServer(const QString& dataFolder, int port, const MakeServices& makeServices) {
  context_.dataFolder = QDir(dataFolder);
  try {
    makePrivateFolder(dataFolder);
  } catch (const FileError& failure) {
    throw BackendStartError(std::string("The back end's data folder can't be used: ") + failure.what());
  }

  // Only the address may be taken again at once: with the library's own choice two back ends share a port.
  http_.set_socket_options([](int socket) {
    const int yes = 1;
    setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
  });
  // Recordings of gigabytes stream to disk; other bodies are checked before.
  http_.set_payload_max_length(std::numeric_limits<size_t>::max());
  http_.admit = [this](httplib::Request& request) { checkRequest(context_, request); };
  // Else every thread keeps the memory that its largest request took.
  http_.set_logger([](const httplib::Request& request, const httplib::Response& response) {
    const auto sent = response.get_header_value<uint64_t>("Content-Length");
    // Counts the larger of the two bodies, so a tiny request with an answer of 200,000 bytes also
    // gives memory back.
    if (std::max<uint64_t>(request.body.size(), sent) > 100'000) malloc_trim(0);
  });
  http_.new_task_queue = [] { return new httplib::ThreadPool(kThreads); };
  http_.set_exception_handler([](const httplib::Request& request, httplib::Response& response,
                                 std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const JsonError& wrong) {
      answerError(response, 400, "invalid_request", wrong.what());
    } catch (const std::exception& failure) {
      AppLogger::error("Back end: " + QString::fromStdString(request.method + " " + request.path) + " failed",
                       failure);
      // The client learns only the kind of failure; the exception itself goes to the log.
      const bool isFull = isDiskFull(failure);
      answerError(response, isFull ? 507 : 500, isFull ? "disk_full" : "failed");
    }
  });
  // bind_to_port gives a bool, so its failure is turned into -1 to share the check below.
  port_ = port == 0 ? http_.bind_to_any_port("127.0.0.1") : http_.bind_to_port("127.0.0.1", port) ? port : -1;
  if (port_ <= 0)
    throw BackendStartError("Port " + std::to_string(port) + " is taken: is a back end already running?");
  context_.address = QStringLiteral("http://127.0.0.1:%1").arg(port_);

  http_.Get("/health", [](const httplib::Request&, httplib::Response& response) {
    answerJson(response, R"({"status":"ok"})");
  });
  services_ = makeServices(context_);
  context_.forgetUser = [this](const QString& userId) {
    for (const auto& service : services_) service->forgetUser(userId);
  };
  context_.forgetFile = [this](const QString& userId, const QString& fileId) {
    for (const auto& service : services_) service->forgetFile(userId, fileId);
  };
  WebSocketRoutes routes;
  for (const auto& service : services_) {
    service->addRoutes(http_);
    service->addWebSockets(routes);
  }
  webSockets_ = std::make_unique<WebSockets>(context_, std::move(routes), http_);
  // Has to stay the last step: if the constructor threw after it, destroying the joinable thread_
  // would end the process.
  thread_ = std::thread([this] { http_.listen_after_bind(); });
}

BackendServer::~BackendServer() { stop(); }

void BackendServer::stop() {
  // Makes a repeated call do nothing, such as the destructor's after an explicit stop().
  if (!thread_.joinable()) return;
  while (!http_.is_running())
    std::this_thread::yield();  // Stopping a server that has yet to start does nothing.
  // Told while requests still run. join() then waits for their handlers, so the web sockets and
  // services end when no HTTP handler can use them.
  for (const auto& service : services_) service->prepareStop();
  http_.stop();
  thread_.join();
  webSockets_.reset();
  for (const auto& service : services_) service->stop();
}
