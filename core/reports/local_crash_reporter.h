#pragma once

#include <QUrl>
#include <functional>

#include "core/http/http_client.h"
#include "core/reports/crash_reporter.h"
#include "core/waiting/clock.h"

class QThreadPool;

struct LocalCrashReporterOptions {
  /// Reports are kept here, the newest 100, until they are sent.
  QString folder;
  /// The crash-report project's address, with its public key as the user. Empty: nothing leaves the machine.
  QUrl projectKey = {};
  QString environment = {};
  /// The share of operations whose spans are reported.
  double tracesSampleRate = 0.2;
  /// Changes an event before anything is written, or drops it. The errors of failed operations pass through
  /// it too.
  std::function<std::optional<CrashEvent>(CrashEvent)> beforeSend = {};
};

/// Writes reports into a folder, one JSON file each, and sends them only when a project key is set.
class LocalCrashReporter : public CrashReporter, public std::enable_shared_from_this<LocalCrashReporter> {
 public:
  explicit LocalCrashReporter(LocalCrashReporterOptions options);
  ~LocalCrashReporter() override;

  bool isEnabled() const override { return true; }
  Task<> flush() override;

 protected:
  void send(const CrashEvent& event) override;
  void send(const SpanRecord& span) override;
  bool isSampled() override;

 private:
  void filterErrors(SpanRecord& span) const;
  void keep(const char* kind, const QByteArray& content);

  const LocalCrashReporterOptions options_;
  std::unique_ptr<QThreadPool> writing_;
  HttpClient client_;
};
