#pragma once

#include "app/state/assistant/connection/assistant_wire.h"
#include "app/state/assistant/connection/tool_call_queue.h"
#include "core/waiting/generation.h"

/// The connection to the assistant's service for one recording. Keeps itself alive, comes back after it was
/// lost, and runs the service's tool calls. Never throws when it can't connect: the events tell.
class EditorWebSocketService : public std::enable_shared_from_this<EditorWebSocketService> {
 public:
  enum class Down {
    Lost,     ///< It tries again by itself, or was told to disconnect.
    GivenUp,  ///< Only connect() tries again.
  };
  /// None comes after dispose().
  struct Events {
    std::function<void()> connected;
    std::function<void(Down)> disconnected;
    std::function<void(std::exception_ptr failure)> signedOut;  ///< There is no token. Nothing is retried.
    std::function<void(const EditorMessage& message)> received;
    std::function<void()> stopAcknowledged;
    AssistantCommandCoordinator::Handler toolCalled;
    std::function<void(const ClientToolCall& call)> askToolToEnd;
    std::function<ToolStatusResponse(const QString& toolCallId)> toolStatus;
  };
  struct Setup {
    QString address;  ///< "wss://assistant.example/ws/editor"
    QString recordingId;
    std::optional<quint64> commitId = {};
    bool hasTranscript = true;
    QStringList clientTools = {};
    std::function<Task<QString>()> accessToken;
    std::shared_ptr<AssistantCommandCoordinator> coordinator;
    Events events;
    OpenAssistantWire openWire = &openAssistantWire;
    Clock& clock = SystemClock::instance();
  };

  static std::shared_ptr<EditorWebSocketService> create(Setup setup);

  bool isConnected() const { return isConnected_; }
  /// Does nothing while connecting or connected.
  Task<> connect();
  /// Forgets all calls that wait.
  void disconnect();
  /// For good. What runs still ends, unheard.
  void dispose();

  /// Throws "Not connected to WebSocket", and what kept it from being sent.
  Task<> sendMessage(QString text, std::optional<MessageSelection> selection);
  void sendUserSignal(const UserSignalMessage& signal);
  /// Also for later connections.
  void sendSetCommit(const SetCommit& commit);

  /// Ends the run: the service hears of it, and the running tool is asked to end. A question that the service
  /// has asked is over, too, unless what is said next `mayAnswer` it.
  void cancelProcessing(bool mayAnswer = false);
  bool isToolRunning() const { return tools_->isWorking(); }
  /// Ends when no tool runs.
  Task<> toolsIdle() { return tools_->idle(); }
  bool hasUnresolvedOperations() const { return setup_.coordinator->hasUnresolvedOperations(); }

  static QString clientOs();

 private:
  explicit EditorWebSocketService(Setup setup) : setup_(std::move(setup)) {}

  Task<> open(Generation::Ticket attempt);
  Task<QString> accessToken();
  QUrl addressFor(const QString& executionSessionId) const;
  Task<> replayReceipts(Generation::Ticket attempt);
  void openFailed(std::exception_ptr failure);
  void closeWire();
  void lost(const QString& reason);
  void reconnectLater();

  void handleMessage(const QByteArray& frame);
  void dispatch(const EditorMessage& message);
  Task<> acknowledge(QString operationId);
  Task<> answerStatus(ToolStatusQuery query);

  void send(const Json& message);
  void sendToolResult(const ToolResult& result);
  void flushToolResults();
  void keepAlive();
  void sendPing();

  const Setup setup_;
  std::optional<quint64> commitId_ = setup_.commitId;
  std::shared_ptr<ToolCallQueue> tools_;

  std::unique_ptr<AssistantWire> wire_;
  SharedResult<> opening_;
  bool isConnecting_ = false, isConnected_ = false, isDisposed_ = false;
  Generation connections_;
  int attempts_ = 0;
  Clock::Timer reconnect_, ping_, pongDeadline_;
  qint64 lastTraffic_ = 0;
  int stops_ = 0;     ///< How often the user has asked to stop.
  QString question_;  ///< The call of the service's question, until its answer is on the way.
  bool mayAnswer_ = false;

  /// Of calls that no receipt is kept of, while there is no connection; and those that were too many.
  std::deque<ToolResult> unsent_;
  std::deque<QString> dropped_;
};
