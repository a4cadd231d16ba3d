#pragma once

#include "core/reports/crash_reporter.h"
#include "core/reports/native_crash_handler.h"
#include "core/state/preferences.h"

/// Sets up the reports of failures, before anything else runs.
class CrashReporting {
 public:
  /// Installs the program's reporter and the handler of native crashes.
  CrashReporting();

  /// After the start: says once, in the log and in a report, when native crashes go unnoticed.
  void reportIfNativeCrashHandlingIsOff() const;

 private:
  NativeCrashHandler nativeCrashes_;
};

/// The folders whose names would tell who the user is.
QStringList userHomeDirectories();
/// Replaces every spelling of these folders in the event's texts by "~".
CrashEvent redactHomePaths(CrashEvent event, const QStringList& homes);
QString redactHomeDirectory(QString text, QString home);

/// Reports name the signed-in user again after a start.
void restoreSentryUser(const Preferences& preferences);
