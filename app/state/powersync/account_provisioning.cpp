/*
 * Has the back end set up a user's account and remembers the success in the preferences, so that a
 * later call for the same user ends without a request. The call takes its name and email from the
 * session's credentials. Failures are logged and become an outcome, while a cancellation goes on
 * to the caller.
 */
#include "app/state/powersync/account_provisioning.h"

#include "app/state/powersync/stored_session.h"
#include "core/reports/crash_reporter.h"
#include "core/waiting/wait.h"

namespace {
constexpr std::chrono::seconds kLimit{15};
constexpr auto kReported = "provisioning_unavailable_reported";

bool isUnavailable(const std::exception& error) {
  const auto* refusal = dynamic_cast<const ApiException*>(&error);
  // Status and text must both match: any other 500 counts as retryable.
  return refusal && refusal->status == 500 && refusal->body.contains("Template account not configured");
}

void reportOncePerInstallation(Preferences& preferences) {
  // The key holds no user id, so a second account on this installation reports nothing more.
  if (preferences.truth(kReported).value_or(false)) return;
  CrashReporter::instance().captureMessage(
      "Provisioning unavailable: deployment has no template account configured — new accounts are starting "
      "empty",
      ReportLevel::Error);
  preferences.setTruth(kReported, true);
}
}  // namespace

Task<ProvisioningOutcome> provisionAccountIfNeeded(std::shared_ptr<ApiClient> api, AuthSession& session,
                                                   Preferences& preferences, Clock& clock,
                                                   Cancellation cancellation) {
  StoredSession stored(preferences);
  const auto userId = stored.userId();
  if (userId && stored.isProvisioned(*userId)) co_return ProvisioningOutcome::Done;
  try {
    // Inside the try, so that missing credentials are retryable too.
    const UserProfile profile = (co_await session.credentials()).userProfile;
    co_await waitAtMost(api->provisionAccount(profile.name().value_or(QString()),
                                              profile.email().value_or(QString()), cancellation),
                        kLimit, clock);
    // Without a stored user id the mark goes to the profile's `sub`.
    stored.setProvisioned(userId.value_or(profile.sub()));
    co_return ProvisioningOutcome::Done;
  } catch (const Cancelled&) {
    throw;
  } catch (const std::exception& error) {
    AppLogger::error("Account provisioning failed", error);
    if (!isUnavailable(error)) co_return ProvisioningOutcome::Retryable;
  }
  reportOncePerInstallation(preferences);
  co_return ProvisioningOutcome::Unavailable;
}
