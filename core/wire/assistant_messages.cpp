/*
 * Turns the messages between editor and assistant into JSON and back. An incoming object enters
 * through parseEditorMessage, which reads its "type" and hands it to the fromJson of the one
 * message whose kType matches. Fields a message can't do without are read with the required...
 * helpers; the others fall back to a default or stay absent. In the other direction toJson writes
 * the type beside the fields, and mostly leaves out optional ones that aren't set.
 */
#include "core/wire/assistant_messages.h"

#include <algorithm>

#include "core/wire/fields.h"

namespace {

// The inner braces are a key and its value, so this is an object with one member and not an array.
Json object(const char* type) { return {{"type", type}}; }

// For fields where absent and empty mean the same.
QString text(const Json& json, const char* key) { return textOrAbsent(json, key).value_or(QString()); }

// Points into `json`, so it is valid only as long as that is. Null when the key isn't given.
const Json* listOrAbsent(const Json& json, const char* key) {
  return isGiven(json, key) ? &requiredArray(json, key) : nullptr;
}

// An empty list passes. The key is there only for the message, as in: an item of "messages" is no
// object.
void requireObjects(const Json& list, const char* key) {
  if (!std::ranges::all_of(list, [](const Json& item) { return item.is_object(); }))
    throw JsonError(std::string("an item of \"") + key + "\" is no object");
}

/// The texts of a list, without what is none.
QStringList texts(const Json& json, const char* key) {
  QStringList result;
  const Json* const list = listOrAbsent(json, key);
  if (list == nullptr) return result;
  for (const Json& item : *list)
    if (item.is_string()) result += item.get<QString>();
  return result;
}

/// Without what isn't text.
QHash<QString, QString> votes(const Json& json, const char* key) {
  QHash<QString, QString> result;
  const Json* const given = optionalObject(json, key);
  if (given == nullptr) return result;
  for (const auto& [name, vote] : given->items())
    if (vote.is_string()) result[QString::fromStdString(name)] = vote.get<QString>();
  return result;
}

Json toObject(const QHash<QString, QString>& votes) {
  // Begins as an object, so that no votes give {} and not null.
  Json json = Json::object();
  for (auto vote = votes.begin(); vote != votes.end(); ++vote) json[vote.key().toStdString()] = vote.value();
  return json;
}

/// A whole number that no conversion wraps.
quint64 requiredId(const Json& json, const char* key) {
  const auto found = json.find(key);
  // An unsigned number is taken as it is, also above the highest qint64. A signed one goes through
  // requiredInt and must not be negative: a 7 from parsed text is stored unsigned, a 7 put in from
  // an int is signed, and both pass, while -1 fails.
  if (found == json.end() || !(found->is_number_unsigned() || requiredInt(json, key) >= 0))
    throw JsonError(std::string("the key \"") + key + "\" is no id");
  return found->get<quint64>();
}

std::optional<MessageSelection> selectionOf(const Json& json) {
  const Json* const selection = optionalObject(json, "selection");
  if (selection == nullptr) return std::nullopt;
  const auto start = optionalInt(*selection, "start_ms"), end = optionalInt(*selection, "end_ms");
  // Half a selection counts as none; the message around it is still read.
  if (!start || !end) return std::nullopt;
  return MessageSelection{*start, *end};
}

// Nothing means that the type is another one. Once the type matches, a bad field is an error of
// fromJson and not an empty result.
template <class Message>
std::optional<EditorMessage> decode(const Json& json, const QString& type) {
  if (type != QLatin1String(Message::kType)) return std::nullopt;
  return Message::fromJson(json);
}

// The pointer is never read and may be null: it only lets the compiler deduce the alternatives of
// the variant.
template <class... Messages>
std::optional<EditorMessage> decodeAny(const Json& json, const QString& type, std::variant<Messages...>*) {
  // The fold tries the alternatives in their order and stops at the first that gives a message,
  // because || doesn't evaluate what follows a true operand.
  std::optional<EditorMessage> message;
  (void)((message = decode<Messages>(json, type)) || ...);
  return message;
}

}  // namespace

