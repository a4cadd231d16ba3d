/*
 * Keeps the open menus of one bar as a stack, open_, from the menu below a title to the innermost
 * submenu. push() adds a menu on top and closeAbove() takes menus off; pointer and keys both work
 * through these two. openIndex_ is set before the first push and returns to -1 once the stack is
 * empty. keys_ listens for access keys while the bar has a window, menuKeys_ for keys while a menu
 * is open. When the toolbar changes, followMenus() refills the open menus or closes them.
 */
#include "packages/universal_toolbar/toolbar_cascades.h"

#include "ui_kit/window/speech.h"

ToolbarCascades::ToolbarCascades(QObject* parent) : QObject(parent) {
  connect(&UniversalToolbar::instance(), &UniversalToolbar::changed, this, &ToolbarCascades::followMenus);
  // Stores the first signature and owner, which later changes are compared with.
  followMenus();
}

void ToolbarCascades::setBar(QQuickItem* bar) {
  bar_ = bar;
  // The bar may not be in a window yet, or may move to another, so listening starts afresh each
  // time.
  connect(bar, &QQuickItem::windowChanged, this, &ToolbarCascades::listen);
  listen();
}

void ToolbarCascades::listen() {
  // Given up first, so that a bar without a window keeps no registration with its old one.
  keys_.reset();
  if (bar_->window())
    keys_ = WindowServices::of(bar_->window()).keys->addEarly([this](const QKeyEvent& event, bool) {
      // Alt must be the sole modifier. With a menu open this stays out, as useKeyInMenu() handles
      // access keys then.
      return bar_->isVisible() && open_.empty() && event.type() == QEvent::KeyPress &&
             event.modifiers() == Qt::AltModifier && useAccessKey(QKeySequence(event.key()).toString());
    });
}

void ToolbarCascades::followMenus() {
  const UniversalToolbar& toolbar = UniversalToolbar::instance();
  const QString signature = toolbarStructureSignature(toolbar.menus());
  // Both values are stored before the test below, so they are current even when it returns early.
  const bool hasSameEntries = std::exchange(signature_, signature) == signature;
  const bool hasSameOwner = std::exchange(owner_, toolbar.owner()) == toolbar.owner();
  if (!hasSameEntries || !hasSameOwner || toolbar.fullscreen()) return closeAll();
  // Only what can be chosen has changed.
  const std::vector<ToolbarMenuGroup>* groups =
      open_.empty() ? nullptr : &toolbar.menus()[size_t(openIndex_)].groups;
  // Goes from the outermost menu inwards. In a menu that has another above it, the highlighted
  // entry is the submenu shown there, so its fresh groups fill the next one. The equal signature
  // guarantees that the indexes still fit.
  for (ToolbarCascade* cascade : open_) {
    cascade->setGroups(*groups);
    const int next = cascade->highlighted();
    if (cascade == open_.back() || next < 0) break;
    groups = &std::get<ToolbarSubmenu>(cascade->entries()[size_t(next)]).groups;
  }
}

// ---- Opening and closing

void ToolbarCascades::clickTitle(int index) { index == openIndex_ ? closeAll() : open(index); }

void ToolbarCascades::hoverTitle(int index) {
  if (openIndex_ >= 0 && index != openIndex_) open(index);
}

void ToolbarCascades::open(int index) {
  // Closing comes first, so an index out of range or an empty menu leaves nothing open. Going from
  // one title to another reports -1 in between.
  closeAll();
  const ToolbarMenus& menus = UniversalToolbar::instance().menus();
  if (index < 0 || size_t(index) >= menus.size() || isEmptyMenu(menus[size_t(index)].groups)) return;
  openIndex_ = index;
  push(menus[size_t(index)].groups, viewNamed(QStringLiteral("toolbarTitle%1").arg(index), bar_));
  Q_EMIT openIndexChanged();
}

ToolbarCascade* ToolbarCascades::push(const std::vector<ToolbarMenuGroup>& groups, QQuickItem* anchor) {
  // The first menu hangs from its title; later ones open as submenus beside an entry.
  auto* cascade = new ToolbarCascade(bar_, anchor, !open_.empty());
  cascade->setGroups(groups);
  connect(cascade, &ToolbarCascade::hovered, this, [=, this](int index) { hoverEntry(cascade, index); });
  connect(cascade, &ToolbarCascade::clicked, this, [=, this](int index) { choose(cascade, index); });
  connect(cascade, &PickerPopover::closed, this, [=, this] {
    // A popover that closes by itself takes the menus above it along. One that closeAbove() is
    // dismissing is no longer in open_, and nothing happens here.
    const auto place = std::ranges::find(open_, cascade);
    if (place != open_.end()) closeAbove(size_t(place - open_.begin()));
  });
  open_.push_back(cascade);
  cascade->show();
  // Asked before the page below, which has keys of its own, and before the popover.
  menuKeys_ = WindowServices::of(bar_->window()).keys->addEarly([this](const QKeyEvent& event, bool) {
    return event.type() == QEvent::KeyPress && useKeyInMenu(event);
  });
  return cascade;
}

