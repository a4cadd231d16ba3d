#pragma once

#include <QtQml/qqmlregistration.h>

#include <QPointer>
#include <QQuickItem>
#include <QQuickWindow>
#include <QTimer>

#include "ui_kit/window/key_router.h"

/// Ctrl and a digit run an item of the menu or toolbar that stands in it; Ctrl held for a while shows the
/// numbers. Of several on the screen only the newest listens, and none that lies behind a dialog.
class MenuIndexKeys : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  /// For each item in the order in which it stands there, whether it takes a number: separators and disabled
  /// items don't. Without any, the keys go to the menu below.
  Q_PROPERTY(QList<bool> actions READ actions WRITE setActions NOTIFY actionsChanged)
  /// The number that each item shows now, 0 for none.
  Q_PROPERTY(QList<int> numbers READ numbers NOTIFY numbersChanged)
  Q_PROPERTY(bool showing READ showing NOTIFY numbersChanged)

 public:
  explicit MenuIndexKeys(QQuickItem* parent = nullptr);
  ~MenuIndexKeys() override;

  const QList<bool>& actions() const { return actions_; }
  void setActions(const QList<bool>& actions);
  QList<int> numbers() const;
  bool showing() const { return showing_; }

 Q_SIGNALS:
  /// The person asks for the item at this index.
  void triggered(int index);
  void actionsChanged();
  void numbersChanged();

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  void mountOrUnmount();
  bool handleKey(const QKeyEvent& event, bool typing);
  void setShowing(bool showing);
  void hideNumbers();
  /// The indices of the items with the numbers 1 to 9.
  QList<int> numbered() const;

  QList<bool> actions_;
  bool showing_ = false;
  QPointer<QQuickWindow> window_;
  QTimer hold_;
  KeyRouter::Registration keys_;
};
