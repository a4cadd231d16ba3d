/*
 * Keeps one WebSocket to the assistant's service and carries messages, tool calls and their
 * results over it. connect() runs open(), which fetches a token and a context, opens the wire,
 * then sends what piled up while offline. Frames enter at handleMessage(); dispatch() hands tool
 * calls to the queue and turns other messages into events, while tool results return through
 * sendToolResult(). closeWire() makes the ticket of the running attempt stale, so code that
 * resumes after a wait must check its ticket before it touches shared state. A loss leads to
 * reconnectLater(), as does a failed opening unless the user is signed out.
 */
#include "app/state/assistant/connection/editor_websocket_service.h"

#include <QSysInfo>

#include "app/services/config/app_version.h"
#include "app/services/online/auth_session.h"
#include "core/values/new_id.h"
#include "core/waiting/back_off.h"
#include "core/waiting/failure.h"
#include "core/wire/assistant_schema.h"

using namespace std::chrono_literals;

namespace {

constexpr int kClientProtocol = 4;
constexpr int kMostAttempts = 10;
constexpr BackOff kReconnect(1s, 30s);
constexpr auto kPingInterval = 30s;
constexpr auto kIdleBeforePing = 10'000;
// Has to stay below kPingInterval: a ping starts the deadline anew, so with a limit of 40s and a
// ping every 30s it would not run out on a silent connection.
constexpr auto kPongLimit = 15s;
constexpr size_t kMostUnsent = 32;

struct TokenUnavailable {
  std::exception_ptr failure;
};

/// Not so without a network: later there may be a token.
bool isSignedOut(const std::exception_ptr& failure) {
  return failureAs<SessionExpired>(failure) || failureAs<NoCredentials>(failure) ||
         failureAs<NoRefreshToken>(failure);
}

/// A blank becomes "+", as in a form.
QByteArray formEncoded(const QString& text) { return QUrl::toPercentEncoding(text, " ").replace(' ', '+'); }

AgentMessage replyIn(const UnifiedChatMessage& message) {
  return {message.content, message.streaming.value_or(false), message.id, message.supportArticle};
}

// Needs a message with a name, which dispatch() checks first: `*message.name` is evaluated even
// when there is a display name.
ToolCallNotification notificationIn(const UnifiedChatMessage& message) {
  return {QString(), message.displayName.value_or(*message.name),
          message.status.value_or(QStringLiteral("started")), message.content};
}

}  // namespace

std::shared_ptr<EditorWebSocketService> EditorWebSocketService::create(Setup setup) {
  const std::shared_ptr<EditorWebSocketService> service(new EditorWebSocketService(std::move(setup)));
  // Weak, because the service owns the queue and the queue owns this callback: a shared pointer
  // would keep both alive for good. It exists only once the service has its shared_ptr, so the
  // queue can't be made in the constructor.
  const std::weak_ptr weak = service;
  service->tools_ =
      std::make_shared<ToolCallQueue>(ToolCallQueue::Setup{.coordinator = service->setup_.coordinator,
                                                           .run = service->setup_.events.toolCalled,
                                                           .askToEnd = service->setup_.events.askToolToEnd,
                                                           .answer =
                                                               [weak](const ToolResult& result) {
                                                                 if (const auto self = weak.lock())
                                                                   self->sendToolResult(result);
                                                               },
                                                           .clock = service->setup_.clock});
  return service;
}

QString EditorWebSocketService::clientOs() {
#ifdef Q_OS_WIN
  const QString name = QStringLiteral("windows");
#else
  const QString name = QSysInfo::productType();
#endif
  return (name + u' ' + QSysInfo::productVersion()).left(120);
}

// Opening

