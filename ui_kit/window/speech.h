#pragma once

#include <QtQml/qqmlregistration.h>

#include <QAccessible>
#include <QQmlEngine>
#include <QQuickItem>

/// What screen readers hear beyond what controls say by themselves.
class Speech : public QObject, QAccessible::ActivationObserver {
  Q_OBJECT
  QML_ELEMENT
  QML_SINGLETON
  /// A screen reader listens.
  Q_PROPERTY(bool active READ isActive NOTIFY activeChanged)

 public:
  static Speech& instance();
  static Speech* create(QQmlEngine*, QJSEngine*);

  bool isActive() const { return isActive_; }
  /// Writes into the item's `isSaid` whether a view around it has this text in its name, once all of them are
  /// complete.
  Q_INVOKABLE static bool ask(QQuickItem* item, const QString& text);
  /// The keys stand on this row now, though the focus stays where they are typed.
  Q_INVOKABLE static void tellFocus(QQuickItem* row);

 Q_SIGNALS:
  void activeChanged();

 private:
  Speech() { QAccessible::installActivationObserver(this); }
  ~Speech() override { QAccessible::removeActivationObserver(this); }
  void accessibilityActiveChanged(bool active) override {
    isActive_ = active;
    Q_EMIT activeChanged();
  }

  bool isActive_ = QAccessible::isActive();
};
