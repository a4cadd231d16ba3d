#include "app/state/assistant/turn/assistant_conversation.h"

#include "app/state/assistant/turn/stored_conversation.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kStopNotice = 5s;

std::optional<MessageSelection> selectionOf(const std::optional<ExportRange>& range) {
  if (!range) return std::nullopt;
  return MessageSelection{qint64(range->startMs), qint64(range->endMs)};
}

void append(EditorChatMessage& reply, const QString& chunk, bool beginsParagraph) {
  if (beginsParagraph && !reply.content.isEmpty()) reply.content += QStringLiteral("\n\n");
  reply.content += chunk;
}

}  // namespace

AssistantConversation::AssistantConversation(AssistantSession& session, OpenQuestions& questions)
    : session_(session), questions_(questions) {
  connect(&session, &CubitBase::stateChanged, this, &AssistantConversation::scheduleNextQueued);
  connect(&session, &AssistantSession::analysisGateChanged, this, &AssistantConversation::scheduleNextQueued);
}

// Sending

Task<> AssistantConversation::sendMessage(QString text, QString suggestionLabel) {
  const auto self = session_.alive();
  if (session_.isClosed() || session_.isAnalysisGateActive()) co_return;
  if (!session_.socket || !session_.state().isConnected) {
    AppLogger::warning(QStringLiteral("EditorAssistant: Cannot send - not connected"));
    co_return;
  }
  const auto selection = suggestionLabel.isEmpty() ? selectionOf(session_.currentSelection) : std::nullopt;
  session_.turn = {.isInFlight = true, .suggestionLabel = suggestionLabel};
  session_.captureCompositions();
  const EditorChatMessage message = EditorChatMessage::user(text);
  if (awaitsHistory_) sentBeforeHistory_ += {message.id, text};
  std::exception_ptr failure;
  try {
    session_.update([&](EditorAssistantState& state) {
      state.sealMessages();
      state.messages += message;
      state.isProcessing = true;
      state.thinkingStep = ThinkingStep::Thinking;
      state.toolExecutions.clear();
      state.currentToolName.reset();
      state.pendingReplayConfirmLabel.reset();
    });
    co_await session_.socket->sendMessage(text, selection);
    session_.services.analytics.assistantMessageSent(selection.has_value());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: Failed to send message"), error);
    session_.turn.isInFlight = false;
    const QString reason = QString::fromUtf8(error.what());
    session_.update([&](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Error;
      state.errorMessage = QStringLiteral("Failed to send message: ") + reason;
      state.isProcessing = false;
      state.thinkingStep = ThinkingStep::Error;
    });
  }
}

void AssistantConversation::submitComposerText(const QString& text) {
  if (session_.isClosed()) return;
  if (showsTurnQuestion()) {
    queue(text);
    moveOnFromQuestion();
  } else if (isTurnIdle() && canSend()) {
    launch(sendMessage(text), "Sending a message");
  } else {
    queue(text);
  }
}

bool AssistantConversation::canSend() const {
  const EditorAssistantState& state = session_.state();
  return state.isConnected && state.status != AssistantConnectionStatus::Error &&
         !session_.isAnalysisGateActive();
}

bool AssistantConversation::showsTurnQuestion() const {
  const auto& ask = session_.state().inlineAsk;
  return ask && questions_.isOpen(ask->id) && !ask->isOnboarding();
}

bool AssistantConversation::isTurnIdle() const {
  const EditorAssistantState& state = session_.state();
  return !session_.turn.isInFlight && !state.isProcessing && !state.isBusy() &&
         !session_.turn.isStopRequested && !showsTurnQuestion();
}

void AssistantConversation::queue(const QString& text) {
  session_.update([&](EditorAssistantState& state) { state.queuedMessages += text; });
}

void AssistantConversation::removeQueuedMessage(int index) {
  if (index < 0 || index >= session_.state().queuedMessages.size()) return;
  session_.update([&](EditorAssistantState& state) { state.queuedMessages.removeAt(index); });
}

void AssistantConversation::scheduleNextQueued() {
  if (session_.state().queuedMessages.isEmpty() || std::exchange(isSendScheduled_, true)) return;
  launch(sendNextQueued(), "Sending a queued message");
}

