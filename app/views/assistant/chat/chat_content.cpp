/*
 * Turns the assistant's state into the rows of the chat. A state change runs update(), which first
 * notes what has happened and then builds the list of rows anew. That order matters: followTurn()
 * may create the reveal that waitForFollowUp() looks at, and noteRequests() must have filled
 * requested_ before suggestions are filtered by it. What appears later without a state change,
 * such as a follow-up question after its pause, comes from a timer or the reveal calling update()
 * again.
 */
#include "app/views/assistant/chat/chat_content.h"

#include "app/views/assistant/chat/markdown_fill.h"
#include "ui_kit/window/speech.h"

using namespace std::chrono_literals;

namespace {

constexpr auto kBeforeFollowUp = 800ms;

// A legacy request counts even when it has no question, so callers still check firstQuestion()
// before they use it.
bool isFollowUp(const AskUserRequest& ask) {
  return ask.isLegacy() || (ask.firstQuestion() && ask.firstQuestion()->surface == AskUserSurface::FollowUp);
}

bool isInline(const std::optional<AskUserRequest>& ask) {
  const AskUserQuestion* question = ask ? ask->firstQuestion() : nullptr;
  return question && question->surface == AskUserSurface::Inline;
}

}  // namespace

void ChatContent::setAssistant(EditorAssistantCubit* assistant) {
  if (assistant == assistant_) return;
  if (assistant_) assistant_->disconnect(this);
  assistant_ = assistant;
  // Made before assistantChanged, which also announces the `thinking` property.
  thinking_ = std::make_unique<ThinkingLabels>(assistant->core().services.clock);
  // Starts from the present step: a conversation that is idle already isn't taken for a turn that
  // has just ended, so its last reply isn't typed out.
  seenStep_ = state().thinkingStep;
  showsFollowUp_ = isSettled();  // Opened on a conversation that stands still.
  connect(assistant, &CubitBase::stateChanged, this, &ChatContent::update);
  Q_EMIT assistantChanged();
  update();
}

// ---- What has happened

void ChatContent::followTurn() {
  const bool wasIdle = seenStep_ == ThinkingStep::Idle;
  const bool isIdle = state().thinkingStep == ThinkingStep::Idle;
  if (wasIdle && !isIdle) {
    if (reveal_) reveal_->stopTyping();
    showsFollowUp_ = false;
    followUp_.reset();
  }
  // Must come before seenExecutions_ is overwritten: the state may have moved its executions into
  // the reply in this same change, and revealReply() needs the count from the update before.
  if (!wasIdle && isIdle) revealReply();
  seenStep_ = state().thinkingStep;
  seenExecutions_ = state().toolExecutions.size();
}

/// The turn has ended: its reply comes into sight.
void ChatContent::revealReply() {
  if (state().messages.isEmpty() || !state().messages.last().isAssistant()) return;
  const EditorChatMessage& reply = state().messages.last();
  std::optional<int> edits;
  // Stays empty unless tools were seen running in this turn and the reply carries their
  // executions. Failed ones aren't counted, so it can be 0.
  if (seenExecutions_ > 0 && !reply.toolExecutions.isEmpty())
    edits = int(std::ranges::count_if(reply.toolExecutions, &ToolExecution::hasSucceeded));
  revealedId_ = reply.id;
  const QString body = ReplyText::split(reply.content).body;
  Speech::say(QStringLiteral("Jorvie: ") + MarkdownFill::plainText(body));
  if (reveal_) reveal_.release()->deleteLater();  // A row may still show it.
  reveal_ = std::make_unique<ReplyReveal>(assistant_->core().services.clock, edits, body.size());
  connect(reveal_.get(), &ReplyReveal::grown, this, &ChatContent::grown);
  // showsEditsOnly() holds the follow-up question back, so update() has to run once more when the
  // edits have been shown.
  connect(reveal_.get(), &ReplyReveal::editsShown, this, &ChatContent::update);
}

void ChatContent::waitForFollowUp() {
  const auto& ask = state().inlineAsk;
  // Request and last message together tell what the wait is for, such as "followupCut.". When
  // either changes, a running wait is dropped and begins anew.
  const QString now = (ask ? ask->id : QString()) +
                      (state().messages.isEmpty() ? QString() : state().messages.last().content);
  // On the first run there is no earlier value, so the showsFollowUp_ that setAssistant() has set
  // is kept.
  const auto before = std::exchange(followUpOf_, now);
  if (before && *before != now) {
    showsFollowUp_ = false;
    followUp_.reset();
  }
  const bool isHeld = reveal_ && reveal_->showsEditsOnly();
  // A running timer is left alone, so further state changes don't put the question off. Legacy
  // requests need no wait: showsAsk() lets them through without it.
  if (!ask || ask->isLegacy() || !isSettled() || isHeld || showsFollowUp_ || followUp_) return;
  followUp_ = assistant_->core().services.clock.startTimer(kBeforeFollowUp, [this] {
    showsFollowUp_ = true;
    followUp_.reset();
    update();
    Q_EMIT grown();
  });
}

