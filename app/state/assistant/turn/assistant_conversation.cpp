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

AssistantConversation::AssistantConversation(AssistantCore& core, OpenQuestions& questions)
    : core_(core), questions_(questions) {
  connect(&core, &CubitBase::stateChanged, this, &AssistantConversation::scheduleNextQueued);
  connect(&core, &AssistantCore::analysisGateChanged, this, &AssistantConversation::scheduleNextQueued);
}

// Sending

Task<> AssistantConversation::sendMessage(QString text, QString suggestionLabel) {
  const auto self = core_.alive();
  if (core_.isClosed() || core_.isAnalysisGateActive()) co_return;
  if (!core_.socket || !core_.state().isConnected) {
    AppLogger::warning(QStringLiteral("EditorAssistant: Cannot send - not connected"));
    co_return;
  }
  const auto selection = suggestionLabel.isEmpty() ? selectionOf(core_.currentSelection) : std::nullopt;
  core_.turn = {.isInFlight = true, .suggestionLabel = suggestionLabel};
  core_.captureCompositions();
  const EditorChatMessage message = EditorChatMessage::user(text);
  if (awaitsHistory_) sentBeforeHistory_ += {message.id, text};
  std::exception_ptr failure;
  try {
    core_.update([&](EditorAssistantState& state) {
      state.sealMessages();
      state.messages += message;
      state.isProcessing = true;
      state.thinkingStep = ThinkingStep::Thinking;
      state.toolExecutions.clear();
      state.currentToolName.reset();
      state.pendingReplayConfirmLabel.reset();
    });
    co_await core_.socket->sendMessage(text, selection);
    core_.services.analytics.assistantMessageSent(selection.has_value());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: Failed to send message"), error);
    core_.turn.isInFlight = false;
    const QString reason = QString::fromUtf8(error.what());
    core_.update([&](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Error;
      state.errorMessage = QStringLiteral("Failed to send message: ") + reason;
      state.isProcessing = false;
      state.thinkingStep = ThinkingStep::Error;
    });
  }
}

bool AssistantConversation::submitComposerText(const QString& typed) {
  const QString text = typed.trimmed();
  if (text.isEmpty() || core_.isClosed() || core_.isAnalysisGateActive()) return false;
  if (showsTurnQuestion()) {
    queue(text);
    moveOnFromQuestion();
  } else if (isTurnIdle() && canSend()) {
    launch(sendMessage(text), "Sending a message");
  } else {
    queue(text);
  }
  return true;
}

bool AssistantConversation::canSend() const {
  const EditorAssistantState& state = core_.state();
  return state.isConnected && state.status != AssistantConnectionStatus::Error &&
         !core_.isAnalysisGateActive();
}

bool AssistantConversation::showsTurnQuestion() const {
  const auto& ask = core_.state().inlineAsk;
  return ask && questions_.isOpen(ask->id) && !ask->isOnboarding();
}

bool AssistantConversation::isTurnIdle() const {
  const EditorAssistantState& state = core_.state();
  return !core_.turn.isInFlight && !state.isProcessing && !state.isBusy() && !core_.turn.isStopRequested &&
         !showsTurnQuestion();
}

void AssistantConversation::queue(const QString& text) {
  core_.update([&](EditorAssistantState& state) { state.queuedMessages += text; });
}

void AssistantConversation::removeQueuedMessage(int index) {
  if (index < 0 || index >= core_.state().queuedMessages.size()) return;
  core_.update([&](EditorAssistantState& state) { state.queuedMessages.removeAt(index); });
}

void AssistantConversation::scheduleNextQueued() {
  if (core_.state().queuedMessages.isEmpty() || std::exchange(isSendScheduled_, true)) return;
  launch(sendNextQueued(), "Sending a queued message");
}

Task<> AssistantConversation::sendNextQueued() {
  const auto self = core_.alive();
  co_await nextTurn();  // Whoever made this possible has finished.
  isSendScheduled_ = false;
  const QStringList queued = core_.state().queuedMessages;
  if (core_.isClosed() || queued.isEmpty() || !canSend() || !isTurnIdle()) co_return;
  core_.update([](EditorAssistantState& state) { state.queuedMessages.removeFirst(); });
  co_await sendMessage(queued.first());
}

bool AssistantConversation::isRepeated(const QString& suggestionLabel) const {
  const EditorAssistantState& state = core_.state();
  return state.completedSuggestionLabels.contains(suggestionLabel) &&
         state.editsSinceSuggestionCompletion.value(suggestionLabel) == 0;
}

