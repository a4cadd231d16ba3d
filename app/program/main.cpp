#include <QApplication>
#include <QEventLoop>

#include "app/services/app_preferences.h"
#include "app/start/main_window.h"
#include "app/state/start/bootstrap.h"
#include "core/wait.h"

using namespace std::chrono_literals;

namespace {

/// Lets the account's database and its transfers end in order, but not for ever.
void endSession(std::shared_ptr<PowerSyncCubit> session) {
  QEventLoop loop;
  const auto end = [](std::shared_ptr<PowerSyncCubit> session, QEventLoop& loop) -> Task<> {
    try {
      co_await waitAtMost(session->shutDown(), 5s);
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("The session didn't end in order"), error);
    }
    QMetaObject::invokeMethod(&loop, &QEventLoop::quit, Qt::QueuedConnection);
  };
  const auto ending = end(session, loop);
  loop.exec();
}

}  // namespace

int main(int argc, char** argv) {
  QApplication application(argc, argv);  // With the system's file dialog.
  Bootstrap start;
  if (!start.isOnlyInstance(application.arguments().mid(1))) return 0;
  WindowHolders holders(std::make_shared<PowerSyncCubit>(), AuthSession::instance(), appPreferences());
  MainWindow window(holders, AuthSession::instance());
  AppQuitSequence::instance().askWith(askAboutUnsavedWork);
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
  endSession(holders.sharedSession());
  return result;
}
