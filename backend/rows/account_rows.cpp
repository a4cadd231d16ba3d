#include "backend/rows/account_rows.h"

#include <QCryptographicHash>
#include <QRandomGenerator>
#include <QScopeGuard>
#include <algorithm>
#include <array>

#include "backend/server/backend_server.h"
#include "core/sqlite/empty_log.h"
#include "core/sqlite/in_transaction.h"
#include "core/values/new_id.h"
#include "core/values/speaker_marker.h"
#include "core/values/stored_after.h"

namespace {

/// Each start leaves out more numbers than this. So a back end that is restored from a backup doesn't give
/// out again what it gave out after that: who names such a number knows a time that was lost.
constexpr qint64 kBetweenStarts = qint64(1) << 32;
constexpr int kRowsPerAnswer = 500;
constexpr int kBytesPerAnswer = 1 << 20;
constexpr int kLongestWait = 25;
/// For so long a computer may send a write again whose answer was lost.
constexpr int kDaysOfWrites = 30;
static_assert(AccountRows::kMostWaiting <= BackendServer::kThreads / 2);

/// What is only collected never comes back to a client.
const QString kCollected = QStringLiteral("analytics_events");
const QStringList kSynced = {
    "multitrack_preparations", "recordings", "orvos",     "contacts",     "contact_voice_embeddings",
    "recording_contacts",      "folders",    "telemetry", "user_settings"};

void requireKnown(const RowKey& key) {
  if (key.id.isEmpty() || !(kSynced.contains(key.table) || key.table == kCollected))
    throw RowRefused(422, "no such table");
}

/// The row's columns. Where the client leaves the owner open, it is the account that writes.
Json withOwner(Json columns, const QString& owner) {
  const auto named = columns.find("owner_id");
  if (named == columns.end()) return columns;
  if (named->is_null()) *named = owner;
  if (optionalString(columns, "owner_id") != owner)
    throw RowRefused(403, "the row names another account as its owner");
  return columns;
}

/// No two such writes of a row are the same. A preparation's revision isn't among them: a computer sends it
/// again when the back end seems to have none.
bool namesItsMoment(const Json& columns) {
  static constexpr std::array moments = {"last_modified", "updated_at", "created_at", "orvoproj_file_id",
                                         "detector_state_file_id"};
  return std::ranges::any_of(moments, [&](const char* name) { return columns.contains(name); });
}

std::optional<QDateTime> timeIn(const Json& columns, const char* name) {
  return TimeFormatUtils::parseStored(optionalString(columns, name).value_or(QString()));
}

/// What a column holds as JSON. Null: nothing, or something of another form.
Json jsonIn(const Json& columns, const char* column) {
  const auto text = optionalString(columns, column);
  if (!text) return nullptr;
  try {
    return parseJson(text->toUtf8());
  } catch (const JsonError&) {
    return nullptr;
  }
}
/// The document of a preparation, which says itself when it was edited.
Json documentIn(const Json& columns) { return jsonIn(columns, "document"); }

/// Whether it says that a preparation is gone for good.
bool isTombstone(const Json& columns) { return optionalBool(documentIn(columns), "deleted") == true; }

/// When a column got what it says: by an edit, and by what else was written to the row. An edit counts more.
using Age = std::pair<std::optional<QDateTime>, std::optional<QDateTime>>;

Age ageIn(const Json& times, const std::string& column) {
  return {timeIn(times, editedAt(column).c_str()), timeIn(times, kWrittenAt)};
}

/// The present, or right after the last time when that isn't over yet.
QDateTime presentAfter(const std::optional<QDateTime>& last, const QDateTime& now) {
  return last ? std::max(now, last->addMSecs(1)) : now;
}

/// How far a recording is. Until its file is here, the computer that sends it says so, too.
bool isProgress(const std::string& column) { return column == "status" || column == "upload_progress"; }
bool hasArrived(const Json& recording) { return optionalString(recording, "status") >= u"300"; }

/// What of a client's write takes the place of what is here, for each column by itself: the later edit
/// stands, whichever came first. What nobody edited, such as the project that the first opening of a
/// recording makes, only comes where there is nothing yet. `isPut`: it is all that the row says, and as new
/// as its arrival.
///
/// A row that comes with the times that were told of it comes to a back end that lost its own.
Json newerPart(const Json& present, const Json& columns, const QDateTime& now, bool isPut) {
  const char* time = columns.contains("last_modified") ? "last_modified" : "updated_at";
  const auto last = timeIn(present, time);
  auto written = timeIn(columns, time);
  if (!written) written = timeIn(documentIn(columns), "editedAt");
  const Json* told = optionalObject(columns, kEditTimes.data());
  const bool wasLost = told || (!isPut && present.empty());
  // Nothing was written in the future: it would count as newer than all that follows. But it may follow what
  // this back end took for the present itself, when its own clock was ahead.
  if (written && !wasLost) written = std::min(*written, presentAfter(last, now));
  const QDateTime arrived = presentAfter(timeIn(present, kWrittenAt), now);
  // Of rows from before there were such times, the newer one stands as a whole.
  if (!told && columns.contains(kEditTimes.data()) && last && written <= last) return Json::object();

  const auto ageOf = [&](const std::string& column) -> Age {
    if (told) return ageIn(*told, column);
    if (written) return {written, arrived};
    return {std::nullopt, isPut || isProgress(column) ? std::optional(arrived) : std::nullopt};
  };
  const bool isDeleted = isTombstone(columns);
  Json newer = Json::object();
  for (const auto& [column, value] : columns.items()) {
    if (column == time || column == kEditTimes.data()) continue;
    if (!told && isProgress(column) && hasArrived(present)) continue;
    if (column == "recording_id" && value.is_null()) continue;  // What became a recording stays one.
    const Age age = ageOf(column);
    const Age before = ageIn(present, column);
    const bool isFree = isDeleted || !present.contains(column) || (age == Age() && present[column].is_null());
    if (!isFree && !(before < age)) continue;
    newer[column] = value;
    if (age.first > before.first) newer[editedAt(column)] = TimeFormatUtils::toStored(*age.first);
  }
  const auto otherwise = told                ? timeIn(*told, kWrittenAt)
                         : isPut && !written ? std::optional(arrived)
                                             : std::nullopt;
  if (otherwise > timeIn(present, kWrittenAt)) newer[kWrittenAt] = TimeFormatUtils::toStored(*otherwise);
  if (written && written >= last) newer[time] = TimeFormatUtils::toStored(*written);
  return newer;
}

constexpr auto kProject = "orvoproj_file_id";
/// Of a recording that has another one's sound: whose.
constexpr auto kSoundOf = "sound_of";

/// Whether the edits in a recording's project are those of another one, or more. Nobody knows of a project
/// from before they were noted what is in it: it counts as known.
bool knows(const Json& recording, const Json& other) {
  const Json mine = jsonIn(recording, kKnownEdits), others = jsonIn(other, kKnownEdits);
  if (!others.is_object() || others.empty()) return true;
  const std::string line = std::prev(others.end()).key();
  return optionalInt(mine, line.c_str()) >= optionalInt(others, line.c_str());
}

/// Null for a row that was deleted.
Json dataOf(const Row& row, int column) {
  return row.isNull(column) ? Json() : parseJson(row.rawText(column).toByteArray());
}

}  // namespace

