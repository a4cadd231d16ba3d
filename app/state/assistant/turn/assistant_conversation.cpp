/*
 * Runs the chat as a sequence of turns and publishes each change through `core_.update`. Text from
 * the user is sent at once, or queued until the turn is idle; every state change tries the queue
 * again. Chunks from the service build one open reply until a chunk that isn't streaming completes
 * it and ends the turn. A stop goes through `stop`, then `stopAcknowledged`, then
 * `settleStoppedTurn`, which frees the queue. Across a broken connection, `disconnected` keeps the
 * message under way, `connected` puts it first among those to compare, and the arriving history
 * decides whether it was stored.
 */
#include "app/state/assistant/turn/assistant_conversation.h"

#include "app/state/assistant/turn/stored_conversation.h"
#include "core/values/markdown.h"

using namespace std::chrono_literals;

namespace {

// A stop that is settled sooner shows no waiting notice.
constexpr auto kStopNotice = 5s;

std::optional<MessageSelection> selectionOf(const std::optional<ExportRange>& range) {
  if (!range) return std::nullopt;
  return MessageSelection{qint64(range->startMs), qint64(range->endMs)};
}

// The blank line goes only between texts: "Done." and then "Next." give "Done.\n\nNext.", while an
// empty reply just becomes "Next.".
void append(EditorChatMessage& reply, const QString& chunk, bool beginsParagraph) {
  if (beginsParagraph && !reply.content.isEmpty()) reply.content += QStringLiteral("\n\n");
  reply.content += chunk;
}

}  // namespace

AssistantConversation::AssistantConversation(AssistantCore& core, OpenQuestions& questions)
    : core_(core), questions_(questions) {
  // Nothing that ends a turn has to start the queue itself: the published state does it, and so
  // does the end of the audio analysis, which isn't part of that state.
  connect(&core, &CubitBase::stateChanged, this, &AssistantConversation::scheduleNextQueued);
  connect(&core, &AssistantCore::analysisGateChanged, this, &AssistantConversation::scheduleNextQueued);
}

// Sending

Task<> AssistantConversation::sendMessage(QString text) {
  // Up to the first `co_await` this runs without a break, so the turn has begun before other code
  // can look whether it is idle.
  const auto self = core_.alive();
  if (!core_.socket || !core_.state().isConnected) {
    AppLogger::warning(QStringLiteral("EditorAssistant: Cannot send - not connected"));
    co_return;
  }
  const auto selection = selectionOf(core_.currentSelection);
  core_.captureCompositions();
  const EditorChatMessage message = EditorChatMessage::user(text);
  // Noted before the sending, so that a connection that breaks meanwhile leaves `disconnected`
  // something to keep.
  last_ = {message.id, text};
  isReopened_ = false;
  // The history will replace the whole list of messages. What isn't noted here would vanish from
  // the chat if the service hadn't stored it yet.
  if (awaitsHistory_) sentBeforeHistory_ += *last_;
  try {
    core_.update([&](EditorAssistantState& state) {
      state.sealMessages();
      state.messages += message;
      core_.turn.begin(state);
    });
    co_await core_.socket->sendMessage(text, selection);
    core_.services.analytics.assistantMessageSent(selection.has_value());
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: Failed to send message"), error);
    const QString reason = QString::fromUtf8(error.what());
    // Without a connection the next one tells what became of it.
    if (core_.turn.stage() == AssistantTurn::Stage::Lost) co_return;
    core_.update([&](EditorAssistantState& state) {
      state.status = AssistantConnectionStatus::Error;
      state.errorMessage = QStringLiteral("Failed to send message: ") + reason;
      core_.turn.fail(state);
    });
  }
}

