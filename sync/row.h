#pragma once

#include <sqlite3.h>

#include <QString>
#include <optional>
#include <stdexcept>
#include <string>
#include <string_view>
#include <vector>

/// One row of a result, valid only inside the function that it is handed to. A column is named, or counted
/// from 0 (faster, for lists of thousands). NULL reads as an empty text, 0 or false unless asked for as
/// optional. A name that the query doesn't have throws.
class Row {
 public:
  explicit Row(sqlite3_stmt* statement) : statement_(statement) {}

  QString text(int column) const {
    const auto* utf8 = reinterpret_cast<const char*>(sqlite3_column_text(statement_, column));
    return utf8 ? QString::fromUtf8(utf8, sqlite3_column_bytes(statement_, column)) : QString();
  }
  qint64 integer(int column) const { return sqlite3_column_int64(statement_, column); }
  double real(int column) const { return sqlite3_column_double(statement_, column); }
  bool boolean(int column) const { return integer(column) != 0; }
  bool isNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
  std::optional<QString> optionalText(int column) const { return ifPresent(column, text(column)); }
  std::optional<qint64> optionalInteger(int column) const { return ifPresent(column, integer(column)); }
  std::optional<double> optionalReal(int column) const { return ifPresent(column, real(column)); }

  QString text(const char* name) const { return text(column(name)); }
  qint64 integer(const char* name) const { return integer(column(name)); }
  double real(const char* name) const { return real(column(name)); }
  bool boolean(const char* name) const { return boolean(column(name)); }
  bool isNull(const char* name) const { return isNull(column(name)); }
  std::optional<QString> optionalText(const char* name) const { return optionalText(column(name)); }
  std::optional<qint64> optionalInteger(const char* name) const { return optionalInteger(column(name)); }
  std::optional<double> optionalReal(const char* name) const { return optionalReal(column(name)); }

  int columnCount() const { return sqlite3_column_count(statement_); }
  int column(std::string_view name) const {
    const int found = findColumn(name);
    if (found < 0) throw std::logic_error("the query has no column " + std::string(name));
    return found;
  }
  /// -1 when the query has no such column.
  int findColumn(std::string_view name) const {
    if (names_.empty())
      for (int i = 0; i < sqlite3_column_count(statement_); i++)
        names_.emplace_back(sqlite3_column_name(statement_, i));
    for (size_t i = 0; i < names_.size(); i++)
      if (names_[i] == name) return int(i);
    return -1;
  }

 private:
  template <class T>
  std::optional<T> ifPresent(int column, T value) const {
    return isNull(column) ? std::nullopt : std::optional<T>(std::move(value));
  }

  sqlite3_stmt* statement_;
  mutable std::vector<std::string_view> names_;
};
