/*
 * Sets up the reporting of crashes and takes home folders out of events before they are sent. The
 * constructor installs the reporter first, because the tag and the crashes of earlier runs go
 * through its instance. Its beforeSend hook runs redactHomePaths, which hands each text of an
 * event to redactHomeDirectory. The signed-in user is added separately from the preferences.
 */
#include "app/services/telemetry/crash_reporting.h"

#include <QRegularExpression>
#include <QStandardPaths>

#include "app/services/config/app_config.h"
#include "app/services/config/app_version.h"
#include "core/reports/local_crash_reporter.h"
#include "core/reports/logger.h"

CrashReporting::CrashReporting()
    : nativeCrashes_(QStandardPaths::writableLocation(QStandardPaths::CacheLocation) +
                     QStringLiteral("/sentry")) {
  // Read once and copied into the hook, which is called long after this constructor has returned.
  const QStringList homes = userHomeDirectories();
  CrashReporter::install(std::make_shared<LocalCrashReporter>(LocalCrashReporterOptions{
      .folder = QStandardPaths::writableLocation(QStandardPaths::CacheLocation) + QStringLiteral("/reports"),
      .projectKey = AppConfig::crashReportKey(),
      .environment = AppConfig::environmentName(),
      .beforeSend = [homes](CrashEvent event) { return redactHomePaths(std::move(event), homes); }}));
  CrashReporter::instance().setTag(QStringLiteral("build_provenance"), AppVersion::buildProvenance());
  for (const QString& crash : nativeCrashes_.takeEarlierCrashes())
    CrashReporter::instance().captureMessage(crash, ReportLevel::Fatal);
}

void CrashReporting::reportIfNativeCrashHandlingIsOff() const {
  if (nativeCrashes_.isOn()) return;
  const QString text = QStringLiteral("Native crash reporting is off: ") + nativeCrashes_.problem();
  AppLogger::warning(text);
  // The text varies with the problem; the fixed fingerprint keeps all of these reports in one
  // group.
  CrashReporter::instance().captureMessage(text, ReportLevel::Error,
                                           {.fingerprint = {QStringLiteral("sentry-native-not-started")}});
}

QStringList userHomeDirectories() {
  QStringList homes;
  for (const char* variable : {"HOME", "USERPROFILE"})
    if (const QString home = qEnvironmentVariable(variable); !home.isEmpty()) homes.append(home);
  return homes;
}

QString redactHomeDirectory(QString text, QString home) {
  while (home.endsWith(QLatin1Char('/')) || home.endsWith(QLatin1Char('\\'))) home.chop(1);
  // "/" has become empty and "C:\" has become "C:" by now. Replacing anything so short would
  // garble unrelated text, so it is left as it is.
  if (home.size() <= 2) return text;
  // A Windows path can occur in three spellings: "C:\Users\ann", "C:/Users/ann", and with doubled
  // backslashes, as in JSON. For a home without backslashes all three are the same.
  const QString slashes = QString(home).replace(QLatin1Char('\\'), QLatin1Char('/'));
  const QString escaped = QString(home).replace(QLatin1String("\\"), QLatin1String("\\\\"));
  for (const QString& spelling : {home, slashes, escaped})
    text.replace(spelling, QLatin1String("~"), Qt::CaseInsensitive);
  return text;
}

CrashEvent redactHomePaths(CrashEvent event, const QStringList& homes) {
  static const QRegularExpression digits(QStringLiteral("[0-9]+"));
  for (const QString& home : homes) {
    event.message = redactHomeDirectory(event.message, home);
    for (QString& text : event.exceptions) text = redactHomeDirectory(text, home);
    for (QString& text : event.breadcrumbs) text = redactHomeDirectory(text, home);
    // Fingerprints of engine reports have "#" in place of every number.
    const QString withoutNumbers = QString(home).replace(digits, QStringLiteral("#"));
    // The plain home goes first, then its form without numbers: "/home/user42" stands in such a
    // fingerprint as "/home/user#", which the first pass doesn't find.
    for (QString& text : event.fingerprint)
      text = redactHomeDirectory(redactHomeDirectory(text, home), withoutNumbers);
  }
  return event;
}

void restoreSentryUser(const Preferences& preferences) {
  try {
    const auto id = preferences.text(QStringLiteral("id"));
    // Without a stored id the reporter's user isn't touched.
    if (id && !id->isEmpty()) CrashReporter::instance().setUser(id);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Could not restore the Sentry user"), error);
  }
}
