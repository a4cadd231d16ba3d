#include "backend/rows/named_files.h"

#include <QDateTime>
#include <QFileInfo>
#include <QSet>
#include <limits>

#include "core/files/files.h"
#include "core/sqlite/in_transaction.h"
#include "core/sqlite/transaction.h"
#include "core/values/speaker_marker.h"

namespace {

/// The tables whose rows name files.
const QStringList kTables = {"recordings", "orvos", "contacts", "contact_voice_embeddings",
                             "multitrack_preparations"};
/// Of what is kept about the files. An older form is made anew from the rows.
constexpr int kForm = 1;

constexpr qint64 kHour = 3600 * 1000;
constexpr qint64 kAtOnce = 0;
/// Another computer may still fetch what was replaced, or send a row again that an older one took the place
/// of.
constexpr qint64 kMonth = 30 * 24 * kHour;
/// A step of a recording's history may need sound that none of its versions names any more.
constexpr qint64 kNever = std::numeric_limits<qint64>::max();

qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

QString nameOf(const RowKey& key) { return key.table + QLatin1Char('/') + key.id; }

/// Every "id" in a preparation's document: of its project, its tracks and their pieces.
void putIds(const Json& json, QStringList& ids) {
  for (const auto& [name, value] : json.items()) {
    if (value.is_structured())
      putIds(value, ids);
    else if (name == "id" && value.is_string())
      ids << value.get<QString>();
  }
}

struct Naming {
  QStringList files;
  RowKey holder;                ///< The row that takes them along when it is deleted.
  qint64 due = now() + kMonth;  ///< When those go that this row names no more.
  bool isDeleted = false;
};

void readDocument(const QString& text, Naming& naming) {
  const Json document = parseJson(text.toUtf8());
  naming.isDeleted = optionalBool(document, "deleted").value_or(false);
  if (!naming.isDeleted) putIds(document, naming.files);
}

Naming namingOf(const RowKey& key, const Json& columns) {
  Naming naming{.holder = key, .isDeleted = columns.is_null()};
  if (key.table == u"contacts") naming.due = kAtOnce;
  if (key.table == u"orvos") naming.due = kNever;
  if (naming.isDeleted) return naming;

  if (key.table == u"recordings") {
    naming.files << key.id;
    if (const auto text = columns.find("transcript_text"); text != columns.end() && text->is_string())
      for (const std::string_view voice : speakerIdsIn(text->get_ref<const std::string&>()))
        naming.files << QString::fromUtf8(voice.data(), qsizetype(voice.size()));
  }
  const auto person = optionalString(columns, "contact_id");
  if (person && key.table == u"contact_voice_embeddings") {
    naming.files << voiceOf(optionalString(columns, "embedding_id").value_or(QString()));
    naming.holder = {QStringLiteral("contacts"), *person};
  }
  for (const auto& [column, value] : columns.items())
    if (value.is_string() && column.ends_with("_file_id")) naming.files << value.get<QString>();
  if (const auto sound = optionalString(columns, "audio_key"))
    naming.files << QFileInfo(*sound).completeBaseName();
  if (const auto recording = optionalString(columns, "recording_id"); recording && key.table == u"orvos")
    naming.holder = {QStringLiteral("recordings"), *recording};
  if (const auto document = optionalString(columns, "document")) readDocument(*document, naming);
  naming.files.removeIf([](const QString& id) { return !isSafeId(id); });
  naming.files.removeDuplicates();
  naming.files.sort();  // Their rows lie side by side then, and thousands are written at once.
  return naming;
}

}  // namespace

NamedFiles::NamedFiles(Connection& rows) : connection_(rows) {
  if (connection_.number("PRAGMA user_version") == kForm) return;
  inTransaction(connection_, [this] {
    // "due" is null while "row" names the file, and then says when it goes.
    connection_.run(
        "CREATE TABLE IF NOT EXISTS files(owner TEXT, file TEXT, row TEXT, holder TEXT, due INTEGER, "
        "PRIMARY KEY (owner, file, row)) WITHOUT ROWID");
    connection_.run("CREATE INDEX IF NOT EXISTS files_row ON files(row)");
    connection_.run("CREATE INDEX IF NOT EXISTS files_holder ON files(holder)");
    connection_.run("CREATE INDEX IF NOT EXISTS files_due ON files(due)");
    readRows();
    connection_.run("PRAGMA user_version = " + QString::number(kForm));
  });
}

