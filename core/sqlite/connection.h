#pragma once

#include <sqlite3.h>

#include <QString>
#include <QStringList>
#include <functional>
#include <memory>
#include <optional>
#include <set>
#include <stdexcept>

#include "core/sqlite/row.h"
#include "core/sqlite/sql_value.h"

/// A statement that SQLite refused, or a database that is closed. Its text never holds bound values.
struct DatabaseError : std::runtime_error {
  using std::runtime_error::runtime_error;
};

using TableNames = std::set<std::string>;

/// One prepared statement; run it again and again with other values.
class Statement {
 public:
  Statement(sqlite3* database, const QString& sql);
  ~Statement() { sqlite3_finalize(statement_); }
  Statement(const Statement&) = delete;
  Statement& operator=(const Statement&) = delete;

  void each(const SqlValues& values, const std::function<void(const Row&)>& read);
  /// Reads on until `read` says false.
  void eachWhile(const SqlValues& values, const std::function<bool(const Row&)>& read);
  void run(const SqlValues& values = {});

 private:
  void bind(const SqlValues& values);
  sqlite3_stmt* statement_ = nullptr;
};

/// One connection to the file, used by one thread at a time.
class Connection {
 public:
  enum class Role { Writer, Reader };
  Connection(const QString& path, Role role);
  Connection(const Connection&) = delete;
  Connection& operator=(const Connection&) = delete;

  sqlite3* handle() const { return database_.get(); }
  void run(const QString& sql, const SqlValues& values = {}) { Statement(handle(), sql).run(values); }
  qint64 number(const QString& sql, const SqlValues& values = {});
  QString text(const QString& sql, const SqlValues& values = {});

  /// The tables that statements read from now on; null ends it. Readers only.
  void noteReads(TableNames* reads) { reads_ = reads; }

 private:
  std::unique_ptr<sqlite3, int (*)(sqlite3*)> database_{nullptr, sqlite3_close_v2};
  TableNames* reads_ = nullptr;
};
