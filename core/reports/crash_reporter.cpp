/*
 * Collects crash events and timed spans and hands them to the reporter installed last. An event
 * takes on the user, tags and breadcrumbs gathered so far, which a mutex guards. Spans form a
 * tree: a child that ends copies its record into its parent, and the outermost one sends the whole
 * tree, so children have to end first.
 */
#include "core/reports/crash_reporter.h"

#include <QElapsedTimer>

struct ReportSpan::State {
  SpanRecord record;
  QElapsedTimer clock;
  bool finished = false;
  /// Where it ends up: a child in its parent, an outermost span with the reporter.
  std::weak_ptr<State> parent;
  // Null in a child. The list below never drops an installed reporter, so the pointer holds while
  // a span runs.
  CrashReporter* reporter = nullptr;
};

namespace {

class NoReporter : public CrashReporter {
 public:
  bool isEnabled() const override { return false; }

 protected:
  void send(const CrashEvent&) override {}
  void send(const SpanRecord&) override {}
};

std::mutex installing;
// Those taken out stay: a span may still be running.
std::vector<std::shared_ptr<CrashReporter>>& reporters() {
  static std::vector<std::shared_ptr<CrashReporter>> all = {std::make_shared<NoReporter>()};
  return all;
}

}  // namespace

CrashReporter& CrashReporter::instance() {
  std::lock_guard lock(installing);
  return *reporters().back();
}

void CrashReporter::install(std::shared_ptr<CrashReporter> reporter) {
  std::lock_guard lock(installing);
  // Null puts the reporter that does nothing back on top, which switches reporting off.
  reporters().push_back(reporter ? std::move(reporter) : reporters().front());
}

void CrashReporter::captureMessage(const QString& message, ReportLevel level, CrashEvent details) {
  details.message = message;
  details.level = level;
  capture(std::move(details));
}

void CrashReporter::captureException(const std::exception& error, CrashEvent details) {
  details.exceptions.prepend(QString::fromUtf8(error.what()));
  capture(std::move(details));
}

void CrashReporter::capture(CrashEvent event) {
  if (!isEnabled()) return;
  {
    std::lock_guard lock(mutex_);
    event.user = user_;
    event.tags.insert(tags_.begin(), tags_.end());
    event.breadcrumbs = breadcrumbs_ + event.breadcrumbs;
  }
  // Sent after the lock is released, so that a slow send() holds up no thread that sets a tag or
  // adds a breadcrumb.
  send(event);
}

void CrashReporter::setUser(const std::optional<QString>& id) {
  std::lock_guard lock(mutex_);
  user_ = id;
}

void CrashReporter::setTag(const QString& name, const QString& value) {
  std::lock_guard lock(mutex_);
  tags_[name] = value;
}

void CrashReporter::addBreadcrumb(const QString& step) {
  std::lock_guard lock(mutex_);
  breadcrumbs_.append(step);
  // Keeps the newest 50: the 51st step pushes out the first.
  if (breadcrumbs_.size() > 50) breadcrumbs_.removeFirst();
}

ReportSpan CrashReporter::startSpan(const QString& name, const QString& operation, bool always) {
  ReportSpan span;
  // The span returned here has no state, so every call on it does nothing. `always` skips the
  // sampling, but not isEnabled().
  if (!isEnabled() || !(always || isSampled())) return span;
  span.state_ = std::make_shared<ReportSpan::State>();
  span.state_->record = {.name = name, .operation = operation, .start = QDateTime::currentDateTimeUtc()};
  span.state_->clock.start();
  span.state_->reporter = this;
  return span;
}

void ReportSpan::setTag(const QString& name, const QString& value) {
  if (state_ && !state_->finished) state_->record.tags[name] = value;
}

void ReportSpan::setMeasurement(const QString& name, double value, const QString& unit) {
  if (state_ && !state_->finished) state_->record.measurements[name] = {value, unit};
}

ReportSpan ReportSpan::child(const QString& name) {
  ReportSpan span;
  if (!state_ || state_->finished) return span;
  span.state_ = std::make_shared<State>();
  span.state_->record = {
      .name = name, .operation = state_->record.operation, .start = QDateTime::currentDateTimeUtc()};
  span.state_->clock.start();
  span.state_->parent = state_;
  return span;
}

void ReportSpan::finish() { end(QStringLiteral("ok"), {}); }
void ReportSpan::fail(const std::exception& error) {
  end(QStringLiteral("internal_error"), QString::fromUtf8(error.what()));
}
bool ReportSpan::isFinished() const { return !state_ || state_->finished; }

void ReportSpan::end(const QString& status, const QString& error) {
  // The first outcome stands: a fail() after finish() changes nothing.
  if (isFinished()) return;
  state_->finished = true;
  state_->record.status = status;
  state_->record.error = error;
  state_->record.milliseconds = state_->clock.elapsed();
  if (state_->reporter)
    state_->reporter->send(state_->record);
  else if (const auto parent = state_->parent.lock(); parent && !parent->finished)
    parent->record.children.push_back(state_->record);
}
