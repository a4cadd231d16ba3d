#pragma once

#include <QString>
#include <QStringList>
#include <exception>

// What the engine says about a failure may hold file names and words of the user. It passes through here
// before it reaches a log or a report.

/// Replaces every text in single quotes. An apostrophe inside a word opens and closes nothing.
QString redactQuotedSpans(const QString& text);
/// Also replaces paths that stand without quotes.
QString redactedEngineText(const QString& text);
inline QString redactedEngineText(const std::exception& error) {
  return redactedEngineText(QString::fromUtf8(error.what()));
}

/// Reports with an equal fingerprint are one problem: it knows no numbers.
QStringList engineReportFingerprint(const QString& message);
/// Logs that the engine broke down, and reports it as fatal.
void reportEnginePanic(const QString& message);
