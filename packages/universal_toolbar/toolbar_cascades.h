#pragma once

#include "packages/universal_toolbar/toolbar_cascade.h"
#include "packages/universal_toolbar/universal_toolbar.h"

/// The opened menus of one menu bar: the menu below a title, its submenu and so on. Follows the pointer and
/// the keys: Alt with a title's access key opens a menu; arrows, access keys, Enter and Escape do the rest.
class ToolbarCascades : public QObject {
  Q_OBJECT
  QML_ELEMENT
  /// Whose menus these are. The titles' views in it are named "toolbarTitle0" and so on.
  Q_PROPERTY(QQuickItem* bar READ bar WRITE setBar REQUIRED)
  /// The title whose menu is open; -1 for none.
  Q_PROPERTY(int openIndex READ openIndex NOTIFY openIndexChanged)

 public:
  explicit ToolbarCascades(QObject* parent = nullptr);

  QQuickItem* bar() const { return bar_; }
  void setBar(QQuickItem* bar);
  int openIndex() const { return openIndex_; }

  Q_INVOKABLE void clickTitle(int index);
  /// While a menu is open, the pointer opens the others.
  Q_INVOKABLE void hoverTitle(int index);

 Q_SIGNALS:
  void openIndexChanged();

 private:
  void listen();
  void followMenus();
  void open(int index);
  void closeAll();
  void closeAbove(size_t depth);
  ToolbarCascade* push(const std::vector<ToolbarMenuGroup>& groups, QQuickItem* anchor);
  void openSubmenu(ToolbarCascade* cascade, int index);
  void hoverEntry(ToolbarCascade* cascade, int index);
  void choose(ToolbarCascade* cascade, int index);

  /// A submenu that opens so has its first entry highlighted.
  void chooseByKey(ToolbarCascade* cascade, int index);
  bool useKeyInMenu(const QKeyEvent& event);
  bool useAccessKey(const QString& typed);
  void moveToTitle(int by);

  QPointer<QQuickItem> bar_;
  KeyRouter::Registration keys_, menuKeys_;
  std::vector<ToolbarCascade*> open_;
  int openIndex_ = -1;
  QString signature_;
  const void* owner_ = nullptr;
};
