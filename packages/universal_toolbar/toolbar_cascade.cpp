/*
 * Holds the entries of one opened menu and gives them to a QML panel to draw. setGroups() flattens
 * the groups into entries_ and startsGroup_, which have the same length and share their index.
 * Highlighting, stepping and finding views use that index too. It counts the entries shown, not
 * those passed in, since empty submenus are left out. makeContent() creates the panel and hands it
 * this object.
 */
#include "packages/universal_toolbar/toolbar_cascade.h"

#include <algorithm>

#include "ui_kit/theme/theme.h"
#include "ui_kit/views/overlay/create_view.h"

QQuickItem* viewNamed(const QString& name, QQuickItem* inside) {
  // The starting item itself can match, and a null start gives null. Children are searched depth
  // first.
  if (!inside || inside->objectName() == name) return inside;
  for (QQuickItem* child : inside->childItems())
    if (QQuickItem* found = viewNamed(name, child)) return found;
  return nullptr;
}

// No groups at all count as empty, and so does a menu that holds nothing but empty submenus. An
// action makes it non-empty even if it can't be chosen.
bool isEmptyMenu(const std::vector<ToolbarMenuGroup>& groups) {
  return std::ranges::all_of(groups, [](const ToolbarMenuGroup& group) {
    return std::ranges::all_of(group.entries, [](const ToolbarEntry& entry) {
      const auto* submenu = std::get_if<ToolbarSubmenu>(&entry);
      return submenu && isEmptyMenu(submenu->groups);
    });
  });
}

bool isUsable(const ToolbarEntry& entry) {
  const auto* action = std::get_if<ToolbarAction>(&entry);
  // A submenu can be opened in any case; an action needs a function to run.
  return !action || action->onSelected;
}

ToolbarCascade::ToolbarCascade(QQuickItem* bar, QQuickItem* anchor, bool isSubmenu)
    : PickerPopover(bar), bar_(bar) {
  setAnchor(anchor);
  setProperty("tapRegion", true);
  alignment_ = isSubmenu ? CenterRight : TopLeft;
  offset_ = isSubmenu ? QPointF(0, -5) : QPointF(0, 2);
  minimumWidth_ = 168;
  margin_ = 4;
}

// The highlight keeps its index, so whoever refills an open menu must bring the same shown entries
// in the same order.
void ToolbarCascade::setGroups(const std::vector<ToolbarMenuGroup>& groups) {
  entries_.clear();
  startsGroup_.clear();
  for (const ToolbarMenuGroup& group : groups) {
    // True once something stands above. Groups of two, zero and one entries give false, false,
    // true: no line at the top and none for an empty group.
    bool isFirst = !entries_.empty();
    for (const ToolbarEntry& entry : group.entries) {
      const auto* submenu = std::get_if<ToolbarSubmenu>(&entry);
      if (submenu && isEmptyMenu(submenu->groups)) continue;
      entries_.push_back(entry);
      startsGroup_.push_back(std::exchange(isFirst, false));
    }
  }
  Q_EMIT itemsChanged();
}

QVariantList ToolbarCascade::items() const {
  QVariantList items;
  for (size_t i = 0; i < entries_.size(); i++) {
    ToolbarItem item{.enabled = isUsable(entries_[i]), .startsGroup = startsGroup_[i]};
    if (const auto* action = std::get_if<ToolbarAction>(&entries_[i])) {
      item.label = action->label;
      if (action->accelerator) item.accelerator = action->accelerator->display();
    } else {
      item.label = std::get<ToolbarSubmenu>(entries_[i]).label;
      item.opensMenu = true;
    }
    items.append(QVariant::fromValue(item));
  }
  return items;
}

void ToolbarCascade::highlight(int index) {
  if (std::exchange(highlighted_, index) != index) Q_EMIT highlightedChanged();
}

void ToolbarCascade::step(int by) {
  // Without a highlight, stepping up starts past the end and reaches the last entry; stepping down
  // starts at -1 and reaches the first.
  int next = highlighted_ < 0 && by < 0 ? int(entries_.size()) : highlighted_;
  // Skips what can't be chosen: from 0 with entry 1 disabled it lands on 2. Running off either end
  // leaves the highlight where it was.
  do next += by;
  while (next >= 0 && next < int(entries_.size()) && !isUsable(entries_[size_t(next)]));
  if (next >= 0 && next < int(entries_.size())) highlight(next);
}

QQuickItem* ToolbarCascade::viewOf(int index) const {
  // Null until makeContent() has created the panel.
  return viewNamed(QStringLiteral("toolbarItem%1").arg(index), view_);
}

QVariantMap ToolbarCascade::looks() const {
  QVariantMap looks;
  for (const char* look : {"foregroundColor", "disabledForegroundColor", "hoverColor", "menuBackgroundColor",
                           "menuBorderColor", "look"})
    looks[look] = bar_->property(look);
  return looks;
}

QQuickItem* ToolbarCascade::makeContent(QQuickItem* parent) {
  QVariantMap properties = looks();
  properties["cascade"] = QVariant::fromValue(this);
  QQmlComponent view(engineOf(parent->window()), viewFile("Toolbar", "ToolbarCascadePanel"));
  view_ = createView(view, parent, properties);
  // Not bound to the bar, which may go first.
  connect(&Theme::instance(), &Theme::changed, view_, [this] {
    // The view is the context of this connection, so it ends with the view, which the destructor
    // deletes. The colours were copied in as values and have to be copied again here.
    if (!bar_) return;
    for (const auto& [name, value] : looks().toStdMap()) view_->setProperty(qPrintable(name), value);
  });
  return view_;
}
