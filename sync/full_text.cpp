/*
 * Writes the SQL for a full-text index and does the work that its triggers leave for later. A row
 * of the index has the rowid of its storage row, which is how triggers and late indexing find it.
 * Rows with a long last column only get a note in ps_late_text, and indexOneLateText() works these
 * off one per call. Names go into the SQL unquoted, so they must be valid there as they stand.
 */
#include "sync/full_text.h"

#include <functional>

namespace {

QString joined(const QStringList& columns, const QString& separator,
               const std::function<QString(const QString&)>& text) {
  QStringList parts;
  for (const QString& column : columns) parts.append(text(column));
  return parts.join(separator);
}

// A function of the connection, not of SQLite: a connection that fires the triggers must have it.
QString searched(const QString& column) { return "search_text(" + column + ")"; }

}  // namespace

QStringList createFullTextSql(const FullTextIndex& index) {
  const QString table = index.table.name;
  const QString storage = storageName(index.table);
  const QString names = index.columns.join(", ");
  // IS NOT also notices a change from or to NULL, for which <> would give NULL and the trigger
  // wouldn't fire.
  const QString changed = joined(
      index.columns, " OR ", [](const QString& column) { return "NEW." + column + " IS NOT OLD." + column; });
  // Keeps %1 open for "NEW." in triggers and for nothing in plain statements. NULL counts as
  // length 0, and exactly 20,000 characters are still short.
  const QString isLongText = "ifnull(length(%1" + index.columns.last() + "), 0) > 20000";
  const QString isLong = isLongText.arg("NEW.");
  const QString whenInserted = index.longTextLater ? " WHEN NOT " + isLong : QString();
  // A long row that is shortened before it was indexed has no index row to update. Its note still
  // waits and brings it in. With longTextLater, updates that change no indexed column are skipped
  // even without onlyWhenChanged.
  const QString whenUpdated = index.longTextLater     ? " WHEN (" + changed + ") AND NOT " + isLong
                              : index.onlyWhenChanged ? " WHEN " + changed
                                                      : QString();
  QStringList result = {
      QStringLiteral("CREATE VIRTUAL TABLE fts_%1 USING fts5(id UNINDEXED, %2, tokenize='%3')")
          .arg(table, names, index.tokenizer),
      QStringLiteral("INSERT INTO fts_%1(rowid, id, %2) SELECT rowid, id, %3 FROM %4%5")
          .arg(table, names, joined(index.columns, ", ", searched), storage,
               index.longTextLater ? " WHERE NOT " + isLongText.arg("") : QString()),
      QStringLiteral("CREATE TRIGGER fts_insert_trigger_%1 AFTER INSERT ON %2%3 BEGIN "
                     "INSERT INTO fts_%1(rowid, id, %4) VALUES (NEW.rowid, NEW.id, %5); END")
          .arg(table, storage, whenInserted, names,
               joined(index.columns, ", ", [](const QString& column) { return searched("NEW." + column); })),
      QStringLiteral("CREATE TRIGGER fts_update_trigger_%1 AFTER UPDATE ON %2%3 BEGIN "
                     "UPDATE fts_%1 SET %4 WHERE rowid = NEW.rowid; END")
          .arg(table, storage, whenUpdated,
               joined(index.columns, ", ",
                      [](const QString& column) { return column + " = " + searched("NEW." + column); })),
      QStringLiteral("CREATE TRIGGER fts_delete_trigger_%1 AFTER DELETE ON %2 BEGIN "
                     "DELETE FROM fts_%1 WHERE rowid = OLD.rowid; END")
          .arg(table, storage)};
  if (!index.longTextLater) return result;
  // NOT EXISTS keeps it to one note a row. OR IGNORE wouldn't do inside a trigger, where SQLite
  // lets the conflict rule of the outer statement win, such as OR REPLACE.
  const QString note =
      QStringLiteral(
          " BEGIN INSERT INTO ps_late_text(source, row) SELECT '%1', NEW.rowid WHERE NOT EXISTS "
          "(SELECT 1 FROM ps_late_text WHERE source = '%1' AND row = NEW.rowid); END")
          .arg(table);
  return result << QStringLiteral("CREATE TRIGGER fts_late_insert_%1 AFTER INSERT ON %2 WHEN %3")
                           .arg(table, storage, isLong) +
                       note
                << QStringLiteral("CREATE TRIGGER fts_late_update_%1 AFTER UPDATE ON %2 WHEN (%3) AND %4")
                           .arg(table, storage, changed, isLong) +
                       note
                << QStringLiteral(
                       "INSERT OR IGNORE INTO ps_late_text(source, row) SELECT '%1', rowid FROM %2 WHERE %3")
                       .arg(table, storage, isLongText.arg(""));
}

// The triggers go first: one that outlived the table would make writes to the storage fail.
QStringList dropFullTextSql(const QString& table) {
  QStringList result;
  for (const char* trigger : {"fts_insert_trigger_", "fts_update_trigger_", "fts_delete_trigger_",
                              "fts_late_insert_", "fts_late_update_"})
    result.append("DROP TRIGGER IF EXISTS " + (trigger + table));
  return result << "DROP TABLE IF EXISTS fts_" + table;
}

bool indexOneLateText(Transaction& transaction) {
  const auto waiting =
      transaction.first("SELECT source, row FROM ps_late_text LIMIT 1", {},
                        [](const Row& row) { return std::pair(row.text(0), row.integer(1)); });
  if (!waiting) return false;
  const auto& [source, row] = *waiting;
  // The columns are asked of the index itself, so the source name in the note is enough. id is
  // taken out because it is copied as it is, not passed through search_text.
  QStringList columns = transaction.all("SELECT name FROM pragma_table_info(?)", {"fts_" + source},
                                        [](const Row& column) { return column.text(0); });
  columns.removeOne("id");
  // A row that was indexed with an earlier text would clash with the insert on its rowid.
  transaction.run("DELETE FROM fts_" + source + " WHERE rowid = ?", {row});
  // If the row was deleted meanwhile, this selects nothing and only the note goes away.
  transaction.run(
      QStringLiteral("INSERT INTO fts_%1(rowid, id, %2) SELECT rowid, id, %3 FROM %4 WHERE rowid = ?")
          .arg(source, columns.join(", "), joined(columns, ", ", searched), storageName({.name = source})),
      {row});
  // In the same transaction as the indexing, so a failure keeps the note for another try.
  transaction.run("DELETE FROM ps_late_text WHERE source = ? AND row = ?", {source, row});
  return true;
}

bool mergeFullText(Connection& writer, const QString& table, bool begins) {
  constexpr int kPages = 200;
  const QString index = "fts_" + table;
  if (!writer.number("SELECT count(*) FROM sqlite_master WHERE name = ?", {index})) return false;
  const int before = sqlite3_total_changes(writer.handle());
  // A negative number makes FTS5 start a merge of the whole index, a positive one carries on with
  // it. Either way about 200 pages are written at most, which keeps a single step short.
  writer.run(QStringLiteral("INSERT INTO %1(%1, rank) VALUES ('merge', ?)").arg(index),
             {begins ? -kPages : kPages});
  // The INSERT itself counts as one change, so only a difference of two or more means that
  // something was merged.
  return sqlite3_total_changes(writer.handle()) - before > 1;
}