AccountRows::AccountRows(const QString& file, const Clock& clock)
    : clock_(clock), connection_(file, Connection::Role::Writer) {
  connection_.run(
      "CREATE TABLE IF NOT EXISTS rows(number INTEGER PRIMARY KEY, owner TEXT NOT NULL, type TEXT NOT "
      "NULL, id TEXT NOT NULL, data TEXT, UNIQUE (type, id))");
  connection_.run("CREATE INDEX IF NOT EXISTS rows_owner ON rows(owner, number)");
  connection_.run(
      "CREATE TABLE IF NOT EXISTS written(type TEXT, id TEXT, write TEXT, day INTEGER, PRIMARY KEY (type, "
      "id, "
      "write)) WITHOUT ROWID");
  connection_.run("CREATE TABLE IF NOT EXISTS history(id TEXT, last INTEGER)");
  if (!connection_.number("SELECT count(*) FROM history"))
    connection_.run("INSERT INTO history VALUES (?, 0)", {newId()});
  history_ = connection_.text("SELECT id FROM history");
  forgetOldWrites();
  nameTimesOfMixes();
  leaveNumbersOut();
  files_.emplace(connection_);
}

void AccountRows::forgetOldWrites() {
  if (!connection_.number("SELECT count(*) FROM pragma_table_info('written') WHERE name = 'day'"))
    connection_.run("ALTER TABLE written ADD COLUMN day INTEGER");  // An earlier version kept them for good.
  connection_.run("UPDATE written SET day = ? WHERE day IS NULL", {today()});
  connection_.run("DELETE FROM written WHERE day < ?", {today() - kDaysOfWrites});
}

