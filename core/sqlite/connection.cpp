#include "core/sqlite/connection.h"

#include <QFile>

#include "core/files/disk_full.h"
#include "core/files/files.h"
#include "core/sqlite/database_damaged.h"
#include "core/sqlite/text_functions.h"

namespace {

/// Where it can't make a file larger, SQLite tells only the system's reason.
bool isForWantOfRoom(sqlite3* database, int extendedCode) {
  const int code = extendedCode & 0xff;
  return code == SQLITE_FULL || ((code == SQLITE_IOERR || code == SQLITE_CANTOPEN) &&
                                 FileError("", sqlite3_system_errno(database)).isDiskFull());
}

[[noreturn]] void fail(sqlite3* database, const QString& sql = {}) {
  std::string message = database ? sqlite3_errmsg(database) : "out of memory";
  if (!sql.isEmpty()) message += " in: " + sql.left(200).toStdString();
  // A damaged search index is another matter (SQLITE_CORRUPT_VTAB): it can be made anew.
  const int code = database ? sqlite3_extended_errcode(database) : SQLITE_NOMEM;
  if (isForWantOfRoom(database, code)) throw DatabaseError(std::string(kDiskFull) + ": " + message);
  if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) throw DatabaseDamaged(message);
  throw DatabaseError(message);
}

struct Binder {
  sqlite3_stmt* statement;
  int index;
  int operator()(std::monostate) const { return sqlite3_bind_null(statement, index); }
  int operator()(qint64 value) const { return sqlite3_bind_int64(statement, index, value); }
  int operator()(double value) const { return sqlite3_bind_double(statement, index, value); }
  int operator()(const QByteArray& utf8) const {  // not copied: the values outlive the run
    return sqlite3_bind_text64(statement, index, utf8.constData(), utf8.size(), SQLITE_STATIC, SQLITE_UTF8);
  }
};

}  // namespace

void setAside(const QString& path) {
  for (const char* part : {"-wal", "-shm", ""}) {
    QFile::remove(path + ".damaged" + part);
    QFile::rename(path + part, path + ".damaged" + part);
  }
}

Statement::Statement(sqlite3* database, const QString& sql) {
  const QByteArray utf8 = sql.toUtf8();
  if (sqlite3_prepare_v2(database, utf8.constData(), int(utf8.size()), &statement_, nullptr))
    fail(database, sql);
}

void Statement::bind(const SqlValues& values) {
  for (int i = 0; i < values.size(); i++)
    if (std::visit(Binder{statement_, i + 1}, values[i].stored())) fail(sqlite3_db_handle(statement_));
}

void Statement::eachWhile(const SqlValues& values, const std::function<bool(const Row&)>& read) {
  // An unfinished SELECT would keep the write-ahead log from being reset: always reset, also on the way out.
  struct Reset {
    sqlite3_stmt* statement;
    ~Reset() {
      sqlite3_reset(statement);
      sqlite3_clear_bindings(statement);
    }
  } reset{statement_};
  bind(values);
  const Row row(statement_);
  for (;;) {
    const int code = sqlite3_step(statement_);
    if (code == SQLITE_DONE) return;
    if (code != SQLITE_ROW) fail(sqlite3_db_handle(statement_));
    if (!read(row)) return;
  }
}

void Statement::each(const SqlValues& values, const std::function<void(const Row&)>& read) {
  eachWhile(values, [&](const Row& row) {
    read(row);
    return true;
  });
}

void Statement::run(const SqlValues& values) {
  each(values, [](const Row&) {});
}

Connection::Connection(const QString& path, Role role) {
  // SQLite counts its memory under one lock for all threads, unless told otherwise before its first use.
  static const int configured = sqlite3_config(SQLITE_CONFIG_MEMSTATUS, 0);
  Q_UNUSED(configured);
  const bool writer = role == Role::Writer;
  const int flags = SQLITE_OPEN_READWRITE | SQLITE_OPEN_NOMUTEX | (writer ? SQLITE_OPEN_CREATE : 0);
  sqlite3* opened = nullptr;
  const int code = sqlite3_open_v2(path.toUtf8().constData(), &opened, flags, nullptr);
  database_.reset(opened);
  if (code) fail(opened);
  sqlite3_busy_timeout(opened, 10000);
  if (writer) run("PRAGMA page_size=16384");  // counts only for a new file, before the write-ahead log
  run("PRAGMA journal_mode=WAL");
  run(writer ? "PRAGMA synchronous=FULL" : "PRAGMA synchronous=NORMAL");
  run("PRAGMA recursive_triggers=ON");  // "OR REPLACE" runs the delete triggers: the full-text index needs it
  if (writer) run("PRAGMA secure_delete=ON");  // what was deleted isn't left in the file's free pages
  run(writer ? "PRAGMA cache_size=-16000" : "PRAGMA cache_size=-8000");
  if (writer) addTextFunctions(opened);
  if (writer) return;
  run("PRAGMA query_only=ON");
  // Installed once: every call makes all of the connection's statements prepare again.
  sqlite3_set_authorizer(
      opened,
      [](void* self, int action, const char* table, const char*, const char*, const char*) {
        auto* reads = static_cast<Connection*>(self)->reads_;
        if (action == SQLITE_READ && reads && table) reads->insert(table);
        return SQLITE_OK;
      },
      this);
}

qint64 Connection::number(const QString& sql, const SqlValues& values) {
  qint64 result = 0;
  Statement(handle(), sql).eachWhile(values, [&](const Row& row) {
    result = row.integer(0);
    return false;
  });
  return result;
}

QString Connection::text(const QString& sql, const SqlValues& values) {
  QString result;
  Statement(handle(), sql).eachWhile(values, [&](const Row& row) {
    result = row.text(0);
    return false;
  });
  return result;
}
