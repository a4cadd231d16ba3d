#pragma once

#include <QtQml/qqmlregistration.h>

#include <QQmlComponent>
#include <QQuickItem>

/// Makes its one child when `active` turns true and deletes it when it turns false. Unlike a Loader it works
/// in files with `pragma ComponentBehavior: Bound`. It takes the child's implicit size, and the child takes
/// its size. A child that somebody else declared can be given values for its properties:
///
///   Lazy { view: root.badge; inputs: ({ contactId: root.contactId }) }
class Lazy : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(bool active MEMBER active_ NOTIFY changed)
  Q_PROPERTY(QQmlComponent* view MEMBER view_ NOTIFY changed)
  Q_PROPERTY(QVariantMap inputs MEMBER inputs_ NOTIFY inputsChanged)
  Q_PROPERTY(QQuickItem* item READ item NOTIFY itemChanged)
  Q_CLASSINFO("DefaultProperty", "view")

 public:
  explicit Lazy(QQuickItem* parent = nullptr);
  QQuickItem* item() const { return item_; }

 Q_SIGNALS:
  void changed();
  void inputsChanged();
  void itemChanged();

 protected:
  void componentComplete() override;
  void geometryChange(const QRectF& now, const QRectF& before) override;

 private:
  void update();
  void takeImplicitSize();

  bool active_ = true;
  QQmlComponent* view_ = nullptr;
  QVariantMap inputs_;
  QQuickItem* item_ = nullptr;
};
