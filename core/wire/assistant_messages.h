// What the editor and the assistant service say to each other: one JSON object a frame, whose "type" names
// the message. Reading throws JsonError for a required key that is missing and for a value of another kind;
// nothing of a frame is taken for what it should be.
#pragma once

#include <QHash>
#include <QList>
#include <QString>
#include <QStringList>
#include <optional>
#include <variant>

#include "core/values/json.h"

// Durable commands.

/// The state of the edit that a command expects or left behind.
struct ExecutionContext {
  QString executionSessionId;
  QString compositionId;
  QString revision;
  bool operator==(const ExecutionContext&) const = default;

  Json toJson() const;
  static ExecutionContext fromJson(const Json& json);
};

/// What makes a call a durable command, whose receipt the engine keeps.
struct CommandMetadata {
  QString operationId;
  QString runId;
  QString executionSessionId;
  qint64 writerEpoch = 1;
  std::optional<ExecutionContext> expectedContext;
  QString argumentsHash;
  QString argumentsJson;  ///< The text that the hash was made of.

  Json toJson() const;
  static CommandMetadata fromJson(const Json& json);
};

/// From the service: a tool to run.
struct ClientToolCall {
  static constexpr char kType[] = "client_tool_call";

  QString toolCallId;
  QString toolName;
  std::optional<QString> displayName;
  Json arguments = Json::object();
  double timeout = 5;              ///< Seconds.
  Json metadata = Json::object();  ///< `CommandMetadata`, or empty.

  std::optional<QString> operationId() const { return optionalString(metadata, "operation_id"); }
  Json toJson() const;
  static ClientToolCall fromJson(const Json& json);
};

/// From the editor: what became of a call. A success has "error": null.
struct ToolResult {
  static constexpr char kType[] = "tool_result";

  QString toolCallId;
  Json result = Json::object();
  std::optional<QString> error;
  /// "operation_id", "execution_context" and "before_context", as far as they came, as they came.
  Json metadata = Json::object();

  std::optional<QString> operationId() const { return optionalString(metadata, "operation_id"); }
  Json toJson() const;
  static ToolResult fromJson(const Json& json);
};

/// From the service: the receipt is stored and needn't be sent again.
struct ToolResultAck {
  static constexpr char kType[] = "tool_result_ack";

  QString operationId;

  Json toJson() const;
  static ToolResultAck fromJson(const Json& json);
};

/// From the service: what became of this call?
struct ToolStatusQuery {
  static constexpr char kType[] = "tool_status_query";

  QString toolCallId;
  std::optional<QString> operationId;  ///< The engine's receipts answer, not the chat.

  Json toJson() const;
  static ToolStatusQuery fromJson(const Json& json);
};

struct ToolStatusResponse {
  static constexpr char kType[] = "tool_status_response";

  QString toolCallId;
  bool known = false;
  bool completed = false;
  Json result = Json::object();
  std::optional<QString> error;
  std::optional<Json> state;     ///< Of a durable command: text, or null for an unknown one.
  std::optional<Json> progress;  ///< Only while it runs: a number, or null when nobody can tell.

  Json toJson() const;
  static ToolStatusResponse fromJson(const Json& json);
};

// The conversation, from the service.

struct ToolCallNotification {
  static constexpr char kType[] = "tool_call_notification";

  QString toolCallId;
  QString toolName;
  QString status;
  QString message;

  Json toJson() const;
  static ToolCallNotification fromJson(const Json& json);
};

/// A help article that a reply links to. Its address is a stranger's.
struct SupportArticle {
  QString title;
  QString url;
  QString summary;
  bool operator==(const SupportArticle&) const = default;

  Json toJson() const;
  /// Nothing without a title or an address.
  static std::optional<SupportArticle> fromJson(const Json& json);
};

/// A piece or the whole of a reply.
struct AgentMessage {
  static constexpr char kType[] = "agent_message";

  QString content;
  bool streaming = false;
  std::optional<QString> id;
  std::optional<SupportArticle> supportArticle;  ///< Never on the wire: comes from a `UnifiedChatMessage`.

  Json toJson() const;
  static AgentMessage fromJson(const Json& json);
};

/// A chat entry of any role.
struct UnifiedChatMessage {
  static constexpr char kType[] = "message";

  QString role;
  QString content;
  std::optional<SupportArticle> supportArticle;
  std::optional<bool> streaming;
  std::optional<QString> name;
  std::optional<QString> displayName;
  std::optional<QString> status;
  std::optional<QString> id;

  bool isAssistant() const { return role == u"assistant"; }
  bool isTool() const { return role == u"tool"; }
  Json toJson() const;
  static UnifiedChatMessage fromJson(const Json& json);
};

struct SessionInfoMessage {
  static constexpr char kType[] = "session_info";

