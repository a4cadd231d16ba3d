#include <QApplication>
#include <QScopeGuard>

#include "app/services/lifecycle/process_end.h"
#include "app/services/preferences/app_preferences.h"
#include "app/start/main_window.h"
#include "app/state/powersync/edits_sent.h"
#include "app/state/start/bootstrap.h"
#include "core/waiting/wait.h"

using namespace std::chrono_literals;

namespace {

constexpr auto accountLimit = 10s;
constexpr auto workerLimit = 2s;

/// Lets the account's database and its transfers end in order, but nothing keeps the process for long.
void end(WindowHolders& holders, int exitCode) {
  endProcessAfter(accountLimit + workerLimit, exitCode);
  waitInPlace(waitAtMost(holders.shutDown(), accountLimit), "The session didn't end in order");
  endProcessAfter(workerLimit, exitCode);
}

}  // namespace

int main(int argc, char** argv) {
  // The views run little script. To compile it takes longer than it saves: the memory is protected anew for
  // each function, which stops all threads.
  qputenv("QV4_FORCE_INTERPRETER", "1");
  QApplication application(argc, argv);  // With the system's file dialog.
  // What goes only after the event loop has ended, as the holders' timers do.
  const auto lastDeletions =
      qScopeGuard([] { QCoreApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete); });
  Bootstrap start;
  if (!start.isOnlyInstance(application.arguments().mid(1))) return 0;
  WindowHolders holders(std::make_shared<PowerSyncCubit>(), AuthSession::instance(), appPreferences());
  MainWindow window(holders, AuthSession::instance());
  AppQuitSequence::instance().askFirst(mayStopExports);
  AppQuitSequence::instance().askWith(askAboutUnsavedWork);
  AppQuitSequence::instance().sendWith([&holders] { return editsSent(holders.session()->state().db); });
  const auto activated = start.activated().listen([&window] { window.raise(); });
  holders.versionCheck()->startPeriodicCheck();
  // The window is there already, and waits for the account.
  launch(start.run([&holders] {
    launch(holders.session()->init(), "Opening the account");
    launch(holders.audioSettings()->load(), "Choosing the audio output");
  }),
         "Start");
  const int result = QGuiApplication::exec();
  start.leave();
  end(holders, result);
  return result;
}
