/*
 * Gives a database file one writer and a few pooled readers, and runs watch queries again when
 * tables they read have changed. The writer's update hook collects table names during write();
 * after the commit they go through the event loop to tablesChanged(), which marks the watches
 * concerned, and schedule() starts those that are due. runWatch() notes afresh which tables its
 * query read, so the next change is judged by the latest run. When writing has paused, catchUp()
 * indexes late texts and then clears deleted ones out of the full-text indexes.
 */
#include "sync/store.h"

#include <algorithm>

#include "core/sqlite/empty_log.h"
#include "core/sqlite/in_transaction.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"
#include "sync/full_text.h"
#include "sync/schema_sql.h"

namespace {

constexpr int kReaders = 3;
// Each further change starts this time anew, so the work at rest begins only after a pause in the
// writing.
constexpr int kIdleMilliseconds = 400;
/// Whether a full-text index may still have what was deleted, for the next run of the program.
const QString kUnmerged = QStringLiteral("PRAGMA user_version");

/// Full text is read by its table's name, but written in tables that belong to it.
TableNames withFullTextContent(TableNames names) {
  // Reading `fts_notes` thus also counts as reading `fts_notes_content`. A copy is filled, since
  // the loop runs over the original.
  TableNames result = names;
  for (const std::string& name : names)
    if (name.starts_with("fts_")) result.insert(name + "_content");
  return result;
}

/// Brings the file to the declared schema.
void createSchema(Connection& connection, const Schema& schema) {
  const auto known = [&](const QString& name) {
    return connection.text("SELECT sql FROM sqlite_master WHERE name = ?", {name});
  };
  const auto runAll = [&](const QStringList& statements) {
    for (const QString& sql : statements) connection.run(sql);
  };
  // These statements fail where the tables exist. One table can stand for all of them, because
  // they are made in a single transaction.
  if (known("ps_crud").isEmpty()) runAll(ownTablesSql());
  // Has to come before the move below, which writes into ps_sent.
  runAll(laterTablesSql());
  if (!known("ps_unsettled").isEmpty())  // Earlier versions kept the rows only.
    runAll(
        {"INSERT INTO ps_sent SELECT upto, upto, json_object('op', 'PATCH', 'type', type, 'id', id, "
         "'data', json_object()) FROM ps_unsettled",
         "DROP TABLE ps_unsettled"});
  for (const Table& table : schema) {
    const QString storage = storageName(table);
    if (known(storage).isEmpty()) {
      runAll(storageSql(table));
    } else {
      // Only adds what is missing: a column that is no longer declared stays in the file with its
      // data.
      for (const Column& column : storedColumns(table))
        if (!connection.number("SELECT count(*) FROM pragma_table_info(?) WHERE name = ?",
                               {storage, column.name}))
          connection.run(addColumnSql(table, column));
    }
    for (const QString& sql : indexSql(table)) {
      // The third word of "CREATE INDEX name ON ..." is the name, and the same holds for views and
      // triggers below. A statement with IF NOT EXISTS would break this. SQLite keeps the text of
      // a statement, so comparing it finds a changed declaration.
      const QString name = sql.section(' ', 2, 2);
      if (known(name) == sql) continue;
      connection.run("DROP INDEX IF EXISTS " + name);
      connection.run(sql);
    }
    const QStringList view = viewSql(table);
    const bool current = std::all_of(
        view.begin(), view.end(), [&](const QString& sql) { return known(sql.section(' ', 2, 2)) == sql; });
    if (current) continue;
    // SQLite drops a view's triggers with it, so all of them are made again even if only one has
    // changed.
    connection.run("DROP VIEW IF EXISTS " + table.name);
    runAll(view);
  }
}

}  // namespace

bool Database::Store::Watch::reads(const TableNames& names) const {
  // The last run failed before it had read any table, so nothing tells which change could help.
  // Any will do.
  if (failedEarly) return !names.empty();
  return std::any_of(tables.begin(), tables.end(),
                     [&](const std::string& name) { return names.contains(name); });
}

