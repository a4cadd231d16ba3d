/*
 * Turns captured events and finished spans into JSON files and later posts those files to a
 * server. Both send() overloads apply the configured filter, build the text and hand it to keep(),
 * which queues the write on a pool of one thread. flush() waits for that queue, then uploads the
 * folder file by file and deletes what was accepted. Since it goes by the folder's content,
 * reports left by an earlier run are sent as well.
 */
#include "core/reports/local_crash_reporter.h"

#include <QDir>
#include <QRandomGenerator>
#include <QThreadPool>
#include <atomic>

#include "core/files/files.h"
#include "core/values/json.h"
#include "core/waiting/worker.h"

namespace {

constexpr int kept = 100;

Json texts(const QStringList& list) {
  Json result = Json::array();
  for (const QString& text : list) result.push_back(text);
  return result;
}

Json map(const std::map<QString, QString>& values) {
  Json result = Json::object();
  for (const auto& [name, value] : values) result[name.toStdString()] = value;
  return result;
}

// Calls itself for the children, so a whole tree of spans ends up in one file.
Json json(const SpanRecord& span) {
  Json result = {{"name", span.name},
                 {"operation", span.operation},
                 {"status", span.status},
                 {"start", span.start.toString(Qt::ISODateWithMs)},
                 {"milliseconds", span.milliseconds},
                 {"tags", map(span.tags)}};
  if (!span.error.isEmpty()) result["error"] = span.error;
  for (const auto& [name, measurement] : span.measurements)
    result["measurements"][name.toStdString()] = {{"value", measurement.value}, {"unit", measurement.unit}};
  for (const SpanRecord& child : span.children) result["children"].push_back(json(child));
  return result;
}

// File names begin with the time in milliseconds, so the order by name is the order of age, oldest
// first. Both pruning and sending rely on it.
QStringList waiting(const QString& folder) {
  return QDir(folder).entryList({QStringLiteral("*.json")}, QDir::Files, QDir::Name);
}

}  // namespace

LocalCrashReporter::LocalCrashReporter(LocalCrashReporterOptions options)
    : options_(std::move(options)), writing_(std::make_unique<QThreadPool>()) {
  writing_->setMaxThreadCount(1);
}

LocalCrashReporter::~LocalCrashReporter() { writing_->waitForDone(); }

void LocalCrashReporter::send(const CrashEvent& captured) {
  std::optional<CrashEvent> event = captured;
  if (options_.beforeSend) event = options_.beforeSend(captured);
  if (!event) return;
  // Indexed by ReportLevel, so the order must match the enum: Warning is 1 and gives "warning".
  static constexpr const char* levels[] = {"info", "warning", "error", "fatal"};
  Json report = {{"time", QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs)},
                 {"environment", options_.environment},
                 {"level", levels[int(event->level)]},
                 {"message", event->message},
                 {"exceptions", texts(event->exceptions)},
                 {"fingerprint", texts(event->fingerprint)},
                 {"tags", map(event->tags)},
                 {"breadcrumbs", texts(event->breadcrumbs)}};
  for (const auto& [name, details] : event->contexts) report["contexts"][name.toStdString()] = map(details);
  if (event->user) report["user"] = {{"id", *event->user}};
  keep("event", toJsonText(report));
}

void LocalCrashReporter::send(const SpanRecord& measured) {
  SpanRecord span = measured;
  if (options_.beforeSend) filterErrors(span);
  keep("span", toJsonText(json(span)));
}

void LocalCrashReporter::filterErrors(SpanRecord& span) const {
  if (!span.error.isEmpty()) {
    const auto event = options_.beforeSend({.message = span.error});
    // A dropped event clears only the error text: the span itself is kept, and json() leaves the
    // key out.
    span.error = event ? event->message : QString();
  }
  for (SpanRecord& child : span.children) filterErrors(child);
}

bool LocalCrashReporter::isSampled() {
  // generateDouble() gives 0 up to but not including 1, so a share of 0 takes nothing and 1 takes
  // everything.
  return QRandomGenerator::global()->generateDouble() < options_.tracesSampleRate;
}

void LocalCrashReporter::keep(const char* kind, const QByteArray& content) {
  static std::atomic<int> count = 0;
  // The counter tells apart reports of the same millisecond, and its padding sorts 000009 before
  // 000010.
  const QString name = QStringLiteral("%1-%2-%3.json")
                           .arg(QDateTime::currentMSecsSinceEpoch())
                           .arg(count++, 6, 10, QLatin1Char('0'))
                           .arg(QLatin1String(kind));
  writing_->start([folder = options_.folder, name, content] {
    try {
      writeFileAtomically(folder + QLatin1Char('/') + name, content);
    } catch (const std::exception&) {
      return;  // A report about a failed report would have no end.
    }
    const QStringList all = waiting(folder);
    // With 103 files this removes the first three; with 100 or fewer the bound isn't positive and
    // nothing goes.
    for (int i = 0; i < all.size() - kept; i++) QFile::remove(folder + QLatin1Char('/') + all[i]);
  });
}

Task<> LocalCrashReporter::flush() {
  // Keeps the reporter alive while the coroutine is suspended. It must be owned by a shared_ptr,
  // or this throws.
  const auto self = shared_from_this();
  // An empty job on the same single-thread queue finishes only after the writes queued before it.
  co_await onWorker([] {}, writing_.get());
  if (options_.projectKey.isEmpty()) co_return;
  const QUrl& key = options_.projectKey;
  QUrl address = key.adjusted(QUrl::RemoveUserInfo);
  // A key path of "/42" becomes "/api/42/reports".
  address.setPath(QStringLiteral("/api%1/reports").arg(key.path()));
  for (const QString& name : waiting(options_.folder)) {
    const QString path = options_.folder + QLatin1Char('/') + name;
    const HttpResponse answer = co_await client_.send({.method = "POST",
                                                       .address = address.toString(),
                                                       .headers = {{"X-Report-Key", key.userName().toUtf8()}},
                                                       .body = HttpFileRange{path},
                                                       .limit = 10'000});
    // The first refusal ends the round: this file and the later ones stay for the next flush().
    if (!answer.isSuccess()) co_return;
    QFile::remove(path);
  }
}
