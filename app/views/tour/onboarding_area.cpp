/*
 * Decides which step of a tour shows and where its spotlight lies. follow() runs when targets,
 * tour state or the window change, and ties measure() to the window's frames or unties it.
 * measure() tells the cubit which steps can be seen, reads back the active one and hands it to
 * show(), which takes or releases the keys.
 */
#include "app/views/tour/onboarding_area.h"

#include <QQuickWindow>

#include "app/views/tour/onboarding_copy.h"
#include "ui_kit/views/overlay/modal_host.h"
#include "ui_kit/window/press_monitor.h"
#include "ui_kit/window/tab_stops.h"
#include "ui_kit/window/window_services.h"

OnboardingArea::OnboardingArea() {
  connect(this, &OnboardingTargetScope::targetChanged, this, &OnboardingArea::follow);
}

void OnboardingArea::setTours(OnboardingCubit* tours) {
  tours_ = tours;
  connect(tours_, &CubitBase::stateChanged, this, &OnboardingArea::follow);
  follow();
}

void OnboardingArea::itemChange(ItemChange change, const ItemChangeData& value) {
  OnboardingTargetScope::itemChange(change, value);
  // Without a window there are no frames to measure with, and the tours may have been set before
  // there was one.
  if (change == ItemSceneChange) follow();
}

void OnboardingArea::follow() {
  const QStringList known = stepIds();
  const bool isOn = tours_ && window() && tours_->isTourActive() &&
                    tours_->hasPendingStep(OnboardingCubit::Ids(known.begin(), known.end()));
  if (isOn) {
    // follow() runs again with each change of state; the check keeps it to one connection, and so
    // to one measurement a frame.
    if (!frames_) frames_ = connect(window(), &QQuickWindow::afterAnimating, this, &OnboardingArea::measure);
    return window()->update();  // Nothing else may move on the screen.
  }
  disconnect(frames_);
  frames_ = {};
  if (!tours_) return;
  if (!tours_->activeStepId().isEmpty()) tours_->reportVisibleSteps({});
  if (step_) show(nullptr);
}

void OnboardingArea::show(const OnboardingStepDef* step) {
  // Keys are taken when a step appears and released when none is left. Going from one step to the
  // next keeps the registration.
  if (bool(step) != bool(step_))
    keys_ = step ? WindowServices::of(window()).keys->addEarly(
                       [this](const QKeyEvent& key, bool) { return useKey(key); })
                 : nullptr;
  step_ = step;
  Q_EMIT changed();
}

bool OnboardingArea::useKey(const QKeyEvent& key) {
  const auto* const bubble = findChild<QQuickItem*>(QStringLiteral("coachMark"));
  if (bubble && TabStops::useTab(*bubble, key)) return true;
  // A button that Tab has led to takes its own keys.
  const bool isOnButton = bubble && TabStops::focused(TabStops::in(*bubble)) >= 0;
  const bool goesOn = !isOnButton && (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter);
  if (key.type() != QEvent::KeyPress || (!goesOn && key.key() != Qt::Key_Escape)) return false;
  // A held key counts once, but its repeats are used up too, or they would reach the page behind.
  if (key.isAutoRepeat()) return true;
  if (goesOn)
    advance();
  else
    tours_->skipTour();
  return true;
}

void OnboardingArea::measure() {
  if (isTyping(window())) return;  // Nothing comes or goes under somebody's hands.
  tours_->reportVisibleSteps(visibleSteps());
  const OnboardingStepDef* step = OnboardingCubit::stepFor(tours_->activeStepId());
  const QRectF spotlight = step ? visibleRectOf(step->id).value_or(QRectF()) : QRectF();
  // This runs with every frame, so changed() goes out only when the step or its place differs.
  if (step == step_ && spotlight == spotlight_) return;
  spotlight_ = spotlight;
  show(step);
}

OnboardingCubit::Ids OnboardingArea::visibleSteps() const {
  OnboardingCubit::Ids visible;
  for (const QString& id : stepIds())
    if (visibleRectOf(id)) visible.insert(id);
  return visible;
}

std::optional<QRectF> OnboardingArea::visibleRectOf(const QString& stepId) const {
  const QQuickItem* view = target(stepId);
  if (!view || !view->isVisible() || view->width() <= 0 || view->height() <= 0) return std::nullopt;
  // A dialog lies over everything here.
  if (WindowServices::of(window()).overlay->findChild<ModalHost*>({}, Qt::FindDirectChildrenOnly))
    return std::nullopt;
  const QRectF whole = mapRectFromItem(view, view->boundingRect());
  QRectF seen = whole.intersected(boundingRect());
  // An item with zero opacity still counts as visible in Qt Quick, so the ancestors are asked for
  // it. Each one that clips narrows the rest.
  for (const QQuickItem* around = view->parentItem(); around && around != this;
       around = around->parentItem()) {
    if (around->opacity() == 0) return std::nullopt;
    if (around->clip()) seen = seen.intersected(mapRectFromItem(around, around->clipRect()));
  }
  // Of a view of 200 by 40, at least 4000 of 8000 must be seen: 200 by 20 passes, 200 by 19
  // doesn't.
  if (seen.width() * seen.height() < whole.width() * whole.height() / 2) return std::nullopt;
  return seen;
}

QString OnboardingArea::title() const { return step_ ? onboardingCopy(step_->id).title : QString(); }
QString OnboardingArea::body() const { return step_ ? onboardingCopy(step_->id).body : QString(); }
