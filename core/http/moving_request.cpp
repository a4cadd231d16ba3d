/*
 * Sends a request without a total limit and cancels it through a source of its own once progress
 * has stopped for the given silence.
 */
#include "core/http/moving_request.h"

#include "core/waiting/debounce.h"

Task<HttpResponse> sendWhileItMoves(HttpClient http, HttpRequest request, std::chrono::milliseconds silence,
                                    Clock& clock) {
  const Cancellation cancellation = request.cancellation;
  CancellationSource stop;
  const auto passedOn = cancellation.onCancel([&] { stop.cancel(cancellation.reason()); });
  bool isSilent = false;
  Debouncer quiet(clock, silence, [&] {
    isSilent = true;
    stop.cancel("no progress");
  });
  request.limit = 0;
  request.cancellation = stop.token();
  request.uploadProgress = request.downloadProgress = [&](qint64, qint64) { quiet.call(); };
  // Starts the count at once, so that a server that never reacts times out too.
  quiet.call();
  try {
    co_return co_await http.send(request);
  } catch (const Cancelled&) {
    // The caller's own cancellation passes through; only silence becomes TimedOut.
    if (!isSilent) throw;
  }
  throw HttpFailure(HttpFailure::TimedOut,
                    QString::fromLatin1(request.method) + " " + request.address + ": no progress");
}
