#include "sync/row_store.h"

#include <QHash>
#include <map>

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
      : columns_(table.columns),
        upsert_(transaction.prepare(upsertSql(table))),
        remove_(transaction.prepare("DELETE FROM " + storageName(table) + " WHERE id = ?")) {}

  void write(const SyncedRow& row) {
    if (row.data.is_null()) return remove_->run({row.key.id});
    SqlValues values = {row.key.id};
    for (const Column& column : columns_) {
      const auto found = row.data.find(column.name.toStdString());
      values.append(found == row.data.end() ? SqlValue() : columnValue(*found, column.type));
    }
    upsert_->run(values);
  }

 private:
  static QString upsertSql(const Table& table) {
    QStringList names, sent, changes;
    for (const Column& column : table.columns) {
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

/// Drops what came from the back end before. Rows written here stay until the back end has told of them.
void startNewHistory(Transaction& transaction, const Schema& schema) {
  for (const Table& table : schema) {
    if (table.kind != TableKind::Synced) continue;
    const QString storage = storageName(table);
    transaction.run(
        QStringLiteral(
            "DELETE FROM %1 WHERE NOT %2 AND id NOT IN (SELECT id FROM ps_unsettled WHERE type = ?1)")
            .arg(storage, isQueued("?1", storage + ".id")),
        {table.name});
  }
}

}  // namespace

SyncQuestion nextQuestion(Reader& reader) {
  SyncQuestion question;
  reader.each("SELECT epoch, cursor FROM ps_sync", {}, [&](const Row& row) {
    question.request.epoch = row.text(0);
    question.request.after = row.integer(1);
  });
  reader.each(
      "SELECT type, id, upto FROM ps_unsettled AS u WHERE NOT " + isQueued("u.type", "u.id") + " LIMIT ?",
      {kSettlePerQuestion}, [&](const Row& row) {
        question.request.settle.append({row.text(0), row.text(1)});
        question.settleUpTo.append(row.integer(2));
      });
  return question;
}

void applyAnswer(Transaction& transaction, const Schema& schema, const SyncQuestion& question,
                 const SyncAnswer& answer) {
  std::map<QString, const Table*> tables;
  for (const Table& table : schema)
    if (table.kind == TableKind::Synced) tables[table.name] = &table;

  if (answer.epoch != question.request.epoch) startNewHistory(transaction, schema);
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
  std::map<QString, RowWriter> writers;
  for (const SyncedRow& row : answer.rows) {
    const auto table = tables.find(row.key.table);
    if (table == tables.end()) continue;
    const SqlValues key = {row.key.table, row.key.id};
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
  for (const char* table : {"ps_crud", "ps_unsettled", "ps_late_text"})
    transaction.run(QStringLiteral("DELETE FROM %1").arg(table));
  transaction.run("UPDATE ps_sync SET epoch = NULL, cursor = 0, last_synced = NULL");
  for (const Entry& entry : fullText) transaction.run(entry.sql);
}