/// Whether there is a new one.
bool ChatContent::noteRequests() {
  const QList<EditorChatMessage>& messages = state().messages;
  const QString first = messages.isEmpty() ? QString() : messages.first().id;
  // The id of the first message stands for the conversation.
  if (first != std::exchange(firstId_, first)) {  // Another conversation.
    requested_.clear();
    noted_ = 0;
  }
  bool isNew = false;
  // noted_ goes on where the last call stopped, so a message is looked at once per conversation.
  for (; noted_ < messages.size(); noted_++) {
    if (!messages[noted_].isUser()) continue;
    isNew = true;
    const QString label = normalizeSuggestionLabel(messages[noted_].content);
    // A message with nothing left after normalizing is new all the same, but matches no
    // suggestion.
    if (!label.isEmpty()) requested_ += label;
  }
  return isNew;
}

void ChatContent::update() {
  followTurn();
  waitForFollowUp();
  const QList<EditorChatMessage>& messages = state().messages;
  const bool isSpoken = noteRequests();
  const auto ask = unaskedSuggestions();
  const ThinkingStep step = shownStep(ask);
  thinking_->show(step, state().currentToolName.value_or(QString()));
  const bool isThinking = step != ThinkingStep::Idle;
  std::vector<ChatRow> rows;
  if (messages.isEmpty() && state().sessionHydrated) rows.push_back({.kind = ChatRowKind::Welcome});
  for (qsizetype i = 0; i < messages.size(); i++) {
    // While the assistant is busy, the Thinking row stands in for a last reply that may still
    // grow.
    const bool isBeingWritten = isThinking && i == messages.size() - 1 && messages[i].isAssistant();
    if (!isBeingWritten) rows.push_back(messageRow(i));
  }
  if (isThinking) rows.push_back({.kind = ChatRowKind::Thinking});
  // An opening chat gets this row even without a request; askRow() then leaves the question empty.
  if (isOpening() || showsAsk(ask)) rows.push_back(askRow(ask));
  rows_.assign(std::move(rows));
  Q_EMIT changed();
  // After the rows are in place, so that whoever listens finds the new message there.
  if (isSpoken) Q_EMIT spoken();
}

// ---- What is shown

bool ChatContent::isOpening() const {
  return assistant_ && state().messages.isEmpty() && state().sessionHydrated && isSettled();
}

/// Without what the user has asked for already. None when nothing is left.
std::optional<AskUserRequest> ChatContent::unaskedSuggestions() const {
  // A copy, so that removing options leaves the state as it is.
  auto ask = state().inlineAsk;
  if (!ask || !isFollowUp(*ask) || requested_.isEmpty() || !ask->firstQuestion()) return ask;
  AskUserQuestion& question = ask->questions.first();
  // After "undo!" the options "Undo" and "Tidy up" shrink to "Tidy up".
  const auto asked = question.options.removeIf([&](const AskUserOption& option) {
    return requested_.contains(normalizeSuggestionLabel(option.label));
  });
  if (question.options.isEmpty()) return std::nullopt;
  if (asked > 0) question.allowFreeText = false;
  return ask;
}

// Bridges the gap between the user's message and the first step: Idle is shown as Thinking while a
// reply is on its way. An inline question without processing stays Idle, since it is the user's
// turn.
ThinkingStep ChatContent::shownStep(const std::optional<AskUserRequest>& ask) const {
  const ThinkingStep step = state().thinkingStep;
  const bool waitsForReply = !state().messages.isEmpty() && state().messages.last().isUser();
  const bool isComing = state().isProcessing || (ask && !isInline(ask));  // Else it waits for an answer.
  return step == ThinkingStep::Idle && waitsForReply && isComing ? ThinkingStep::Thinking : step;
}

// An inline question shows at once, even during a turn. Others wait for a finished reply that
// isn't held by its edits, and give way when the reply lists suggestions itself.
bool ChatContent::showsAsk(const std::optional<AskUserRequest>& ask) const {
  if (isInline(ask)) return true;
  if (!ask || !isSettled() || state().messages.isEmpty()) return false;
  const EditorChatMessage& last = state().messages.last();
  const bool isHeld = reveal_ && reveal_->showsEditsOnly();
  return last.isAssistant() && !last.content.isEmpty() && !isHeld && (showsFollowUp_ || ask->isLegacy()) &&
         ReplyText::split(last.content).suggestions.isEmpty();
}

ChatRow ChatContent::messageRow(qsizetype index) const {
  const EditorChatMessage& message = state().messages[index];
  if (message.isUser()) return {.kind = ChatRowKind::User, .message = message};
  // `reveal` is lent, not given: reveal_ keeps owning it, and other replies get null.
  ChatRow row{.kind = ChatRowKind::Reply,
              .message = message,
              .vote = state().chatThumbsByMessageId.value(message.voteId()),
              .isLatest = index == state().messages.size() - 1,
              .reveal = message.id == revealedId_ ? reveal_.get() : nullptr};
  if (!row.isLatest) return row;  // The user has gone on.
  for (const QString& suggestion : ReplyText::split(message.content).suggestions)
    if (!requested_.contains(normalizeSuggestionLabel(suggestion))) row.suggestions += suggestion;
  return row;
}

ChatRow ChatContent::askRow(const std::optional<AskUserRequest>& ask) const {
  ChatRow row{.kind = ChatRowKind::Ask, .isOpening = isOpening()};
  const AskUserQuestion* question = ask ? ask->firstQuestion() : nullptr;
  if (!question) return row;
  row.requestId = ask->id;
  row.question = *question;
  // Ticks live in the state, so they outlast the rebuilding of the rows.
  row.ticked = state().pendingSelections.value(question->id);
  row.asChips = !question->prompt && !question->multiSelect && isFollowUp(*ask);
  return row;
}
