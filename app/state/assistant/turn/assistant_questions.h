#pragma once

#include "app/state/assistant/turn/assistant_conversation.h"

/// What the assistant asks the user, and what it suggests and offers.
class AssistantQuestions : public QObject {
  Q_OBJECT
  QML_ELEMENT
  QML_UNCREATABLE("of an assistant")

 public:
  AssistantQuestions(AssistantCore& core, OpenQuestions& open, AssistantConversation& conversation)
      : core_(core), open_(open), conversation_(conversation) {}

  /// Asks, and ends with the user's answer. Throws JsonError for questions that can't be asked.
  Task<ToolResult> handleAskUserToolCall(ClientToolCall call);

  Q_INVOKABLE void toggleAskUserSelection(const QString& optionId, const QString& questionId);
  /// Answers the first question of a request that is shown: with these options, a text, or both. Their values
  /// go along. Does nothing without either.
  Q_INVOKABLE void submitAskUserAnswer(const QString& requestId, const QString& questionId,
                                       const QStringList& selectedOptionIds, const QString& freeText = {});

 private:
  const AskUserRequest* shown(const QString& requestId) const;
  void answerTool(const AskUserRequest* request, const QString& requestId, const AskUserAnswer& answer);

  AssistantCore& core_;
  OpenQuestions& open_;
  AssistantConversation& conversation_;
};
