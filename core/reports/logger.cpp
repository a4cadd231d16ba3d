/*
 * Builds a log entry from the message and, where given, an error and a stack trace, and writes it
 * to standard output; the two levels differ only in their mark.
 */
#include "core/reports/logger.h"

#include <cstdio>

namespace {

void print(const char* mark, const QString& message, const QString& error, const QString& stackTrace) {
  QString lines = QStringLiteral("%1 [TambrelStudio] ").arg(QString::fromUtf8(mark)) + message + u'\n';
  // An empty string that isn't null still prints the label.
  if (!error.isNull()) lines += QStringLiteral("   Error: ") + error + u'\n';
  if (!stackTrace.isNull()) lines += QStringLiteral("   Stack: ") + stackTrace + u'\n';
  const QByteArray bytes = lines.toUtf8();
  std::fwrite(bytes.constData(), 1, size_t(bytes.size()),
              stdout);  // One call: lines of two threads don't mix.
  // Without it a redirected log could lose its last lines in a crash.
  std::fflush(stdout);
}

}  // namespace

void AppLogger::warning(const QString& message, const QString& error, const QString& stackTrace) {
  print("\u26A0\uFE0F", message, error, stackTrace);
}

void AppLogger::error(const QString& message, const QString& error, const QString& stackTrace) {
  print("\u274C", message, error, stackTrace);
}
