#pragma once

#include <QKeyEvent>
#include <QString>
#include <functional>
#include <optional>
#include <variant>
#include <vector>

// The menus of the window's menu bar. "&" in a label marks its access key, "&&" stands for an ampersand.

struct ToolbarAccelerator {
  Qt::Key key;
  bool control = false;
  bool shift = false;
  bool alt = false;
  /// Does the same, and isn't shown.
  std::optional<Qt::Key> second = {};

  /// Exactly these modifiers, and not Meta; see isKey(). A held key counts again and again.
  bool accepts(const QKeyEvent& event) const;
  /// "Ctrl+Shift+N".
  QString display() const;
};

struct ToolbarAction {
  QString label;
  std::optional<ToolbarAccelerator> accelerator = {};
  /// Without it, the action shows disabled.
  std::function<void()> onSelected = {};
  /// The accelerator works anywhere in the window, unless what has the focus uses the key. Otherwise it is
  /// only shown: the key is handled elsewhere.
  bool bindAccelerator = false;
  /// It concerns the window itself: the bound accelerator works while a dialog is open, too.
  bool isOfWindow = false;
};

struct ToolbarMenuGroup;
struct ToolbarSubmenu {
  QString label;
  std::vector<ToolbarMenuGroup> groups;
};
using ToolbarEntry = std::variant<ToolbarAction, ToolbarSubmenu>;
struct ToolbarMenuGroup {
  std::vector<ToolbarEntry> entries;
};
struct ToolbarMenu {
  QString label;
  std::vector<ToolbarMenuGroup> groups;
};
using ToolbarMenus = std::vector<ToolbarMenu>;

/// The actions whose accelerators work anywhere, in the order of the menus.
std::vector<ToolbarAction> toolbarAcceleratorBindings(const ToolbarMenus& menus);
/// Differs as soon as a label or the nesting does, not when an action is enabled or disabled.
QString toolbarStructureSignature(const ToolbarMenus& menus);

/// A label without its markers.
struct ToolbarLabel {
  QString text;
  /// Where its access key stands. -1: there is none.
  qsizetype accessKey = -1;

  explicit ToolbarLabel(const QString& marked);
  bool answersTo(const QString& typed) const;
  /// As styled text, with the access key underlined or not.
  QString styled(bool underlined) const;
};
