/*
 * Carries the user's ratings to the service and the service's requests for feedback to the UI. A
 * signal is entered in the state before it is sent, so the UI reacts at once; a refusal from the
 * service later takes back its id. Ratings that the service has stored are merged into the same
 * state. When the service asks for feedback by a tool call, the turn waits for
 * `askForFeedbackHandler`, and the answer goes back as the tool's result.
 */
#include "app/state/assistant/turn/assistant_feedback.h"

#include <QUuid>

using namespace std::chrono_literals;

namespace {

// How long a panel counts as rated after its thumbs were used.
constexpr auto kThanks = 5s;

Json recentEvents(const AnalyticsService& analytics) {
  Json events = Json::array();
  for (const AnalyticsService::Event& event : analytics.recentEvents())
    events.push_back({{"name", event.name}, {"params", event.params}, {"at", event.at}});
  return events;
}

}  // namespace

// Returns true once the message was handed to the socket without an exception; whether the service
// accepts it is told later by the acknowledgement.
bool AssistantFeedback::submitUserSignal(const UserSignal& signal) {
  if (!core_.socket || !core_.state().isConnected) {
    AppLogger::warning(QStringLiteral("EditorAssistant: Cannot send user_signal — not connected"));
    return false;
  }
  const AskForFeedbackResult& feedback = signal.feedback;
  // The id is made here, as 32 hex digits without braces or hyphens, so that the acknowledgement
  // can be matched to this signal.
  UserSignalMessage message{.source = signal.source,
                            .signal = feedback.signal,
                            .clientSignalId = QUuid::createUuid().toString(QUuid::Id128),
                            .tags = feedback.tags};
  if (!signal.targetMessageId.isEmpty()) message.targetMessageId = signal.targetMessageId;
  if (const QString comment = feedback.comment.trimmed(); !comment.isEmpty()) message.comment = comment;
  if (!signal.panel.isEmpty())
    message.panelContext = Json{{"panel", signal.panel}, {"feedback_key", signal.panel}};
  const bool isNegative = feedback.signal == u"negative";
  // Only a negative signal carries the recent events. The context may not exist yet, as it is made
  // above only for a panel.
  if (isNegative && !core_.services.analytics.recentEvents().empty()) {
    if (!message.panelContext) message.panelContext = Json::object();
    (*message.panelContext)["recent_events"] = recentEvents(core_.services.analytics);
  }

  const bool isOfPanel = signal.source == u"panel_thumbs" && !signal.panel.isEmpty();
  core_.update([&](EditorAssistantState& state) {
    state.sentSignalIds += message.clientSignalId;
    // A thumb is remembered only with a target message, whose id is the key; a later one for the
    // same message replaces it.
    if (signal.source == u"chat_thumbs" && message.targetMessageId)
      state.chatThumbsByMessageId[signal.targetMessageId] = feedback.signal;
    if (isOfPanel) state.submittedPanelFeedbackKeys += signal.panel;
  });
  if (isOfPanel)
    thanks_[signal.panel] = core_.services.clock.startTimer(kThanks, [this, panel = signal.panel] {
      core_.update([&](EditorAssistantState& state) { state.submittedPanelFeedbackKeys.remove(panel); });
    });
  try {
    core_.socket->sendUserSignal(message);
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: Failed to send user_signal"), error);
    return false;
  }
  if (isNegative) core_.services.analytics.negativeFeedback(signal.source);
  return true;
}

void AssistantFeedback::receive(const AssistantSignalAckMessage& ack) {
  // The id was entered when the signal was sent, so only a refusal changes something.
  if (ack.ok) return;
  core_.update([&](EditorAssistantState& state) { state.sentSignalIds.remove(ack.clientSignalId); });
}

void AssistantFeedback::receive(const FeedbackStateMessage& stored) {
  core_.update([&](EditorAssistantState& state) {
    // A stored thumb replaces the shown one for the same message; thumbs of other messages stay.
    // The panels added below get no timer of their own.
    state.chatThumbsByMessageId.insert(stored.chat);
    for (const QString& panel : stored.panels.keys()) state.submittedPanelFeedbackKeys += panel;
  });
}

Task<ToolResult> AssistantFeedback::handleAskForFeedbackToolCall(ClientToolCall call) {
  const auto self = core_.alive();
  // Skipped is the answer unless something better replaces it: it goes back as it is when there is
  // no handler, or when the handler returns no feedback.
  ToolResult answer{.toolCallId = call.toolCallId, .result = {{"skipped", true}}};
  if (!askForFeedbackHandler) {
    AppLogger::warning(QStringLiteral("EditorAssistant: ask_for_feedback received with no UI handler"));
    co_return answer;
  }
  const QString question = optionalString(call.arguments, "question").value_or(QString()).trimmed();
  const QString placeholder = optionalString(call.arguments, "placeholder").value_or(QString());
  // Marks the turn as asking before the wait, which lasts as long as the user takes.
  core_.update([&](EditorAssistantState& state) { core_.turn.ask(state); });
  try {
    const auto feedback = co_await askForFeedbackHandler(
        question.isEmpty() ? QStringLiteral("How was your experience?") : question, placeholder);
    if (feedback) {
      // Replaces the skipped answer as a whole. A negative signal with the comment "too slow" and
      // no tags gives signal "negative", skipped false and that comment, with no tags key.
      answer.result = {{"signal", feedback->signal}, {"skipped", false}};
      if (!feedback->comment.isEmpty()) answer.result["comment"] = feedback->comment;
      if (!feedback->tags.isEmpty()) answer.result["tags"] = feedback->tags;
    }
    // A turn that was lost meanwhile isn't resumed.
    if (core_.turn.isInFlight()) core_.update([&](EditorAssistantState& state) { core_.turn.answer(state); });
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("EditorAssistant: ask_for_feedback handler failed"), error);
    // A failure is told apart from a skipped question: the result is emptied and the error carries
    // the reason.
    answer.result = Json::object();
    answer.error = QString::fromUtf8(error.what());
  }
  co_return answer;
}
