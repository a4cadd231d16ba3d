#include "sync/row_store.h"

#include <QHash>
#include <algorithm>
#include <map>

#include "sync/attachment.h"
#include "sync/schema_sql.h"

namespace {

constexpr int kSettlePerQuestion = 500;
constexpr auto kType = "json_extract(data, '$.type')";
constexpr auto kId = "json_extract(data, '$.id')";

/// The condition that a queue's write is of this row. "+" takes a column's type away, with which the
/// comparison couldn't use the queue's index.
QString isOf(const QString& type, const QString& id) {
  return QStringLiteral("%1 = +%2 AND %3 = +%4").arg(kType, type, kId, id);
}
/// The condition that writes of a row wait for their upload.
QString isQueued(const QString& type, const QString& id) {
  return "EXISTS (SELECT 1 FROM ps_crud WHERE " + isOf(type, id) + ")";
}

/// As the declared type: the back end may send a number where the column is a text.
SqlValue columnValue(const Json& value, ColumnType type) {
  if (value.is_null()) return {};
  if (type == ColumnType::Text)
    return value.is_string() ? QByteArray::fromStdString(value.get_ref<const std::string&>())
                             : QByteArray::fromStdString(value.dump());
  if (value.is_boolean()) return int(value.get<bool>());
  if (value.is_number()) {
    if (type == ColumnType::Real) return value.get<double>();
    return value.get<qint64>();
  }
  return {};
}

/// Writes the rows of one table, unless nothing of them differs.
class RowWriter {
 public:
  RowWriter(Transaction& transaction, const Table& table)
      : transaction_(transaction),
        table_(table),
        columns_(storedColumns(table)),
        upsert_(transaction.prepare(upsertSql(table))) {}

  void write(const SyncedRow& row) {
    if (!row.data.is_null()) return upsert_->run(valuesOf(row));
    transaction_.run("DELETE FROM " + storageName(table_) + " WHERE id = ?", {row.key.id});
    transaction_.run("INSERT OR IGNORE INTO ps_deleted VALUES (?, ?)", {row.key.table, row.key.id});
  }

  /// Whether the row is here just like that.
  bool holds(const SyncedRow& row) {
    const QString here = "SELECT EXISTS (SELECT 1 FROM " + storageName(table_) + " WHERE id = ?";
    if (row.data.is_null()) return !transaction_.number(here + ")", {row.key.id});
    QStringList names;
    for (const Column& column : columns_) names.append(column.name);
    return transaction_.number(QStringLiteral("%1 AND (%2) IS (?%3))")
                                   .arg(here, names.join(", "), QString(", ?").repeated(names.size() - 1)),
                               valuesOf(row));
  }

 private:
  SqlValues valuesOf(const SyncedRow& row) const {
    SqlValues values = {row.key.id};
    for (const Column& column : columns_) {
      const auto found = row.data.find(column.name.toStdString());
      if (column.name == kEditTimes)
        values.append(toJsonText(editTimesOf(row.data)));
      else
        values.append(found == row.data.end() ? SqlValue() : columnValue(*found, column.type));
    }
    return values;
  }

  static QString upsertSql(const Table& table) {
    QStringList names, sent, changes;
    for (const Column& column : storedColumns(table)) {
      names.append(column.name);
      sent.append("excluded." + column.name);
      changes.append(column.name + " = excluded." + column.name);
    }
    return QStringLiteral(
               "INSERT INTO %1(id, %2) VALUES (?%3) ON CONFLICT(id) DO UPDATE SET %4 WHERE (%2) IS NOT (%5)")
        .arg(storageName(table), names.join(", "), QString(", ?").repeated(names.size()), changes.join(", "),
             sent.join(", "));
  }

