/*
 * Lets QML fill a row's list of views by forwarding the list to the `data` of an item, which add()
 * creates with the first view.
 */
#include "ui_kit/views/cards/row_slot.h"

#include <QQmlListReference>

QQmlListProperty<QObject> RowSlot::views() {
  using List = QQmlListProperty<QObject>;
  return List(
      row_, this, [](List* list, QObject* view) { of(list)->add(view); },
      [](List* list) { return of(list)->item_ ? of(list)->data().count() : 0; },
      [](List* list, qsizetype index) { return of(list)->data().at(index); },
      [](List* list) {
        // The item stays, so item() remains non-null.
        if (of(list)->item_) of(list)->data().clear();
      });
}

void RowSlot::add(QObject* view) {
  if (!item_) {
    item_ = new QQuickItem(row_);
    QObject::connect(item_, &QQuickItem::childrenRectChanged, row_, resized_);
  }
  data().append(view);
}