Task<> EditorWebSocketService::connect() {
  const auto self = shared_from_this();
  if (isDisposed_) {
    AppLogger::warning(QStringLiteral("Cannot connect - service disposed"));
    co_return;
  }
  if (isConnecting_ || isConnected_) co_return;
  isConnecting_ = true;
  reconnect_.reset();
  const auto attempt = connections_.next();
  const auto failure = co_await failureOf(open(attempt));
  // With a stale ticket closeWire() has already cleaned up, and a newer attempt may be under way,
  // which openFailed() would tear down.
  if (failure && attempt.isCurrent()) openFailed(failure);
}

Task<> EditorWebSocketService::open(Generation::Ticket attempt) {
  const QString token = co_await accessToken();
  if (!attempt.isCurrent()) co_return;
  const Json context = co_await setup_.coordinator->context();
  if (!attempt.isCurrent()) co_return;

  const SharedResult<> opened;
  // Also kept as a member, so that closeWire() can end the wait below when disconnect() comes
  // while the wire is still opening.
  opening_ = opened;
  wire_ =
      setup_.openWire(addressFor(requiredString(context, "execution_session_id")), token,
                      {.opened = [opened] { opened.set(); },
                       .received = [this](const QByteArray& frame) { handleMessage(frame); },
                       .ended =
                           [this, opened](const QString& reason) {
                             // An end before the opening is a failure of this attempt and reaches
                             // openFailed() as an exception. Later nobody awaits `opened` any
                             // more, so lost() has to act.
                             if (opened.isReady()) return lost(reason);
                             opened.fail(std::make_exception_ptr(std::runtime_error(reason.toStdString())));
                           }});
  co_await opened;
  if (!attempt.isCurrent()) co_return;

  isConnected_ = true;
  isConnecting_ = false;
  // Lifts a stop from before the loss: its acknowledgement may not come any more, and the queue
  // would go on declining calls.
  tools_->resume();
  setup_.events.connected();
  // The handler may have called disconnect(). Going on would start a ping timer for a connection
  // that is closed.
  if (!attempt.isCurrent()) co_return;
  flushToolResults();
  keepAlive();
  co_await replayReceipts(attempt);
}

Task<QString> EditorWebSocketService::accessToken() {
  std::exception_ptr failure;
  try {
    co_return co_await setup_.accessToken();
  } catch (...) {
    failure = std::current_exception();
  }
  // The wrapper lets openFailed() tell a missing sign-in, which ends the retries, from other
  // failures, such as a lost network, which pass unchanged and are retried.
  if (isSignedOut(failure)) throw TokenUnavailable{failure};
  std::rethrow_exception(failure);
}

QUrl EditorWebSocketService::addressFor(const QString& executionSessionId) const {
  QByteArray address = setup_.address.toUtf8();
  const auto add = [&address](const char* key, const QByteArray& value) {
    address += (address.contains('?') ? "&" : "?") + QByteArray(key) + '=' + value;
  };
  add("recording_id", QUrl::toPercentEncoding(setup_.recordingId));
  if (commitId_) add("commit_id", QByteArray::number(*commitId_));
  if (!setup_.hasTranscript) add("has_transcript", "false");
  add("client_protocol", QByteArray::number(kClientProtocol));
  add("client_caps", "grounded_ledger,tool_status_query,late_result_reconciliation,durable_commands");
  if (const QString version = AppVersion::ensure(); !version.isEmpty())
    add("app_version", formEncoded(version));
  // "windows 11" goes out as "windows+11"; a real plus sign has become "%2B" by then, so the two
  // stay distinct.
  add("client_os", formEncoded(clientOs()));
  add("execution_session_id", formEncoded(executionSessionId));
  add("client_tools", formEncoded(setup_.clientTools.join(u',')));
  add("protocol_schema", assistantSchemaHash().toUtf8());
  return QUrl::fromEncoded(address);
}

Task<> EditorWebSocketService::replayReceipts(Generation::Ticket attempt) {
  const QList<ToolResult> receipts = co_await setup_.coordinator->outbox();
  for (const ToolResult& receipt : receipts) {
    // After a reconnect send() would use the new wire, for which another replay runs; the old one
    // has to end here.
    if (!attempt.isCurrent()) co_return;
    send(receipt.toJson());
  }
}

