#include "app/services/lifecycle/exit_requests.h"

#include <QGuiApplication>

#include "app/services/lifecycle/process_end.h"

#ifndef Q_OS_WIN
#include <fcntl.h>
#include <unistd.h>

#include <QSocketNotifier>
#include <csignal>

namespace {

int signalPipe[2] = {-1, -1};

}  // namespace
#endif

ExitRequests::ExitRequests(std::function<Task<bool>()> mayExit) : mayExit_(std::move(mayExit)) {
  connect(qGuiApp, &QGuiApplication::commitDataRequest, this, &ExitRequests::sessionEnds,
          Qt::DirectConnection);
  connect(qGuiApp, &QCoreApplication::aboutToQuit, this, [this] { isEnding_ = true; });
#ifndef Q_OS_WIN
  if (pipe2(signalPipe, O_CLOEXEC | O_NONBLOCK) != 0) return;
  auto notifier = std::make_unique<QSocketNotifier>(signalPipe[0], QSocketNotifier::Read);
  connect(notifier.get(), &QSocketNotifier::activated, this, [this] {
    char signal;
    if (read(signalPipe[0], &signal, 1) == 1) launch(exitIfAllowed(), "ExitRequests");
  });
  signalNotifier_ = std::move(notifier);
  struct sigaction action{};
  // In a signal handler little is allowed: the event loop does the rest.
  action.sa_handler = [](int) { [[maybe_unused]] const auto written = write(signalPipe[1], "x", 1); };
  action.sa_flags = SA_RESTART;
  for (const int signal : {SIGTERM, SIGINT, SIGHUP}) sigaction(signal, &action, nullptr);
#endif
}

ExitRequests::~ExitRequests() {
#ifndef Q_OS_WIN
  for (const int signal : {SIGTERM, SIGINT, SIGHUP}) std::signal(signal, SIG_DFL);
  signalNotifier_.reset();
  for (int& end : signalPipe)
    if (end >= 0) close(std::exchange(end, -1));
#endif
}

Task<> ExitRequests::exitIfAllowed() {
  bool mayExit = true;
  try {
    mayExit = co_await mayExit_();
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("ExitRequests: ending without an answer"), error);
  }
  // Only once: a second exit would break off what the program does after its event loop.
  if (mayExit && !std::exchange(isEnding_, true)) QCoreApplication::exit();
}

void ExitRequests::sessionEnds(QSessionManager& session) {
  // The session goes on as soon as this returns. The program ends even if another one holds the session up:
  // its engine is closed by then.
  waitInPlace(exitIfAllowed(), "ExitRequests");
  if (!isEnding_) session.cancel();
}
