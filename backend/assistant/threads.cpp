/*
 * Keeps the assistant's conversations, and the thumbs given to them, in an SQLite file. A turn
 * starts with begin(), whose id addCall() and end() need; a tool's result comes in through
 * setResult() and finds its call by the operation id. Turns are read through turns(), which puts
 * each together with its calls. One mutex that can't be taken twice guards the connection, so a
 * method that holds it must not call another that takes it.
 */
#include "backend/assistant/threads.h"

#include "core/sqlite/empty_log.h"
#include "core/sqlite/in_transaction.h"
#include "core/values/json_or_empty.h"

namespace {

/// Lists of thousands say nothing to the chat.
void shorten(Json& result) {
  // Cuts lists right under the result, from the end: of 120 entries the first 50 stay. Lists
  // nested deeper keep their length.
  constexpr size_t kListed = 50;
  for (auto& [key, value] : result.items())
    if (value.is_array() && value.size() > kListed) value.erase(value.begin() + kListed, value.end());
}

QString text(const Json& json) { return QString::fromUtf8(toJsonText(json)); }

/// Which turns: an account's, and of one recording and one composition where these are given
const QString kOf = "account = ?1 AND (?2 IS NULL OR recording = ?2) AND (?3 IS NULL OR composition = ?3)";

}  // namespace

Threads::Threads(const QString& file) : connection_(file, Connection::Role::Writer) {
  // AUTOINCREMENT keeps the id of a deleted turn from being given again. Without it a late
  // addCall() or end() could write to another turn.
  connection_.run(
      "CREATE TABLE IF NOT EXISTS turns(id INTEGER PRIMARY KEY AUTOINCREMENT, account TEXT NOT NULL, "
      "recording TEXT NOT NULL, composition INTEGER NOT NULL, request TEXT NOT NULL, reply TEXT, reply_id "
      "TEXT)");
  connection_.run("CREATE INDEX IF NOT EXISTS turns_of_thread ON turns(account, recording, composition, id)");
  // No foreign key ties a call to its turn, so remove() has to delete the calls itself.
  connection_.run(
      "CREATE TABLE IF NOT EXISTS calls(id INTEGER PRIMARY KEY AUTOINCREMENT, turn INTEGER NOT NULL, "
      "tool_call_id TEXT NOT NULL, operation_id TEXT NOT NULL, tool TEXT NOT NULL, arguments TEXT NOT NULL, "
      "result TEXT)");
  connection_.run("CREATE INDEX IF NOT EXISTS calls_of_turn ON calls(turn)");
  connection_.run("CREATE INDEX IF NOT EXISTS calls_by_operation ON calls(operation_id)");
  connection_.run(
      "CREATE TABLE IF NOT EXISTS signals(account TEXT NOT NULL, id TEXT NOT NULL, recording TEXT NOT NULL, "
      "source TEXT, signal TEXT, message TEXT, panel TEXT, content TEXT, number INTEGER, PRIMARY KEY "
      "(account, id))");
  connection_.run("CREATE INDEX IF NOT EXISTS signals_of_recording ON signals(account, recording)");
}

qint64 Threads::begin(const ThreadKey& key, const QString& request) {
  const std::lock_guard lock(mutex_);
  connection_.run("INSERT INTO turns(account, recording, composition, request) VALUES (?, ?, ?, ?)",
                  {key.account, key.recording, key.composition, request});
  // The last row id belongs to the connection. It is read under the lock of the insert, or a turn
  // begun by another thread in between would give its id here.
  return connection_.number("SELECT last_insert_rowid()");
}

// The SELECT gives no row for a turn that is gone, so nothing is inserted, and no call is left
// without a turn.
void Threads::addCall(qint64 turn, const ClientToolCall& call) {
  const std::lock_guard lock(mutex_);
  connection_.run(
      "INSERT INTO calls(turn, tool_call_id, operation_id, tool, arguments) "
      "SELECT id, ?, ?, ?, ? FROM turns WHERE id = ?",
      {call.toolCallId, call.operationId().value_or(QString()), call.toolName, text(call.arguments), turn});
}

// The first result stays: a second one for the same operation finds no NULL to fill. The account
// is checked through the turn, so an operation id alone doesn't reach into another account.
void Threads::setResult(const QString& account, ToolResult result) {
  const std::lock_guard lock(mutex_);
  shorten(result.result);
  connection_.run(
      "UPDATE calls SET result = ? WHERE operation_id = ? AND result IS NULL AND EXISTS (SELECT * FROM turns "
      "WHERE id = turn AND account = ?)",
      {text(result.toJson()), result.operationId().value_or(QString()), account});
}

void Threads::end(qint64 turn, const QString& reply, const QString& replyId) {
  const std::lock_guard lock(mutex_);
  connection_.run("UPDATE turns SET reply = ?, reply_id = ? WHERE id = ?", {reply, replyId, turn});
}

QList<StoredTurn> Threads::latest(const ThreadKey& key) {
  return turns(" ORDER BY id DESC LIMIT 100", {key.account, key.recording, key.composition});
}

// The nullopt binds as NULL, which makes the test of the composition in kOf true for each row.
QList<StoredTurn> Threads::unfinished(const QString& account, const QString& recording) {
  return turns(" AND reply IS NULL ORDER BY id", {account, recording, std::nullopt});
}