void EditorWebSocketService::openFailed(std::exception_ptr failure) {
  closeWire();
  if (const auto token = failureAs<TokenUnavailable>(failure)) {
    AppLogger::error(QStringLiteral("WebSocket authentication failed"), textOf(token->failure));
    setup_.events.disconnected(Down::Lost);
    // Asked again, because the handler of disconnected() may have disposed the service.
    if (!isDisposed_) setup_.events.signedOut(token->failure);
    return;
  }
  AppLogger::error(QStringLiteral("WebSocket connection failed"), textOf(failure));
  reconnectLater();
}

// Losing it

void EditorWebSocketService::closeWire() {
  // Comes first, so that whatever the steps below wake or call already finds its ticket stale.
  connections_.invalidate();
  isConnected_ = isConnecting_ = false;
  ping_.reset();
  pongDeadline_.reset();
  question_.clear();
  wire_.reset();
  // May resume open(), hence last: connect() sees the stale ticket and drops this failure instead
  // of planning a reconnect.
  std::exchange(opening_, {}).fail(std::make_exception_ptr(Cancelled(QStringLiteral("disconnected"))));
}

void EditorWebSocketService::lost(const QString& reason) {
  // A loss can be reported twice, by the wire and by the ping deadline, or after disconnect().
  // Only the first report while connected plans a reconnect.
  if (!isConnected_) return;
  AppLogger::warning(QStringLiteral("WebSocket connection lost"), reason);
  closeWire();
  reconnectLater();
}

void EditorWebSocketService::reconnectLater() {
  // With no frame received in between, the first failure finds attempts_ at 0 and waits after(1).
  // The tenth retry raises it to 10, and when that fails, too, no timer is started.
  const bool givesUp = attempts_ >= kMostAttempts;
  if (givesUp) {
    AppLogger::error(QStringLiteral("Max reconnection attempts reached"));
  } else {
    // Set before the event below, so that a handler calling connect() or dispose() cancels it.
    reconnect_ = setup_.clock.startTimer(kReconnect.after(attempts_ + 1), [this] {
      ++attempts_;
      launch(connect(), "Reconnecting the assistant");
    });
  }
  setup_.events.disconnected(givesUp ? Down::GivenUp : Down::Lost);
}

void EditorWebSocketService::disconnect() {
  // The handler of disconnected() may let go of the last owner while this still runs.
  const auto self = shared_from_this();
  reconnect_.reset();
  closeWire();
  // Unlike after a loss, nothing is kept for the next connection. A tool that already runs goes
  // on, and its result still arrives in sendToolResult().
  tools_->forgetWaiting();
  unsent_.clear();
  dropped_.clear();
  if (!isDisposed_) setup_.events.disconnected(Down::Lost);
}

void EditorWebSocketService::dispose() {
  // The flag is set before disconnect(), which then cleans up without an event. A second call does
  // nothing.
  if (std::exchange(isDisposed_, true)) return;
  disconnect();
}

// Receiving

void EditorWebSocketService::handleMessage(const QByteArray& frame) {
  const auto self = shared_from_this();
  lastTraffic_ = setup_.clock.elapsed();
  // Even an unreadable frame shows that the other side is alive, so this precedes the parsing.
  // attempts_ is cleared here and not on opening: connections that open and drop without a frame
  // still count towards giving up.
  pongDeadline_.reset();
  attempts_ = 0;
  try {
    const Json json = parseJson(frame);
    if (!json.is_object()) return AppLogger::warning(QStringLiteral("Received non-JSON message"));
    const auto type = optionalString(json, "type");
    if (type == QLatin1String(ToolResultAck::kType)) {
      launch(acknowledge(ToolResultAck::fromJson(json).operationId), "Acknowledging a receipt");
    } else if (const auto message = parseEditorMessage(json)) {
      dispatch(*message);
    } else {
      AppLogger::warning(QStringLiteral("Unknown message type: ") + type.value_or(QString()).left(100));
    }
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Error handling message"), error);
  }
}