void AccountRows::nameTimesOfMixes() {
  // A sound that was never replaced bears its recording's id.
  connection_.run(
      "UPDATE rows SET data = json_set(data, '$.audio_key_edited_at', data ->> 'edited_at', "
      "'$.audio_ext_edited_at', data ->> 'edited_at') WHERE type = 'orvos' AND data ->> 'edited_at' IS NOT "
      "NULL AND data ->> 'audio_key_edited_at' IS NULL AND data ->> 'audio_key' <> data ->> 'recording_id'");
}

void AccountRows::leaveNumbersOut() {
  connection_.run("CREATE TABLE IF NOT EXISTS left_out(first INTEGER PRIMARY KEY, last INTEGER)");
  const qint64 some = kBetweenStarts + QRandomGenerator::global()->generate();
  ::inTransaction(connection_, [&] {
    connection_.run("INSERT INTO left_out SELECT last + 1, last + ? FROM history", {some});
    connection_.run("UPDATE history SET last = last + ? + 1", {some});
  });
  start_ = connection_.number("SELECT last FROM history");
}

void AccountRows::put(const QString& owner, const RowKey& key, const Json& columns) {
  merge(owner, key, columns, true);
}

void AccountRows::patch(const QString& owner, const RowKey& key, const Json& columns) {
  merge(owner, key, columns, false);
}

void AccountRows::merge(const QString& owner, const RowKey& key, const Json& columns, bool isPut) {
  requireKnown(key);
  inTransaction([&] {
    Stored row = storedForWriting(owner, key);
    const Json written = withOwner(columns, owner);
    const bool isDeleted = row.exists && (row.data.is_null() || isTombstone(row.data));
    if (isDeleted || isRepeated(key, columns)) return;
    if (!row.exists) row.data = Json::object();
    Json newer = newerPart(row.data, written, now(), isPut);
    const bool isNewerEdit = newer.contains(kProject);
    if (!isNewerEdit) newer.erase(kKnownEdits);
    if (!isPut && written.contains(kKnownEdits)) keepOtherEdit(owner, key.id, row.data, written, isNewerEdit);
    if (row.exists && newer.empty()) return;
    row.data.update(newer);
    store(owner, key, row.data);
  });
}

