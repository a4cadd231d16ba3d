/*
 * Sets up the program's one top-level view and ties it to services that live as long as the
 * window: the menu, the quit overlay, connectivity, session expiry and notices. The constructor
 * dresses the native window first and loads the QML page last, handing it the holders that it
 * binds to. Closing the window is handed to AppQuitSequence, and full-screen changes are passed on
 * to the chrome and the toolbar.
 */
#include "app/start/main_window.h"

#include <QIcon>
#include <QQmlEngine>

#include "app/services/preferences/app_preferences.h"
#include "app/views/shell/listeners/full_disk_notice.h"
#include "app/views/shell/sign_in/account_logout.h"
#include "packages/orvo_desktop_windowing/orvo_desktop_windowing.h"
#include "packages/universal_toolbar/universal_toolbar.h"
#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/create_view.h"
#include "ui_kit/views/toasts/orvo_toast.h"
#include "ui_kit/window/window_chrome.h"

namespace {

// Ends at once when there is no account. The holders are taken by reference and have to outlive
// the task while it is suspended.
Task<> logOut(WindowHolders& holders) {
  if (holders.account()) co_await handleAccountLogout(holders.account()->sharedAccount());
}

}  // namespace

MainWindow::MainWindow(WindowHolders& holders, AuthSession& auth)
    : menu_(view_, holders),
      quitOverlay_(&view_, AppQuitSequence::instance()),
      versionCheck_(holders.versionCheck()),
      connectivity_(ConnectivityService::instance(), holders.sharedSession()),
      sessionExpiry_(auth, ConnectivityService::instance(), holders.sharedSession(), holders.login(),
                     [&holders] { return logOut(holders); }),
      rageClicks_(view_,
                  [&holders](int clicks) {
                    // Clicks are reported on the home route alone, and the navigation is asked for
                    // its section only there.
                    if (holders.route() == RootRoute::Home)
                      AnalyticsService::instance().rageClick(
                          clicks, navigationSectionName(holders.navigation()->section()));
                  }),
      whatsNew_(holders, appPreferences(), auth) {
  forgetfulness_ = AuthSession::secretStoreMissing().listen([] {
    OrvoToast::show(QStringLiteral("Unlock or install a keyring to stay signed in after you quit."),
                    {.title = QStringLiteral("This computer can't keep your sign-in"),
                     .autoCloseDuration = std::chrono::seconds(10)});
  });
  fullDisk_ = tellOfFullDisk();
  // Comes before show(), so that the title, colour and close handling are in place when the window
  // appears.
  frame();
  view_.engine()->addImportPath(QStringLiteral("qrc:/qt/qml"));
  view_.setResizeMode(QQuickView::SizeRootObjectToView);
  // Has to come before setSource, which creates the root item and gives it these properties as it
  // does so.
  view_.setInitialProperties({{"holders", QVariant::fromValue(&holders)}});
  view_.setSource(viewFile("AppStart", "App"));
  view_.show();
}

MainWindow::~MainWindow() {
  view_.setSource({});  // The views go before the holders that they are bound to.
}

void MainWindow::frame() {
  view_.setTitle(QStringLiteral("Tambrel Studio"));
  view_.setIcon(QIcon(QStringLiteral(":/app/start/app_icon.png")));
  // Fills the window until the page has drawn its first frame.
  view_.setColor(QColor(0x12, 0x12, 0x12));
  OrvoDesktopWindowing::configureMainWindow(view_);
  OrvoDesktopWindowing::interceptWindowClose(
      view_, [] { return AppQuitSequence::instance().run(QuitRoute::WindowClose); });
  OrvoDesktopWindowing::watchFullScreen(view_, [](bool is) {
    WindowChrome::instance().setFullscreen(is);
    UniversalToolbar::instance().setFullscreen(is);
  });
  // The view is the context object, so the connection ends with it and the lambda isn't called
  // afterwards.
  QObject::connect(&WindowChrome::instance(), &WindowChrome::dragStarted, &view_,
                   [this] { OrvoDesktopWindowing::startWindowDrag(view_); });
  QObject::connect(&WindowChrome::instance(), &WindowChrome::zoomRequested, &view_,
                   [this] { OrvoDesktopWindowing::toggleMaximize(view_); });
  const auto syncTitleBar = [this] {
    OrvoDesktopWindowing::setTitleBarBrightness(view_, Theme::instance().dark());
  };
  QObject::connect(&Theme::instance(), &Theme::changed, &view_, syncTitleBar);
  // The signal tells only of later changes, so the first state is set by hand.
  syncTitleBar();
}

void MainWindow::raise() {
  // Clears just the minimized bit, so a maximized or full-screen window comes back as it was.
  view_.setWindowStates(view_.windowStates() & ~Qt::WindowMinimized);
  view_.raise();
  view_.requestActivate();
}
