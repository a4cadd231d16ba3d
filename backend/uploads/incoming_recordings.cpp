#include "backend/uploads/incoming_recordings.h"

#include <algorithm>

#include "core/reports/logger.h"
#include "core/sqlite/empty_log.h"

namespace {

int code(UploadSessionStatus status) { return int(status); }
bool hasEnded(UploadSessionStatus status) {
  return status == UploadSessionStatus::completed || status == UploadSessionStatus::aborted;
}

// What "processed" says. Taken ones begin anew with the next start.
constexpr int kWaiting = 0, kDone = 1, kTaken = 2;

}  // namespace

IncomingRecordings::IncomingRecordings(const QString& file, std::shared_ptr<AccountRows> rows,
                                       std::shared_ptr<ObjectStore> objects)
    : rows_(std::move(rows)), objects_(std::move(objects)), connection_(file, Connection::Role::Writer) {
  connection_.run(
      "CREATE TABLE IF NOT EXISTS incoming(id TEXT PRIMARY KEY, owner TEXT NOT NULL, title TEXT, "
      "key TEXT NOT NULL UNIQUE, upload_id TEXT, part_size INTEGER, total_bytes INTEGER, "
      "status INTEGER NOT NULL, created_at INTEGER, processed INTEGER NOT NULL DEFAULT 0)");
  connection_.run(
      "CREATE TABLE IF NOT EXISTS parts(upload TEXT, number INTEGER, etag TEXT, "
      "PRIMARY KEY (upload, number)) WITHOUT ROWID");
  connection_.run("UPDATE incoming SET processed = ? WHERE processed = ?", {kWaiting, kTaken});
}

std::optional<IncomingRecording> IncomingRecordings::begin(const QString& owner, const QString& extension,
                                                           const QString& title, qint64 totalBytes,
                                                           qint64 partSize, const QString& id) {
  const std::lock_guard lock(mutex_);
  if (const auto known = first("id = ?", {id})) {
    const bool isSame = known->owner == owner && known->totalBytes == totalBytes && !hasEnded(known->status);
    return isSame ? known : std::nullopt;
  }
  const IncomingRecording upload{.id = id,
                                 .owner = owner,
                                 .title = title,
                                 .key = ObjectStore::keyOf(owner, id, extension),
                                 .uploadId = totalBytes > 0 ? newId() : QString(),
                                 .partSize = partSize,
                                 .totalBytes = totalBytes,
                                 .createdAt = QDateTime::currentDateTimeUtc()};
  const RowKey row{QStringLiteral("recordings"), id};
  const QString now = upload.createdAt.toString(Qt::ISODateWithMs);
  rows_->make(owner, row,
              {{"owner_id", owner},
               {"title", title},
               {"status", "100"},
               {"upload_progress", 0},
               {"created_at", now},
               {"last_modified", now}});
  if (rows_->read(owner, row).is_null()) return std::nullopt;
  connection_.run(
      "INSERT INTO incoming(id, owner, title, key, upload_id, part_size, total_bytes, status, created_at) "
      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?)",
      {id, owner, title, upload.key, upload.uploadId, partSize, totalBytes, code(upload.status),
       upload.createdAt.toMSecsSinceEpoch()});
  return upload;
}

std::optional<IncomingRecording> IncomingRecordings::first(const QString& condition,
                                                           const SqlValues& values) {
  return Reader(connection_)
      .first(
          "SELECT id, owner, title, key, upload_id, part_size, total_bytes, status, created_at "
          "FROM incoming "
          "WHERE " +
              condition,
          values, [](const Row& row) {
            return IncomingRecording{row.text(0),
                                     row.text(1),
                                     row.text(2),
                                     row.text(3),
                                     row.text(4),
                                     row.integer(5),
                                     row.integer(6),
                                     UploadSessionStatus(row.integer(7)),
                                     QDateTime::fromMSecsSinceEpoch(row.integer(8), Qt::UTC)};
          });
}

std::optional<IncomingRecording> IncomingRecordings::find(const QString& owner, const QString& id) {
  const std::lock_guard lock(mutex_);
  return first("owner = ? AND id = ?", {owner, id});
}

std::optional<IncomingRecording> IncomingRecordings::findByKey(const QString& owner, const QString& key) {
  const std::lock_guard lock(mutex_);
  return first("owner = ? AND key = ?", {owner, key});
}

void IncomingRecordings::show(const IncomingRecording& upload, Json columns) {
  // By it the application tells how long the step lasts.
  if (columns.contains("status"))
    columns["last_modified"] = QDateTime::currentDateTimeUtc().toString(Qt::ISODateWithMs);
  rows_->update(upload.owner, {QStringLiteral("recordings"), upload.id}, columns);
}

UploadSessionStatus IncomingRecordings::statusOf(const IncomingRecording& upload) {
  const auto now = first("id = ?", {upload.id});
  return now ? now->status : UploadSessionStatus::aborted;
}

