/*
 * Keeps the signed-in user's id and a fingerprint of the auth configuration in the preferences,
 * and checks a remembered sign-in by comparing that fingerprint with the current one. A mismatch
 * takes the same path as a sign-out, but spares what is stored per user. Whether an account is set
 * up is noted under a key for each user, so it outlasts a change of account.
 */
#include "app/state/powersync/stored_session.h"

#include "app/services/config/app_config.h"
#include "core/reports/crash_reporter.h"
#include "core/reports/logger.h"

namespace {
constexpr auto kUserId = "id";
constexpr auto kFingerprint = "auth_config_fingerprint";
constexpr auto kProvisioned = "account_provisioned_";
/// Of versions that knew one account only.
constexpr auto kLegacyProvisioned = "account_provisioned";
constexpr const char* kPerUserPrefixes[] = {"video_source_path_", "picker_dir_", kProvisioned,
                                            "account_profile"};
}  // namespace

std::optional<QString> StoredSession::userId() const {
  try {
    const auto id = preferences_.text(kUserId);
    return id && !id->isEmpty() ? id : std::nullopt;
  } catch (const PreferenceError&) {
    return std::nullopt;
  }
}

bool StoredSession::validate() {
  if (!userId()) return false;
  const auto stored = preferences_.text(kFingerprint);
  // A sign-in without a fingerprint passes, as there is nothing to compare until confirm() writes
  // one.
  if (!stored || *stored == AppConfig::authConfigFingerprint()) return true;
  AppLogger::warning("Auth config has changed — clearing stale session. stored=" + *stored);
  forget(true);
  return false;
}

void StoredSession::confirm() { preferences_.setText(kFingerprint, AppConfig::authConfigFingerprint()); }

void StoredSession::forget(bool keepLocalData) {
  for (const char* key : {kUserId, kFingerprint, kLegacyProvisioned}) preferences_.remove(key);
  if (!keepLocalData)
    for (const char* prefix : kPerUserPrefixes)
      for (const QString& key : preferences_.keys(prefix)) preferences_.remove(key);
  CrashReporter::instance().setUser({});
}

bool StoredSession::isProvisioned(const QString& userId) const {
  // For user `ada` the key is `account_provisioned_ada`. An empty id would leave the bare prefix
  // as the key.
  return !userId.isEmpty() && preferences_.truth(kProvisioned + userId).value_or(false);
}

void StoredSession::setProvisioned(const QString& userId) {
  if (!userId.isEmpty()) preferences_.setTruth(kProvisioned + userId, true);
}
