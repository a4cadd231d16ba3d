#pragma once

#include <sqlite3.h>

#include <QByteArrayView>
#include <QString>
#include <bit>
#include <cstring>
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

  QString text(int column) const { return QString::fromUtf8(rawText(column)); }
  qint64 integer(int column) const { return sqlite3_column_int64(statement_, column); }
  double real(int column) const { return sqlite3_column_double(statement_, column); }
  bool boolean(int column) const { return integer(column) != 0; }
  bool isNull(int column) const { return sqlite3_column_type(statement_, column) == SQLITE_NULL; }
  std::optional<QString> optionalText(int column) const {
    return isNull(column) ? std::nullopt : std::optional(text(column));
  }
  std::optional<qint64> optionalInteger(int column) const {
    return isNull(column) ? std::nullopt : std::optional(integer(column));
  }
  std::optional<double> optionalReal(int column) const {
    return isNull(column) ? std::nullopt : std::optional(real(column));
  }

  /// The bytes in UTF-8, valid as long as the row. Read as a blob, since SQLite copies a text to end it with
  /// a zero.
  QByteArrayView rawText(int column) const {
    const auto* utf8 = static_cast<const char*>(sqlite3_column_blob(statement_, column));
    return {utf8, utf8 ? sqlite3_column_bytes(statement_, column) : 0};
  }
  /// Of every column's value: equal for equal rows.
  quint64 hash() const {
    quint64 result = 0;
    const auto mix = [&](quint64 value) {
      result = (result ^ value) * 0x9E3779B97F4A7C15u;
      result ^= result >> 32;
    };
    for (int i = 0, count = sqlite3_column_count(statement_); i < count; i++) {
      const int type = sqlite3_column_type(statement_, i);
      if (type == SQLITE_INTEGER) {
        mix(quint64(integer(i)));
      } else if (type == SQLITE_FLOAT) {  // not as a text: that takes longer than all the rest
        mix(std::bit_cast<quint64>(real(i)));
      } else if (type != SQLITE_NULL) {
        const QByteArrayView bytes = rawText(i);
        qsizetype at = 0;
        for (quint64 part; at + 8 <= bytes.size(); at += 8) {
          memcpy(&part, bytes.data() + at, 8);
          mix(part);
        }
        quint64 rest = 0;
        if (at < bytes.size()) memcpy(&rest, bytes.data() + at, size_t(bytes.size() - at));
        mix(rest);
        mix(quint64(bytes.size()));
      }
      mix(quint64(type));
    }
    return result;
  }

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
  sqlite3_stmt* statement_;
  mutable std::vector<std::string_view> names_;
};
