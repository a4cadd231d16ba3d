/*
 * Puts a reporter in place that copies each event and span into its owner's vectors, until the
 * owner's destructor installs null.
 */
#pragma once

#include "core/reports/crash_reporter.h"

/// Collects what is reported while it lives.
class CrashReports {
 public:
  CrashReports() { CrashReporter::install(std::make_shared<Collector>(*this)); }
  ~CrashReports() { CrashReporter::install(nullptr); }
  // A copy's destructor would install null while the first object still collects.
  CrashReports(const CrashReports&) = delete;

  std::vector<CrashEvent> events;
  std::vector<SpanRecord> spans;

 private:
  struct Collector : CrashReporter {
    explicit Collector(CrashReports& to) : to(to) {}
    bool isEnabled() const override { return true; }
    void send(const CrashEvent& event) override { to.events.push_back(event); }
    void send(const SpanRecord& span) override { to.spans.push_back(span); }
    CrashReports& to;
  };
};