Json ExecutionContext::toJson() const {
  return {{"execution_session_id", executionSessionId},
          {"composition_id", compositionId},
          {"revision", revision}};
}

ExecutionContext ExecutionContext::fromJson(const Json& json) {
  return {requiredString(json, "execution_session_id"), requiredString(json, "composition_id"),
          requiredString(json, "revision")};
}

Json CommandMetadata::toJson() const {
  // Writes all seven keys each time; without an expected context its key holds null.
  return {{"operation_id", operationId},
          {"run_id", runId},
          {"execution_session_id", executionSessionId},
          {"writer_epoch", writerEpoch},
          {"expected_context", expectedContext ? expectedContext->toJson() : Json()},
          {"arguments_hash", argumentsHash},
          {"arguments_json", argumentsJson}};
}

CommandMetadata CommandMetadata::fromJson(const Json& json) {
  // The context may be missing as a whole, but when it is there its three fields are required.
  const auto expected = objectOrAbsent(json, "expected_context");
  return {requiredString(json, "operation_id"),
          requiredString(json, "run_id"),
          requiredString(json, "execution_session_id"),
          requiredInt(json, "writer_epoch"),
          expected ? std::optional(ExecutionContext::fromJson(*expected)) : std::nullopt,
          requiredString(json, "arguments_hash"),
          requiredString(json, "arguments_json")};
}

Json ClientToolCall::toJson() const {
  // The metadata lies on the same level as the call's own keys. They are written after it, so they
  // win where a name occurs in both.
  Json json = metadata;
  json["type"] = kType;
  json["tool_call_id"] = toolCallId;
  json["tool_name"] = toolName;
  put(json, "display_name", displayName);
  json["arguments"] = arguments;
  json["timeout"] = timeout;
  return json;
}

ClientToolCall ClientToolCall::fromJson(const Json& json) {
  ClientToolCall call;
  call.toolCallId = requiredString(json, "tool_call_id");
  call.toolName = requiredString(json, "tool_name");
  call.displayName = textOrAbsent(json, "display_name");
  // A call without arguments gets an empty object, so that whoever reads them needn't check for
  // null.
  call.arguments = objectOrAbsent(json, "arguments").value_or(Json::object());
  // Without a number the default that ClientToolCall gives the member stays.
  call.timeout = numberOrAbsent(json, "timeout").value_or(call.timeout);
  // The operation id decides whether the call carries metadata. If it does, the way through
  // CommandMetadata checks its required fields and keeps only the keys known there.
  if (isGiven(json, "operation_id")) call.metadata = CommandMetadata::fromJson(json).toJson();
  return call;
}

Json ToolResult::toJson() const {
  Json json = metadata;
  json["type"] = kType;
  json["tool_call_id"] = toolCallId;
  json["result"] = result;
  // Written on success too, as null, so the key is there in either case.
  json["error"] = error ? Json(*error) : Json();
  return json;
}

ToolResult ToolResult::fromJson(const Json& json) {
  ToolResult result = {text(json, "tool_call_id"), objectOrAbsent(json, "result").value_or(Json::object()),
                       textOrAbsent(json, "error")};
  // Only these three keys are taken over as metadata; other unknown keys are dropped. The test
  // with contains must come first, since reading a missing key of a const object is undefined. A
  // null that was sent stays a null.
  for (const char* key : {"operation_id", "execution_context", "before_context"})
    if (json.contains(key)) result.metadata[key] = json[key];
  return result;
}

Json ToolResultAck::toJson() const {
  Json json = object(kType);
  json["operation_id"] = operationId;
  return json;
}

ToolResultAck ToolResultAck::fromJson(const Json& json) { return {requiredString(json, "operation_id")}; }

Json ToolStatusQuery::toJson() const {
  Json json = object(kType);
  json["tool_call_id"] = toolCallId;
  put(json, "operation_id", operationId);
  return json;
}