// Three ways lead on: under a question the text is queued and the question's turn is stopped, an
// idle turn sends it now, and otherwise it waits in the queue. A false return leaves the state
// untouched, so the caller can keep the text.
bool AssistantConversation::submitComposerText(const QString& said) {
  const QString text = said.trimmed();
  if (text.isEmpty() || core_.isClosed() || core_.isAnalysisGateActive()) return false;
  if (showsTurnQuestion()) {
    // Remembered apart from the queue, so that `cancelProcessing` can take back just this text
    // while the turn is still letting go.
    underQuestion_ = text;
    queue(text);
    moveOnFromQuestion(true);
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

void AssistantConversation::queue(const QString& text) {
  core_.update([&](EditorAssistantState& state) { state.queuedMessages += text; });
}

// An index outside the queue is ignored; the queue may have shrunk since the index was taken.
void AssistantConversation::removeQueuedMessage(int index) {
  if (index < 0 || index >= core_.state().queuedMessages.size()) return;
  core_.update([&](EditorAssistantState& state) { state.queuedMessages.removeAt(index); });
}

// At most one send is scheduled. The flag is set only when the queue holds something, because the
// check for an empty queue comes first and skips the exchange.
void AssistantConversation::scheduleNextQueued() {
  if (core_.state().queuedMessages.isEmpty() || std::exchange(isSendScheduled_, true)) return;
  launch(sendNextQueued(), "Sending a queued message");
}

Task<> AssistantConversation::sendNextQueued() {
  const auto self = core_.alive();
  co_await nextTurn();  // Whoever made this possible has finished.
  // Cleared before the checks. If one of them fails, the next change of state can schedule another
  // try; otherwise the queue would stay stuck.
  isSendScheduled_ = false;
  // A copy, so the first text is still at hand after it has been taken out of the state's list.
  const QStringList queued = core_.state().queuedMessages;
  if (core_.isClosed() || queued.isEmpty() || !canSend() || !isTurnIdle()) co_return;
  core_.update([](EditorAssistantState& state) { state.queuedMessages.removeFirst(); });
  co_await sendMessage(queued.first());
}

// The prompt is read before the update clears the question. It is escaped, so that characters in
// it don't act as Markdown in the bubble; a blank prompt leaves no bubble.
void AssistantConversation::moveOnFromQuestion(bool mayAnswer) {
  const auto ask = core_.state().inlineAsk;
  const AskUserQuestion* question = ask ? ask->firstQuestion() : nullptr;
  const QString prompt = question ? question->prompt.value_or(QString()) : QString();
  core_.update([&](EditorAssistantState& state) {
    state.sealMessages();
    if (!prompt.trimmed().isEmpty())
      state.messages += EditorChatMessage::assistant(escapedForMarkdown(prompt));
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  stop(AssistantTurn::Stage::MovingOn, mayAnswer);
}

// Replies

void AssistantConversation::receive(const AgentMessage& chunk) {
  AssistantTurn& turn = core_.turn;
  // What still arrives after a stop is dropped, so a late final chunk can't end the turn in place
  // of `settleStoppedTurn`.
  if (core_.isClosed() || turn.isStopping()) return;
  // Taken and cleared in one step: only the first chunk after a tool call begins a paragraph.
  const bool beginsParagraph = std::exchange(turn.breaksBeforeNextChunk, false);
  const auto add = [&](EditorAssistantState& state) {
    if (!state.hasOpenReply()) {
      state.messages += EditorChatMessage::assistant({});
      state.messages.last().isComplete = false;
    }
    EditorChatMessage& reply = state.messages.last();
    // The content of a final chunk is added to the reply, not put in its place. An empty final
    // chunk adds nothing, not even the paragraph break.
    if (chunk.streaming || !chunk.content.isEmpty()) append(reply, chunk.content, beginsParagraph);
    if (chunk.id) reply.serverId = chunk.id;
    return &reply;
  };
  if (chunk.streaming) {
    core_.update([&](EditorAssistantState& state) { add(state); });
    return;
  }
  // Suggestions that came during the turn were held back in `deferredAsk`. They are taken out here
  // and shown together with the finished reply.
  const auto deferred = std::exchange(turn.deferredAsk, {});
  core_.update([&](EditorAssistantState& state) {
    if (state.hasOpenReply() || !chunk.content.isEmpty()) {
      EditorChatMessage& reply = *add(state);
      if (!state.toolExecutions.isEmpty()) reply.toolExecutions = state.toolExecutions;
      if (chunk.supportArticle) reply.supportArticle = chunk.supportArticle;
      reply.isComplete = true;
    }
    turn.end(state);
    if (deferred) state.inlineAsk = deferred;
    if (core_.visiblePanel != u"assistant") ++state.unreadAgentResponseCount;
  });
}

void AssistantConversation::receive(const ToolCallNotification& notification) {
  if (core_.isClosed() || core_.turn.isStopping()) return;
  // Set for every status, also those that start nothing below, so text before and after a tool
  // call never runs together.
  core_.turn.breaksBeforeNextChunk = true;
  core_.update([&](EditorAssistantState& state) {
    if (notification.status != u"started") return;
    core_.turn.execute(state, notification.toolName);
  });
}

void AssistantConversation::receive(const SuggestionsMessage& suggestions) {
  const bool hasPendingEdits = core_.editing()->state().history.hasPendingEdits;
  // The stored conversation may have been left on another computer, with edits that wait for a decision.
  if (isReopened_ && hasPendingEdits) return;
  // `AssistantCore::followPendingEdits` reads this later: suggestions made while edits were
  // pending go away once these are settled.
  core_.suggestsReview = hasPendingEdits && !core_.state().messages.isEmpty();
  const auto ask = AskUserRequest::suggestions(suggestions.items);
  if (!core_.turn.isIdle()) {
    core_.turn.deferredAsk = ask;
    return;
  }
  core_.update([&](EditorAssistantState& state) { state.inlineAsk = ask; });
}

void AssistantConversation::receive(const ActionCatalogMessage& catalog) {
  core_.update(
      [&](EditorAssistantState& state) { state.catalogAsk = AskUserRequest::actionCatalog(catalog.items); });
}

// The stored conversation

void AssistantConversation::receive(const SessionInfoMessage& info) {
  // For a stored session nothing is cleared yet: `sentBeforeHistory_` and `lost_` are needed until
  // its history arrives.
  if (info.isNewSession) {  // No history will come.
    awaitsHistory_ = false;
    sentBeforeHistory_.clear();
    lost_.reset();
  }
  core_.update([&](EditorAssistantState& state) {
    state.sessionId = info.sessionId;
    if (info.isNewSession) state.sessionHydrated = true;
  });
  if (info.isNewSession) endLostTurn();
}

void AssistantConversation::receive(const SessionHistoryMessage& history) {
  // Must come first: it compares with `sentBeforeHistory_`, `lost_` and the shown messages, all of
  // which are cleared or replaced below.
  const auto messages = withUnknownToHistory(chatFrom(history));
  awaitsHistory_ = false;
  isReopened_ = !messages.isEmpty();
  sentBeforeHistory_.clear();
  lost_.reset();
  core_.update([&](EditorAssistantState& state) {
    state.messages = messages;
    state.sessionHydrated = true;
  });
  endLostTurn();
}

// Finds the longest run at the end of the stored user messages that equals the beginning of what
// was sent, and appends the rest from the chat. With A, B, C stored and C, D sent, two don't match
// (B, C against C, D), but one does (C). So `stored` is 1, and the chat from D's bubble on follows
// the history.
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
  // The search ends at 0 at the latest, as a run of no messages always matches.
  qsizetype stored = std::min(known.size(), sentBeforeHistory_.size());
  while (!isStored(stored)) --stored;
  if (stored == sentBeforeHistory_.size()) return history;
  const QList<EditorChatMessage>& shown = core_.state().messages;
  const auto first = std::ranges::find(shown, sentBeforeHistory_[stored].bubbleId, &EditorChatMessage::id);
  // Takes everything shown from that bubble on, replies included. If the bubble is no longer
  // shown, nothing is added.
  QList<EditorChatMessage> unknown(first, shown.end());
  if (!unknown.isEmpty() && lost_ && unknown.first().id == lost_->bubbleId)
    unknown.insert(1, EditorChatMessage::assistant(QStringLiteral(
                          "The connection was lost before that reached me. Please ask again.")));
  return history + unknown;
}

/// What ran when the connection was lost is never continued.
void AssistantConversation::endLostTurn() {
  if (core_.turn.stage() != AssistantTurn::Stage::Lost) return;  // Its message was sent on this connection.
  core_.update([&](EditorAssistantState& state) { core_.turn.end(state); });
}

// Stopping

void AssistantConversation::cancelProcessing() {
  if (isTurnIdle()) return;  // It ended before the hand was there.
  // What was typed under a question would come next, and is what the user wants to stop.
  if (core_.turn.stage() == AssistantTurn::Stage::MovingOn)
    core_.update([&](EditorAssistantState& state) { state.queuedMessages.removeOne(underQuestion_); });
  // Of a turn that was lost, the stored conversation tells.
  stop(core_.turn.stage() == AssistantTurn::Stage::Lost ? AssistantTurn::Stage::MovingOn
                                                        : AssistantTurn::Stage::Stopping);
}

// The service is told on every call, but the rest happens once per stop: a second call starts no
// new timer and leaves the generation alone.
void AssistantConversation::stop(AssistantTurn::Stage how, bool mayAnswer) {
  const bool isFirst = core_.turn.stop(how);
  if (core_.socket) core_.socket->cancelProcessing(mayAnswer);
  if (!isFirst) return;
  // A `stopAcknowledged` that still waits for an earlier stop finds itself outdated and settles
  // nothing.
  stops_.next();
  core_.update([](EditorAssistantState& state) { state.sealMessages(); });
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  // Without a connection no confirmation can come from the service, so the turn is settled from
  // here as soon as the local tools are idle.
  if (!core_.state().isConnected) return void(launch(stopAcknowledged(), "Ending a turn"));
  stopNotice_ = core_.services.clock.startTimer(kStopNotice, [this] {
    if (core_.turn.stage() != AssistantTurn::Stage::Stopping) return;
    core_.update([](EditorAssistantState& state) {
      state.messages += EditorChatMessage::assistant(
          QStringLiteral("Stop requested. Waiting for the editor to confirm the result."));
    });
  });
}

Task<> AssistantConversation::stopAcknowledged() {
  const auto self = core_.alive();
  const auto stop = stops_.current();
  // The local pointer keeps this socket alive during the wait, even if the core gets another.
  // After the wait everything is checked again, since the assistant may have closed or the turn
  // may have ended.
  if (const auto socket = core_.socket) co_await socket->toolsIdle();
  if (!core_.isClosed() && stop.isCurrent() && core_.turn.isStopping()) settleStoppedTurn();
}

void AssistantConversation::settleStoppedTurn() {
  stopNotice_.reset();
  underQuestion_.clear();
  // Read before the turn ends below. Moving on says nothing in the chat, unless an edit is still
  // uncertain: that message takes precedence.
  const bool isQuiet = core_.turn.stage() == AssistantTurn::Stage::MovingOn;
  const bool isUncertain =
      core_.socket && (core_.socket->hasUnresolvedOperations() || core_.socket->isToolRunning());
  questions_.giveUpAll(QStringLiteral("Cancelled by user"));
  core_.update([&](EditorAssistantState& state) {
    if (isUncertain)
      state.messages += EditorChatMessage::assistant(QStringLiteral(
          "No further edits will be scheduled. An edit still needs its final result confirmed."));
    else if (!isQuiet)
      state.messages +=
          EditorChatMessage::assistant(QStringLiteral("Stopped. Any completed edits have been kept."));
    core_.turn.end(state);
    state.inlineAsk.reset();
    state.pendingSelections.clear();
  });
  scheduleNextQueued();  // The state may look as before.
}

// The connection

void AssistantConversation::connected() {
  stopNotice_.reset();
  awaitsHistory_ = true;
  sentBeforeHistory_.clear();
  // The lost message was sent before all that follows on this connection, so it has to be first
  // for the comparison with the history.
  if (lost_) sentBeforeHistory_ += *lost_;
}

void AssistantConversation::disconnected() {
  questions_.giveUpAll(QStringLiteral("Disconnected"));
  // `last_` outlives its turn, so it counts as lost only if a turn was still going on. This must
  // be asked before `lose` changes the stage.
  if (!core_.turn.isIdle()) lost_ = last_;
  core_.turn.lose();
}

void AssistantConversation::reset() {
  stopNotice_.reset();
  // A stop that still waits for tools must not settle the turn that begins after this.
  stops_.invalidate();
  underQuestion_.clear();
  AssistantTurn fresh;
  // The captured compositions are the one thing carried over; a fresh turn has none.
  fresh.compositions = core_.turn.compositions;
  core_.turn = fresh;
  last_.reset();
  lost_.reset();
}