void IncomingRecordings::setStatus(const IncomingRecording& upload, UploadSessionStatus status) {
  connection_.run("UPDATE incoming SET status = ? WHERE id = ?", {code(status), upload.id});
}

bool IncomingRecordings::started(const IncomingRecording& upload) {
  const std::lock_guard lock(mutex_);
  if (hasEnded(statusOf(upload))) return false;
  try {
    rows_->update(upload.owner, {QStringLiteral("recordings"), upload.id}, [](const Json& now) {
      return optionalString(now, "status") == u"200" ? Json::object() : Json({{"status", "200"}});
    });
  } catch (const DatabaseError& error) {  // The file may come nevertheless.
    AppLogger::warning("Back end: the list can't show that an upload has begun", error);
  }
  return true;
}

bool IncomingRecordings::partArrived(const IncomingRecording& upload, qint64 number, const QByteArray& eTag) {
  const std::lock_guard lock(mutex_);
  if (hasEnded(statusOf(upload))) return false;
  connection_.run("INSERT OR REPLACE INTO parts VALUES (?, ?, ?)", {upload.id, number, eTag});
  const qint64 arrived = connection_.number("SELECT count(*) FROM parts WHERE upload = ?", {upload.id});
  if (arrived == upload.partCount()) setStatus(upload, UploadSessionStatus::awaitingComplete);
  // 100 is for the whole: its parts must still be put together.
  show(upload, {{"upload_progress", std::min<qint64>(99, arrived * 100 / upload.partCount())}});
  return true;
}

QMap<qint64, QByteArray> IncomingRecordings::parts(const IncomingRecording& upload) {
  QMap<qint64, QByteArray> result;
  const std::lock_guard lock(mutex_);
  Reader(connection_)
      .each("SELECT number, etag FROM parts WHERE upload = ?", {upload.id},
            [&](const Row& row) { result.insert(row.integer(0), row.text(1).toLatin1()); });
  return result;
}

bool IncomingRecordings::completed(const IncomingRecording& upload, const QString& incomingName,
                                   const QByteArray& eTag) {
  const std::lock_guard lock(mutex_);
  // Sent again because the answer was lost: it is processed once.
  if (const auto status = statusOf(upload); hasEnded(status)) return status == UploadSessionStatus::completed;
  // It is there already when the program ended right after moving it.
  if (!objects_->find(upload.key)) objects_->finish(incomingName, upload.key, eTag);
  show(upload, {{"status", "200"}, {"upload_progress", 100}});
  setStatus(upload, UploadSessionStatus::completed);
  completed_.notify_one();
  return true;
}

void IncomingRecordings::aborted(const IncomingRecording& upload) {
  const std::lock_guard lock(mutex_);
  if (hasEnded(statusOf(upload))) return;
  setStatus(upload, UploadSessionStatus::aborted);
  connection_.run("DELETE FROM parts WHERE upload = ?", {upload.id});
  show(upload, {{"status", "201"}});
  if (!upload.uploadId.isEmpty()) objects_->drop(upload.uploadId);
}

std::optional<IncomingRecording> IncomingRecordings::nextToProcess() {
  std::unique_lock lock(mutex_);
  std::optional<IncomingRecording> next;
  completed_.wait(lock, [&] {
    if (stopped_) return true;
    next = first("status = ? AND processed = ? ORDER BY created_at LIMIT 1",
                 {code(UploadSessionStatus::completed), kWaiting});
    if (next) connection_.run("UPDATE incoming SET processed = ? WHERE id = ?", {kTaken, next->id});
    return next.has_value();
  });
  if (stopped_ || !next) return std::nullopt;
  show(*next, {{"status", "300"}, {"upload_progress", kStepBegun}});
  return next;
}

void IncomingRecordings::processed(const IncomingRecording& upload) {
  const std::lock_guard lock(mutex_);
  connection_.run("UPDATE incoming SET processed = ? WHERE id = ?", {kDone, upload.id});
}

void IncomingRecordings::stop() {
  const std::lock_guard lock(mutex_);
  stopped_ = true;
  completed_.notify_all();
}

void IncomingRecordings::forget(const QString& owner) { drop(QStringLiteral("owner = ?"), {owner}); }

void IncomingRecordings::forget(const QString& owner, const QString& id) {
  drop(QStringLiteral("owner = ? AND id = ?"), {owner, id});
}

void IncomingRecordings::drop(const QString& condition, const SqlValues& values) {
  const std::lock_guard lock(mutex_);
  Reader(connection_)
      .each("SELECT upload_id FROM incoming WHERE upload_id <> '' AND " + condition, values,
            [&](const Row& row) { objects_->drop(row.text(0)); });
  connection_.run("DELETE FROM parts WHERE upload IN (SELECT id FROM incoming WHERE " + condition + ")",
                  values);
  connection_.run("DELETE FROM incoming WHERE " + condition, values);
  emptyLog(connection_);
}
