#pragma once

#include <QtQml/qqmlregistration.h>

#include <QHash>
#include <QPointer>
#include <QQuickItem>

/// Surrounds the screens that a guided tour may explain, and knows where its steps point.
class OnboardingTargetScope : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT

 public:
  ~OnboardingTargetScope() override;

  /// The view that a step points at, or null while none is on the screen. Of several, the newest.
  Q_INVOKABLE QQuickItem* target(const QString& stepId) const { return targets_.value(stepId); }
  /// Of every view that is a target now, also of hidden ones.
  QStringList stepIds() const { return targets_.uniqueKeys(); }

 Q_SIGNALS:
  /// A view of this step came or went.
  void targetChanged(const QString& stepId);

 private:
  friend class OnboardingTarget;
  void add(const QString& stepId, QQuickItem* target);
  void remove(const QString& stepId, QQuickItem* target);

  QMultiHash<QString, QPointer<QQuickItem>> targets_;
};

/// Makes the view in which it stands the target of a tour's step:
/// `OrvoButton { OnboardingTarget { stepId: "home.upload" } }`. Without a step or a scope it does nothing.
class OnboardingTarget : public QQuickItem {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(QString stepId READ stepId WRITE setStepId NOTIFY stepIdChanged)

 public:
  ~OnboardingTarget() override { leave(); }

  QString stepId() const { return stepId_; }
  void setStepId(const QString& stepId);

 Q_SIGNALS:
  void stepIdChanged();

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override;
  void componentComplete() override;

 private:
  void enter();
  void leave();

  QString stepId_;
  QPointer<OnboardingTargetScope> scope_;
  QPointer<QQuickItem> target_;
};
