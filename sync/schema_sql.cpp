#include "sync/schema_sql.h"

#include <algorithm>
#include <functional>

#include "core/wire/row_sync.h"

namespace {

QString joined(const QList<Column>& columns, const QString& separator,
               const std::function<QString(const Column&)>& text) {
  QStringList parts;
  for (const Column& column : columns) parts.append(text(column));
  return parts.join(separator);
}

QString typeName(ColumnType type) {
  return type == ColumnType::Text ? "TEXT" : type == ColumnType::Integer ? "INTEGER" : "REAL";
}

QString name(const Column& column) { return column.name; }

QString jsonObject(const Table& table, const std::function<QString(const Column&)>& value) {
  return "json_object(" +
         joined(table.columns, ", ",
                [&](const Column& column) { return "'" + column.name + "', " + value(column); }) +
         ")";
}

/// Queues one write. `data` may read the storage row named in `from`: typed as declared, and JSON made by SQL
/// stays a text.
QString queueSql(const Table& table, const QString& operation, const QString& id, const QString& data,
                 const QString& from) {
  return QStringLiteral(
             " INSERT INTO ps_crud(tx_id, data) SELECT (SELECT number FROM ps_tx), "
             "json_object('op', '%1', 'type', '%2', 'id', %3%4)%5;")
      .arg(operation, table.name, id, data.isEmpty() ? QString() : ", 'data', " + data, from);
}

}  // namespace

bool holdsAttachments(const Table& table) {
  return std::ranges::any_of(table.columns, [](const Column& column) { return column.name == u"local_uri"; });
}

QList<Column> storedColumns(const Table& table) {
  return table.kind == TableKind::Synced ? table.columns + QList<Column>{{kEditTimes}} : table.columns;
}

QStringList ownTablesSql() {
  return {
      "CREATE TABLE ps_crud(id INTEGER PRIMARY KEY AUTOINCREMENT, tx_id INTEGER NOT NULL, data TEXT NOT "
      "NULL)",
      "CREATE INDEX ps_crud__row ON ps_crud(json_extract(data, '$.type'), json_extract(data, '$.id'))",
      "CREATE INDEX ps_crud__transaction ON ps_crud(tx_id)",
      "CREATE TABLE ps_tx(one INTEGER PRIMARY KEY CHECK (one = 1), number INTEGER NOT NULL)",
      "INSERT INTO ps_tx VALUES (1, 0)",
      "CREATE TABLE ps_sync(one INTEGER PRIMARY KEY CHECK (one = 1), epoch TEXT, cursor INTEGER NOT NULL, "
      "last_synced TEXT)",
      "INSERT INTO ps_sync VALUES (1, NULL, 0, NULL)",
      // Rows whose long text still waits for the full-text index. WITHOUT ROWID would hide them from the
      // update hook.
      "CREATE TABLE ps_late_text(source TEXT, row INTEGER, PRIMARY KEY (source, row))",
  };
}

QStringList laterTablesSql() {
  return {
      // Uploaded writes of which the back end hasn't told yet what became of them, as ps_crud had them.
      "CREATE TABLE IF NOT EXISTS ps_sent(id INTEGER PRIMARY KEY, tx_id INTEGER NOT NULL, data TEXT NOT "
      "NULL)",
      "CREATE INDEX IF NOT EXISTS ps_sent__row ON ps_sent(json_extract(data, '$.type'), json_extract(data, "
      "'$.id'))",
      // The files for which transactions of ps_crud wait.
      "CREATE TABLE IF NOT EXISTS ps_awaited(tx_id INTEGER, file TEXT)",
      // Rows from before the back end began another history, until that one has told of them.
      "CREATE TABLE IF NOT EXISTS ps_former(type TEXT, id TEXT, PRIMARY KEY (type, id)) WITHOUT ROWID",
      // Rows that were deleted for good.
      "CREATE TABLE IF NOT EXISTS ps_deleted(type TEXT, id TEXT, PRIMARY KEY (type, id)) WITHOUT ROWID",
      // How often the back end has got files, as it told last.
      "CREATE TABLE IF NOT EXISTS ps_files(one INTEGER PRIMARY KEY CHECK (one = 1), number INTEGER NOT NULL)",
      "INSERT OR IGNORE INTO ps_files VALUES (1, 0)",
      // Whose edits are made from now on. Another name with each start: the database may have been copied to
      // another computer.
      "CREATE TABLE IF NOT EXISTS ps_run(one INTEGER PRIMARY KEY CHECK (one = 1), name TEXT NOT NULL)",
      "INSERT OR REPLACE INTO ps_run VALUES (1, lower(hex(randomblob(6))))",
      // Milliseconds that this computer's clock is behind the back end's.
      "CREATE TABLE IF NOT EXISTS ps_clock(one INTEGER PRIMARY KEY CHECK (one = 1), behind INTEGER NOT NULL)",
      "INSERT OR IGNORE INTO ps_clock VALUES (1, 0)",
  };
}