void AccountRows::keepOtherEdit(const QString& owner, const QString& id, const Json& present,
                                const Json& written, bool isNewer) {
  const auto areOfOneLine = [](const Json& one, const Json& other) {
    return knows(one, other) || knows(other, one);
  };
  const Json& other = isNewer ? present : written;
  if (areOfOneLine(present, written) || !optionalString(other, kProject)) return;
  for (int number = 1;; number++) {
    const QString name = number == 1 ? " (other version)" : QStringLiteral(" (other version %1)").arg(number);
    const RowKey key{QStringLiteral("recordings"),
                     QUuid::createUuidV5(QUuid(), id + name).toString(QUuid::WithoutBraces)};
    const Stored kept = stored(key);
    if (kept.exists && (kept.owner != owner || kept.data.is_null() || !areOfOneLine(kept.data, written)))
      continue;
    if (kept.exists && knows(kept.data, other)) return;
    Json copy = kept.exists ? kept.data : present;
    for (const char* column : {kProject, kKnownEdits}) copy[column] = other.at(column);
    for (const std::string& time :
         {std::string("last_modified"), editedAt(kProject), std::string(kWrittenAt)})
      copy[time] = TimeFormatUtils::toStored(now());
    if (!kept.exists) {
      copy["title"] = optionalString(present, "title").value_or(QString()) + name;
      copy.emplace(kSoundOf, id);
      if (const auto made = timeIn(present, "created_at"))  // Lists show it right below.
        copy["created_at"] = TimeFormatUtils::toStored(made->addMSecs(-number));
    }
    store(owner, key, copy);
    return copyParts(owner, id, key.id);
  }
}

void AccountRows::copyParts(const QString& owner, const QString& from, const QString& to) {
  const auto parts = Reader(connection_)
                         .all(
                             "SELECT type, id, data FROM rows WHERE owner = ? AND type IN ('orvos', "
                             "'recording_contacts', 'contact_voice_embeddings') AND instr(data, ?)",
                             {owner, from}, [](const Row& row) {
                               return SyncedRow{{row.text(0), row.text(1)}, dataOf(row, 2)};
                             });
  for (auto [key, part] : parts) {
    const Json before = part;
    for (const char* column : {"recording_id", "embedding_id"})
      if (const auto named = optionalString(part, column)) part[column] = QString(*named).replace(from, to);
    key.id = QUuid::createUuidV5(QUuid(), key.id + to).toString(QUuid::WithoutBraces);
    if (part != before && !stored(key).exists) store(owner, key, part);
  }
}

void AccountRows::remove(const QString& owner, const RowKey& key) {
  requireKnown(key);
  inTransaction([&] {
    const Stored row = stored(key);
    if (row.exists && (row.owner != owner || row.data.is_null())) throw RowRefused(404, "no such row");
    store(owner, key, nullptr);
  });
}

void AccountRows::seed(const QString& owner, const Json& rows) {
  inTransaction([&] {
    for (const Json& row : rows) {
      const RowKey key{row.at(0).get<QString>(), row.at(1).get<QString>()};
      requireKnown(key);
      storedForWriting(owner, key);
      Json columns = row.at(2);
      if (!columns.is_null()) columns["owner_id"] = owner;
      store(owner, key, columns);
    }
  });
}

void AccountRows::make(const QString& owner, const RowKey& key, Json columns) {
  inTransaction([&] {
    if (storedForWriting(owner, key).exists) return;
    columns.update({{"owner_id", owner}, {kWrittenAt, TimeFormatUtils::toStored(now())}});
    store(owner, key, columns);
  });
}

bool AccountRows::update(const QString& owner, const RowKey& key,
                         const std::function<Json(const Json&)>& columnsFor) {
  bool isThere = false;
  inTransaction([&] {
    const Stored before = stored(key);
    isThere = before.owner == owner && !before.data.is_null();
    if (!isThere) return;
    const Json columns = columnsFor(before.data);
    if (columns.empty()) return;
    Json data = before.data;
    data.update(columns);
    const QString last = optionalString(data, kWrittenAt).value_or(QString());
    data[kWrittenAt] = storedAfter(last, now());
    store(owner, key, data);
  });
  return isThere;
}

void AccountRows::provideContact(const QString& owner, const QString& id, const Json& columns) {
  const RowKey key{QStringLiteral("contacts"), id};
  {
    const std::lock_guard lock(mutex_);
    if (stored(key).exists) return;
  }
  inTransaction([&] {
    if (stored(key).exists) return;
    const bool isKnown = connection_.number(
        "SELECT EXISTS (SELECT 1 FROM rows WHERE owner = ? AND type = 'contacts' AND "
        "lower(json_extract(data, '$.email')) = lower(?))",
        {owner, requiredString(columns, "email")});
    store(owner, key, isKnown ? Json() : columns);  // Either way it's settled for good.
  });
}