ToolStatusQuery ToolStatusQuery::fromJson(const Json& json) {
  return {text(json, "tool_call_id"), optionalString(json, "operation_id")};
}

Json ToolStatusResponse::toJson() const {
  Json json = object(kType);
  json["tool_call_id"] = toolCallId;
  json["known"] = known;
  json["completed"] = completed;
  put(json, "state", state);
  put(json, "progress", progress);
  json["result"] = result;
  put(json, "error", error);
  return json;
}

ToolStatusResponse ToolStatusResponse::fromJson(const Json& json) {
  // Takes a value of whatever JSON type, and tells a null that was sent from a key that is
  // missing.
  const auto asItCame = [&](const char* key) {
    return json.contains(key) ? std::optional<Json>(json[key]) : std::nullopt;
  };
  // The values follow the order of the members, which differs from the order in which toJson
  // writes the keys. "known" and "completed" have no default, unlike the result.
  return {text(json, "tool_call_id"),
          requiredBool(json, "known"),
          requiredBool(json, "completed"),
          objectOrAbsent(json, "result").value_or(Json::object()),
          textOrAbsent(json, "error"),
          asItCame("state"),
          asItCame("progress")};
}

Json ToolCallNotification::toJson() const {
  Json json = object(kType);
  json["tool_call_id"] = toolCallId;
  json["tool_name"] = toolName;
  json["status"] = status;
  json["message"] = message;
  return json;
}

ToolCallNotification ToolCallNotification::fromJson(const Json& json) {
  return {text(json, "tool_call_id"), text(json, "tool_name"), text(json, "status"), text(json, "message")};
}

Json SupportArticle::toJson() const { return {{"title", title}, {"summary", summary}, {"url", url}}; }

std::optional<SupportArticle> SupportArticle::fromJson(const Json& json) {
  SupportArticle article = {text(json, "title"), text(json, "url"), text(json, "summary")};
  // Without a title or a link there is no article; the summary may be missing.
  if (article.title.isEmpty() || article.url.isEmpty()) return std::nullopt;
  return article;
}

Json AgentMessage::toJson() const {
  Json json = object(kType);
  json["content"] = content;
  json["streaming"] = streaming;
  put(json, "id", id);
  return json;
}

AgentMessage AgentMessage::fromJson(const Json& json) {
  // A message that says nothing about streaming counts as complete. The last member has no key in
  // the JSON and starts out empty.
  return {
      text(json, "content"), flagOrAbsent(json, "streaming").value_or(false), textOrAbsent(json, "id"), {}};
}

Json UnifiedChatMessage::toJson() const {
  Json json = object(kType);
  json["role"] = role;
  json["content"] = content;
  if (supportArticle) json["support_article"] = supportArticle->toJson();
  put(json, "streaming", streaming);
  put(json, "name", name);
  put(json, "display_name", displayName);
  put(json, "status", status);
  put(json, "id", id);
  return json;
}

UnifiedChatMessage UnifiedChatMessage::fromJson(const Json& json) {
  // An article without title or link comes out as none, and the message itself is still read. Here
  // "streaming" stays optional, so absent and false remain different.
  const auto article = objectOrAbsent(json, "support_article");
  return {text(json, "role"),
          text(json, "content"),
          article ? SupportArticle::fromJson(*article) : std::nullopt,
          flagOrAbsent(json, "streaming"),
          textOrAbsent(json, "name"),
          textOrAbsent(json, "display_name"),
          textOrAbsent(json, "status"),
          textOrAbsent(json, "id")};
}

Json SessionInfoMessage::toJson() const {
  Json json = object(kType);
  json["session_id"] = sessionId;
  json["is_new_session"] = isNewSession;
  json["persistence_enabled"] = persistenceEnabled;
  json["protocol_version"] = protocolVersion;
  json["capabilities"] = capabilities;
  return json;
}

