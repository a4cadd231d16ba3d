#pragma once

#include <QtQml/qqmlregistration.h>

#include "packages/universal_toolbar/toolbar_menu.h"
#include "ui_kit/window/window_services.h"

/// The menus of the window's menu bar and their accelerators. The application gives them anew whenever
/// something in them changes; UniversalToolbarBar shows them.
class UniversalToolbar : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  Q_PROPERTY(int menuCount READ menuCount NOTIFY changed)
  Q_PROPERTY(bool fullscreen READ fullscreen WRITE setFullscreen NOTIFY changed)
  /// The Alt key is down: labels underline their access keys.
  Q_PROPERTY(bool showsAccessKeys READ showsAccessKeys NOTIFY accessKeysChanged)

 public:
  static UniversalToolbar& instance();
  static UniversalToolbar* create(QQmlEngine*, QJSEngine*);

  /// `owner` is whoever's commands the menus hold: another one closes an open menu.
  void configure(ToolbarMenus menus, const void* owner,
                 QQuickWindow* window = WindowServices::currentWindow());
  void clear();

  const ToolbarMenus& menus() const { return menus_; }
  const void* owner() const { return owner_; }
  int menuCount() const { return int(menus_.size()); }
  bool fullscreen() const { return fullscreen_; }
  void setFullscreen(bool fullscreen);
  bool showsAccessKeys() const { return showsAccessKeys_; }
  /// A label without its signs, for screen readers.
  Q_INVOKABLE static QString plain(const QString& label) { return ToolbarLabel(label).text; }
  /// A label as styled text.
  Q_INVOKABLE static QString styled(const QString& label, bool underlined) {
    return ToolbarLabel(label).styled(underlined);
  }
  Q_INVOKABLE QString titleAt(int index) const { return menus_.at(size_t(index)).label; }

 Q_SIGNALS:
  void changed();
  void accessKeysChanged();

 private:
  UniversalToolbar() = default;
  void listenTo(QQuickWindow* window);
  /// Hears the keys that nothing in the window used, also those that a dialog keeps from the key router.
  bool eventFilter(QObject* target, QEvent* event) override;
  /// Runs the action to which the key belongs: one of the window itself, or another.
  bool useKey(const QKeyEvent& event, bool ofWindow);
  void followAltKey(const QKeyEvent& event);
  void showAccessKeys(bool shown);

  ToolbarMenus menus_;
  const void* owner_ = nullptr;
  std::vector<ToolbarAction> bindings_;
  bool fullscreen_ = false;
  bool showsAccessKeys_ = false;
  QPointer<QQuickWindow> window_;
  KeyRouter::Registration accelerators_, altKey_;
};

/// Where a menu's commands on text go: to what has the focus. A click on the menu bar leaves it there.
inline QQuickItem* toolbarActionTarget(const QQuickWindow* window = WindowServices::currentWindow()) {
  return window ? window->activeFocusItem() : nullptr;
}
