/*
 * Turns the stored messages of a session back into the chat. The tool results are collected first,
 * by the id of their call, so that each call can be given its result when its assistant message is
 * reached. Neighbouring assistant messages become one, and tool messages add none of their own.
 */
#include "app/state/assistant/turn/stored_conversation.h"

namespace {

// The outcome is an object in each case: nothing gives {}, and a plain text or another JSON value
// such as "[1]" is wrapped as {"raw":"[1]"}.
Json resultIn(const QString& content) {
  if (content.isEmpty()) return Json::object();
  try {
    if (Json result = parseJson(content.toUtf8()); result.is_object()) return result;
  } catch (const JsonError&) {  // A plain text.
  }
  return {{"raw", content}};
}

QHash<QString, Json> resultsIn(const SessionHistoryMessage& history) {
  QHash<QString, Json> results;
  for (const ChatMessageData& stored : history.messages)
    if (stored.role == u"tool" && stored.toolCallId) results[*stored.toolCallId] = resultIn(stored.content);
  return results;
}

QList<ToolExecution> executionsOf(const ChatMessageData& stored, const QHash<QString, Json>& results) {
  QList<ToolExecution> executions;
  // Used as both start and end of every call, so a call without a stored result counts as
  // completed, too, only with no result.
  const QDateTime now = QDateTime::currentDateTime();
  for (const Json& call : stored.toolCalls.value_or(QList<Json>())) {
    const QString id = optionalString(call, "id").value_or(QString());
    const Json* args = optionalObject(call, "args");
    const auto result = results.constFind(id);
    executions +=
        ToolExecution{.id = id,
                      .name = optionalString(call, "name").value_or(QString()),
                      .displayName = optionalString(call, "display_name"),
                      .args = args ? *args : Json::object(),
                      .result = result == results.constEnd() ? std::nullopt : std::optional(*result),
                      .error = {},
                      .startedAt = now,
                      .completedAt = now};
  }
  return executions;
}

// A side that is blank is left out, so no empty paragraph is made.
QString joined(const QString& before, const QString& next) {
  const QString a = before.trimmed(), b = next.trimmed();
  return a.isEmpty() ? b : b.isEmpty() ? a : a + QStringLiteral("\n\n") + b;
}

}  // namespace

QList<EditorChatMessage> chatFrom(const SessionHistoryMessage& history) {
  const QHash<QString, Json> results = resultsIn(history);
  QList<EditorChatMessage> chat;
  for (const ChatMessageData& stored : history.messages) {
    if (stored.role == u"user") chat += EditorChatMessage::user(stored.content);
    if (stored.role != u"assistant") continue;
    const auto executions = executionsOf(stored, results);
    // Tool messages between two assistant ones add nothing to the chat, so the last message is
    // still the assistant's and the text goes on there.
    if (!chat.isEmpty() && chat.last().isAssistant()) {
      chat.last().content = joined(chat.last().content, stored.content);
    } else {
      chat += EditorChatMessage::assistant(stored.content);
    }
    chat.last().toolExecutions += executions;
    // The last id that was stored wins; a part without one keeps the id from before.
    if (stored.id) chat.last().serverId = stored.id;
  }
  return chat;
}
