#pragma once

#include <map>

#include "app/state/assistant/turn/assistant_core.h"

/// What the user answered to "How was it?".
struct AskForFeedbackResult {
  QString signal;   ///< "positive" or "negative"
  QString comment;  ///< Trimmed.
  QStringList tags;
};

/// What a rating is about.
struct UserSignal {
  QString source;  ///< "chat_thumbs", "panel_thumbs" or "panel_menu"
  AskForFeedbackResult feedback;
  QString targetMessageId = {};  ///< Of a reply.
  QString panel = {};            ///< Of a tool panel: "mixer"
};

/// Ratings of replies and tool panels, on their way to the service.
class AssistantFeedback : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of an assistant")

 public:
  explicit AssistantFeedback(AssistantCore& core) : core_(core) {}

  /// Shows the question, and ends with the answer: none when it was closed without one.
  using Handler =
      std::function<Task<std::optional<AskForFeedbackResult>>(QString question, QString placeholder)>;
  /// Of the panel, while it is shown.
  Handler askForFeedbackHandler;

  /// Whether it was sent.
  bool submitUserSignal(const UserSignal& signal);
  Task<ToolResult> handleAskForFeedbackToolCall(ClientToolCall call);

  void receive(const AssistantSignalAckMessage& ack);
  void receive(const FeedbackStateMessage& stored);
  void close() { thanks_.clear(); }

 private:
  AssistantCore& core_;
  std::map<QString, Clock::Timer> thanks_;  ///< By panel, while it thanks for a rating.
};
