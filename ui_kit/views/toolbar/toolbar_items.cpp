/*
 * Keeps a toolbar's list of items and passes on what follows from it. Changes to the list, and to
 * an item in it, end in updateActions, which tells the MenuIndexKeys base which numbers work, and
 * in labelsChanged, which makes views read widestLabel again. In return, an index triggered by the
 * base is passed to the item at that place.
 */
#include "ui_kit/views/toolbar/toolbar_items.h"

#include "ui_kit/tokens/text_styles.h"

// enableIndexKeys also notifies through itemsChanged, so switching it runs updateActions. The
// index from the base fits items_ because updateActions hands over one entry for each item, in the
// same order.
ToolbarItems::ToolbarItems(QQuickItem* parent) : MenuIndexKeys(parent) {
  connect(this, &ToolbarItems::itemsChanged, this, &ToolbarItems::updateActions);
  connect(this, &ToolbarItems::itemsChanged, this, &ToolbarItems::labelsChanged);
  connect(this, &ToolbarItems::partsChanged, this, &ToolbarItems::labelsChanged);
  connect(this, &MenuIndexKeys::triggered, this, [this](int index) { Q_EMIT items_[index]->triggered(); });
}

ToolbarItems::~ToolbarItems() {
  // The views of the items are bound to them. They go in their turn, and the items behind them.
  qDeleteAll(childItems());
  for (PopoverToolbarItem* item : std::as_const(items_)) {
    if (item->parent() != this) continue;
    // Taken out of the parent, the item isn't deleted along with the toolbar but later, by the
    // event loop. Items with another parent are left to that parent.
    item->setParent(nullptr);
    item->deleteLater();
  }
}

void ToolbarItems::setItems(QList<PopoverToolbarItem*> items) {
  // Drops the old connections first. An item that stays in the list would otherwise be connected
  // once more with each call, and one that leaves it would still cause updates.
  for (PopoverToolbarItem* item : std::as_const(items_)) item->disconnect(this);
  items_ = std::move(items);
  for (PopoverToolbarItem* item : std::as_const(items_)) {
    connect(item, &PopoverToolbarItem::changed, this, &ToolbarItems::updateActions);
    connect(item, &PopoverToolbarItem::changed, this, &ToolbarItems::labelsChanged);
    // When `destroyed` comes, only the QObject part of the item is left, so the pointer is
    // compared but not followed.
    connect(item, &QObject::destroyed, this, [this, item] {
      items_.removeAll(item);
      Q_EMIT itemsChanged();
    });
  }
  Q_EMIT itemsChanged();
}

// QML adds the items one by one. Each goes through setItems with a copy of the list, so it gets
// its connections, and three items emit itemsChanged three times.
QQmlListProperty<PopoverToolbarItem> ToolbarItems::items() {
  using List = QQmlListProperty<PopoverToolbarItem>;
  return List(
      this, nullptr,
      [](List* list, PopoverToolbarItem* item) {
        auto* self = static_cast<ToolbarItems*>(list->object);
        self->setItems(QList(self->items_) << item);
      },
      [](List* list) { return static_cast<ToolbarItems*>(list->object)->items_.size(); },
      [](List* list, qsizetype index) { return static_cast<ToolbarItems*>(list->object)->items_.at(index); },
      [](List* list) { static_cast<ToolbarItems*>(list->object)->setItems({}); });
}

double ToolbarItems::widestLabel() const {
  QStringList labels = minWidthLabels_;
  for (const PopoverToolbarItem* item : std::as_const(items_)) labels << item->label;
  return TextStyles::widest(TextStyles::instance().bodyRegularM, labels);
}

// A disabled item keeps its entry, as in [false, true], so the second item stays number 2. With
// the keys switched off the list is empty.
void ToolbarItems::updateActions() {
  QList<bool> enabled;
  if (enableIndexKeys_)
    for (const PopoverToolbarItem* item : std::as_const(items_)) enabled << item->enabled;
  setActions(enabled);
}
