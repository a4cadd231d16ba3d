#pragma once

#include <QQuickView>

#include "app/state/holders/window_holders.h"
#include "app/views/shell/listeners/connectivity_toast_listener.h"
#include "app/views/shell/listeners/rage_click_listener.h"
#include "app/views/shell/listeners/session_expired_listener.h"
#include "app/views/shell/updates/version_check_listener.h"
#include "app/views/shell/updates/whats_new_on_launch.h"
#include "app/views/shell/window/app_platform_menu.h"
#include "app/views/shell/window/quit_overlay_host.h"

/// The program's one window, with everything that is shown in it. Closing it saves first.
class MainWindow {
 public:
  MainWindow(WindowHolders& holders, AuthSession& auth);
  ~MainWindow();

  /// Brings the window before the others.
  void raise();

 private:
  void frame();

  QQuickView view_;
  AppPlatformMenu menu_;
  QuitOverlayHost quitOverlay_;
  VersionCheckListener versionCheck_;
  ConnectivityToastListener connectivity_;
  SessionExpiredListener sessionExpiry_;
  RageClickListener rageClicks_;
  WhatsNewOnLaunch whatsNew_;
  Subscription forgetfulness_, fullDisk_;
};
