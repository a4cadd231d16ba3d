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

/// The condition that writes of a row wait for their upload. "+" takes a column's type away, with which the
/// comparison couldn't use the queue's index.
QString isQueued(const QString& type, const QString& id) {
  return QStringLiteral("EXISTS (SELECT 1 FROM ps_crud WHERE %1 = +%2 AND %3 = +%4)")
      .arg(kType, type, kId, id);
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
      : columns_(storedColumns(table)),
        upsert_(transaction.prepare(upsertSql(table))),
        remove_(transaction.prepare("DELETE FROM " + storageName(table) + " WHERE id = ?")) {}

  void write(const SyncedRow& row) {
    if (row.data.is_null()) return remove_->run({row.key.id});
    SqlValues values = {row.key.id};
    for (const Column& column : columns_) {
      const auto found = row.data.find(column.name.toStdString());
      if (column.name == kEditTimes)
        values.append(toJsonText(editTimesOf(row.data)));
      else
        values.append(found == row.data.end() ? SqlValue() : columnValue(*found, column.type));
    }
    upsert_->run(values);
  }

 private:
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

  QList<Column> columns_;
  std::unique_ptr<Statement> upsert_;
  std::unique_ptr<Statement> remove_;
};

/// Every row that is here may be unknown there, also one that was uploaded a moment ago.
void startNewHistory(Transaction& transaction, const Schema& schema, const QString& epoch) {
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
  transaction.run("DELETE FROM ps_unsettled");
  transaction.run("UPDATE ps_sync SET epoch = ?, cursor = 0", {epoch});
}

/// Whether the row is from the former history, and the present one lacks it or an edit of it.
/// Otherwise it's like any other from now on. `isAsked`: a missing one may never have been there.
bool isAhead(Transaction& transaction, const Table& table, const SyncedRow& row, bool isAsked) {
  const SqlValues key = {row.key.table, row.key.id};
  if (!transaction.number("SELECT EXISTS (SELECT 1 FROM ps_former WHERE type = ? AND id = ?)", key))
    return false;
  if (row.data.is_null()) {
    if (isAsked) return true;
  } else if (const QString time = changeTime(table); !time.isEmpty()) {
    const auto theirs = optionalString(row.data, time.toUtf8().constData());
    if (transaction.number(
            QStringLiteral("SELECT julianday(%1) > ifnull(julianday(?), 0) OR EXISTS (SELECT 1 FROM "
                           "json_each(%2) WHERE julianday(value) > ifnull(julianday(json_extract(?, '$.' || "
                           "key)), 0)) FROM %3 WHERE id = ?")
                .arg(time, kEditTimes, storageName(table)),
            {theirs, toJsonText(editTimesOf(row.data)), row.key.id}))
      return true;
  }
  transaction.run("DELETE FROM ps_former WHERE type = ? AND id = ?", key);
  return false;
}

/// Queues some of the rows that the new history lacks. Returns whether there are others.
bool uploadFormerRows(Transaction& transaction, const std::map<QString, const Table*>& tables) {
  constexpr int kAtOnce = 50;  // An upload reads them all, with their transcripts.
  const auto rows = transaction.all("SELECT type, id FROM ps_former LIMIT ?", {kAtOnce},
                                    [](const Row& row) { return RowKey{row.text(0), row.text(1)}; });
  if (rows.isEmpty()) return false;
  transaction.run("UPDATE ps_tx SET number = number + 1");
  for (const RowKey& row : rows) {
    if (const auto table = tables.find(row.table); table != tables.end())
      transaction.run(queueRowSql(*table->second), {row.id});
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
  reader.each(
      "SELECT type, id, upto FROM ps_unsettled AS u WHERE NOT " + isQueued("u.type", "u.id") + " LIMIT ?",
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
  // What was uploaded shortly before the back end ended may be lost, too.
  if (answer.next - request.after >= kBetweenStarts)
    transaction.run("INSERT OR IGNORE INTO ps_former SELECT type, id FROM ps_unsettled");
  std::map<QString, const Table*> tables;
  for (const Table& table : schema)
    if (table.kind == TableKind::Synced) tables[table.name] = &table;

  QHash<std::pair<QString, QString>, qint64> asked;
  for (qsizetype i = 0; i < question.settleUpTo.size(); i++)
    asked[{question.request.settle[i].table, question.request.settle[i].id}] = question.settleUpTo[i];

  const auto queued = transaction.prepare("SELECT " + isQueued("?", "?"));
  const auto uploaded = transaction.prepare("SELECT upto FROM ps_unsettled WHERE type = ? AND id = ?");
  const auto settle = transaction.prepare("DELETE FROM ps_unsettled WHERE type = ? AND id = ?");
  const auto number = [](Statement& statement, const SqlValues& values) {
    qint64 result = 0;
    statement.each(values, [&](const Row& row) { result = row.integer(0); });
    return result;
  };
  const bool hasFormer = transaction.number("SELECT EXISTS (SELECT 1 FROM ps_former)");
  std::map<QString, RowWriter> writers;
  for (const SyncedRow& row : answer.rows) {
    const auto table = tables.find(row.key.table);
    if (table == tables.end()) continue;
    const SqlValues key = {row.key.table, row.key.id};
    if (hasFormer && isAhead(transaction, *table->second, row, asked.contains({row.key.table, row.key.id})))
      continue;
    if (number(*queued, key)) continue;
    if (const qint64 upTo = number(*uploaded, key)) {
      if (asked.value({row.key.table, row.key.id}) != upTo) continue;  // written again since we asked
      settle->run(key);
    }
    writers.try_emplace(row.key.table, transaction, *table->second).first->second.write(row);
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
  transaction.run(
      QStringLiteral("INSERT OR REPLACE INTO ps_unsettled(type, id, upto) SELECT %1, %2, max(id) FROM "
                     "ps_crud WHERE tx_id = ? AND +%1 IN (%3) GROUP BY 1, 2")
          .arg(kType, kId, synced.join(", ")),
      {number});
  transaction.run("DELETE FROM ps_crud WHERE tx_id = ?", {number});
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
  for (const char* table : {"ps_crud", "ps_unsettled", "ps_late_text", "ps_former"})
    transaction.run(QStringLiteral("DELETE FROM %1").arg(table));
  transaction.run("UPDATE ps_sync SET epoch = NULL, cursor = 0, last_synced = NULL");
  for (const Entry& entry : fullText) transaction.run(entry.sql);
}
