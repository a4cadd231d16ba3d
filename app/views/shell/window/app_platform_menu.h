#pragma once

#include <QQuickWindow>

#include "app/state/holders/window_holders.h"
#include "packages/universal_toolbar/toolbar_menu.h"

/// The program's menus, as the screen in front and the open account have them. The menu bar shows them, and
/// their accelerators work wherever the focus is.
class AppPlatformMenu : public QObject {
  Q_OBJECT

 public:
  AppPlatformMenu(QQuickWindow& window, WindowHolders& holders);
  ~AppPlatformMenu() override;

  /// A recording's title as a menu's label.
  static QString podcastMenuLabel(const QString& title);

 private:
  /// What the menus depend on.
  struct Shown {
    AccountHolders* account = nullptr;  ///< While its home screen is shown.
    bool canImport = false;
    QList<Recording> recent = {};
  };

  void followAccount();
  void update();
  ToolbarMenu fileMenu() const;
  ToolbarMenu editMenu() const;
  ToolbarMenu viewMenu() const;
  ToolbarMenu helpMenu() const;
  /// An edit of the text that has the focus, by the name of its command there.
  ToolbarAction textCommand(const char* label, ToolbarAccelerator accelerator, const char* command) const;

  QQuickWindow& window_;
  WindowHolders& holders_;
  std::optional<Shown> shown_;
  Subscription recentlyOpened_;
};
