#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQmlListProperty>

#include "ui_kit/views/onboarding/menu_index_keys.h"
#include "ui_kit/views/toolbar/popover_toolbar_item.h"

/// A toolbar's items, with their quick keys.
class ToolbarItems : public MenuIndexKeys {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QQmlListProperty<PopoverToolbarItem> items READ items NOTIFY itemsChanged)
  /// Whether Ctrl and a digit run the items.
  Q_PROPERTY(bool enableIndexKeys MEMBER enableIndexKeys_ NOTIFY itemsChanged)
  /// In the pill only: lines between the items, and views before and behind them.
  Q_PROPERTY(bool showDividers MEMBER showDividers_ NOTIFY partsChanged)
  Q_PROPERTY(QQuickItem* leading MEMBER leading_ NOTIFY partsChanged)
  Q_PROPERTY(QQuickItem* trailing MEMBER trailing_ NOTIFY partsChanged)
  /// In the card only: it is wide enough for these labels too, and so keeps its width when its items change.
  Q_PROPERTY(QStringList minWidthLabels MEMBER minWidthLabels_ NOTIFY partsChanged)
  /// The width of the widest of these labels and those of the items.
  Q_PROPERTY(double widestLabel READ widestLabel NOTIFY labelsChanged)

 public:
  explicit ToolbarItems(QQuickItem* parent = nullptr);
  ~ToolbarItems() override;

  QQmlListProperty<PopoverToolbarItem> items();
  double widestLabel() const;
  void setItems(QList<PopoverToolbarItem*> items);

 Q_SIGNALS:
  void itemsChanged();
  void partsChanged();
  void labelsChanged();

 private:
  void updateActions();

  QList<PopoverToolbarItem*> items_;
  bool enableIndexKeys_ = false;
  bool showDividers_ = false;
  QQuickItem* leading_ = nullptr;
  QQuickItem* trailing_ = nullptr;
  QStringList minWidthLabels_;
};
