#pragma once

#include <QString>
#include <exception>

/// The program's log: whole lines on standard output, from any thread, in two levels.
/// A message begins with its component's name and a colon. No token, address with a signature or file path of
/// the user belongs into it.
class AppLogger {
 public:
  static void warning(const QString& message, const QString& error = {}, const QString& stackTrace = {});
  static void error(const QString& message, const QString& error = {}, const QString& stackTrace = {});

  static void warning(const QString& message, const std::exception& error) {
    warning(message, QString::fromUtf8(error.what()));
  }
  static void error(const QString& message, const std::exception& error) {
    AppLogger::error(message, QString::fromUtf8(error.what()));
  }
};
