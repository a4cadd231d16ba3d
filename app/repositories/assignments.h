#pragma once

#include "sync/database.h"

/// An empty text is stored as no value.
inline SqlValue orNull(const QString& text) { return text.isEmpty() ? SqlValue() : SqlValue(text); }

/// The columns that one update changes. It names no other: what a caller knows of them may be out of date.
class Assignments {
 public:
  void set(const char* column, SqlValue value) {
    columns_ << QLatin1String(column) + " = ?";
    values_ << std::move(value);
  }
  bool isEmpty() const { return columns_.isEmpty(); }

  /// The statement for one row of this table, and its values for the row with this id.
  QString sql(const QString& table) const {
    return "UPDATE " + table + " SET " + columns_.join(", ") + " WHERE id = ?";
  }
  SqlValues values(const QString& id) const { return SqlValues(values_) << id; }

 private:
  QStringList columns_;
  SqlValues values_;
};
