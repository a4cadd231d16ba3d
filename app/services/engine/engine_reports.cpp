/*
 * Cleans the engine's messages of quoted text and file paths before they are logged or reported.
 * Quoted spans go first, then bare paths are sought in what is left. The fingerprint is built from
 * the cleaned text, so a report carries the removed parts neither in its message nor in its
 * grouping key.
 */
#include "app/services/engine/engine_reports.h"

#include <QRegularExpression>

#include "core/reports/crash_reporter.h"
#include "core/reports/logger.h"

QString redactQuotedSpans(const QString& text) {
  // A mark opens only with no word character before it and closes only with none after it. In
  // can't open 'Ann's talk.wav' the marks inside can't and Ann's are therefore passed over.
  static const QRegularExpression quoted(
      QStringLiteral(R"((?<!\w)'.*?'(?!\w))"),
      QRegularExpression::DotMatchesEverythingOption | QRegularExpression::UseUnicodePropertiesOption);
  return QString(text).replace(quoted, QStringLiteral("'<redacted>'"));
}

QString redactedEngineText(const QString& text) {
  // From a drive or a leading slash to the last end of a file's name, else to the first blank behind the last
  // folder: folders hold blanks and apostrophes.
  static const QString inside = QStringLiteral(R"((?:[^'"\n:]|(?<=\w)'(?=\w))*)");
  // A slash right behind a word character starts no path, so "index 7/12" stays as it is.
  static const QRegularExpression path(
      QStringLiteral(
          R"((?<![\w.<])(?:[A-Za-z]:[\\/]|\\\\|/)(?=\S)(?:%1\.\w{1,8}\b|%1[\\/][^\s'":]*|[^\s'":]*))")
          .arg(inside),
      QRegularExpression::UseUnicodePropertiesOption);
  return redactQuotedSpans(text).replace(path, QStringLiteral("<redacted>"));
}

QStringList engineReportFingerprint(const QString& message) {
  static const QRegularExpression number(QStringLiteral("\\d+"));
  return {QStringLiteral("orvoeditor-panic"),
          redactedEngineText(message).replace(number, QStringLiteral("#"))};
}

void reportEnginePanic(const QString& message) {
  const QString text = QStringLiteral("Engine panic: ") + redactedEngineText(message);
  AppLogger::error(text);
  CrashReporter::instance().captureMessage(text, ReportLevel::Fatal,
                                           {.fingerprint = engineReportFingerprint(message)});
}
