/*
 * Keeps one JSON file per operation and moves its entry through the states running, saving,
 * completed and unknown. The actions that change an entry read it back from disk first and, if it
 * is in another state than they expect, only answer what is stored. begin writes the entry before
 * it tells the caller that the command is admitted; complete adds the receipt, persist waits until
 * the edit is saved, and ack renames the file so that outbox stops sending it. No entry is held in
 * memory, so a new process goes on from the files.
 */
#include "engine/tools/command_store.h"

#include <QDateTime>
#include <algorithm>
#include <chrono>

#include "bridge/wire/engine_failures.h"
#include "core/files/files.h"
#include "core/wire/assistant_schema.h"
#include "engine/media/engine_error.h"
#include "engine/media/file.h"

namespace engine {

namespace {

// Counted from the last write of a file. A completed entry that nobody acknowledged stays however
// old it is.
constexpr auto kKept = std::chrono::days(7);
// Takes the place of .json, so outbox() can pass over such files by name without reading them.
constexpr auto kAcknowledged = ".acknowledged";

Json failure(const char* kind, const char* message) {
  return {{"error", {{"kind", kind}, {"message", message}}}};
}

// Also asked of null entries, for operations that nobody began and for acknowledged files; the
// callers count on false then.
bool isIn(const Json& entry, const char* state) {
  return optionalString(entry, "state") == QLatin1String(state);
}

QString sessionOf(const Json& context) {
  return optionalString(context, "execution_session_id").value_or(QString());
}

/// What the application may see of an entry.
Json shown(const Json& entry) {
  // Begins as an object, so an operation that nobody began is answered with {} and not with null.
  Json answer = Json::object();
  for (const char* key : {"state", "receipt", "before_context", "last_observation"}) {
    if (entry.contains(key)) answer[key] = entry[key];
  }
  return answer;
}

// Wall-clock time, because it is compared with what earlier processes stored.
qint64 now() { return QDateTime::currentMSecsSinceEpoch(); }

}  // namespace

// The id is hashed, so its own characters don't get into the path. Nothing is created before the
// first store().
CommandStore::CommandStore(const std::filesystem::path& projectFolder, const QString& recordingId)
    : folder_(projectFolder / "assistant_commands" / assistantHashOf(recordingId).toStdString()) {}

Json CommandStore::answer(const Json& command, const Present& present) {
  const QString action = optionalString(command, "action").value_or(QString());
  if (action == u"protocol") return {{"schema_hash", assistantSchemaHash()}};
  if (action == u"context") return present.context;
  if (action == u"outbox") return outbox(present);
  // The id becomes a file name, so it is checked before any action that uses it. The three above
  // need none.
  if (!isSafeId(optionalString(command, "operation_id").value_or(QString())))
    return failure("invalid_command", "The operation has no id that can be used");
  if (action == u"begin") return begin(command, present);
  if (action == u"complete") return complete(command, present);
  if (action == u"observe") return observe(command, present);
  if (action == u"persisted") return persist(command, present);
  if (action == u"ack") return acknowledge(command, present);
  if (action == u"status") return shown(stored(command, present));
  return failure("invalid_command", "The action is unknown");
}

Json CommandStore::begin(const Json& command, const Present& present) {
  const Json* const call = optionalObject(command, "command");
  const auto tool = call == nullptr ? std::nullopt : optionalString(*call, "tool_name");
  const auto arguments = call == nullptr ? std::nullopt : optionalString(*call, "arguments_json");
  const auto hash = call == nullptr ? std::nullopt : optionalString(*call, "arguments_hash");
  // A missing hash is unequal to any value and is refused here too, so tool, arguments and hash
  // are all set below.
  if (!tool || !arguments || hash != assistantHashOf(*arguments))
    return failure("invalid_command", "The command's arguments don't have the hash that was sent");

  const Json known = stored(command, present);
  if (!known.is_null()) {
    // An entry without a tool name, such as load() returns for a damaged file, can't be compared.
    // It is answered with its state and not as a conflict.
    const bool isSame = !known.contains("tool_name") || (optionalString(known, "tool_name") == tool &&
                                                         optionalString(known, "arguments_hash") == hash);
    return isSame ? shown(known)
                  : failure("operation_conflict", "The operation was begun with another command");
  }
  const Json* const expected = optionalObject(*call, "expected_context");
  // Each item of the present context must be expected with the same value: present revision "7"
  // against expected "6" is stale. Further expected keys don't matter, and without any expectation
  // only the session is compared.
  const bool isPresent =
      expected == nullptr || std::ranges::all_of(present.context.items(), [&](const auto& item) {
        return expected->contains(item.key()) && (*expected)[item.key()] == item.value();
      });
  if (optionalString(*call, "execution_session_id") != sessionOf(present.context) || !isPresent)
    return failure("stale_revision", kStaleRevisionText);

  try {
    // Written before the answer, so that no command is admitted without a trace. A command that
    // doesn't say whether it is a mutation counts as one.
    store(requiredString(command, "operation_id"),
          {{"tool_name", *tool},
           {"arguments_hash", *hash},
           {"mutation", optionalBool(command, "mutation").value_or(true)},
           {"state", "running"},
           {"before_context", present.context}});
  } catch (const std::exception&) {
    return failure("failed", "The command can't be written down");
  }
  return {{"state", "running"}, {"admitted", true}, {"before_context", present.context}};
}

// Takes a receipt only while the entry is running. When it is delivered twice, the second call
// gets the first receipt back.
Json CommandStore::complete(const Json& command, const Present& present) {
  Json entry = stored(command, present);
  if (!isIn(entry, "running")) return shown(entry);
  const QString operation = requiredString(command, "operation_id");
  Json receipt = requiredObject(command, "receipt");
  receipt["operation_id"] = operation;
  receipt["before_context"] = entry["before_context"];
  receipt["execution_context"] = present.context;
  // A mutation that moved the revision from "4" to "5" has to wait for persist(). With an
  // unchanged revision there is nothing to save, and the entry is completed at once.
  const bool hasChanged = entry["before_context"]["revision"] != present.context["revision"];
  entry["state"] = hasChanged && entry["mutation"] == true ? "saving" : "completed";
  entry["completed_at"] = now();
  entry["receipt"] = std::move(receipt);
  store(operation, entry);
  return shown(entry);
}

Json CommandStore::observe(const Json& command, const Present& present) {
  Json entry = stored(command, present);
  if (!isIn(entry, "running")) return shown(entry);
  const QString operation = requiredString(command, "operation_id");
  // No action leads out of this state: a receipt that comes later finds no running entry and isn't
  // stored.
  entry["state"] = "unknown";
  entry["last_observation"] = requiredObject(command, "receipt");
  entry["last_observation"]["operation_id"] = operation;
  store(operation, entry);
  return shown(entry);
}

Json CommandStore::persist(const Json& command, const Present& present) {
  Json entry = stored(command, present);
  if (!isIn(entry, "saving")) return shown(entry);
  const QString revision = requiredString(entry["receipt"]["execution_context"], "revision");
  // Compared as numbers, since "10" sorts before "9" as text. A receipt of revision 5 stays in
  // saving while 4 is saved and is completed at 5.
  if (revision.toULongLong() > present.savedRevision) return shown(entry);
  entry["state"] = "completed";
  store(requiredString(command, "operation_id"), entry);
  return shown(entry);
}

Json CommandStore::acknowledge(const Json& command, const Present& present) {
  const Json entry = stored(command, present);
  const QString operation = requiredString(command, "operation_id");
  std::error_code ignored;  // Then the receipt is sent once more.
  if (isIn(entry, "completed"))
    std::filesystem::rename(fileOf(operation), acknowledgedFileOf(operation), ignored);
  return shown(entry);
}

Json CommandStore::outbox(const Present& present) {
  const auto oldest = std::filesystem::file_time_type::clock::now() - kKept;
  std::vector<Json> waiting;
  std::error_code error;
  // Without a folder the iterator reports an error at once, and the answer is an empty list.
  for (std::filesystem::directory_iterator file(folder_, error), end; !error && file != end;
       file.increment(error)) {
    const bool isAcknowledged = file->path().extension() == kAcknowledged;
    const Json entry = isAcknowledged ? Json() : load(file->path(), present);
    if (isIn(entry, "completed")) {
      waiting.push_back(entry);
      continue;
    }
    std::error_code ignored;
    // When the time can't be read, the file stays.
    const auto written = file->last_write_time(ignored);
    if (!ignored && written < oldest) std::filesystem::remove(file->path(), ignored);
  }
  // A directory has no order of its own. Receipts go out in the order in which the commands ended,
  // which for saved ones is before the save.
  std::ranges::sort(waiting, {},
                    [](const Json& entry) { return optionalInt(entry, "completed_at").value_or(0); });
  Json receipts = Json::array();
  for (const Json& entry : waiting) receipts.push_back(entry["receipt"]);
  return {{"receipts", std::move(receipts)}};
}

std::filesystem::path CommandStore::fileOf(const QString& operation) const {
  return folder_ / (operation.toStdString() + ".json");
}

std::filesystem::path CommandStore::acknowledgedFileOf(const QString& operation) const {
  return fileOf(operation).replace_extension(kAcknowledged);
}

Json CommandStore::stored(const Json& command, const Present& present) const {
  const QString operation = requiredString(command, "operation_id");
  const Json entry = load(fileOf(operation), present);
  return entry.is_null() ? load(acknowledgedFileOf(operation), present) : entry;
}

Json CommandStore::load(const std::filesystem::path& file, const Present& present) const {
  std::error_code ignored;
  if (!std::filesystem::exists(file, ignored)) return nullptr;
  // Not null: the operation may have taken effect, and null would let begin() admit it again.
  static const Json damaged = {{"state", "unknown"}};
  try {
    Json entry = parseJson(QByteArray::fromStdString(readFile(file)));
    const bool isOnItsWay = isIn(entry, "running") || isIn(entry, "saving");
    // Changed only in what is returned; the file keeps its state. An entry that began in session
    // "a" is unknown to session "b".
    if (isOnItsWay && sessionOf(requiredObject(entry, "before_context")) != sessionOf(present.context))
      entry["state"] = "unknown";
    // Called only because it throws: a completed entry without a receipt counts as damaged, and
    // outbox() can rely on the receipt.
    if (isIn(entry, "completed")) requiredObject(entry, "receipt");
    requiredString(entry, "state");
    return entry;
  } catch (const std::exception&) {
    return damaged;
  }
}

void CommandStore::store(const QString& operation, const Json& entry) const {
  std::filesystem::create_directories(folder_);
  replaceFile(fileOf(operation), toJsonText(entry).toStdString());
}

}  // namespace engine