  Transaction& transaction_;
  const Table& table_;
  const QList<Column> columns_;
  std::unique_ptr<Statement> upsert_;
};

/// The back end may have lost what was uploaded shortly before it ended. What it still has changes nothing.
void sendAgain(Transaction& transaction) {
  transaction.run("INSERT INTO ps_crud SELECT * FROM ps_sent");
  transaction.run("DELETE FROM ps_sent");
}

/// Every row that is here may be unknown there, and so may every deletion.
void startNewHistory(Transaction& transaction, const Schema& schema, const QString& epoch) {
  sendAgain(transaction);
  transaction.run("INSERT OR IGNORE INTO ps_former SELECT type, id FROM ps_deleted");
  for (const Table& table : schema) {
    const QString storage = storageName(table);
    if (table.kind == TableKind::Synced)
      transaction.run("INSERT OR IGNORE INTO ps_former SELECT ?, id FROM " + storage, {table.name});
    else if (holdsAttachments(table))
      transaction.run(
          "UPDATE " + storage +
              " SET state = ?, has_synced = 0, timestamp = ifnull(timestamp, 0) + 1 WHERE state = "
              "? AND local_uri IS NOT NULL",
          {int(AttachmentState::QueuedForUpload), int(AttachmentState::Synced)});
  }
  transaction.run("UPDATE ps_sync SET epoch = ?, cursor = 0", {epoch});
}

/// Queues some of the rows that the new history lacks or has otherwise. Returns whether there are others.
bool uploadFormerRows(Transaction& transaction, const std::map<QString, const Table*>& tables) {
  constexpr int kAtOnce = 50;  // An upload reads them all, with their transcripts.
  const auto rows = transaction.all("SELECT type, id FROM ps_former LIMIT ?", {kAtOnce},
                                    [](const Row& row) { return RowKey{row.text(0), row.text(1)}; });
  if (rows.isEmpty()) return false;
  transaction.run("UPDATE ps_tx SET number = number + 1");
  for (const RowKey& row : rows) {
    if (const auto table = tables.find(row.table); table != tables.end()) {
      transaction.run(queueRowSql(*table->second), {row.id});
      if (!transaction.number("SELECT changes()"))
        transaction.run(queueDeletionSql(*table->second), {row.id});
    }
    transaction.run("DELETE FROM ps_former WHERE type = ? AND id = ?", {row.table, row.id});
  }
  return rows.size() == kAtOnce;
}

}  // namespace

SyncQuestion nextQuestion(Reader& reader) {
  SyncQuestion question;
  reader.each("SELECT epoch, cursor FROM ps_sync", {}, [&](const Row& row) {
    question.request.epoch = row.text(0);
    question.request.after = row.integer(1);
  });
  question.request.files = reader.number("SELECT number FROM ps_files");
  reader.each(QStringLiteral(
                  "SELECT type, row, upto FROM (SELECT %1 AS type, %2 AS row, max(id) AS upto FROM ps_sent "
                  "GROUP BY 1, 2) AS sent WHERE NOT %3 LIMIT ?")
                  .arg(kType, kId, isQueued("sent.type", "sent.row")),
              {kSettlePerQuestion}, [&](const Row& row) {
                question.request.settle.append({row.text(0), row.text(1)});
                question.settleUpTo.append(row.integer(2));
              });
  return question;
}

