#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQuickItem>

#include "ui_kit/window/key_router.h"

/// A key of a page: heard while the page shows, nobody types and nothing with the focus has a use for it.
///
///   PageKey { key: Qt.Key_Left; modifiers: Qt.AltModifier; onPressed: page.back() }
class PageKey : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(int key MEMBER key_ REQUIRED)
  Q_PROPERTY(int modifiers MEMBER modifiers_)
  /// Whether a key that is held asks again.
  Q_PROPERTY(bool repeats MEMBER repeats_)

 public:
  using QQuickItem::QQuickItem;

 Q_SIGNALS:
  void pressed();

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  bool use(const QKeyEvent& event, bool typing);

  int key_ = 0, modifiers_ = 0;
  bool repeats_ = false;
  KeyRouter::Registration registration_;
};
