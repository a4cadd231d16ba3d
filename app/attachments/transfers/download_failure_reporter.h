#pragma once

#include <QSet>
#include <QString>
#include <exception>
#include <map>

/// What a failed download is counted as: like "http-404", "network" or "disk-full".
QString downloadFailureCategory(std::exception_ptr error);

/// Sends crash reports about the failed downloads of one queue: each file once for each kind of failure,
/// however often it is tried.
class DownloadFailureReporter {
 public:
  explicit DownloadFailureReporter(QString queue) : queue_(std::move(queue)) {}

  /// Never fails. Says nothing of a download that was only put off.
  void report(const QString& fileId, std::exception_ptr error, std::map<QString, QString> context = {});

 private:
  QString queue_;
  QSet<QString> reported_;
};
