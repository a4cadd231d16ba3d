#include "app/migrations/account_migrations.h"

#include <QFile>
#include <algorithm>

#include "app/models/schema.h"
#include "core/reports/logger.h"
#include "core/sqlite/database_damaged.h"
#include "core/waiting/failure.h"
#include "core/waiting/worker.h"
#include "sync/full_text.h"
#include "sync/migrations.h"

namespace {
Table tableNamed(const QString& name) {
  const Schema& schema = accountSchema();
  const auto found =
      std::find_if(schema.begin(), schema.end(), [&](auto& table) { return table.name == name; });
  if (found == schema.end()) throw DatabaseError("Table " + name.toStdString() + " not found in schema");
  return *found;
}

void rebuildFullText(Transaction& transaction, const FullTextIndex& index) {
  for (const QString& sql : dropFullTextSql(index.table.name)) transaction.run(sql);
  for (const QString& sql : createFullTextSql(index)) transaction.run(sql);
}

void dropOldQueues(Transaction& transaction) {
  transaction.run("DROP TABLE IF EXISTS attachments_queue");
  transaction.run("DROP TABLE IF EXISTS asset_attachments_queue");
}

/// A voice may be somebody else's in each recording.
void dropVoiceOwners(Transaction& transaction) { transaction.run("DROP VIEW IF EXISTS voice_owners"); }

void createFullText(Transaction& transaction) {
  // Status, progress and file ids of a recording change often: the index is left alone then.
  rebuildFullText(transaction, {.table = tableNamed("recordings"),
                                .columns = {"title", "summary", "transcript_text"},
                                .onlyWhenChanged = true,
                                .longTextLater = true});
  rebuildFullText(transaction, {.table = tableNamed("contacts"),
                                .columns = {"first_name", "last_name", "email", "job_title"}});
  rebuildFullText(transaction, {.table = tableNamed("folders"), .columns = {"title", "description"}});
}

/// Who speaks in which recording, by the labels of its transcript, so that nobody has to read the
/// transcripts.
void createSpeakers(Transaction& transaction) {
  const QString storage = storageName(tableNamed("recordings"));
  const QString add =
      "INSERT OR REPLACE INTO recording_speakers(speaker, recording) SELECT value, %1.id FROM "
      "json_each(bracketed_labels(%1.transcript_text))";
  const QString remove = "DELETE FROM recording_speakers WHERE recording = OLD.id";
  for (const QString& sql : QStringList{
           "DROP TRIGGER IF EXISTS speakers_insert", "DROP TRIGGER IF EXISTS speakers_update",
           "DROP TRIGGER IF EXISTS speakers_delete", "DROP TABLE IF EXISTS recording_speakers",
           "CREATE TABLE recording_speakers(speaker TEXT, recording TEXT, PRIMARY KEY (speaker, recording)) "
           "WITHOUT ROWID",
           "CREATE INDEX recording_speakers_recording ON recording_speakers(recording)",
           "INSERT OR REPLACE INTO recording_speakers(speaker, recording) SELECT value, r.id FROM " +
               storage + " AS r, json_each(bracketed_labels(r.transcript_text))",
           "CREATE TRIGGER speakers_insert AFTER INSERT ON " + storage + " BEGIN " + add.arg("NEW") + "; END",
           "CREATE TRIGGER speakers_update AFTER UPDATE ON " + storage +
               " WHEN NEW.transcript_text IS NOT OLD.transcript_text BEGIN " + remove + "; " +
               add.arg("NEW") + "; END",
           "CREATE TRIGGER speakers_delete AFTER DELETE ON " + storage + " BEGIN " + remove + "; END"})
    transaction.run(sql);
}

/// A power cut may leave a file full of zeros. With its log beside it SQLite opens it all the same, and finds
/// out later what is missing.
bool beginsWrongly(const QString& path) {
  const QByteArray begin("SQLite format 3", 16);
  QFile file(path);
  return file.open(QIODevice::ReadOnly) && file.size() > 0 && file.read(begin.size()) != begin;
}

Task<std::shared_ptr<Database>> openAndMigrate(QString path, const Clock& clock) {
  if (co_await onWorker([path] { return beginsWrongly(path); }))
    throw DatabaseDamaged("It doesn't begin as a database does");
  const auto database = co_await Database::open(path, accountSchema(), clock);
  const auto failure = co_await failureOf(migrate(database));
  if (!failure) co_return database;
  co_await database->close();
  std::rethrow_exception(failure);
}

}  // namespace

Task<> migrate(std::shared_ptr<Database> database) {
  // Versions 1 to 5, and 7, made earlier forms of the full text, which version 10 makes anew from any of
  // them. Version 9 made the view that version 11 drops.
  static const QList<Migration> migrations = [] {
    QList<Migration> steps;
    const auto nothing = [](Transaction&) {};
    for (int version = 1; version <= 5; version++) steps.append({version, nothing});
    return steps << Migration{6, dropOldQueues} << Migration{7, nothing} << Migration{8, createSpeakers}
                 << Migration{9, nothing} << Migration{10, createFullText} << Migration{11, dropVoiceOwners};
  }();
  return runMigrations(std::move(database), migrations);
}

Task<std::shared_ptr<Database>> openAccountDatabase(QString path, const Clock& clock) {
  try {
    co_return co_await openAndMigrate(path, clock);
  } catch (const DatabaseDamaged& damage) {
    AppLogger::error("The account's database is damaged. It is set aside, and a new one begins", damage);
  }
  // As after a power cut. SQLite refuses it for good, and nobody could open their account any more: what the
  // back end has fills a new one.
  co_await onWorker([path] { setAside(path); });
  co_return co_await openAndMigrate(path, clock);
}