void AccountRows::nameSpeaker(const QString& owner, const QString& voice, const QString& recordingId) {
  const RowKey key{QStringLiteral("contact_voice_embeddings"),
                   QUuid::createUuidV5(QUuid(recordingId), voice).toString(QUuid::WithoutBraces)};
  inTransaction([&] {
    if (stored(key).exists) return;  // The recording is heard again.
    const auto last = Reader(connection_)
                          .first(
                              "SELECT data FROM rows WHERE owner = ?1 AND type = ?2 AND instr(data ->> "
                              "'embedding_id' || ' ', ?3 || ' ') = 1 ORDER BY data ->> 'created_at' DESC "
                              "LIMIT 1",
                              {owner, key.table, voice}, [](const Row& row) { return dataOf(row, 0); });
    if (!last) return;
    Json naming = *last;
    naming["embedding_id"] = speakerIn(recordingId, voice);
    store(owner, key, naming);
  });
}

QString AccountRows::soundOf(const QString& owner, const QString& recordingId) {
  return optionalString(read(owner, {QStringLiteral("recordings"), recordingId}), kSoundOf)
      .value_or(recordingId);
}

Json AccountRows::read(const QString& owner, const RowKey& key) {
  const std::lock_guard lock(mutex_);
  const Stored row = stored(key);
  return row.owner == owner ? row.data : Json();
}

void AccountRows::forget(const QString& owner) {
  inTransaction([&] {
    connection_.run("DELETE FROM written WHERE (type, id) IN (SELECT type, id FROM rows WHERE owner = ?)",
                    {owner});
    connection_.run("DELETE FROM rows WHERE owner = ?", {owner});
    files_->forget(owner);
    logHoldsDeleted_ = true;
  });
}

SyncAnswer AccountRows::answer(const QString& owner, const SyncRequest& request,
                               const std::function<bool()>& giveUp) {
  std::unique_lock lock(mutex_);
  const bool mayWait = waiting_.size() < kMostWaiting && waiting_.count(owner) < kMostWaitingOfOneAccount;
  const auto place = waiting_.insert(owner);
  const auto leave = qScopeGuard([&] { waiting_.erase(place); });
  const auto end =
      std::chrono::steady_clock::now() + std::chrono::seconds(qBound(0, request.waitSeconds, kLongestWait));
  for (;;) {
    SyncAnswer answer = present(owner, request);
    const bool news = !answer.rows.isEmpty() || answer.more || answer.epoch != request.epoch ||
                      answer.files != request.files.value_or(answer.files);
    if (news || !mayWait || giveUp() || changed_.wait_until(lock, end) == std::cv_status::timeout)
      return answer;
  }
}

void AccountRows::wake() {
  const std::lock_guard lock(mutex_);  // Else one that has just asked would miss it.
  changed_.notify_all();
}

std::optional<UnnamedFile> AccountRows::nextToDelete(const std::function<bool()>& giveUp) {
  std::unique_lock lock(mutex_);
  while (!giveUp()) {
    if (const auto file = files_->nextToDelete()) return file;
    const auto rest = logHoldsDeleted_ ? std::chrono::seconds(1) : std::chrono::hours(1);
    if (changed_.wait_for(lock, rest) == std::cv_status::timeout && logHoldsDeleted_)
      logHoldsDeleted_ = !emptyLog(connection_);
  }
  return std::nullopt;
}

void AccountRows::fileDeleted(const UnnamedFile& file) {
  const std::lock_guard lock(mutex_);
  files_->deleted(file);
}

void AccountRows::postponeDeletion(const UnnamedFile& file) {
  const std::lock_guard lock(mutex_);
  files_->postpone(file);
}

void AccountRows::filesStored(const QString& owner, const QStringList& ids) {
  const std::lock_guard lock(mutex_);
  files_->stored(owner, ids);
  ++stored_[owner];
  changed_.notify_all();
}

