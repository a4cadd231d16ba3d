#pragma once

#include "sync/database.h"

/// An empty text is stored as no value.
inline SqlValue orNull(const QString& text) { return text.isEmpty() ? SqlValue() : SqlValue(text); }

/// The columns that one edit of a row changes. It names no other: what a caller knows of them may be out of
/// date. The row's time goes along, later than the one before whatever clocks say: by it the newest version
/// is found.
class Assignments {
 public:
  Assignments& set(const char* column, SqlValue value) {
    columns_ << QLatin1String(column) + " = ?";
    values_ << std::move(value);
    return *this;
  }
  bool isEmpty() const { return columns_.isEmpty(); }

  /// The statement for one row of this table, and its values for the row with this id. What is no edit, since
  /// nobody made it, leaves the row's time as it is.
  QString sql(const QString& table, bool isEdit = true) const {
    const bool isRecording = table == u"recordings" || table == u"orvos";
    const QString time = isRecording ? QStringLiteral("last_modified") : QStringLiteral("updated_at");
    return QStringLiteral("UPDATE %1 SET %2%3 WHERE id = ?")
        .arg(table, columns_.join(", "), isEdit ? ", " + time + " = later_than(" + time + ")" : QString());
  }
  SqlValues values(const QString& id) const { return SqlValues(values_) << id; }

 private:
  QStringList columns_;
  SqlValues values_;
};
