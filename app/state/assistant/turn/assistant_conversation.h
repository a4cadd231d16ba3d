#pragma once

#include "app/state/assistant/turn/assistant_core.h"
#include "app/state/assistant/turn/open_questions.h"

/// The user and the assistant taking turns: messages, what waits to be sent, replies, stops, and the stored
/// conversation.
class AssistantConversation : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of an assistant")

 public:
  AssistantConversation(AssistantCore& core, OpenQuestions& questions);

  /// Sends what the user says, typed or chosen, or keeps it until the turn has ended. Under an open question
  /// it moves on from that. False, and nothing happens, for blanks and while the recording's audio is
  /// analysed.
  Q_INVOKABLE bool submitComposerText(const QString& text);
  Q_INVOKABLE void removeQueuedMessage(int index);
  /// Asks the service and the running tool to stop.
  Q_INVOKABLE void cancelProcessing();

  /// A question of the running turn is shown.
  bool showsTurnQuestion() const;
  /// The question stays in the chat as a text, and the turn ends. What was typed under it `mayAnswer` it.
  void moveOnFromQuestion(bool mayAnswer = false);

  // What the service says.
  void receive(const AgentMessage& chunk);
  void receive(const ToolCallNotification& notification);
  void receive(const SessionInfoMessage& info);
  void receive(const SessionHistoryMessage& history);
  void receive(const SuggestionsMessage& suggestions);
  void receive(const ActionCatalogMessage& catalog);
  Task<> stopAcknowledged();

  // The connection.
  void connected();
  void disconnected();
  void settleStoppedTurn();
  void forgetStopNotice() { stopNotice_.reset(); }
  /// Nothing of the conversation so far matters any more.
  void reset();

 private:
  Task<> sendMessage(QString text);
  void stop(AssistantTurn::Stage how, bool mayAnswer = false);
  /// Nobody is being answered, and no tool of the service is at work.
  bool isTurnIdle() const { return core_.turn.isIdle() && !core_.state().isBusy() && !showsTurnQuestion(); }
  /// Whether something can be sent now.
  bool canSend() const;
  void queue(const QString& text);
  void scheduleNextQueued();
  Task<> sendNextQueued();
  void endLostTurn();
  QList<EditorChatMessage> withUnknownToHistory(QList<EditorChatMessage> history) const;

  AssistantCore& core_;
  OpenQuestions& questions_;
  Clock::Timer stopNotice_;
  Generation stops_;
  QString underQuestion_;  ///< Typed there, and on its way as soon as the turn has let go.
  bool isSendScheduled_ = false;

  struct Sent {
    QString bubbleId;
    QString text;
  };
  /// On this connection, while its history hasn't come; first what was under way when the last one broke.
  QList<Sent> sentBeforeHistory_;
  bool awaitsHistory_ = false;
  bool isReopened_ = false;   ///< Nothing was said since the stored conversation came.
  std::optional<Sent> last_;  ///< Of the running turn.
  std::optional<Sent> lost_;  ///< Under way when the connection broke, also if it was stopped then.
};