QStringList storageSql(const Table& table) {
  return {"CREATE TABLE " + storageName(table) + "(row INTEGER PRIMARY KEY, id TEXT NOT NULL UNIQUE, " +
          joined(storedColumns(table), ", ",
                 [](const Column& column) { return column.name + " " + typeName(column.type); }) +
          ")"};
}

QString addColumnSql(const Table& table, const Column& column) {
  return QStringLiteral("ALTER TABLE %1 ADD COLUMN %2 %3")
      .arg(storageName(table), column.name, typeName(column.type));
}

QStringList indexSql(const Table& table) {
  QStringList result;
  for (const TableIndex& index : table.indexes)
    result.append(QStringLiteral("CREATE INDEX %1__%2 ON %1(%3)")
                      .arg(storageName(table), index.name, index.columns.join(", ")));
  return result;
}

QStringList viewSql(const Table& table) {
  const QString storage = storageName(table);
  const QString view = table.name;
  const QString names = joined(table.columns, ", ", name);
  QStringList result = {"CREATE VIEW " + view + " AS SELECT id, " + joined(storedColumns(table), ", ", name) +
                        " FROM " + storage};

  QString insert = "CREATE TRIGGER ps_insert_" + view + " INSTEAD OF INSERT ON " + view + " BEGIN";
  if (table.kind == TableKind::InsertOnly) {
    insert +=
        queueSql(table, "PUT", "NEW.id",
                 jsonObject(table,
                            [](const Column& column) {
                              return column.type == ColumnType::Text
                                         ? "NEW." + column.name + " || ''"
                                         : "CAST(NEW." + column.name + " AS " + typeName(column.type) + ")";
                            }),
                 "");
    return result << insert + " END";
  }
  // A plain INSERT: "OR REPLACE" and "OR IGNORE" of the outer statement act here.
  insert += QStringLiteral(" INSERT INTO %1(id, %2) VALUES (NEW.id, %3);")
                .arg(storage, names,
                     joined(table.columns, ", ", [](const Column& column) { return "NEW." + column.name; }));
  if (table.kind == TableKind::Synced)  // an ignored row is not uploaded
    insert += queueSql(table, "PUT", "id", jsonObject(table, name),
                       " FROM " + storage + " WHERE id = NEW.id AND changes() > 0");
  result.append(insert + " END");

  QString update = QStringLiteral(
                       "CREATE TRIGGER ps_update_%1 INSTEAD OF UPDATE ON %1 BEGIN "
                       "SELECT RAISE(ABORT, 'id is fixed') WHERE NEW.id IS NOT OLD.id; UPDATE %2 SET %3 "
                       "WHERE id = OLD.id;")
                       .arg(view, storage, joined(table.columns, ", ", [](const Column& column) {
                              return column.name + " = NEW." + column.name;
                            }));
  if (table.kind == TableKind::Synced)
    update +=
        queueSql(table, "PATCH", "OLD.id", "json(changed)",
                 " FROM (SELECT json_group_object(k, v) AS changed FROM (" +
                     joined(table.columns, " UNION ALL ",
                            [&](const Column& column) {
                              return QStringLiteral(
                                         "SELECT '%1' AS k, %1 AS v FROM %2 WHERE id = OLD.id AND %1 IS "
                                         "NOT OLD.%1")
                                  .arg(column.name, storage);
                            }) +
                     ")) WHERE changed <> '{}'");
  result.append(update + " END");

  QString remove =
      QStringLiteral(
          "CREATE TRIGGER ps_delete_%1 INSTEAD OF DELETE ON %1 BEGIN DELETE FROM %2 WHERE id = OLD.id;")
          .arg(view, storage);
  if (table.kind == TableKind::Synced) remove += queueSql(table, "DELETE", "OLD.id", "", "");
  return result << remove + " END";
}

QString queueRowSql(const Table& table) {
  const QString storage = storageName(table);
  return queueSql(table, "PUT", "id",
                  QStringLiteral("json_set(%1, '$.%2', json(%2))").arg(jsonObject(table, name), kEditTimes),
                  " FROM " + storage + " WHERE id = ?");
}

QString queueDeletionSql(const Table& table) { return queueSql(table, "DELETE", "?", "", ""); }
