#pragma once

#include <QAccessibleObject>
#include <QQuickItem>
#include <vector>

/// The base of what screen readers are told about an item where Qt's own answer isn't enough: its place on
/// screen, and among the items that say something of themselves.
class ItemAccessible : public QAccessibleObject {
 public:
  explicit ItemAccessible(QQuickItem* item) : QAccessibleObject(item) {}

  QAccessibleInterface* parent() const override;
  int childCount() const override { return int(children().size()); }
  QAccessibleInterface* child(int index) const override;
  int indexOfChild(const QAccessibleInterface* child) const override;
  QRect rect() const override { return onScreen(item(), QRectF({}, item().size())); }
  /// As its `Accessible` properties say.
  QString text(QAccessible::Text kind) const override;

  /// Says that it can be used now, or no longer.
  static void tellUsable(QQuickItem& item);
  /// Its `Accessible` properties. Null without any.
  static QObject* propertiesOf(const QObject& item);
  /// A part of an item.
  static QRect onScreen(const QQuickItem& item, const QRectF& place);

 protected:
  /// One of its `Accessible` properties.
  QVariant read(const char* name) const;
  QQuickItem& item() const { return *static_cast<QQuickItem*>(object()); }
  /// The visible items inside. One that says nothing is passed over, what stands in it is not.
  virtual std::vector<QAccessibleInterface*> children() const;
};