void EditorWebSocketService::dispatch(const EditorMessage& message) {
  if (const auto* call = std::get_if<ClientToolCall>(&message)) {
    ClientToolCall current = *call;
    // Must precede the comparison below and the queue's own, since both look for "ask_user" by its
    // canonical name.
    current.toolName = canonicalToolName(call->toolName);
    if (current.toolName == u"ask_user") question_ = current.toolCallId;
    return tools_->add(current);
  }
  if (const auto* query = std::get_if<ToolStatusQuery>(&message))
    return void(launch(answerStatus(*query), "Answering a tool status query"));
  if (const auto* entry = std::get_if<UnifiedChatMessage>(&message)) {
    if (entry->isAssistant()) setup_.events.received(replyIn(*entry));
    if (entry->isTool() && entry->name) setup_.events.received(notificationIn(*entry));
    return;
  }
  if (std::holds_alternative<CancelAckMessage>(message)) {
    // What waits is declined before resume() lets new calls in. resume() also clears the stop
    // request, without which cancelProcessing() would return early. With question "q1" open and no
    // answer allowed, the first acknowledgement sends a second cancel request; the next finds
    // question_ empty and raises stopAcknowledged().
    tools_->declineWaiting();
    tools_->resume();
    keepAlive();
    // The service has left its question open, for what is said next. Another stop closes that.
    if (!std::exchange(question_, {}).isEmpty() && !mayAnswer_) return cancelProcessing();
    return setup_.events.stopAcknowledged();
  }
  setup_.events.received(message);
}

Task<> EditorWebSocketService::acknowledge(QString operationId) {
  const auto self = shared_from_this();
  try {
    co_await setup_.coordinator->acknowledge(operationId);
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Receipt acknowledgement will be retried on reconnect"), error);
  }
}

Task<> EditorWebSocketService::answerStatus(ToolStatusQuery query) {
  const auto self = shared_from_this();
  // Filled with the id beforehand, so that a failed lookup still yields an answer to this query.
  ToolStatusResponse answer{.toolCallId = query.toolCallId};
  try {
    answer = query.operationId ? co_await setup_.coordinator->status(*query.operationId, query.toolCallId)
                               : setup_.events.toolStatus(query.toolCallId);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Failed to answer tool_status_query"), error);
  }
  if (isConnected_) send(answer.toJson());
}

// Sending

void EditorWebSocketService::send(const Json& message) {
  // Silent without a wire, so callers that must report it check isConnected_ first. A failing wire
  // throws on: sendToolResult() then queues, sendMessage() tells its caller.
  if (!wire_) return;
  try {
    wire_->send(toJsonText(message));
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Failed to send message"), error);
    throw;
  }
}

Task<> EditorWebSocketService::sendMessage(QString text, std::optional<MessageSelection> selection) {
  const auto self = shared_from_this();
  if (!isConnected_) {
    AppLogger::error(QStringLiteral("❌ Cannot send message: WebSocket not connected (isConnected=%1, "
                                    "isConnecting=%2)")
                         .arg(isConnected_)
                         .arg(isConnecting_));
    throw std::runtime_error("Not connected to WebSocket");
  }
  const auto connection = connections_.current();
  // Remembered across the wait for the context. If it was 2 and a stop makes it 3 meanwhile, the
  // message is dropped and the task ends without an error.
  const int stops = stops_;
  tools_->resume();
  lastTraffic_ = setup_.clock.elapsed();
  UserMessage message{.content = text, .selection = selection};
  message.runId = newId();
  message.executionContext = co_await setup_.coordinator->context();
  if (!connection.isCurrent()) throw std::runtime_error("Not connected to WebSocket");
  if (stops == stops_) send(message.toJson());  // The stop went before it.
}

