/*
 * Turns an ask_user call of the service into a question on screen, and the user's reply into the
 * result of that call. handleAskUserToolCall publishes the request as inlineAsk or catalogAsk and
 * then waits on open_. submitAskUserAnswer finds the request by its id and, while open_ still
 * waits for it, lets answerTool update the state and resume the call. For a legacy request, or a
 * catalog that no call waits for, the answer goes out as a chat message instead. Ticks are kept in
 * the shared state until answerTool drops them.
 */
#include "app/state/assistant/turn/assistant_questions.h"

namespace {

/// As the chat shows the answer.
QString bubbleText(const AskUserQuestion* question, const AskUserAnswer& answer) {
  QStringList parts;
  for (const QString& id : answer.selectedOptionIds) {
    // An id without a known option is shown as it is. Options labelled "Red" and "Blue" with the
    // text "or green" give "Red, Blue, or green".
    const AskUserOption* option = question ? question->option(id) : nullptr;
    parts += option ? option->label : id;
  }
  if (answer.freeText) parts += *answer.freeText;
  return parts.join(QStringLiteral(", "));
}

// The result points into the request and is valid no longer than it.
const AskUserQuestion* questionOf(const AskUserRequest* request, const QString& id) {
  if (!request) return nullptr;
  const auto found = std::ranges::find(request->questions, id, &AskUserQuestion::id);
  return found == request->questions.end() ? nullptr : &*found;
}

}  // namespace

Task<ToolResult> AssistantQuestions::handleAskUserToolCall(ClientToolCall call) {
  const auto self = core_.alive();
  const AskUserRequest request = AskUserRequest::fromToolCall(call);
  if (request.questions.isEmpty()) {
    AppLogger::warning(
        QStringLiteral("EditorAssistant: ask_user with no questions — returning empty answer"));
    co_return ToolResult{.toolCallId = call.toolCallId, .result = AskUserRequest::buildResult({})};
  }
  // Comes before the question is published, because submitAskUserAnswer takes the tool path just
  // when open_ has the id.
  auto answer = open_.answerTo(request.id);
  // An onboarding request that comes while a message is being answered isn't published, but the
  // call still waits for its answer below.
  const bool staysUnseen = core_.turn.isInFlight() && request.isOnboarding();
  if (!staysUnseen) {
    const bool isCatalog = request.firstQuestion()->isCatalog();
    core_.update([&](EditorAssistantState& state) {
      (isCatalog ? state.catalogAsk : state.inlineAsk) = request;
      core_.turn.ask(state);
    });
    if (!isCatalog && conversation_.showsTurnQuestion() && !core_.state().queuedMessages.isEmpty())
      conversation_.moveOnFromQuestion();
  }
  co_return co_await answer;
}

void AssistantQuestions::toggleAskUserSelection(const QString& optionId, const QString& questionId) {
  core_.update([&](EditorAssistantState& state) {
    // Ticking A and B gives [A, B], A again leaves [B], and B again removes the entry, so no empty
    // list stays behind.
    QStringList& ticked = state.pendingSelections[questionId];
    if (!ticked.removeOne(optionId)) ticked += optionId;
    if (ticked.isEmpty()) state.pendingSelections.remove(questionId);
  });
}

// Points into the live state, so it mustn't be used after an update. Null when neither question
// has this id.
const AskUserRequest* AssistantQuestions::shown(const QString& requestId) const {
  for (const auto* ask : {&core_.state().inlineAsk, &core_.state().catalogAsk})
    if (*ask && (*ask)->id == requestId) return &**ask;
  return nullptr;
}

void AssistantQuestions::submitAskUserAnswer(const QString& requestId, const QString& questionId,
                                             const QStringList& selectedOptionIds, const QString& freeText) {
  const QString text = freeText.trimmed();
  if (core_.isClosed() || core_.isAnalysisGateActive()) return;
  if (selectedOptionIds.isEmpty() && text.isEmpty()) return;
  const AskUserRequest* ask = shown(requestId);
  if (ask && ask->isLegacy()) {
    // The pointer may lead into the request that is reset here, so what follows reads the
    // arguments alone.
    if (ask->isSuggestions()) core_.update([](EditorAssistantState& state) { state.inlineAsk.reset(); });
    conversation_.submitComposerText(text.isEmpty() ? selectedOptionIds.first() : text);
    return;
  }

  // A copy, so that the question found in it outlasts changes of the state.
  const std::optional<AskUserRequest> request = ask ? std::optional(*ask) : std::nullopt;
  const AskUserQuestion* question = questionOf(request ? &*request : nullptr, questionId);
  AskUserAnswer answer{.questionId = questionId, .selectedOptionIds = selectedOptionIds};
  if (!text.isEmpty()) answer.freeText = text;
  // The values come in the order of the question's options, not of the ticks, and options without
  // a value add none.
  if (question)
    for (const AskUserOption& option : question->options)
      if (option.value && selectedOptionIds.contains(option.id)) answer.values += *option.value;

  // The request is null for one that was never published; the bubble then shows the ids of the
  // options.
  if (open_.isOpen(requestId)) return answerTool(request ? &*request : nullptr, requestId, answer);
  // No call waits for this catalog any more, so the choice becomes a message: the text if there is
  // one, else the label of the first option.
  if (core_.state().catalogAsk && core_.state().catalogAsk->id == requestId)
    return void(conversation_.submitComposerText(
        text.isEmpty() ? bubbleText(question, {.selectedOptionIds = {selectedOptionIds.first()}}) : text));
  AppLogger::warning(
      QStringLiteral("EditorAssistant: submitAskUserAnswer called with no live completer for ") + requestId);
}

void AssistantQuestions::answerTool(const AskUserRequest* request, const QString& requestId,
                                    const AskUserAnswer& answer) {
  // Told by the id alone, since the request may be null.
  const bool isOnboarding = AskUserRequest{.id = requestId}.isOnboarding();
  const QString bubble = bubbleText(questionOf(request, answer.questionId), answer);
  if (isOnboarding) core_.captureCompositions();
  core_.update([&](EditorAssistantState& state) {
    if (!bubble.isEmpty()) state.messages += EditorChatMessage::user(bubble);
    core_.turn.answer(state);
    if (isOnboarding) state.toolExecutions.clear();
    if (state.inlineAsk && state.inlineAsk->id == requestId) state.inlineAsk.reset();
    state.pendingSelections.remove(answer.questionId);
  });
  // Comes last, so that the waiting call goes on with a turn that is working again and a question
  // that is gone.
  open_.answer(requestId, AskUserRequest::buildResult({answer}));
}
