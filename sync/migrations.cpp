#include "sync/migrations.h"

Task<> runMigrations(std::shared_ptr<Database> database, QList<Migration> migrations) {
  const QString exists = "SELECT count(*) FROM sqlite_master WHERE name = '_migrations'";
  const QString newest = "SELECT ifnull(max(id), 0) FROM _migrations";
  const int last = migrations.isEmpty() ? 0 : migrations.last().version;
  const qint64 current = co_await database->read(
      [=](Reader& reader) { return reader.number(exists) ? reader.number(newest) : qint64(0); });
  if (current == last) co_return;
  if (current > last) throw DatabaseError("the database was written by a newer version of the program");
  co_await database->write([=](Transaction& transaction) {
    transaction.run("CREATE TABLE IF NOT EXISTS _migrations(id INTEGER PRIMARY KEY, down_migrations TEXT)");
    for (const Migration& migration : migrations) {
      if (migration.version <= current) continue;
      migration.run(transaction);
      transaction.run("INSERT INTO _migrations(id) VALUES (?)", {migration.version});
    }
  });
}
