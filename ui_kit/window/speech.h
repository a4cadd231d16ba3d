#pragma once

#include <QtQml/qqmlregistration.h>

#include <QAccessible>
#include <QPointer>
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
  /// Writes into the item's `isSaid` whether a view around it has this text in its name or its description,
  /// or one beside it is called so, once all of them are complete.
  Q_INVOKABLE static bool ask(QQuickItem* item, const QString& text);
  /// The keys stand on this row now, though the focus stays where they are typed.
  Q_INVOKABLE static void tellFocus(QQuickItem* row);
  /// Says once what has happened, wherever the keys stand.
  Q_INVOKABLE static void say(const QString& text);
  /// The last that was told. Null once it has gone.
  QQuickItem* told() const { return told_; }
  /// A menu or a dialog has closed: says where the keys stand now, unless the view that got the focus back
  /// has said so itself.
  void tellReturn(const QQuickItem& closed, bool hadFocus);

 Q_SIGNALS:
  void activeChanged();
  void said(const QString& text);
  void focusTold(QQuickItem* row);

 private:
  Speech() { QAccessible::installActivationObserver(this); }
  ~Speech() override { QAccessible::removeActivationObserver(this); }
  void accessibilityActiveChanged(bool active) override {
    isActive_ = active;
    Q_EMIT activeChanged();
  }

  bool isActive_ = QAccessible::isActive();
  QPointer<QQuickItem> told_;    ///< The row on which the keys stood last,
  QPointer<QQuickItem> onPage_;  ///< and the last one that was in no menu or dialog.
};
