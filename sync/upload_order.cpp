#include "sync/upload_order.h"

#include <QSet>

#include "core/wire/row_sync.h"
#include "sync/attachment.h"
#include "sync/schema_sql.h"

namespace {

/// Whether files wait that meet the condition, too.
template <class... Values>
bool waitForUpload(Reader& reader, const Schema& schema, const QString& condition, const Values&... values) {
  return std::ranges::any_of(schema, [&](const Table& table) {
    return holdsAttachments(table) && reader.number("SELECT EXISTS (SELECT 1 FROM " + storageName(table) +
                                                        " WHERE state = ?" + condition + ")",
                                                    {int(AttachmentState::QueuedForUpload), values...});
  });
}

bool isPartOfRecording(const Table& table) {
  return std::ranges::any_of(table.columns,
                             [](const Column& column) { return column.name == u"recording_id"; });
}

/// The condition that a queued write names files of a recording. A row for a back end that lost its own
/// doesn't count: others have its files.
const QString kNamesFile = QStringLiteral(
                               "(key LIKE '%\\_file\\_id' ESCAPE '\\' OR key = 'audio_key') AND value IS NOT "
                               "NULL AND json_extract(data, '$.data.%1') IS NULL")
                               .arg(kEditTimes);

/// The recordings and sounds of which a file isn't uploaded yet, and the recordings of these sounds. What
/// they named in between is out of date.
QSet<QString> rowsBeforeTheirFiles(Reader& reader, const Schema& schema) {
  QSet<QString> rows;
  for (const Table& table : schema) {
    const bool isPart = isPartOfRecording(table);
    if (table.kind != TableKind::Synced || !(isPart || table.name == u"recordings")) continue;
    const QString sql =
        "SELECT json_extract(data, '$.id') AS row, value, max(ps_crud.id) FROM ps_crud, json_each(data, "
        "'$.data') WHERE json_extract(data, '$.type') = ? AND " +
        kNamesFile + " AND row IN (SELECT id FROM " + table.name + ") GROUP BY row, key";
    reader.each(sql, {table.name}, [&](const Row& row) {
      if (!waitForUpload(reader, schema, QStringLiteral(" AND id = ?"), row.text(1))) return;
      rows << row.text(0);
      if (isPart)
        rows << reader.text("SELECT recording_id FROM " + table.name + " WHERE id = ?", {row.text(0)});
    });
  }
  return rows;
}

}  // namespace

qint64 nextToUpload(Reader& reader, const Schema& schema) {
  const auto after = [&](qint64 number) {
    return reader.number("SELECT coalesce(min(tx_id), 0) FROM ps_crud WHERE tx_id > ?", {number});
  };
  qint64 next = after(0);
  if (!next || !waitForUpload(reader, schema, {})) return next;
  const QSet<QString> incomplete = rowsBeforeTheirFiles(reader, schema);
  if (incomplete.isEmpty()) return next;
  const auto writes = reader.prepare(
      "SELECT json_extract(data, '$.id'), json_extract(data, '$.op') = 'PUT', EXISTS (SELECT 1 FROM "
      "json_each(data, '$.data') WHERE " +
      kNamesFile + ") FROM ps_crud WHERE tx_id = ?");
  QSet<QString> unknown;  // Rows that the back end doesn't have before: their changes wait, too.
  for (; next; next = after(next)) {
    bool waits = false;
    QSet<QString> made;
    writes->each({next}, [&](const Row& write) {
      const QString row = write.text(0);
      waits |= unknown.contains(row) || (write.boolean(2) && incomplete.contains(row));
      if (write.boolean(1)) made << row;
    });
    if (!waits) break;
    unknown += made;
  }
  return next;
}
