#include "app/state/whats_new/launch_version_store.h"

#include "core/state/stored_preference.h"
#include "core/values/semver.h"

namespace {
const QString versionKey = QStringLiteral("last_launched_app_version");
}

std::optional<QString> LaunchVersionStore::read() const {
  return readPreference([this] { return preferences_.text(versionKey); },
                        "Failed to read last launched version");
}

void LaunchVersionStore::write(const QString& version) { preferences_.setText(versionKey, version); }

bool LaunchVersionStore::hasSeenTour() const {
  return preferences_.contains(QStringLiteral("onboarding_seen_steps")) ||
         preferences_.contains(QStringLiteral("onboarding_dismissed"));
}

WhatsNewDecision LaunchVersionStore::decide(const QString& current, const std::optional<QString>& stored,
                                            bool hasSeenTour) {
  if (!stored) return {hasSeenTour ? WhatsNewDecision::Current : WhatsNewDecision::Skip};
  if (compareSemver(current, *stored) <= 0) return {};
  return {WhatsNewDecision::Since, *stored};
}
