#pragma once

#include <QList>
#include <memory>
#include <optional>
#include <type_traits>
#include <utility>

#include "core/sqlite/connection.h"

/// Reads from one unchanging picture of the database. It lives only inside the function that
/// `Database::read`, `write` or `watch` hands it to, on a thread of the database.
class Reader {
 public:
  explicit Reader(Connection& connection) : connection_(connection) {}
  Reader(const Reader&) = delete;

  /// Every row, made into a value by `make(const Row&)`.
  template <class Make>
  auto all(const QString& sql, const SqlValues& values, Make make) {
    QList<std::invoke_result_t<Make, const Row&>> result;
    Statement(connection_.handle(), sql).each(values, [&](const Row& row) { result.append(make(row)); });
    return result;
  }
  /// Hands over every row.
  void each(const QString& sql, const SqlValues& values, const std::function<void(const Row&)>& read) {
    Statement(connection_.handle(), sql).each(values, read);
  }
  /// The first row's value, or nothing.
  template <class Make>
  auto first(const QString& sql, const SqlValues& values, Make make) {
    std::optional<std::invoke_result_t<Make, const Row&>> result;
    Statement(connection_.handle(), sql).eachWhile(values, [&](const Row& row) {
      result = make(row);
      return false;
    });
    return result;
  }
  /// The first column of the first row: 0 or empty when there is none.
  qint64 number(const QString& sql, const SqlValues& values = {}) { return connection_.number(sql, values); }
  QString text(const QString& sql, const SqlValues& values = {}) { return connection_.text(sql, values); }
  /// For a statement that runs many times. It must not outlive the function.
  std::unique_ptr<Statement> prepare(const QString& sql) {
    return std::make_unique<Statement>(connection_.handle(), sql);
  }

 protected:
  Connection& connection_;
};

/// Everything written through it is kept together or not at all, and is uploaded as one queued transaction.
class Transaction : public Reader {
 public:
  using Reader::Reader;

  /// `changes()` says nothing about a write through a table of the schema: read the row when you must know.
  void run(const QString& sql, const SqlValues& values = {}) { connection_.run(sql, values); }
  /// Runs one statement for many rows, prepared once.
  void runEach(const QString& sql, const QList<SqlValues>& rows) {
    Statement statement(connection_.handle(), sql);
    for (const SqlValues& values : rows) statement.run(values);
  }
};
