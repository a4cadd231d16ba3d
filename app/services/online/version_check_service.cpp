/*
 * Turns the web site's answer about this build into a single verdict. `check()` does the request,
 * and `evaluate()` judges a body without any network. Whatever goes wrong ends as the default
 * result, whose outcome is `Unknown`. A failed request passes silently, while an unreadable body
 * goes to the crash reporter.
 */
#include "app/services/online/version_check_service.h"

#include <cmath>

#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "core/reports/crash_reporter.h"
#include "core/values/json.h"

const QString defaultMaintenanceMessage =
    QStringLiteral("Tambrel Studio is undergoing scheduled maintenance. Please check back shortly.");

namespace {

constexpr int apiVersion = 2;

}  // namespace

VersionCheckService& VersionCheckService::instance() {
  static VersionCheckService service(AppVersion::ensure());
  return service;
}

Task<VersionCheckResult> VersionCheckService::check() {
  try {
    const HttpResponse response =
        co_await client_.send({.address = AppConfig::versionUrl().toString(),
                               .headers = {{"User-Agent", "TambrelStudio/" + version_.toUtf8()}},
                               .limit = 10'000});
    if (response.status == 200) co_return evaluate(response.body);
  } catch (const HttpFailure&) {
    // Offline, or the site is: nothing to report.
  } catch (const std::exception& error) {
    CrashReporter::instance().captureException(error);
  }
  co_return VersionCheckResult{};
}

// Several verdicts can hold at once, and the first in this order wins: maintenance, API version,
// oldest version, update. Version 1.5.0 with a minimum of 1.6 and API version 3 gives
// `ApiMismatch`, not `AppBelowMin`.
VersionCheckResult VersionCheckService::evaluate(const QByteArray& body) const {
  using enum VersionCheckOutcome;
  const Json answer = parseJson(body);
  if (!answer.is_object()) throw JsonError("the version answer is no object");
  // Only a JSON boolean counts: the text "true" doesn't start maintenance.
  if (optionalBool(answer, "maintenance_mode").value_or(false)) {
    // Trimmed first, so that a message of blanks also falls back to the default one.
    const QString message = optionalString(answer, "maintenance_message").value_or(QString()).trimmed();
    return {.outcome = Maintenance,
            .maintenanceMessage = message.isEmpty() ? defaultMaintenanceMessage : message};
  }
  const auto latest = optionalString(answer, "latest_app_version");
  // Without a latest version the rest isn't looked at, so a `min_app_version` of 9.0 alone still
  // gives `Ok`.
  if (!latest) return {.outcome = Ok};
  // Only the whole part counts: 2.7 matches 2, and 3 doesn't. An answer without the field passes.
  if (const auto api = optionalDouble(answer, "api_version"); api && std::trunc(*api) != apiVersion)
    return {.outcome = ApiMismatch};
  if (const auto oldest = optionalString(answer, "min_app_version");
      oldest && compareSemver(version_, *oldest) < 0)
    return {.outcome = AppBelowMin};
  if (compareSemver(version_, *latest) < 0) return {.outcome = UpdateAvailable, .latestVersion = latest};
  return {.outcome = Ok};
}