SessionInfoMessage SessionInfoMessage::fromJson(const Json& json) {
  SessionInfoMessage info;
  info.sessionId = requiredString(json, "session_id");
  // Without the key the session counts as new, and below persistence counts as off.
  info.isNewSession = flagOrAbsent(json, "is_new_session").value_or(true);
  info.persistenceEnabled = flagOrAbsent(json, "persistence_enabled").value_or(false);
  // The version comes as a double, and converting one that qint64 can't hold is undefined, so it
  // is clamped first. The bound lies within both qint64 and the whole numbers that a double holds
  // exactly: 1e300 becomes 10^15, and 2.7 becomes 2.
  constexpr double kHighest = 1e15;
  info.protocolVersion =
      qint64(std::clamp(numberOrAbsent(json, "protocol_version").value_or(0), -kHighest, kHighest));
  // Unlike texts(), this drops nothing: an item that is no text is kept as its JSON, so the number
  // 3 becomes "3".
  if (const Json* const list = listOrAbsent(json, "capabilities")) {
    for (const Json& item : *list)
      info.capabilities += item.is_string() ? item.get<QString>() : QString::fromUtf8(toJsonText(item));
  }
  return info;
}

Json ChatMessageData::toJson() const {
  Json json = {{"role", role}, {"content", content}};
  put(json, "name", name);
  put(json, "display_name", displayName);
  put(json, "status", status);
  // An empty list is written as [], and only an absent one leaves the key out.
  if (toolCalls) json["tool_calls"] = Json::array_t(toolCalls->begin(), toolCalls->end());
  put(json, "tool_call_id", toolCallId);
  put(json, "tool_name", toolName);
  put(json, "id", id);
  return json;
}

ChatMessageData ChatMessageData::fromJson(const Json& json) {
  ChatMessageData message;
  // Role and content must be there, while UnifiedChatMessage accepts a message without them.
  message.role = requiredString(json, "role");
  message.content = requiredString(json, "content");
  message.name = textOrAbsent(json, "name");
  message.displayName = textOrAbsent(json, "display_name");
  message.status = textOrAbsent(json, "status");
  if (const Json* const calls = listOrAbsent(json, "tool_calls")) {
    // Checked before the copy, so toolCalls holds objects only.
    requireObjects(*calls, "tool_calls");
    message.toolCalls = QList<Json>(calls->begin(), calls->end());
  }
  message.toolCallId = textOrAbsent(json, "tool_call_id");
  message.toolName = textOrAbsent(json, "tool_name");
  message.id = textOrAbsent(json, "id");
  return message;
}

Json SessionHistoryMessage::toJson() const {
  Json json = object(kType);
  // Set before the loop, so that an empty history gives [] instead of leaving the key out.
  json["messages"] = Json::array();
  for (const ChatMessageData& message : messages) json["messages"].push_back(message.toJson());
  return json;
}

SessionHistoryMessage SessionHistoryMessage::fromJson(const Json& json) {
  SessionHistoryMessage history;
  const Json* const list = listOrAbsent(json, "messages");
  if (list == nullptr) return history;
  // A single item that is no object fails the whole history; no shortened one is returned.
  requireObjects(*list, "messages");
  for (const Json& message : *list) history.messages += ChatMessageData::fromJson(message);
  return history;
}

// Messages that are a list of texts and differ only in their type share this code.
template <const char* Type>
Json RequestsMessage<Type>::toJson() const {
  return {{"type", Type}, {"items", items}};
}
template <const char* Type>
RequestsMessage<Type> RequestsMessage<Type>::fromJson(const Json& json) {
  return {texts(json, "items")};
}
// The definitions above are visible only here, so each type in use has to be instantiated here. A
// further one needs its own line.
template struct RequestsMessage<kSuggestions>;
template struct RequestsMessage<kActionCatalog>;

Json FeedbackStateMessage::toJson() const {
  Json json = object(kType);
  json["chat"] = toObject(chat);
  json["panels"] = toObject(panels);
  return json;
}

FeedbackStateMessage FeedbackStateMessage::fromJson(const Json& json) {
  // A missing map becomes an empty one, and a vote that isn't text is skipped.
  return {votes(json, "chat"), votes(json, "panels")};
}