void NamedFiles::readRows() {
  Reader(connection_).each("SELECT owner, type, id, data FROM rows", {}, [this](const Row& row) {
    const QString owner = row.text(0);
    const RowKey key{row.text(1), row.text(2)};
    if (!row.isNull(3)) return rowChanged(owner, key, parseJson(row.rawText(3).toByteArray()));
    // Of a recording that was deleted before, the upload is known by its id.
    if (key.table == u"recordings" && isSafeId(key.id))
      connection_.run("INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?, ?)",
                      {owner, key.id, nameOf(key), nameOf(key), kAtOnce});
  });
}

void NamedFiles::rowChanged(const QString& owner, const RowKey& key, const Json& columns) {
  if (!kTables.contains(key.table)) return;
  Naming naming;
  try {
    naming = namingOf(key, columns);
  } catch (const JsonError&) {
    return;  // A document of another form: what was named stays.
  }
  const QString row = nameOf(key);
  QSet<QString> before;
  Reader(connection_)
      .each("SELECT file FROM files WHERE row = ? AND due IS NULL", {row},
            [&](const Row& file) { before << file.text(0); });
  // Sound that another computer made for a recording which is deleted by now goes, too.
  Statement name(connection_.handle(),
                 "INSERT OR REPLACE INTO files VALUES (?, ?, ?, ?, "
                 "(SELECT ? FROM rows WHERE type = ? AND id = ? AND data IS NULL))");
  for (const QString& file : naming.files)
    if (!before.remove(file))
      name.run({owner, file, row, nameOf(naming.holder), kAtOnce, naming.holder.table, naming.holder.id});
  for (const QString& file : before)
    connection_.run("UPDATE files SET due = ? WHERE owner = ? AND file = ? AND row = ?",
                    {naming.due, owner, file, row});
  if (naming.isDeleted) connection_.run("UPDATE files SET due = ? WHERE holder = ?", {kAtOnce, row});
}

void NamedFiles::stored(const QString& owner, const QStringList& ids) {
  inTransaction(connection_, [&] {
    for (const QString& id : ids)
      connection_.run(
          "INSERT INTO files SELECT ?1, ?2, '', '', ?3 WHERE NOT EXISTS "
          "(SELECT 1 FROM files WHERE owner = ?1 AND file = ?2)",
          {owner, id, now() + kMonth});
  });
}

std::optional<UnnamedFile> NamedFiles::nextToDelete() {
  for (const qint64 time = now();;) {
    const auto next = Reader(connection_)
                          .first("SELECT owner, file FROM files WHERE due <= ? ORDER BY due LIMIT 1", {time},
                                 [](const Row& row) { return UnnamedFile{row.text(0), row.text(1)}; });
    if (!next) return std::nullopt;
    const bool isWanted = connection_.number(
        "SELECT EXISTS (SELECT 1 FROM files WHERE owner = ? AND file = ? AND row <> '' AND "
        "(due IS NULL OR due > ?))",
        {next->owner, next->id, time});
    if (!isWanted) return next;
    deleted(*next);  // Another row needs it.
  }
}

void NamedFiles::deleted(const UnnamedFile& file) {
  connection_.run("DELETE FROM files WHERE owner = ? AND file = ? AND due <= ?",
                  {file.owner, file.id, now()});
}

void NamedFiles::postpone(const UnnamedFile& file) {
  connection_.run("UPDATE files SET due = ? WHERE owner = ? AND file = ? AND due <= ?",
                  {now() + kHour, file.owner, file.id, now()});
}

void NamedFiles::forget(const QString& owner) {
  connection_.run("DELETE FROM files WHERE owner = ?", {owner});
}
