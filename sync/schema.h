#pragma once

#include <QList>
#include <QString>
#include <QStringList>

/// What becomes of a table's rows.
enum class TableKind {
  Synced,      ///< Comes from the back end; what is written here is queued for upload.
  LocalOnly,   ///< Stays on this computer.
  InsertOnly,  ///< An insert is only queued for upload; the table itself stays empty.
};

enum class ColumnType { Text, Integer, Real };

struct Column {
  QString name;
  ColumnType type = ColumnType::Text;
};

struct TableIndex {
  QString name;
  QStringList columns;
};

/// A table as the application sees it: a view with a text `id` and these columns.
/// Declare long texts last: a query that doesn't ask for them then never reads them from the disk.
struct Table {
  QString name;
  TableKind kind = TableKind::Synced;
  QList<Column> columns;
  QList<TableIndex> indexes;
};

using Schema = QList<Table>;

/// The table that holds the rows behind the view. Full-text triggers are attached to it.
inline QString storageName(const Table& table) {
  return (table.kind == TableKind::LocalOnly ? QStringLiteral("ps_data_local__")
                                             : QStringLiteral("ps_data__")) +
         table.name;
}

/// The columns of every attachment queue's table.
inline QList<Column> attachmentColumns() {
  return {{"filename"},
          {"local_uri"},
          {"timestamp", ColumnType::Integer},
          {"size", ColumnType::Integer},
          {"media_type"},
          {"state", ColumnType::Integer},
          {"has_synced", ColumnType::Integer},
          {"meta_data"}};
}