bool applyAnswer(Transaction& transaction, const Schema& schema, const SyncQuestion& question,
                 const SyncAnswer& answer) {
  const SyncRequest& request = question.request;
  if (request.files != answer.files) transaction.run("UPDATE ps_files SET number = ?", {answer.files});
  // Restored from a backup, it is the same one at an earlier time.
  if (!request.epoch.isEmpty() && (answer.epoch != request.epoch || answer.next < request.after)) {
    startNewHistory(transaction, schema, answer.epoch);
    return true;
  }
  if (request.after < answer.start) sendAgain(transaction);
  std::map<QString, const Table*> tables;
  for (const Table& table : schema)
    if (table.kind == TableKind::Synced) tables[table.name] = &table;

  QHash<std::pair<QString, QString>, qint64> asked;
  for (qsizetype i = 0; i < question.settleUpTo.size(); i++)
    asked[{question.request.settle[i].table, question.request.settle[i].id}] = question.settleUpTo[i];

  const auto queued = transaction.prepare("SELECT " + isQueued("?", "?"));
  const auto sent = transaction.prepare("SELECT max(id) FROM ps_sent WHERE " + isOf("?", "?"));
  const auto settle = transaction.prepare("DELETE FROM ps_sent WHERE " + isOf("?", "?"));
  const auto number = [](Statement& statement, const SqlValues& values) {
    qint64 result = 0;
    statement.each(values, [&](const Row& row) { result = row.integer(0); });
    return result;
  };
  const auto former = transaction.prepare("SELECT 1 FROM ps_former WHERE type = ? AND id = ?");
  const bool hasFormer = transaction.number("SELECT EXISTS (SELECT 1 FROM ps_former)");
  std::map<QString, RowWriter> writers;
  for (const SyncedRow& row : answer.rows) {
    const auto table = tables.find(row.key.table);
    if (table == tables.end()) continue;
    const SqlValues key = {row.key.table, row.key.id};
    RowWriter& writer = writers.try_emplace(row.key.table, transaction, *table->second).first->second;
    // What differs goes there, and comes back as the back end has merged it.
    if (hasFormer && number(*former, key)) {
      if (!writer.holds(row)) continue;
      transaction.run("DELETE FROM ps_former WHERE type = ? AND id = ?", key);
    }
    if (number(*queued, key)) continue;
    if (const qint64 upTo = number(*sent, key)) {
      if (asked.value({row.key.table, row.key.id}) != upTo) continue;  // written again since we asked
      settle->run(key);
    }
    writer.write(row);
  }
  transaction.run(
      "UPDATE ps_sync SET epoch = ?, cursor = ?, last_synced = CASE WHEN ? THEN last_synced ELSE "
      "strftime('%Y-%m-%dT%H:%M:%fZ') END",
      {answer.epoch, answer.next, answer.more});
  return answer.more || (hasFormer && uploadFormerRows(transaction, tables));
}

void completeUpload(Transaction& transaction, const Schema& schema, qint64 number) {
  QStringList synced;
  for (const Table& table : schema)
    if (table.kind == TableKind::Synced) synced.append("'" + table.name + "'");
  transaction.run(QStringLiteral("INSERT INTO ps_sent SELECT * FROM ps_crud WHERE tx_id = ? AND +%1 IN (%2)")
                      .arg(kType, synced.join(", ")),
                  {number});
  // Nobody asks any more what a deleted row said.
  transaction.run(
      QStringLiteral("DELETE FROM ps_sent WHERE %1 <> 'DELETE' AND (%2, %3) IN (SELECT %2, %3 FROM ps_sent "
                     "WHERE %1 = 'DELETE')")
          .arg("json_extract(data, '$.op')", kType, kId));
  for (const char* table : {"ps_crud", "ps_awaited"})
    transaction.run(QStringLiteral("DELETE FROM %1 WHERE tx_id = ?").arg(table), {number});
}

void clearAccount(Transaction& transaction, const Schema& schema) {
  // Emptying a full-text table row by row takes minutes: it and its triggers are dropped and made again.
  const QString own =
      "FROM sqlite_master WHERE name LIKE 'fts\\_%' ESCAPE '\\' AND (type = 'trigger' OR sql LIKE "
      "'CREATE VIRTUAL TABLE%') ORDER BY type = 'trigger'";
  struct Entry {
    QString kind, name, sql;
  };
  const QList<Entry> fullText = transaction.all("SELECT type, name, sql " + own, {}, [](const Row& row) {
    return Entry{row.text(0), row.text(1), row.text(2)};
  });
  for (auto entry = fullText.rbegin(); entry != fullText.rend(); ++entry)
    transaction.run("DROP " + entry->kind + " " + entry->name);
  for (const Table& table : schema) transaction.run("DELETE FROM " + storageName(table));
  for (const char* table : {"ps_crud", "ps_sent", "ps_awaited", "ps_late_text", "ps_former", "ps_deleted"})
    transaction.run(QStringLiteral("DELETE FROM %1").arg(table));
  transaction.run("UPDATE ps_sync SET epoch = NULL, cursor = 0, last_synced = NULL");
  for (const Entry& entry : fullText) transaction.run(entry.sql);
}