// `which` goes into the SQL as it is, so it has to be a fixed text, as in both callers. Data
// belongs in `values`, which fill ?1 to ?3 of kOf.
QList<StoredTurn> Threads::turns(const char* which, const SqlValues& values) {
  const std::lock_guard lock(mutex_);
  QList<StoredTurn> turns;
  Statement(connection_.handle(), "SELECT id, request, reply, reply_id FROM turns WHERE " + kOf + which)
      .each(values, [&](const Row& row) {
        turns << StoredTurn{row.integer(0), row.text(1), row.optionalText(2), row.text(3), {}};
      });
  Statement calls(
      connection_.handle(),
      "SELECT tool_call_id, operation_id, tool, arguments, result FROM calls WHERE turn = ? ORDER BY id");
  for (StoredTurn& turn : turns)
    calls.each({turn.id}, [&](const Row& row) {
      StoredCall call = {row.text(0), row.text(1), row.text(2), Json::object(), {}};
      try {
        call.result = ToolResult::fromJson(parseJson(row.text(4).toUtf8()));
        call.arguments = parseJson(row.text(3).toUtf8());
      } catch (const JsonError&) {  // It has none yet, or is damaged.
      }
      turn.calls << call;
    });
  return turns;
}

void Threads::move(const ThreadKey& from, quint64 composition, bool keepsSource) {
  if (from.composition == composition) return;
  const std::lock_guard lock(mutex_);
  // The highest id before copying tells old turns from copies. Say the thread has turns 1 to 7 and
  // 7 still runs: the copies of 1 to 6 become 8 to 13 and keep the old composition, and the last
  // statement moves 1 to 7. The running turn keeps its id, so end() still finds it.
  const qint64 last = connection_.number("SELECT coalesce(max(id), 0) FROM turns");
  const QString thread = kOf + " AND id <= ?4";
  const SqlValues values = {from.account, from.recording, from.composition, last};
  inTransaction(connection_, [&] {
    if (keepsSource) {  // The copies stay: new ones have higher ids, and would follow the turn that runs.
      connection_.run(
          "INSERT INTO turns(account, recording, composition, request, reply, reply_id) SELECT account, "
          "recording, composition, request, reply, reply_id FROM turns WHERE " +
              thread + " AND reply IS NOT NULL ORDER BY id",
          values);
      // A copied call finds its new turn by the reply id, so two turns of a thread must not share
      // one. The running turn has none, and NULL equals nothing, so its calls aren't copied.
      connection_.run(
          "INSERT INTO calls(turn, tool_call_id, operation_id, tool, arguments, result) SELECT copy.id, "
          "tool_call_id, operation_id, tool, arguments, result FROM (SELECT id, reply_id FROM turns WHERE " +
              thread +
              ") AS old JOIN calls ON turn = old.id JOIN turns AS copy ON copy.reply_id = old.reply_id AND "
              "copy.id > ?4 ORDER BY calls.id",
          values);
    }
    connection_.run("UPDATE turns SET composition = ?5 WHERE " + thread, values + SqlValues{composition});
  });
}

void Threads::moveTurn(qint64 turn, quint64 composition) {
  const std::lock_guard lock(mutex_);
  connection_.run("UPDATE turns SET composition = ? WHERE id = ?", {composition, turn});
}

void Threads::remove(const QString& account, const std::optional<QString>& recording,
                     std::optional<quint64> composition) {
  const SqlValues values = {account, recording, composition};
  const std::lock_guard lock(mutex_);
  inTransaction(connection_, [&] {
    // Signals and calls are found through the turns, so the turns go last. Signals hold no
    // composition: where one is given, those go whose message is a reply in it.
    connection_.run(
        "DELETE FROM signals WHERE account = ?1 AND (?2 IS NULL OR recording = ?2) AND "
        "(?3 IS NULL OR message IN (SELECT reply_id FROM turns WHERE " +
            kOf + "))",
        values);
    connection_.run("DELETE FROM calls WHERE turn IN (SELECT id FROM turns WHERE " + kOf + ")", values);
    connection_.run("DELETE FROM turns WHERE " + kOf, values);
  });
  emptyLog(connection_);
}

void Threads::addSignal(const QString& account, const QString& recording, const UserSignalMessage& signal) {
  const std::lock_guard lock(mutex_);
  // A signal sent again has the same id and is ignored. The number is one above the account's
  // highest, 5 after 4, so that feedback() can sort by it.
  connection_.run(
      "INSERT OR IGNORE INTO signals(account, id, recording, source, signal, message, panel, content, "
      "number) "
      "VALUES (?, ?, ?, ?, ?, ?, ?, ?, (SELECT coalesce(max(number), 0) + 1 FROM signals WHERE account = ?))",
      {account, signal.clientSignalId, recording, signal.source, signal.signal,
       signal.targetMessageId.value_or(QString()),
       textOf(signal.panelContext.value_or(Json()), "feedback_key"), text(signal.toJson()), account});
}

// Goes through the votes from old to new and lets each overwrite the one before it for the same
// message or panel: up as number 3 and down as number 7 leaves down. Votes without a message or
// panel key are passed over.
FeedbackStateMessage Threads::feedback(const QString& account, const QString& recording) {
  FeedbackStateMessage state;
  const std::lock_guard lock(mutex_);
  // The latest vote counts.
  Statement(connection_.handle(),
            "SELECT source, signal, message, panel FROM signals WHERE account = ? AND recording = ? ORDER BY "
            "number")
      .each({account, recording}, [&](const Row& row) {
        if (row.text(0) == u"chat_thumbs" && !row.text(2).isEmpty()) state.chat[row.text(2)] = row.text(1);
        if (row.text(0) == u"panel_thumbs" && !row.text(3).isEmpty()) state.panels[row.text(3)] = row.text(1);
      });
  return state;
}
