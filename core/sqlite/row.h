#pragma once

#include <sqlite3.h>

#include <QByteArrayView>
#include <QString>
#include <optional>
#include <string_view>
#include <vector>

/// One row of a result, valid only inside the function that it is handed to. A column is named, or counted
/// from 0 (faster, for lists of thousands). NULL reads as an empty text, 0 or false unless asked for as
/// optional. A name that the query doesn't have throws.
class Row {
 public:
  explicit Row(sqlite3_stmt* statement) : statement_(statement) {}

  QString text(int column) const { return QString::fromUtf8(rawText(column)); }
  qint64 integer(int column) const { return sqlite3_column_int64(statement_, column); }
  double real(int column) const { return sqlite3_column_double(statement_, column); }
  bool boolean(int column) const { return integer(column) != 0; }
  bool isNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
  std::optional<QString> optionalText(int column) const {
    sqlite3_value* value = valueOf(column);
    if (sqlite3_value_type(value) == SQLITE_NULL) return std::nullopt;
    return QString::fromUtf8(bytesOf(value));
  }
  std::optional<qint64> optionalInteger(int column) const {
    return isNull(column) ? std::nullopt : std::optional(integer(column));
  }
  std::optional<double> optionalReal(int column) const {
    return isNull(column) ? std::nullopt : std::optional(real(column));
  }

  /// The bytes in UTF-8, valid as long as the row.
  QByteArrayView rawText(int column) const { return bytesOf(valueOf(column)); }
  /// Of every column's value: equal for equal rows.
  quint64 hash() const;

  QString text(const char* name) const { return text(column(name)); }
  qint64 integer(const char* name) const { return integer(column(name)); }
  double real(const char* name) const { return real(column(name)); }
  bool boolean(const char* name) const { return boolean(column(name)); }
  bool isNull(const char* name) const { return isNull(column(name)); }
  std::optional<QString> optionalText(const char* name) const { return optionalText(column(name)); }
  std::optional<qint64> optionalInteger(const char* name) const { return optionalInteger(column(name)); }
  std::optional<double> optionalReal(const char* name) const { return optionalReal(column(name)); }

  int columnCount() const { return sqlite3_column_count(statement_); }
  int column(std::string_view name) const;
  /// -1 when the query has no such column.
  int findColumn(std::string_view name) const;

 private:
  /// Looked up once for all that is asked of it. Sound, since a connection has one thread at a time and no
  /// lock.
  sqlite3_value* valueOf(int column) const { return sqlite3_column_value(statement_, column); }
  /// Read as a blob, since SQLite copies a text to end it with a zero.
  static QByteArrayView bytesOf(sqlite3_value* value) {
    const auto* utf8 = static_cast<const char*>(sqlite3_value_blob(value));
    return {utf8, utf8 ? sqlite3_value_bytes(value) : 0};
  }

  sqlite3_stmt* statement_;
  mutable std::vector<std::string_view> names_;
};