QStringList AccountRows::owners() {
  const std::lock_guard lock(mutex_);
  return Reader(connection_).all("SELECT DISTINCT owner FROM rows", {}, [](const Row& row) {
    return row.text(0);
  });
}

AccountRows::Stored AccountRows::stored(const RowKey& key) {
  Stored result;
  Reader(connection_)
      .each("SELECT owner, data FROM rows WHERE type = ? AND id = ?", {key.table, key.id},
            [&](const Row& row) { result = {true, row.text(0), dataOf(row, 1), row.rawText(1).size()}; });
  return result;
}

AccountRows::Stored AccountRows::storedForWriting(const QString& owner, const RowKey& key) {
  Stored row = stored(key);
  if (row.exists && row.owner != owner) throw RowRefused(403, "the row belongs to another account");
  return row;
}

bool AccountRows::isRepeated(const RowKey& key, const Json& columns) {
  if (key.table == kCollected || !namesItsMoment(columns)) return false;
  const QString write =
      QString::fromLatin1(QCryptographicHash::hash(toJsonText(columns), QCryptographicHash::Sha1).toBase64());
  if (connection_.number("SELECT EXISTS (SELECT 1 FROM written WHERE type = ? AND id = ? AND write = ?)",
                         {key.table, key.id, write}))
    return true;
  connection_.run("INSERT INTO written VALUES (?, ?, ?, ?)", {key.table, key.id, write, today()});
  return false;
}

void AccountRows::store(const QString& owner, const RowKey& key, const Json& data) {
  connection_.run("UPDATE history SET last = last + 1");
  connection_.run(
      "INSERT OR REPLACE INTO rows(number, owner, type, id, data) SELECT last, ?, ?, ?, ? FROM history",
      {owner, key.table, key.id, data.is_null() ? SqlValue() : SqlValue(toJsonText(data))});
  files_->rowChanged(owner, key, data);
  if (!data.is_null()) return;
  connection_.run("DELETE FROM written WHERE type = ? AND id = ?", {key.table, key.id});
  logHoldsDeleted_ = true;
}

void AccountRows::inTransaction(const std::function<void()>& change) {
  const std::lock_guard lock(mutex_);
  ::inTransaction(connection_, change);
  changed_.notify_all();
}

SyncAnswer AccountRows::present(const QString& owner, const SyncRequest& request) {
  // A client of another history begins anew, and so does one from a time that was lost.
  const bool isKnown = request.epoch == history_;
  if (isKnown && connection_.number("SELECT ?1 > last OR EXISTS (SELECT 1 FROM left_out WHERE ?1 BETWEEN "
                                    "left_out.first AND left_out.last) FROM history",
                                    {request.after}))
    return {history_, {}, 0, true, stored_[owner]};
  SyncAnswer answer{history_, {}, isKnown ? request.after : 0, false, stored_[owner], start_};
  qsizetype bytes = 0;
  Reader(connection_)
      .prepare(
          "SELECT number, type, id, data FROM rows WHERE owner = ? AND number > ? AND type <> ? ORDER BY "
          "number")
      ->eachWhile({owner, answer.next, kCollected}, [&](const Row& row) {
        if (answer.rows.size() == kRowsPerAnswer || bytes > kBytesPerAnswer) {
          answer.more = true;
          return false;
        }
        bytes += row.rawText(3).size();
        answer.rows.append({{row.text(1), row.text(2)}, dataOf(row, 3)});
        answer.next = row.integer(0);
        return true;
      });
  if (!answer.more) answer.next = std::max(answer.next, start_);
  bytes = 0;
  int settled = 0;
  for (const RowKey& key : request.settle) {
    if (settled++ == kRowsPerAnswer || bytes > kBytesPerAnswer) {
      answer.more = true;  // The client asks for the others again.
      break;
    }
    const Stored row = stored(key);
    bytes += row.bytes;
    answer.rows.append({key, row.owner == owner ? row.data : Json()});
  }
  return answer;
}
