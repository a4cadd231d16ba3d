/*
 * Ties a marker item to the nearest scope above it in the item tree, so that a step id leads to
 * the view in which the marker stands. A marker enters the scope once it is complete, and leaves
 * and enters afresh when its id, window or parent changes.
 */
#include "ui_kit/views/onboarding/onboarding_target.h"

OnboardingTargetScope::~OnboardingTargetScope() {
  // The targets inside leave now, while there is still something to leave.
  for (QQuickItem* child : childItems()) child->setParentItem(nullptr);
}

void OnboardingTargetScope::add(const QString& stepId, QQuickItem* target) {
  targets_.insert(stepId, target);
  Q_EMIT targetChanged(stepId);
}

void OnboardingTargetScope::remove(const QString& stepId, QQuickItem* target) {
  targets_.remove(stepId, target);
  Q_EMIT targetChanged(stepId);
}

void OnboardingTarget::setStepId(const QString& stepId) {
  if (stepId == stepId_) return;
  // The entry is removed by the old id, so this must come before the assignment.
  leave();
  stepId_ = stepId;
  enter();
  Q_EMIT stepIdChanged();
}

void OnboardingTarget::componentComplete() {
  QQuickItem::componentComplete();
  enter();
}

void OnboardingTarget::itemChange(ItemChange change, const ItemChangeData& value) {
  QQuickItem::itemChange(change, value);
  if (change != ItemSceneChange && change != ItemParentHasChanged) return;
  leave();
  enter();
}

void OnboardingTarget::enter() {
  if (scope_ || stepId_.isEmpty() || !isComponentComplete() || !window()) return;
  // Kept for leave(), when parentItem() may already be another view.
  target_ = parentItem();
  for (QQuickItem* around = target_; around && !scope_; around = around->parentItem())
    scope_ = qobject_cast<OnboardingTargetScope*>(around);
  if (scope_) scope_->add(stepId_, target_);
}

void OnboardingTarget::leave() {
  if (scope_) scope_->remove(stepId_, target_);
  scope_ = nullptr;
}
