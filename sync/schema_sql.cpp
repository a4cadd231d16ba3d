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

/// What an update of a row makes of the times of its edits. Unknown ones stay unknown.
QString laterEditTimes(const Table& table) {
  const QString edited = joined(table.columns, " UNION ALL ", [](const Column& column) {
    return QStringLiteral("SELECT '%1' AS k WHERE NEW.%2 IS NOT OLD.%2")
        .arg(QString::fromStdString(editedAt(column.name.toStdString())), column.name);
  });
  return QStringLiteral(
             "CASE WHEN NEW.%1 IS OLD.%1 THEN %2 ELSE json_patch(%2, (SELECT json_group_object(k, NEW.%1) "
             "FROM (SELECT DISTINCT k FROM (%3)))) END")
      .arg(changeTime(table), kEditTimes, edited);
}

}  // namespace

bool holdsAttachments(const Table& table) {
  return std::ranges::any_of(table.columns, [](const Column& column) { return column.name == u"local_uri"; });
}

QString changeTime(const Table& table) {
  for (const Column& column : table.columns)
    if (column.name == u"last_modified" || column.name == u"updated_at") return column.name;
  return {};
}

QList<Column> storedColumns(const Table& table) {
  const bool hasTimes = table.kind == TableKind::Synced && !changeTime(table).isEmpty();
  return hasTimes ? table.columns + QList<Column>{{kEditTimes}} : table.columns;
}

QStringList ownTablesSql() {
  return {
      "CREATE TABLE ps_crud(id INTEGER PRIMARY KEY AUTOINCREMENT, tx_id INTEGER NOT NULL, data TEXT NOT "
      "NULL)",
      "CREATE INDEX ps_crud__row ON ps_crud(json_extract(data, '$.type'), json_extract(data, '$.id'))",
      "CREATE INDEX ps_crud__transaction ON ps_crud(tx_id)",
      "CREATE TABLE ps_tx(one INTEGER PRIMARY KEY CHECK (one = 1), number INTEGER NOT NULL)",
      "INSERT INTO ps_tx VALUES (1, 0)",
      // Uploaded rows of which the back end hasn't told yet what became of them.
      "CREATE TABLE ps_unsettled(type TEXT, id TEXT, upto INTEGER, PRIMARY KEY (type, id)) WITHOUT ROWID",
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
      // Rows from before the back end began another history, until that one has told of them.
      "CREATE TABLE IF NOT EXISTS ps_former(type TEXT, id TEXT, PRIMARY KEY (type, id)) WITHOUT ROWID",
      // How often the back end has got files, as it told last.
      "CREATE TABLE IF NOT EXISTS ps_files(one INTEGER PRIMARY KEY CHECK (one = 1), number INTEGER NOT NULL)",
      "INSERT OR IGNORE INTO ps_files VALUES (1, 0)",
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

  QString update =
      QStringLiteral(
          "CREATE TRIGGER ps_update_%1 INSTEAD OF UPDATE ON %1 BEGIN "
          "SELECT RAISE(ABORT, 'id is fixed') WHERE NEW.id IS NOT OLD.id; UPDATE %2 SET %3 "
          "WHERE id = OLD.id;")
          .arg(view, storage, joined(storedColumns(table), ", ", [&](const Column& column) {
                 return column.name + " = " +
                        (column.name == kEditTimes ? laterEditTimes(table) : "NEW." + column.name);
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
  QString row = jsonObject(table, name);
  if (!changeTime(table).isEmpty())
    row = QStringLiteral("json_set(%1, '$.%2', json(%2))").arg(row, kEditTimes);
  return queueSql(table, "PUT", "id", row, " FROM " + storageName(table) + " WHERE id = ?");
}