Task<> AssistantConversation::sendNextQueued() {
  const auto self = session_.alive();
  co_await nextTurn();  // Whoever made this possible has finished.
  isSendScheduled_ = false;
  const QStringList queued = session_.state().queuedMessages;
  if (session_.isClosed() || queued.isEmpty() || !canSend() || !isTurnIdle()) co_return;
  session_.update([](EditorAssistantState& state) { state.queuedMessages.removeFirst(); });
  co_await sendMessage(queued.first());
}

bool AssistantConversation::isRepeated(const QString& suggestionLabel) const {
  const EditorAssistantState& state = session_.state();
  return state.completedSuggestionLabels.contains(suggestionLabel) &&
         state.editsSinceSuggestionCompletion.value(suggestionLabel) == 0;
}

void AssistantConversation::moveOnFromQuestion() {
  const auto ask = session_.state().inlineAsk;
  const AskUserQuestion* question = ask ? ask->firstQuestion() : nullptr;
  const QString prompt = question ? question->prompt.value_or(QString()) : QString();
  session_.update([&](EditorAssistantState& state) {
    state.sealMessages();
    if (!prompt.trimmed().isEmpty()) state.messages += EditorChatMessage::assistant(prompt);
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  session_.turn.isStopQuiet = true;
  cancelProcessing();
}

// Replies

void AssistantConversation::receive(const AgentMessage& chunk) {
  AssistantSession::Turn& turn = session_.turn;
  if (session_.isClosed() || turn.isStopRequested) return;
  const bool beginsParagraph = std::exchange(turn.breaksBeforeNextChunk, false);
  const auto add = [&](EditorAssistantState& state) {
    if (!state.hasOpenReply()) {
      state.messages += EditorChatMessage::assistant({});
      state.messages.last().isComplete = false;
    }
    EditorChatMessage& reply = state.messages.last();
    if (chunk.streaming || !chunk.content.isEmpty()) append(reply, chunk.content, beginsParagraph);
    if (chunk.id) reply.serverId = chunk.id;
    return &reply;
  };
  if (chunk.streaming) {
    session_.update([&](EditorAssistantState& state) { add(state); });
    return;
  }
  const auto deferred = std::exchange(turn.deferredAsk, {});
  const QString label = std::exchange(turn.suggestionLabel, {});
  turn.isInFlight = false;
  session_.update([&](EditorAssistantState& state) {
    if (state.hasOpenReply() || !chunk.content.isEmpty()) {
      EditorChatMessage& reply = *add(state);
      if (!state.toolExecutions.isEmpty()) reply.toolExecutions = state.toolExecutions;
      if (chunk.supportArticle) reply.supportArticle = chunk.supportArticle;
      reply.isComplete = true;
    }
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
    state.toolExecutions.clear();
    state.currentToolName.reset();
    if (deferred) state.inlineAsk = deferred;
    if (!label.isEmpty()) {
      state.completedSuggestionLabels += label;
      state.editsSinceSuggestionCompletion[label] = 0;
    }
    if (session_.visiblePanel != u"assistant") ++state.unreadAgentResponseCount;
  });
}

void AssistantConversation::receive(const ToolCallNotification& notification) {
  if (session_.isClosed() || session_.turn.isStopRequested) return;
  session_.turn.breaksBeforeNextChunk = true;
  session_.update([&](EditorAssistantState& state) {
    state.toolNotifications += notification.message;
    state.lastToolName = notification.toolName;
    state.lastToolStatus = notification.status;
    if (notification.status != u"started") return;
    state.thinkingStep = ThinkingStep::Executing;
    state.currentToolName = notification.toolName;
  });
}

void AssistantConversation::receive(const SuggestionsMessage& suggestions) {
  const auto ask = AskUserRequest::suggestions(suggestions.items);
  session_.turn.deferredAsk.reset();
  if (session_.state().isProcessing) {
    session_.turn.deferredAsk = ask;
    return;
  }
  session_.update([&](EditorAssistantState& state) {
    state.inlineAsk = ask;
    state.thinkingStep = ThinkingStep::Idle;
    state.isProcessing = false;
  });
}

void AssistantConversation::receive(const ActionCatalogMessage& catalog) {
  session_.update(
      [&](EditorAssistantState& state) { state.catalogAsk = AskUserRequest::actionCatalog(catalog.items); });
}

// The stored conversation

void AssistantConversation::receive(const SessionInfoMessage& info) {
  if (info.isNewSession) {  // No history will come.
    awaitsHistory_ = false;
    sentBeforeHistory_.clear();
  }
  session_.update([&](EditorAssistantState& state) {
    state.sessionId = info.sessionId;
    if (info.isNewSession) state.sessionHydrated = true;
  });
  if (info.isNewSession) endLostTurn();
}

void AssistantConversation::receive(const SessionHistoryMessage& history) {
  const auto messages = withUnknownToHistory(chatFrom(history));
  awaitsHistory_ = false;
  sentBeforeHistory_.clear();
  session_.update([&](EditorAssistantState& state) {
    state.messages = messages;
    state.sessionHydrated = true;
  });
  endLostTurn();
}

QList<EditorChatMessage> AssistantConversation::withUnknownToHistory(QList<EditorChatMessage> history) const {
  QStringList known;
  for (const EditorChatMessage& message : history)
    if (message.isUser()) known += message.content;
  // As many of the first that were sent as are the last that are stored.
  const auto isStored = [&](qsizetype count) {
    for (qsizetype i = 0; i < count; i++)
      if (known[known.size() - count + i] != sentBeforeHistory_[i].text) return false;
    return true;
  };
  qsizetype stored = std::min(known.size(), sentBeforeHistory_.size());
  while (!isStored(stored)) --stored;
  if (stored == sentBeforeHistory_.size()) return history;
  const QList<EditorChatMessage>& shown = session_.state().messages;
  const auto first = std::ranges::find(shown, sentBeforeHistory_[stored].bubbleId, &EditorChatMessage::id);
  return history + QList<EditorChatMessage>(first, shown.end());
}

/// What ran when the connection was lost is never continued.
void AssistantConversation::endLostTurn() {
  if (session_.turn.isInFlight) return;  // Its message was sent on this connection.
  session_.update([](EditorAssistantState& state) {
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
    state.toolExecutions.clear();
    state.currentToolName.reset();
  });
}

// Stopping

void AssistantConversation::cancelProcessing() {
  if (std::exchange(session_.turn.isStopRequested, true)) return;
  session_.update([](EditorAssistantState& state) { state.sealMessages(); });
  if (session_.socket) session_.socket->cancelProcessing();
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  stopNotice_ = session_.services.clock.startTimer(kStopNotice, [this] {
    if (!session_.turn.isStopRequested || session_.turn.isStopQuiet) return;
    session_.update([](EditorAssistantState& state) {
      state.messages += EditorChatMessage::assistant(
          QStringLiteral("Stop requested. Waiting for the editor to confirm the result."));
    });
  });
}

Task<> AssistantConversation::stopAcknowledged() {
  const auto self = session_.alive();
  const auto socket = session_.socket;
  if (socket) co_await socket->toolsIdle();
  if (session_.isClosed() || socket != session_.socket) co_return;
  if (std::exchange(session_.turn.isSettledLocally, false) || !session_.turn.isStopRequested) co_return;
  settleStoppedTurn();
}

void AssistantConversation::settleStoppedTurn() {
  stopNotice_.reset();
  const bool isQuiet = session_.turn.isStopQuiet;
  const bool isUncertain = session_.socket && session_.socket->hasUnresolvedOperations();
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  session_.turn.isStopRequested = session_.turn.isInFlight = session_.turn.isStopQuiet = false;
  session_.turn.deferredAsk.reset();
  session_.update([&](EditorAssistantState& state) {
    if (isUncertain)
      state.messages += EditorChatMessage::assistant(QStringLiteral(
          "No further edits will be scheduled. An edit still needs its final result confirmed."));
    else if (!isQuiet)
      state.messages +=
          EditorChatMessage::assistant(QStringLiteral("Stopped. Any completed edits have been kept."));
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
    state.currentToolName.reset();
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  scheduleNextQueued();  // The state may look as before.
}

// The connection

void AssistantConversation::connected() {
  stopNotice_.reset();
  session_.turn.isStopRequested = session_.turn.isSettledLocally = false;
  awaitsHistory_ = true;
  sentBeforeHistory_.clear();
}

void AssistantConversation::disconnected() {
  questions_.giveUpAll(QStringLiteral("Disconnected"));
  session_.turn.isInFlight = false;
}

void AssistantConversation::reset() {
  stopNotice_.reset();
  session_.turn = {.compositions = session_.turn.compositions};
}