Database::Store::Store(QString path, Schema schema, const Clock& timeOfDay)
    : path(std::move(path)), schema(std::move(schema)), rowClock(timeOfDay) {
  // One thread makes writes follow one another, as they share a single connection. The negative
  // expiry keeps the threads alive while idle.
  writing.setMaxThreadCount(1);
  writing.setExpiryTimeout(-1);
  reading.setMaxThreadCount(kReaders);
  reading.setExpiryTimeout(-1);
  clock.start();
  wake.setSingleShot(true);
  idle.setSingleShot(true);
  QObject::connect(&wake, &QTimer::timeout, &wake, [this] { schedule(); });
  QObject::connect(&idle, &QTimer::timeout, &idle,
                   [this] { launch(catchUp(shared_from_this()), "Database at rest"); });
}

Database::Store::~Store() {
  // Jobs still running use the connections and members that go away next.
  writing.waitForDone();
  reading.waitForDone();
}

void Database::Store::openWriter() {
  writer = std::make_unique<Connection>(path, Connection::Role::Writer);
  // Not told of a DELETE without WHERE on a table without triggers: who does that notes the table itself.
  sqlite3_update_hook(
      writer->handle(),
      [](void* self, int operation, const char*, const char* table, sqlite3_int64) {
        auto* store = static_cast<Store*>(self);
        // Only takes notes: SQLite forbids a hook to change the connection that called it.
        store->changes.insert(table);
        if (operation != SQLITE_DELETE) return;
        store->holdsDeleted = true;
        if (std::string_view(table).starts_with("ps_data")) store->unmerged[table] = false;
      },
      this);
  // The last run ended before its deleted texts were cleared out. Which tables had them isn't
  // kept, so each one is gone through.
  if (writer->number(kUnmerged))
    for (const Table& table : schema) unmerged[storageName(table).toStdString()] = false;
  // With Origin::Here, write() would first update ps_tx, which a new file doesn't have yet.
  write([this](Transaction&) { createSchema(*writer, schema); }, Origin::BackEnd);
  rowClock.serve(*writer);
}

void Database::Store::read(const std::function<void(Reader&)>& query, TableNames* tables) {
  std::unique_ptr<Connection> connection;
  {
    // Held only to take a connection or to give it back, so reads can run at the same time.
    const std::lock_guard lock(readersLock);
    if (!readers.empty()) {
      connection = std::move(readers.back());
      readers.pop_back();
    }
  }
  if (!connection) connection = std::make_unique<Connection>(path, Connection::Role::Reader);
  connection->noteReads(tables);
  // One transaction around the whole query, so that several statements in it see the same state.
  connection->run("BEGIN");
  std::exception_ptr failure;
  try {
    Reader reader(*connection);
    query(reader);
  } catch (...) {
    // Kept until the transaction is closed and the connection is back in the pool.
    failure = std::current_exception();
  }
  connection->run("ROLLBACK");
  connection->noteReads(nullptr);
  const std::lock_guard lock(readersLock);
  readers.push_back(std::move(connection));
  if (failure) std::rethrow_exception(failure);
}

void Database::Store::write(const std::function<void(Transaction&)>& change, Origin origin) {
  // A write that failed may have left names behind.
  changes.clear();
  inTransaction(*writer, [&] {
    if (origin == Origin::Here) writer->run("UPDATE ps_tx SET number = number + 1");
    Transaction transaction(*writer);
    change(transaction);
    // Set in the same transaction as the deletion: if the program ends before the clearing, the
    // next start still knows of it.
    if (!unmerged.empty()) writer->run(kUnmerged + " = 1");
  });
  // Only now can a reader see it.
  QMetaObject::invokeMethod(
      &wake, [this, names = std::move(changes)] { tablesChanged(names); }, Qt::QueuedConnection);
  changes = {};
}

