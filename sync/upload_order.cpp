/*
 * Notes which files a transaction waits for, and picks the lowest tx_id none of whose files is
 * still queued for upload.
 */
#include "sync/upload_order.h"

#include "sync/attachment.h"
#include "sync/schema_sql.h"

void sendAfterFiles(Transaction& transaction, const QStringList& files) {
  for (const QString& file : files)
    transaction.run("INSERT INTO ps_awaited SELECT number, ? FROM ps_tx", {file});
}

qint64 nextToUpload(Reader& reader, const Schema& schema) {
  // A neutral start for the OR terms: with no table that holds attachments, the inner SELECT is
  // empty and nothing waits.
  QString waits = QStringLiteral("false");
  for (const Table& table : schema)
    if (holdsAttachments(table))
      waits += QStringLiteral(" OR EXISTS (SELECT 1 FROM %1 WHERE id = file AND state = %2)")
                   .arg(storageName(table))
                   .arg(int(AttachmentState::QueuedForUpload));
  return reader.number("SELECT tx_id FROM ps_crud WHERE tx_id NOT IN (SELECT tx_id FROM ps_awaited WHERE " +
                       waits + ") ORDER BY tx_id LIMIT 1");
}