void EditorWebSocketService::sendUserSignal(const UserSignalMessage& signal) {
  if (!isConnected_) {
    AppLogger::warning(QStringLiteral("Cannot send user_signal: not connected"));
    throw std::runtime_error("Not connected to WebSocket");
  }
  lastTraffic_ = setup_.clock.elapsed();
  send(signal.toJson());
}

void EditorWebSocketService::sendSetCommit(const SetCommit& commit) {
  // Stored even when offline, since addressFor() puts it into the next address as commit_id.
  commitId_ = commit.commitId;
  if (!isConnected_) return AppLogger::warning(QStringLiteral("Cannot send set_commit: not connected"));
  try {
    send(commit.toJson());
  } catch (const std::exception&) {  // Logged. The next connection begins with it.
  }
}

void EditorWebSocketService::cancelProcessing(bool mayAnswer) {
  // Counted even if a stop is already pending, so that a message still waiting in sendMessage() is
  // held back. The request itself goes out once until the queue resumes.
  ++stops_;
  mayAnswer_ = mayAnswer;
  if (tools_->isStopRequested()) return;
  try {
    if (isConnected_) send(CancelRequestMessage().toJson());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Failed to send cancel_request"), error);
  }
  tools_->stop();
}

void EditorWebSocketService::sendToolResult(const ToolResult& result) {
  // Behind a stop nobody takes it.
  if (result.toolCallId == question_ && !tools_->isStopRequested()) question_.clear();
  if (isConnected_) {
    try {
      return send(result.toJson());
    } catch (const std::exception&) {  // Logged. The connection is about to end.
    }
  }
  if (result.operationId() || isDisposed_) return;  // The engine keeps its receipt.
  AppLogger::warning(QStringLiteral("📦 Queueing tool result while disconnected: id=") + result.toolCallId);
  unsent_.push_back(result);
  // The 33rd result pushes out the oldest, of which only the id is kept. The 65th makes the
  // dropped ids 33, and the first of them is forgotten entirely.
  if (unsent_.size() <= kMostUnsent) return;
  const QString id = unsent_.front().toolCallId;
  AppLogger::warning(QStringLiteral("📦 Pending tool-result overflow, dropped id=%1 (error stub will be sent "
                                    "on reconnect)")
                         .arg(id));
  unsent_.pop_front();
  dropped_.push_back(id);
  if (dropped_.size() > kMostUnsent) dropped_.pop_front();
}

void EditorWebSocketService::flushToolResults() {
  if (!dropped_.empty())
    AppLogger::warning(
        QStringLiteral("📦 Reporting %1 overflow-dropped tool result(s) as errors").arg(dropped_.size()));
  // An entry is removed only after its send() returned. If that throws, the rest stays queued,
  // open() fails and the next connection tries again.
  for (; !dropped_.empty(); dropped_.pop_front())
    send(ToolResult{.toolCallId = dropped_.front(),
                    .error = QStringLiteral("Tool result dropped client-side: offline queue overflow")}
             .toJson());
  for (; !unsent_.empty(); unsent_.pop_front()) send(unsent_.front().toJson());
}

// Keeping it alive

void EditorWebSocketService::keepAlive() {
  ping_ = setup_.clock.every(kPingInterval, [this] {
    // Frames received and messages sent by the user both move lastTraffic_: 4'000 since the last
    // one means no ping at this tick, 12'000 means one.
    if (setup_.clock.elapsed() - lastTraffic_ >= kIdleBeforePing) sendPing();
  });
}

void EditorWebSocketService::sendPing() {
  try {
    send(PingMessage().toJson());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Failed to send ping"), error);
  }
  // Started even if the ping couldn't be sent, so that a broken wire is replaced as well. A frame
  // received in time cancels it.
  pongDeadline_ = setup_.clock.startTimer(kPongLimit, [this] {
    const auto self = shared_from_this();
    lost(QStringLiteral("No traffic within 15s of ping — connection is dead, forcing reconnect"));
  });
}