bool Database::Store::forgetDeleted() {
  constexpr int kLongest = 50;  // Milliseconds: somebody may want to write.
  QElapsedTimer time;
  time.start();
  for (const Table& table : schema) {
    const auto deletedFrom = unmerged.find(storageName(table).toStdString());
    if (deletedFrom == unmerged.end()) continue;
    // The flag is false after a deletion, so the first call gets true and the following ones
    // false. Once the time is up, the entry stays in the map, and the next turn goes on from
    // there.
    while (mergeFullText(*writer, table.name, !std::exchange(deletedFrom->second, true)))
      if (time.elapsed() > kLongest) return false;
    unmerged.erase(deletedFrom);
  }
  // Reached only when no table is left to clear.
  if (writer->number(kUnmerged)) writer->run(kUnmerged + " = 0");
  return emptyLog(*writer);
}

void Database::Store::refuseWhenClosed() const {
  if (closed) throw DatabaseError("the database is closed");
}

void Database::Store::tablesChanged(const TableNames& names) {
  if (names.contains("ps_late_text")) lateTextWaits = true;
  if ((lateTextWaits || holdsDeleted) && !closed) idle.start(kIdleMilliseconds);
  for (const auto& watch : watches) {
    // Which tables a running query reads isn't settled yet, so the names are gathered and judged
    // when it has finished.
    if (watch->running)
      watch->changed.insert(names.begin(), names.end());
    else if (watch->reads(names))
      watch->dirty = true;
  }
  schedule();
}

void Database::Store::schedule() {
  if (closed) return;
  const auto ended =
      std::partition(watches.begin(), watches.end(), [](const auto& watch) { return !watch->ended; });
  // They go from the event loop: what they hold may be the last that keeps this store.
  if (ended != watches.end()) QTimer::singleShot(0, [gone = std::vector(ended, watches.end())] {});
  watches.erase(ended, watches.end());
  std::vector<std::shared_ptr<Watch>> ready;
  qint64 next = -1;
  for (const auto& watch : watches) {
    if (!watch->dirty || watch->running) continue;
    // Due at 500 with the clock at 420 means 80 ms to wait. The timer is set for the shortest such
    // wait.
    const qint64 wait = watch->due - clock.elapsed();
    if (wait <= 0)
      ready.push_back(watch);
    else if (next < 0 || wait < next)
      next = wait;
  }
  if (next >= 0) wake.start(int(next));
  for (const auto& watch : ready) launch(runWatch(shared_from_this(), watch), "Watch query");
}

Task<> Database::Store::runWatch(std::shared_ptr<Store> store, std::shared_ptr<Watch> watch) {
  watch->running = true;
  watch->dirty = false;  // before the query: what changes from now on brings another run
  watch->changed.clear();
  TableNames tables;
  std::function<void()> deliver;
  const auto failure = co_await failureOf(
      onWorker([&] { store->read([&](Reader& reader) { deliver = watch->query(reader); }, &tables); },
               &store->reading));
  tables = withFullTextContent(std::move(tables));
  // A query that failed may not have reached all its tables. Keeping the earlier ones lets a
  // change to any of them bring another try.
  if (failure) tables.insert(watch->tables.begin(), watch->tables.end());
  watch->failedEarly = failure && tables.empty();
  watch->tables = std::move(tables);
  watch->running = false;
  // Judges what changed during the run by the tables that this run has read.
  watch->dirty = watch->reads(watch->changed);
  watch->due = store->clock.elapsed() + watch->options.throttle;
  if (watch->dirty) store->schedule();
  if (watch->ended || store->closed) co_return;
  if (!failure)
    deliver();
  else if (watch->options.failed)
    watch->options.failed(failure);
  else
    std::rethrow_exception(failure);
}

Task<> Database::Store::catchUp(std::shared_ptr<Store> store) {
  if (store->closed) co_return;
  // One text per transaction and per turn, so that other writes get in between. Deleted texts have
  // to wait until no late one is left.
  if (store->lateTextWaits) {
    bool more = false;
    co_await runWrite(
        store, [&](Transaction& transaction) { more = indexOneLateText(transaction); }, Origin::BackEnd);
    store->lateTextWaits = more;
  } else if (store->holdsDeleted) {
    // On the writing thread, since it uses the writer's connection.
    co_await onWorker([&] { store->holdsDeleted = !store->forgetDeleted(); }, &store->writing);
  }
  if ((store->lateTextWaits || store->holdsDeleted) && !store->closed) store->idle.start(kIdleMilliseconds);
}