// The depth is the number of menus that stay: 0 closes the lot, 1 keeps the menu below the title.
void ToolbarCascades::closeAbove(size_t depth) {
  // If some menus stay and some go, speech is told that focus is back on the entry highlighted in
  // the last that stays.
  if (depth > 0 && depth < open_.size())
    Speech::tellFocus(open_[depth - 1]->viewOf(open_[depth - 1]->highlighted()));
  while (open_.size() > depth) {
    ToolbarCascade* last = open_.back();
    // Removed before it is dismissed, so that its closed signal doesn't lead back in here.
    open_.pop_back();
    last->dismiss();
    // Deleted later, since this may run inside a signal of that same cascade.
    last->deleteLater();
  }
  if (!open_.empty()) return;
  menuKeys_.reset();
  if (std::exchange(openIndex_, -1) >= 0) Q_EMIT openIndexChanged();
}

void ToolbarCascades::closeAll() { closeAbove(0); }

// ---- Entries

void ToolbarCascades::hoverEntry(ToolbarCascade* cascade, int index) {
  // Without this, moving within an entry whose submenu is open would close and reopen it.
  if (index == cascade->highlighted()) return;
  // Closes what lies above this menu, which makes it the last one, as openSubmenu() requires.
  closeAbove(size_t(std::ranges::find(open_, cascade) - open_.begin()) + 1);
  cascade->highlight(index);
  openSubmenu(cascade, index);
}

void ToolbarCascades::openSubmenu(ToolbarCascade* cascade, int index) {
  // A menu that isn't the last already has a submenu open, so a click there doesn't open a second.
  if (const auto* submenu = std::get_if<ToolbarSubmenu>(&cascade->entries()[size_t(index)]);
      submenu && cascade == open_.back())
    push(submenu->groups, cascade->viewOf(index));
}

void ToolbarCascades::choose(ToolbarCascade* cascade, int index) {
  // The index is -1 when Enter is pressed with nothing highlighted.
  if (index < 0 || !isUsable(cascade->entries()[size_t(index)])) return;
  cascade->highlight(index);
  const auto* action = std::get_if<ToolbarAction>(&cascade->entries()[size_t(index)]);
  if (!action) return openSubmenu(cascade, index);
  // Copied because closeAll() hands the cascade that owns the action over for deletion. The action
  // runs after that and finds no menu open.
  const auto run = action->onSelected;
  closeAll();
  run();
}

// ---- Keys

void ToolbarCascades::chooseByKey(ToolbarCascade* cascade, int index) {
  // Asked before choose(), which closes the menus if the entry is an action.
  const bool opensMenu =
      index >= 0 && std::holds_alternative<ToolbarSubmenu>(cascade->entries()[size_t(index)]);
  choose(cascade, index);
  if (opensMenu) open_.back()->step(1);
}

bool ToolbarCascades::useKeyInMenu(const QKeyEvent& event) {
  ToolbarCascade* last = open_.back();
  const int chosen = last->highlighted();
  switch (event.key()) {
    case Qt::Key_Escape:
      // Leaves one level: from a submenu back to its parent, from the first menu to none.
      closeAbove(open_.size() - 1);
      return true;
    case Qt::Key_Down:
      last->step(1);
      return true;
    case Qt::Key_Up:
      last->step(-1);
      return true;
    case Qt::Key_Left:
      // In a submenu Left goes back to the parent; in the first menu it goes to the title before.
      open_.size() > 1 ? closeAbove(open_.size() - 1) : moveToTitle(-1);
      return true;
    case Qt::Key_Right:
      if (chosen >= 0 && std::holds_alternative<ToolbarSubmenu>(last->entries()[size_t(chosen)]))
        chooseByKey(last, chosen);
      else
        moveToTitle(1);
      return true;
    case Qt::Key_Return:
    case Qt::Key_Enter:
    case Qt::Key_Space:
      chooseByKey(last, chosen);
      return true;
    case Qt::Key_Alt:
      return false;
    default:
      useAccessKey(QKeySequence(event.key()).toString());
      return true;  // An open menu has the keyboard.
  }
}

bool ToolbarCascades::useAccessKey(const QString& typed) {
  if (open_.empty()) {
    const ToolbarMenus& menus = UniversalToolbar::instance().menus();
    for (size_t i = 0; i < menus.size(); i++) {
      // The first title that answers wins. The key counts as used even if its menu is empty and
      // doesn't open.
      if (!ToolbarLabel(menus[i].label).answersTo(typed)) continue;
      open(int(i));
      if (!open_.empty()) open_.back()->step(1);
      return true;
    }
    return false;
  }
  ToolbarCascade* last = open_.back();
  for (size_t i = 0; i < last->entries().size(); i++) {
    const QString label = std::visit([](const auto& entry) { return entry.label; }, last->entries()[i]);
    if (!ToolbarLabel(label).answersTo(typed)) continue;
    // The key is also used up when the entry can't be chosen; choose() then does nothing.
    chooseByKey(last, int(i));
    return true;
  }
  return false;
}

void ToolbarCascades::moveToTitle(int by) {
  const int count = UniversalToolbar::instance().menuCount();
  // Adding the count keeps the sum from going negative. With 4 titles, -1 from 0 gives 3, and +1
  // from 3 gives 0.
  open((openIndex_ + by + count) % count);
  if (!open_.empty()) open_.back()->step(1);
}
