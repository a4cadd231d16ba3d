/*
 * Runs a callback between BEGIN IMMEDIATE and COMMIT, and passes on what it throws.
 */
#include "core/sqlite/in_transaction.h"

void inTransaction(Connection& writer, const std::function<void()>& change) {
  writer.run("BEGIN IMMEDIATE");
  try {
    change();
    writer.run("COMMIT");
  } catch (...) {
    // Some errors make SQLite roll back by itself; a ROLLBACK then would fail and hide the first
    // error.
    if (!sqlite3_get_autocommit(writer.handle())) writer.run("ROLLBACK");
    throw;
  }
}