Json AssistantSignalAckMessage::toJson() const {
  Json json = object(kType);
  json["client_signal_id"] = clientSignalId;
  json["ok"] = ok;
  put(json, "error", error);
  return json;
}

AssistantSignalAckMessage AssistantSignalAckMessage::fromJson(const Json& json) {
  // An answer that doesn't say "ok" counts as a success; only the id of the signal is required.
  return {requiredString(json, "client_signal_id"), flagOrAbsent(json, "ok").value_or(true),
          textOrAbsent(json, "error")};
}

Json UserMessage::toJson() const {
  Json json = object(kType);
  json["content"] = content;
  put(json, "signal_context", signalContext);
  if (selection) json["selection"] = {{"start_ms", selection->startMs}, {"end_ms", selection->endMs}};
  put(json, "run_id", runId);
  put(json, "execution_context", executionContext);
  return json;
}

UserMessage UserMessage::fromJson(const Json& json) {
  // Copies the object, because optionalObject only points into `json` and the message may outlive
  // that.
  const auto objectIfAny = [&](const char* key) {
    const Json* const found = optionalObject(json, key);
    return found == nullptr ? std::nullopt : std::optional<Json>(*found);
  };
  return {requiredString(json, "content"), objectIfAny("signal_context"), selectionOf(json),
          textOrAbsent(json, "run_id"), objectIfAny("execution_context")};
}

Json UserSignalMessage::toJson() const {
  Json json = object(kType);
  json["source"] = source;
  json["signal"] = signal;
  json["client_signal_id"] = clientSignalId;
  put(json, "target_message_id", targetMessageId);
  put(json, "comment", comment);
  put(json, "panel_context", panelContext);
  // No tags and an empty list are the same: the key is left out, and reading gives an empty list
  // again.
  if (!tags.isEmpty()) json["tags"] = tags;
  return json;
}

UserSignalMessage UserSignalMessage::fromJson(const Json& json) {
  UserSignalMessage message;
  message.source = requiredString(json, "source");
  message.signal = requiredString(json, "signal");
  message.clientSignalId = requiredString(json, "client_signal_id");
  message.targetMessageId = textOrAbsent(json, "target_message_id");
  message.comment = textOrAbsent(json, "comment");
  message.panelContext = objectOrAbsent(json, "panel_context");
  message.tags = texts(json, "tags");
  return message;
}

Json SetCommit::toJson() const {
  Json json = object(kType);
  json["commit_id"] = commitId;
  // keepSourceMarker goes out only together with a commit to inherit from. Without one the key is
  // missing, and fromJson reads false.
  if (!inheritMarkerFrom) return json;
  json["inherit_marker_from"] = *inheritMarkerFrom;
  json["keep_source_marker"] = keepSourceMarker;
  return json;
}

SetCommit SetCommit::fromJson(const Json& json) {
  SetCommit message;
  message.commitId = requiredId(json, "commit_id");
  // May be missing, but when given it must be as valid an id as commit_id.
  if (isGiven(json, "inherit_marker_from"))
    message.inheritMarkerFrom = requiredId(json, "inherit_marker_from");
  message.keepSourceMarker = flagOrAbsent(json, "keep_source_marker").value_or(false);
  return message;
}

// Gives nothing for an object without a type or with one that no message has, so the caller can
// pass over it. A known type with bad fields throws instead.
std::optional<EditorMessage> parseEditorMessage(const Json& json) {
  const auto type = textOrAbsent(json, "type");
  return type ? decodeAny(json, *type, static_cast<EditorMessage*>(nullptr)) : std::nullopt;
}

// Gives the one name under which a tool is known here: "remove_profanity" becomes
// "delete_profanity". Case counts, and a name not listed comes back as it is, so applying this
// twice changes nothing more.
QString canonicalToolName(const QString& name) {
  if (name == u"remove_filler_words") return QStringLiteral("delete_fillers");
  if (name == u"remove_profanity") return QStringLiteral("delete_profanity");
  if (name == u"find_in_transcript") return QStringLiteral("find_text");
  return name;
}
