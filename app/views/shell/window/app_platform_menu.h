#pragma once

#include <QQuickWindow>

#include "app/state/holders/window_holders.h"
#include "packages/universal_toolbar/toolbar_menu.h"
#include "ui_kit/views/editor/model/keys/editor_command.h"
#include "ui_kit/window/key_router.h"

class EditorViewArea;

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
    AccountHolders* account = nullptr;  ///< While its home screen is in front.
    EditorViewArea* editor = nullptr;   ///< While it is in front.
    bool canImport = false;
    QList<bool> canEdit = {};
    double textSize = 0;
    QList<Recording> recent = {};
  };

  void followAccount();
  void followPage(QQuickItem* page);
  void update();
  Shown inFront() const;
  ToolbarMenu fileMenu() const;
  ToolbarMenu editMenu() const;
  ToolbarMenu viewMenu() const;
  ToolbarMenu helpMenu() const;
  ToolbarMenuGroup homeFiles() const;
  /// An edit of the text that has the focus, by the name of its command there, or else of the recording.
  ToolbarAction editAction(const char* label, EditorCommand command, const char* textCommand) const;
  ToolbarAction deleteAction() const;
  /// Disabled when both sizes are the same.
  ToolbarAction textSizeAction(const char* label, ToolbarAccelerator key, double from, double to) const;

  QQuickWindow& window_;
  WindowHolders& holders_;
  std::optional<Shown> shown_;
  Subscription recentlyOpened_, page_;
  KeyRouter::Registration escape_;
};
