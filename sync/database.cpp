#include "sync/database.h"

#include <QJsonArray>
#include <QJsonDocument>
#include <QScopeGuard>

#include "core/files/disk_full.h"
#include "core/files/waiting_for_room.h"
#include "core/sqlite/empty_log.h"
#include "core/waiting/worker.h"
#include "sync/row_store.h"
#include "sync/session.h"
#include "sync/store.h"
#include "sync/upload_order.h"

Database::Database(std::shared_ptr<Store> store) : store_(std::move(store)) {}

Database::~Database() {
  if (session_) session_->cancel();
  store_->closed = true;
  store_->watches.clear();
}

Task<std::shared_ptr<Database>> Database::open(QString path, Schema schema, const Clock& clock) {
  auto store = std::make_shared<Store>(path, schema, clock);
  co_await onWorker([&] { store->openWriter(); }, &store->writing);
  auto database = std::shared_ptr<Database>(new Database(store));
  const QString lastSynced =
      co_await database->read([](Reader& reader) { return reader.text("SELECT last_synced FROM ps_sync"); });
  if (!lastSynced.isEmpty())
    database->status_->publish(
        {.hasSynced = true, .lastSyncedAt = QDateTime::fromString(lastSynced, Qt::ISODate)});
  co_return database;
}

Task<> Database::runRead(std::shared_ptr<Store> store, std::function<void(Reader&)> query) {
  store->refuseWhenClosed();
  co_await onWorker([&] { store->read(query); }, &store->reading);
}

Task<> Database::runWrite(std::shared_ptr<Store> store, std::function<void(Transaction&)> change,
                          Origin origin) {
  store->refuseWhenClosed();
  try {
    co_await onWorker([&] { store->write(change, origin); }, &store->writing);
  } catch (const std::exception& error) {
    if (isDiskFull(error)) waitingForRoom().emit();
    throw;
  }
}

Task<> Database::execute(QString sql, SqlValues values) {
  co_await runWrite(store_, [&](Transaction& transaction) { transaction.run(sql, values); });
}

QDateTime Database::shared(const QDateTime& time) const { return store_->rowClock.shared(time); }

WatchQuery Database::startWatch(std::function<std::function<void()>(Reader&)> query, WatchOptions options) {
  auto watch = std::make_shared<Store::Watch>();
  watch->query = std::move(query);
  watch->options = std::move(options);
  if (!store_->closed) store_->watches.push_back(watch);
  store_->schedule();
  return WatchQuery([weak = std::weak_ptr(watch)] {
    if (const auto watch = weak.lock()) watch->ended = true;
  });
}

Task<std::optional<QueuedTransaction>> Database::nextTransaction() {
  return read([schema = store_->schema](Reader& reader) -> std::optional<QueuedTransaction> {
    const qint64 number = nextToUpload(reader, schema);
    if (!number) return std::nullopt;
    return QueuedTransaction{
        number,
        reader.all("SELECT id, data FROM ps_crud WHERE tx_id = ? ORDER BY id", {number}, [](const Row& row) {
          auto write = Json::parse(row.text(1).toStdString());
          const std::string kind = write["op"];
          return QueuedWrite{row.integer(0),
                             kind == "PUT"     ? WriteKind::Put
                             : kind == "PATCH" ? WriteKind::Patch
                                               : WriteKind::Delete,
                             QString::fromStdString(write["type"]), QString::fromStdString(write["id"]),
                             write.contains("data") ? std::move(write["data"]) : Json::object()};
        })};
  });
}

Task<int> Database::countWaitingWrites(QStringList butTo) {
  return read([=](Reader& reader) {
    return int(
        reader.number("SELECT count(*) FROM ps_crud WHERE json_extract(data, '$.type') NOT IN "
                      "(SELECT value FROM json_each(?))",
                      {QJsonDocument(QJsonArray::fromStringList(butTo)).toJson()}));
  });
}

Task<> Database::complete(QueuedTransaction transaction) {
  co_await runWrite(
      store_,
      [=, store = store_.get()](Transaction& change) {
        completeUpload(change, store->schema, transaction.number);
      },
      Origin::BackEnd);
}

void Database::connect(std::shared_ptr<SyncConnector> connector) {
  if (closing_.isRunning() || store_->closed) throw DatabaseError("the database is closed");
  const auto before = session_;
  session_ = std::make_shared<Session>(shared_from_this(), std::move(connector));
  launch(session_->run(before), "Sync");
}

Task<> Database::disconnect() {
  const auto self = shared_from_this();
  const auto session = session_;
  if (!session) co_return;
  // It stays known until it has ended: who connects, clears or closes meanwhile waits for it too.
  co_await session->end();
  if (session_ == session) session_.reset();
}

Task<> Database::disconnectAndClear() {
  const auto self = shared_from_this();
  co_await disconnect();
  co_await runWrite(
      store_,
      [store = store_.get()](Transaction& transaction) {
        // The new file that follows holds nothing of it: gigabytes needn't be overwritten first.
        store->writer->run("PRAGMA secure_delete=OFF");
        const auto done = qScopeGuard([store] { store->writer->run("PRAGMA secure_delete=ON"); });
        clearAccount(transaction, store->schema);
        for (const Table& table : store->schema) store->changes.insert(storageName(table).toStdString());
        store->changes.insert("ps_crud");
      },
      Origin::BackEnd);
  status_->publish({});
  // What was deleted still stands in the file.
  co_await onWorker(
      [store = store_.get()] {
        store->writer->run("VACUUM");
        store->holdsDeleted = !emptyLog(*store->writer);
      },
      &store_->writing);
}

Task<> Database::close() {
  return closing_.run([self = shared_from_this()] { return self->closeNow(); });
}

Task<> Database::closeNow() {
  const auto store = store_;
  co_await disconnect();
  store->closed = true;
  const auto watches = std::exchange(store->watches, {});  // They may hold this database.
  co_await onWorker([&] {
    store->reading.waitForDone();
    store->writing.waitForDone();
    store->readers.clear();
    store->writer.reset();
  });
}

bool Database::isClosed() const { return store_->closed; }
