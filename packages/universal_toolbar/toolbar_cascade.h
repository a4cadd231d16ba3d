#pragma once

#include "packages/universal_toolbar/toolbar_menu.h"
#include "ui_kit/views/overlay/picker_popover.h"

/// What an opened menu draws of one entry.
struct ToolbarItem {
  Q_GADGET
  QML_VALUE_TYPE(toolbarItem)
  Q_PROPERTY(QString label MEMBER label)
  Q_PROPERTY(QString accelerator MEMBER accelerator)
  Q_PROPERTY(bool enabled MEMBER enabled)
  Q_PROPERTY(bool opensMenu MEMBER opensMenu)
  /// A line stands above it.
  Q_PROPERTY(bool startsGroup MEMBER startsGroup)

 public:
  QString label, accelerator;
  bool enabled = true;
  bool opensMenu = false;
  bool startsGroup = false;
};

/// One opened menu. Its bar drives it.
class ToolbarCascade : public PickerPopover {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the menu bar")
  Q_PROPERTY(QVariantList items READ items NOTIFY itemsChanged)
  Q_PROPERTY(int highlighted READ highlighted NOTIFY highlightedChanged)

 public:
  /// `bar` gives the menu its looks.
  ToolbarCascade(QQuickItem* bar, QQuickItem* anchor, bool isSubmenu);
  ~ToolbarCascade() override { delete view_; }  // It is bound to this.

  void setGroups(const std::vector<ToolbarMenuGroup>& groups);
  const std::vector<ToolbarEntry>& entries() const { return entries_; }
  QVariantList items() const;
  int highlighted() const { return highlighted_; }
  void highlight(int index);
  /// Moves the highlight to the next entry that can be chosen. It doesn't wrap.
  void step(int by);
  /// The view of an entry, for its submenu to open beside.
  QQuickItem* viewOf(int index) const;

  Q_INVOKABLE void hover(int index) { Q_EMIT hovered(index); }
  Q_INVOKABLE void click(int index) { Q_EMIT clicked(index); }

 Q_SIGNALS:
  void itemsChanged();
  void highlightedChanged();
  void hovered(int index);
  void clicked(int index);

 protected:
  QQuickItem* makeContent(QQuickItem* parent) override;

 private:
  QVariantMap looks() const;

  QPointer<QQuickItem> bar_;
  QPointer<QQuickItem> view_;
  std::vector<ToolbarEntry> entries_;
  std::vector<bool> startsGroup_;
  int highlighted_ = -1;
};

/// The view with this objectName inside another. Null when there is none.
QQuickItem* viewNamed(const QString& name, QQuickItem* inside);
/// Whether a menu with these groups would be empty.
bool isEmptyMenu(const std::vector<ToolbarMenuGroup>& groups);
/// Whether the entry does something.
bool isUsable(const ToolbarEntry& entry);
