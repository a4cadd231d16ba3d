#pragma once

#include <QString>
#include <exception>
#include <optional>

#include "core/reports/crash_reporter.h"

/// What a failed upload is counted as.
struct UploadFailureDetails {
  QString category;  ///< "network", "rejected", "server", "auth" or "other"
  std::optional<int> httpStatus;
  std::optional<QString> requestId;  ///< By which the service finds the request.
  std::optional<QString> endpoint;

  static UploadFailureDetails of(std::exception_ptr error);
};

struct UploadFailureContext {
  std::exception_ptr error = {};
  std::optional<qint64> fileSizeBytes = {};
  QString extension = {};
  std::optional<QString> recordingId = {};
  /// Else a warning for what the network or the sign-in caused, and an error for the rest.
  std::optional<ReportLevel> level = {};
};

/// Sends a crash report about an upload that failed at this stage: "create", "transfer", "finalize",
/// "orphaned"... Never fails.
void reportUploadFailure(const QString& stage, UploadFailureContext context = {});
