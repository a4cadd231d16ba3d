#pragma once

#include <QtQml/qqmlregistration.h>

#include <QSet>
#include <vector>

#include "core/state/cubit.h"
#include "core/state/preferences.h"
#include "ui_kit/views/onboarding/coach_mark_placement.h"

enum class OnboardingTour { Podcast, Multitrack };
enum class OnboardingStatus { Initial, Loading, Ready };

/// One step of a guided tour.
struct OnboardingStepDef {
  QString id;
  int order;
  QString icon;
  /// Where the coach mark sits beside its anchor.
  CoachMarkDirection direction;
  OnboardingTour tour;
  /// Counts as outstanding only while its anchor is on screen.
  bool optional = false;
};

struct OnboardingState {
  OnboardingStatus status = OnboardingStatus::Initial;
  QSet<QString> seenStepIds = {};
  QSet<OnboardingTour> dismissedTours = {};
  std::optional<QString> activeStepId = {};

  bool isTourActive() const { return status == OnboardingStatus::Ready && dismissedTours.size() < 2; }
  bool isDismissed(OnboardingTour tour) const { return dismissedTours.contains(tour); }
  bool operator==(const OnboardingState&) const = default;
};

/// How far the user is in the two guided tours, and which step shows now.
class OnboardingCubit : public Cubit<OnboardingState> {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("made by the program's root")
  Q_PROPERTY(QString activeStepId READ activeStepId NOTIFY stateChanged)
  Q_PROPERTY(bool isTourActive READ isTourActive NOTIFY stateChanged)

 public:
  using Ids = QSet<QString>;

  explicit OnboardingCubit(Preferences& preferences) : preferences_(preferences) {}

  /// In the order of the tours.
  static const std::vector<OnboardingStepDef>& steps();
  /// Null when no step has this id.
  static const OnboardingStepDef* stepFor(const QString& id);

  QString activeStepId() const { return state().activeStepId.value_or(QString()); }
  bool isTourActive() const { return state().isTourActive(); }

  void load();
  bool hasPendingStep(const Ids& ids) const;
  /// Takes the anchors on screen and chooses the step to show.
  void reportVisibleSteps(const Ids& visible);
  /// How many steps of the tour are outstanding. Below 2 the one that shows is the last.
  int remainingIn(OnboardingTour tour, const Ids& visible) const;
  /// The user has seen the active step.
  void advance(const Ids& visible);
  Q_INVOKABLE void skipTour();
  /// Begins both tours anew.
  Q_INVOKABLE void restart();

 private:
  OnboardingTour activeTour() const;
  void persist();

  Preferences& preferences_;
};
