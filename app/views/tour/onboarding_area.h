#pragma once

#include "app/state/onboarding/onboarding_cubit.h"
#include "ui_kit/views/onboarding/onboarding_target.h"
#include "ui_kit/window/key_router.h"

/// Leads a new user from one view to the next. Steps appear by themselves once the views that they explain
/// are on the screen. While no step of a tour is left, this does nothing.
class OnboardingArea : public OnboardingTargetScope {
  Q_OBJECT
  QML_ELEMENT
  Q_PROPERTY(OnboardingCubit* tours READ tours WRITE setTours REQUIRED)

  // ---- The step that shows now
  Q_PROPERTY(bool hasStep READ hasStep NOTIFY changed)
  /// The lit view, inside this item.
  Q_PROPERTY(QRectF spotlight MEMBER spotlight_ NOTIFY changed)
  Q_PROPERTY(QString title READ title NOTIFY changed)
  Q_PROPERTY(QString body READ body NOTIFY changed)
  Q_PROPERTY(QString icon READ icon NOTIFY changed)
  Q_PROPERTY(int direction READ direction NOTIFY changed)
  Q_PROPERTY(bool isLast READ isLast NOTIFY changed)

 public:
  OnboardingArea();
  ~OnboardingArea() override { disconnect(this, nullptr, this, nullptr); }

  OnboardingCubit* tours() const { return tours_; }
  void setTours(OnboardingCubit* tours);

  bool hasStep() const { return step_; }
  QString title() const;
  QString body() const;
  QString icon() const { return step_ ? step_->icon : QString(); }
  int direction() const { return step_ ? step_->direction : CoachMarkDirection::Below; }
  bool isLast() const { return step_ && tours_->remainingIn(step_->tour, visibleSteps()) < 2; }

  /// The person has seen the step.
  Q_INVOKABLE void advance() { tours_->advance(visibleSteps()); }

 Q_SIGNALS:
  void changed();

 protected:
  void itemChange(ItemChange change, const ItemChangeData& value) override;

 private:
  /// Measures with every frame of the window, but only while there is something left to show.
  void follow();
  void measure();
  OnboardingCubit::Ids visibleSteps() const;
  /// The part of the step's view that can be seen, inside this item. Nothing when that is less than half.
  std::optional<QRectF> visibleRectOf(const QString& stepId) const;

  void show(const OnboardingStepDef* step);
  /// Enter goes on, Escape ends the tour.
  bool useKey(const QKeyEvent& key);

  OnboardingCubit* tours_ = nullptr;
  QMetaObject::Connection frames_;
  const OnboardingStepDef* step_ = nullptr;
  QRectF spotlight_;
  KeyRouter::Registration keys_;  ///< While a step shows.
};