void AssistantConversation::moveOnFromQuestion() {
  const auto ask = core_.state().inlineAsk;
  const AskUserQuestion* question = ask ? ask->firstQuestion() : nullptr;
  const QString prompt = question ? question->prompt.value_or(QString()) : QString();
  core_.update([&](EditorAssistantState& state) {
    state.sealMessages();
    if (!prompt.trimmed().isEmpty()) state.messages += EditorChatMessage::assistant(prompt);
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  core_.turn.isStopQuiet = true;
  cancelProcessing();
}

// Replies

void AssistantConversation::receive(const AgentMessage& chunk) {
  AssistantCore::Turn& turn = core_.turn;
  if (core_.isClosed() || turn.isStopRequested) return;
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
    core_.update([&](EditorAssistantState& state) { add(state); });
    return;
  }
  const auto deferred = std::exchange(turn.deferredAsk, {});
  const QString label = std::exchange(turn.suggestionLabel, {});
  turn.isInFlight = false;
  core_.update([&](EditorAssistantState& state) {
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
    if (core_.visiblePanel != u"assistant") ++state.unreadAgentResponseCount;
  });
}

void AssistantConversation::receive(const ToolCallNotification& notification) {
  if (core_.isClosed() || core_.turn.isStopRequested) return;
  core_.turn.breaksBeforeNextChunk = true;
  core_.update([&](EditorAssistantState& state) {
    if (notification.status != u"started") return;
    state.thinkingStep = ThinkingStep::Executing;
    state.currentToolName = notification.toolName;
  });
}

void AssistantConversation::receive(const SuggestionsMessage& suggestions) {
  const auto ask = AskUserRequest::suggestions(suggestions.items);
  core_.turn.deferredAsk.reset();
  if (core_.state().isProcessing) {
    core_.turn.deferredAsk = ask;
    return;
  }
  core_.update([&](EditorAssistantState& state) {
    state.inlineAsk = ask;
    state.thinkingStep = ThinkingStep::Idle;
    state.isProcessing = false;
  });
}

void AssistantConversation::receive(const ActionCatalogMessage& catalog) {
  core_.update(
      [&](EditorAssistantState& state) { state.catalogAsk = AskUserRequest::actionCatalog(catalog.items); });
}

// The stored conversation

void AssistantConversation::receive(const SessionInfoMessage& info) {
  if (info.isNewSession) {  // No history will come.
    awaitsHistory_ = false;
    sentBeforeHistory_.clear();
  }
  core_.update([&](EditorAssistantState& state) {
    state.sessionId = info.sessionId;
    if (info.isNewSession) state.sessionHydrated = true;
  });
  if (info.isNewSession) endLostTurn();
}

void AssistantConversation::receive(const SessionHistoryMessage& history) {
  const auto messages = withUnknownToHistory(chatFrom(history));
  awaitsHistory_ = false;
  sentBeforeHistory_.clear();
  core_.update([&](EditorAssistantState& state) {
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
  const QList<EditorChatMessage>& shown = core_.state().messages;
  const auto first = std::ranges::find(shown, sentBeforeHistory_[stored].bubbleId, &EditorChatMessage::id);
  return history + QList<EditorChatMessage>(first, shown.end());
}

/// What ran when the connection was lost is never continued.
void AssistantConversation::endLostTurn() {
  if (core_.turn.isInFlight) return;  // Its message was sent on this connection.
  core_.update([](EditorAssistantState& state) {
    state.isProcessing = false;
    state.thinkingStep = ThinkingStep::Idle;
    state.toolExecutions.clear();
    state.currentToolName.reset();
  });
}

// Stopping

void AssistantConversation::cancelProcessing() {
  if (std::exchange(core_.turn.isStopRequested, true)) return;
  core_.update([](EditorAssistantState& state) { state.sealMessages(); });
  if (core_.socket) core_.socket->cancelProcessing();
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  stopNotice_ = core_.services.clock.startTimer(kStopNotice, [this] {
    if (!core_.turn.isStopRequested || core_.turn.isStopQuiet) return;
    core_.update([](EditorAssistantState& state) {
      state.messages += EditorChatMessage::assistant(
          QStringLiteral("Stop requested. Waiting for the editor to confirm the result."));
    });
  });
}

Task<> AssistantConversation::stopAcknowledged() {
  const auto self = core_.alive();
  const auto socket = core_.socket;
  if (socket) co_await socket->toolsIdle();
  if (core_.isClosed() || socket != core_.socket) co_return;
  if (std::exchange(core_.turn.isSettledLocally, false) || !core_.turn.isStopRequested) co_return;
  settleStoppedTurn();
}

void AssistantConversation::settleStoppedTurn() {
  stopNotice_.reset();
  const bool isQuiet = core_.turn.isStopQuiet;
  const bool isUncertain = core_.socket && core_.socket->hasUnresolvedOperations();
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  core_.turn.isStopRequested = core_.turn.isInFlight = core_.turn.isStopQuiet = false;
  core_.turn.deferredAsk.reset();
  core_.update([&](EditorAssistantState& state) {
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
  core_.turn.isStopRequested = core_.turn.isSettledLocally = false;
  awaitsHistory_ = true;
  sentBeforeHistory_.clear();
}

void AssistantConversation::disconnected() {
  questions_.giveUpAll(QStringLiteral("Disconnected"));
  core_.turn.isInFlight = false;
}

void AssistantConversation::reset() {
  stopNotice_.reset();
  core_.turn = {.compositions = core_.turn.compositions};
}
