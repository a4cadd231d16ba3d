#pragma once

#include <QString>

/// What a step of the guided tours says.
struct OnboardingCopy {
  QString title;
  QString body;
};

/// Empty for an id that no step has.
OnboardingCopy onboardingCopy(const QString& stepId);