  QString sessionId;
  bool isNewSession = true;  ///< No history follows.
  bool persistenceEnabled = false;
  qint64 protocolVersion = 0;
  QStringList capabilities;

  Json toJson() const;
  static SessionInfoMessage fromJson(const Json& json);
};

/// A stored message of the conversation.
struct ChatMessageData {
  QString role;
  QString content;
  std::optional<QString> name;
  std::optional<QString> displayName;
  std::optional<QString> status;
  std::optional<QList<Json>> toolCalls;  ///< Objects with "id", "name", "display_name" and "args".
  std::optional<QString> toolCallId;
  std::optional<QString> toolName;
  std::optional<QString> id;

  Json toJson() const;
  static ChatMessageData fromJson(const Json& json);
};

struct SessionHistoryMessage {
  static constexpr char kType[] = "session_history";

  QList<ChatMessageData> messages;

  Json toJson() const;
  static SessionHistoryMessage fromJson(const Json& json);
};

/// Requests that the user could make.
template <const char* Type>
struct RequestsMessage {
  static constexpr const char* kType = Type;

  QStringList items;

  Json toJson() const;
  static RequestsMessage fromJson(const Json& json);
};
inline constexpr char kSuggestions[] = "suggestions";
inline constexpr char kActionCatalog[] = "action_catalog";
using SuggestionsMessage = RequestsMessage<kSuggestions>;      ///< What may come next.
using ActionCatalogMessage = RequestsMessage<kActionCatalog>;  ///< All that there is.

/// The user's votes so far.
struct FeedbackStateMessage {
  static constexpr char kType[] = "feedback_state";

  QHash<QString, QString> chat;    ///< By message.
  QHash<QString, QString> panels;  ///< By panel.

  Json toJson() const;
  static FeedbackStateMessage fromJson(const Json& json);
};

struct AssistantSignalAckMessage {
  static constexpr char kType[] = "assistant_signal_ack";

  QString clientSignalId;
  bool ok = true;
  std::optional<QString> error;

  Json toJson() const;
  static AssistantSignalAckMessage fromJson(const Json& json);
};

// The conversation, from the editor.

/// A stretch of the timeline in whole milliseconds.
struct MessageSelection {
  qint64 startMs = 0;
  qint64 endMs = 0;
  bool operator==(const MessageSelection&) const = default;
};

struct UserMessage {
  static constexpr char kType[] = "user_message";

  QString content;
  std::optional<Json> signalContext;
  std::optional<MessageSelection> selection;
  // Given by the connection that sends it.
  std::optional<QString> runId;
  std::optional<Json> executionContext;

  Json toJson() const;
  static UserMessage fromJson(const Json& json);
};

/// A vote, rating or remark about a reply or a panel.
struct UserSignalMessage {
  static constexpr char kType[] = "user_signal";

  QString source;
  QString signal;
  QString clientSignalId;
  std::optional<QString> targetMessageId;
  std::optional<QString> comment;
  std::optional<Json> panelContext;
  QStringList tags;

  Json toJson() const;
  static UserSignalMessage fromJson(const Json& json);
};

/// The user works on another composition now.
struct SetCommit {
  static constexpr char kType[] = "set_commit";

  quint64 commitId = 0;
  std::optional<quint64> inheritMarkerFrom;  ///< Whose conversation goes along.
  bool keepSourceMarker = false;             ///< That one keeps it, too.

  Json toJson() const;
  static SetCommit fromJson(const Json& json);
};

/// Messages that say no more than their type.
template <const char* Type>
struct BareMessage {
  static constexpr const char* kType = Type;
  Json toJson() const { return {{"type", Type}}; }
  static BareMessage fromJson(const Json&) { return {}; }
};
inline constexpr char kCancelRequest[] = "cancel_request";
inline constexpr char kCancelAck[] = "cancel_ack";
inline constexpr char kPing[] = "ping";
inline constexpr char kPong[] = "pong";
using CancelRequestMessage = BareMessage<kCancelRequest>;
using CancelAckMessage = BareMessage<kCancelAck>;
using PingMessage = BareMessage<kPing>;
using PongMessage = BareMessage<kPong>;

using EditorMessage =
    std::variant<ClientToolCall, ToolResult, ToolStatusQuery, ToolCallNotification, AgentMessage, UserMessage,
                 UserSignalMessage, AssistantSignalAckMessage, CancelRequestMessage, CancelAckMessage,
                 PingMessage, PongMessage, SessionInfoMessage, SessionHistoryMessage, SuggestionsMessage,
                 ActionCatalogMessage, UnifiedChatMessage, FeedbackStateMessage>;

/// Nothing for an unknown or absent type, and for the types that only one side reads by itself
/// ("tool_status_response", "tool_result_ack", "set_commit").
std::optional<EditorMessage> parseEditorMessage(const Json& json);

/// The name that a tool has today.
QString canonicalToolName(const QString& name);
