#pragma once

#include <QDateTime>
#include <QString>
#include <QStringList>
#include <exception>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "core/waiting/task.h"

enum class ReportLevel { Info, Warning, Error, Fatal };

/// One report. The reporter adds the user and the tags that hold for all.
struct CrashEvent {
  ReportLevel level = ReportLevel::Error;
  QString message = {};
  /// The texts of the exceptions that it is about.
  QStringList exceptions = {};
  /// Reports with equal fingerprints are one problem. Empty: the service groups them itself.
  QStringList fingerprint = {};
  std::map<QString, QString> tags = {};
  /// Named groups of details that nobody searches by.
  std::map<QString, std::map<QString, QString>> contexts = {};
  /// What happened before, oldest first.
  QStringList breadcrumbs = {};
  std::optional<QString> user = {};

  bool operator==(const CrashEvent&) const = default;
};

/// How long an operation took and what became of it.
struct SpanRecord {
  struct Measurement {
    double value = 0;
    QString unit = {};
    bool operator==(const Measurement&) const = default;
  };

  QString name;
  QString operation;
  QString status = QStringLiteral("ok");
  QString error = {};
  QDateTime start = {};
  qint64 milliseconds = 0;
  std::map<QString, QString> tags = {};
  std::map<QString, Measurement> measurements = {};
  std::vector<SpanRecord> children = {};
};

/// A running measurement of an operation. One made by a disabled reporter, or not sampled, does nothing.
/// What isn't finished is never reported.
class ReportSpan {
 public:
  ReportSpan() = default;

  void setTag(const QString& name, const QString& value);
  void setMeasurement(const QString& name, double value, const QString& unit = {});
  /// Part of this span, and reported with it.
  ReportSpan child(const QString& name);
  void finish();
  /// Finishes with the status "internal_error".
  void fail(const std::exception& error);
  bool isFinished() const;

 private:
  friend class CrashReporter;
  struct State;
  void end(const QString& status, const QString& error);
  std::shared_ptr<State> state_;
};

/// Sends reports of failures and of slow operations to the people who mend them. No token, address with a
/// signature or text of the user belongs into one. Events may come from any thread.
class CrashReporter {
 public:
  virtual ~CrashReporter() = default;

  /// The program's reporter. Until one is installed, a reporter that drops everything.
  static CrashReporter& instance();
  /// Null takes it out again.
  static void install(std::shared_ptr<CrashReporter> reporter);

  void captureMessage(const QString& message, ReportLevel level = ReportLevel::Info, CrashEvent details = {});
  void captureException(const std::exception& error, CrashEvent details = {});
  void capture(CrashEvent event);

  /// The signed-in person's identity subject, and nothing else. Nothing when signed out.
  void setUser(const std::optional<QString>& id);
  void setTag(const QString& name, const QString& value);
  /// Reports tell the newest 50 steps that led to them.
  void addBreadcrumb(const QString& step);

  /// `always` keeps it whatever share of operations is sampled.
  ReportSpan startSpan(const QString& name, const QString& operation, bool always = false);

  /// Whether reports go anywhere.
  virtual bool isEnabled() const = 0;
  /// Completes when everything captured so far is kept, and was offered to the service once if there is one.
  virtual Task<> flush() { co_return; }

 protected:
  virtual void send(const CrashEvent& event) = 0;
  virtual void send(const SpanRecord& span) = 0;
  virtual bool isSampled() { return true; }

 private:
  friend class ReportSpan;
  std::mutex mutex_;
  std::optional<QString> user_;
  std::map<QString, QString> tags_;
  QStringList breadcrumbs_;
};
