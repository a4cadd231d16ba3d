/*
 * Lets the checkpoint fail at once while somebody reads, by setting the busy timeout to 0 and
 * putting it back afterwards.
 */
#include "core/sqlite/empty_log.h"

bool emptyLog(Connection& writer) {
  const qint64 wait = writer.number("PRAGMA busy_timeout");
  sqlite3_busy_timeout(writer.handle(), 0);
  const int code =
      sqlite3_wal_checkpoint_v2(writer.handle(), nullptr, SQLITE_CHECKPOINT_TRUNCATE, nullptr, nullptr);
  sqlite3_busy_timeout(writer.handle(), int(wait));
  return code == SQLITE_OK;
}
