#pragma once

#include <QObject>
#include <QQueue>
#include <QSet>

#include "backend/assistant/threads.h"
#include "backend/assistant/turn.h"
#include "core/values/new_id.h"
#include "core/waiting/shared_result.h"

class QWebSocket;

/// One editor's connection: its thread, and the turn that runs. Lives on the sockets' thread as a child of
/// its socket. What the socket gives is a stranger's.
class AssistantSession : public QObject, private EditorTools {
 public:
  struct Owner {
    std::shared_ptr<Threads> threads;
    /// Turns that some connection works on: another one must not settle them.
    std::shared_ptr<QSet<qint64>> running;
    std::function<bool()> isSignedIn;
  };
  /// Closes the socket of an application that speaks another protocol.
  AssistantSession(QWebSocket& socket, const QString& account, Owner owner);
  ~AssistantSession() override;

  /// The opened project of this one has another connection now: close this one before that one begins.
  bool isReplacedBy(const AssistantSession& other) const;
  /// Says what became of turns that were cut off, and shows the conversation. Then it takes requests.
  Task<> open();
  /// Ends what runs, without a word more, and closes the socket.
  void close();

  /// Bytes. A longer message closes the connection.
  static constexpr quint64 kLongestMessage = 4 << 20;

 private:
  template <class Message>
  void send(const Message& message);

  /// Ends what runs, without a word more.
  void end();

  // The opening.
  Task<> settle(StoredTurn turn);
  Task<QString> describeCall(StoredCall& call);
  void sendThread();

  // What comes in.
  void take(const QString& frame);
  void takeUserMessage(const UserMessage& message);
  void takeResult(const ToolResult& result);
  void takeSignal(const UserSignalMessage& signal);
  void takeCommit(const SetCommit& commit);
  void stopTurn();

  // Turns.
  TurnRequest nextRequest();
  Task<> runTurn(UserMessage message);
  void runNext();
  void say(const QString& text, const QString& id = newId());
  bool offers(const QString& tool) const override { return tools_.contains(tool); }
  Task<ToolResult> call(QString tool, Json arguments, bool expectsMessageContext) override;

  QWebSocket& socket_;
  const Owner owner_;
  ThreadKey key_;
  QString executionSession_;
  QStringList tools_;
  bool isOpen_ = false;
  bool isClosed_ = false;

  // The turn that runs.
  qint64 turn_ = 0;
  UserMessage message_;
  bool hasStopped_ = false;       ///< The user has, since it began.
  bool mayHaveSwitched_ = false;  ///< One of its calls may have opened another composition.
  bool owesThread_ = false;       ///< The other composition's conversation follows the reply.
  QQueue<UserMessage> waiting_;
  /// The request whose question was left open. Only the next message answers it, and nothing behind another
  /// stop.
  std::optional<TurnRequest> leftOpen_;

  /// What the latest turn of this connection leaves for the next one.
  LastTurn last_;
  std::optional<MessageSelection> selection_;  ///< of the last request
  std::optional<ExecutionContext> seen_;       ///< where the edit stood when the last call was done
  qint64 lastTurn_ = 0;

  QString awaited_;  ///< The call whose result, or fate, the editor shall tell.
  SharedResult<ToolResult> result_;
  SharedResult<ToolStatusResponse> status_;
};
