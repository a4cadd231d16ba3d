#pragma once

#include "core/http/http_client.h"

/// What the maker's web site says about this build. `Unknown`: it gave no usable answer, which says nothing.
enum class VersionCheckOutcome { Ok, Maintenance, ApiMismatch, AppBelowMin, UpdateAvailable, Unknown };

struct VersionCheckResult {
  VersionCheckOutcome outcome = VersionCheckOutcome::Unknown;
  /// With UpdateAvailable.
  std::optional<QString> latestVersion = {};
  /// With Maintenance.
  std::optional<QString> maintenanceMessage = {};

  bool operator==(const VersionCheckResult&) const = default;
};

extern const QString defaultMaintenanceMessage;

/// Asks whether this build may run, whether a newer one exists, and whether the back end is in maintenance.
class VersionCheckService {
 public:
  explicit VersionCheckService(QString version, Clock& clock = SystemClock::instance())
      : version_(std::move(version)), client_({}, {}, clock) {}
  static VersionCheckService& instance();

  /// Never fails.
  Task<VersionCheckResult> check();
  VersionCheckResult evaluate(const QByteArray& body) const;

 private:
  const QString version_;
  HttpClient client_;
};
