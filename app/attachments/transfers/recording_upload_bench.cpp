/*
 * Measures the time and the extra peak memory of uploading a long file from end to end. A scripted
 * HTTP service answers the presign and complete calls, and its answers send the parts to Sink, a
 * small HTTP server on its own thread that counts body bytes and drops them. The file gets its
 * length without any content being written. Memory is read before and after the upload, so the
 * difference shows whether it grows with the file.
 */
#include <benchmark/benchmark.h>

#include <QFile>
#include <QThread>

#include "app/attachments/transfers/orvo_api_service.h"
#include "core/files.h"
#include "core/json.h"
#include "testing/http_script.h"
#include "testing/result_of.h"
#include "testing/temporary_folder.h"

namespace {

/// An object store that takes parts and keeps nothing of them, on a thread of its own.
class Sink {
 public:
  // The thread must run before the blocking call, which waits for its event loop. Listening there
  // makes the sockets belong to that thread, and the port is known once the constructor returns.
  Sink() {
    thread_.start();
    server_.moveToThread(&thread_);
    QMetaObject::invokeMethod(
        &server_,
        [this] {
          QObject::connect(&server_, &QTcpServer::newConnection, &server_, [this] {
            while (QTcpSocket* socket = server_.nextPendingConnection()) serve(socket);
          });
          server_.listen(QHostAddress::LocalHost);
        },
        Qt::BlockingQueuedConnection);
  }
  // The server has to close on its own thread while the event loop still runs. Waiting for the end
  // matters, because destroying a running QThread aborts the program.
  ~Sink() {
    QMetaObject::invokeMethod(&server_, [this] { server_.close(); }, Qt::BlockingQueuedConnection);
    thread_.quit();
    thread_.wait();
  }
  QString address(qint64 part) const {
    return QStringLiteral("http://127.0.0.1:%1/%2").arg(server_.serverPort()).arg(part);
  }

 private:
  void serve(QTcpSocket* socket) {
    struct Request {
      QByteArray head;
      qint64 left = -1;  ///< Of the body.
    };
    // The request lives in the closure, so each connection has its own and keeps it between
    // signals when a head or body arrives in pieces.
    QObject::connect(socket, &QTcpSocket::readyRead, socket, [socket, request = Request()]() mutable {
      while (socket->bytesAvailable() > 0) {
        // A negative count means that the head is still incomplete. readLine may return part of a
        // line, so the end is looked for in everything gathered so far.
        if (request.left < 0) {
          request.head += socket->readLine();
          if (!request.head.endsWith("\r\n\r\n")) continue;
          const QByteArray length = request.head.toLower();
          // The header's name and colon are 15 characters long: "content-length: 8388608" followed
          // by a line break gives 8388608.
          request.left =
              length.mid(length.indexOf("content-length:") + 15, 20).split('\r')[0].trimmed().toLongLong();
        }
        // Reads no further than this body, so the head of a following request stays in the socket.
        // An empty body passes straight on to the answer.
        request.left -= socket->read(request.left).size();
        if (request.left > 0) continue;
        // Back to reading a head, since the connection may carry another part.
        request = {};
        socket->write("HTTP/1.1 200 OK\r\nETag: \"part\"\r\nContent-Length: 0\r\n\r\n");
      }
    });
  }

  QThread thread_;
  QTcpServer server_;
};

// The highest resident memory so far in MiB, from Linux's status in kB: 204800 kB gives 200. It
// never falls while the process runs.
double peakMemory() {
  const QByteArray status = readFile("/proc/self/status");
  return status.mid(status.indexOf("VmHWM:") + 6, 20).simplified().split(' ')[0].toDouble() / 1024;
}

/// What an upload holds of its file, whatever the size.
void uploadOfALargeRecording(benchmark::State& state) {
  const Sink store;
  HttpScript service;
  // One answer serves each presign call: urls stays empty unless the request names part numbers.
  service.handle("POST /presign", [&](const ScriptedRequest& request) {
    const Json asked = parseJson(request.body);
    Json urls = Json::array();
    if (asked.contains("partNumbers"))
      for (const Json& part : asked["partNumbers"])
        urls.push_back({{"partNumber", part}, {"url", store.address(part.get<qint64>())}});
    return ScriptedAnswer{
        .body = toJsonText({{"uploadId", "u"}, {"recordingId", "r"}, {"key", "k"}, {"urls", urls}})};
  });
  service.on("POST /jobs/r/complete", {.body = "{}"});
  OrvoApiService uploads({.address = [&] { return service.url(); },
                          .token = []() -> Task<QString> { co_return QStringLiteral("token"); }});
  const TemporaryFolder folder;
  QFile file(folder.path("long.wav"));
  // The range is in MiB: 64 << 20 is 67108864 bytes, well above the 16 MiB from which parts are
  // used.
  if (!file.open(QIODevice::WriteOnly) || !file.resize(state.range(0) << 20))
    return state.SkipWithError("no file");
  file.close();
  const double before = peakMemory();
  for (auto _ : state)
    resultOf(uploads.uploadRecording({}, "wav", file.fileName(), {}, [](QString) -> Task<> { co_return; }),
             600'000);
  state.SetBytesProcessed(state.iterations() * (state.range(0) << 20));
  state.counters["more memory (MiB)"] = peakMemory() - before;
}

// The small size comes first because the peak never falls: after 2048 MiB, a smaller run could
// show no growth. For the same reason one iteration is enough. Real time counts, as the upload
// mostly waits for other threads.
BENCHMARK(uploadOfALargeRecording)
    ->Arg(64)
    ->Arg(2048)
    ->Unit(benchmark::kMillisecond)
    ->UseRealTime()
    ->Iterations(1);

}  // namespace
