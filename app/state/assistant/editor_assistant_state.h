#pragma once

#include <QHash>
#include <QMap>
#include <QSet>

#include "app/state/assistant/records/ask_user.h"
#include "app/state/assistant/records/editor_chat_message.h"

namespace AssistantConnectionStatuses {
Q_NAMESPACE
QML_NAMED_ELEMENT(AssistantConnectionStatus)
enum class Value { Initial, Connecting, Connected, Disconnected, Error };
Q_ENUM_NS(Value)
}  // namespace AssistantConnectionStatuses
using AssistantConnectionStatus = AssistantConnectionStatuses::Value;

/// What a turn does now. The others than Thinking and Executing are at rest.
namespace ThinkingSteps {
Q_NAMESPACE
QML_NAMED_ELEMENT(ThinkingStep)
enum class Value { Idle, Thinking, Executing, Actions, Error };
Q_ENUM_NS(Value)
}  // namespace ThinkingSteps
using ThinkingStep = ThinkingSteps::Value;

/// Everything that the assistant's panel shows.
struct EditorAssistantState {
  AssistantConnectionStatus status = AssistantConnectionStatus::Initial;
  bool isConnected = false;
  bool hasHungUp = false;               ///< Not the service is away, but the editor has left it.
  bool isProcessing = false;            ///< A turn runs.
  QList<EditorChatMessage> messages;    ///< Oldest first.
  std::optional<QString> errorMessage;  ///< The last failure. Stays until the next one.
  ThinkingStep thinkingStep = ThinkingStep::Idle;
  QList<ToolExecution> toolExecutions;  ///< Of the running turn.
  std::optional<QString> currentToolName;
  std::optional<QString> sessionId;

  std::optional<AskUserRequest> inlineAsk;       ///< A question, or what to do next.
  std::optional<AskUserRequest> catalogAsk;      ///< All that can be asked for.
  QMap<QString, QStringList> pendingSelections;  ///< Ticked options by question, in the order of the ticks.

  QSet<QString> sentSignalIds;
  QHash<QString, QString> chatThumbsByMessageId;
  QSet<QString> submittedPanelFeedbackKeys;

  int unreadAgentResponseCount = 0;
  QSet<QString> unviewedPanelChanges;  ///< Tool panels that the assistant has changed since they were seen.

  bool sessionHydrated = false;  ///< The stored conversation is shown, or there is none.
  QStringList queuedMessages;    ///< Sent one after another once the turn has ended.

  bool isBusy() const {
    return thinkingStep == ThinkingStep::Thinking || thinkingStep == ThinkingStep::Executing;
  }
  /// A reply that still grows is the last message.
  bool hasOpenReply() const {
    return !messages.isEmpty() && messages.last().isAssistant() && !messages.last().isComplete;
  }
  void sealMessages() {
    if (hasOpenReply()) messages.last().isComplete = true;
  }
  bool operator==(const EditorAssistantState&) const = default;
};
