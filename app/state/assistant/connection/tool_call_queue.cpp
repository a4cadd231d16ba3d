/*
 * Takes tool calls through add() and works them off in a single loop, work(), while questions to
 * the user run beside it. execute() and decline() both report through the `answer` callback.
 * isStopped_ turns calls away until resume(); isStopRequested_ records only a stop made through
 * stop().
 */
#include "app/state/assistant/connection/tool_call_queue.h"

namespace {

constexpr auto kStopped = "Stopped before execution.";

std::chrono::milliseconds limitOf(const ClientToolCall& call) {
  constexpr double kDay = 24 * 60 * 60;
  // Seconds become milliseconds: 0.5 gives 500, -3 gives 0, and 100000 is cut to a day, 86400000.
  return std::chrono::milliseconds(qint64(std::clamp(call.timeout, 0.0, kDay) * 1000));
}

}  // namespace

void ToolCallQueue::add(const ClientToolCall& call) {
  if (isStopped_) {
    launch(decline(call, kStopped), "Declining a tool call");
  } else if (call.toolName == u"ask_user") {
    launch(execute(call), "Asking the user");
  } else if (waiting_.size() < kMostWaiting) {
    waiting_.push_back(call);
    // If the loop already runs, this returns at once and the loop picks the call up.
    launch(work(), "Running tool calls");
  } else {
    launch(decline(call, QStringLiteral("The executor queue is full.")), "Declining a tool call");
  }
}

void ToolCallQueue::stop() {
  isStopped_ = isStopRequested_ = true;
  if (current_) setup_.askToEnd(*current_);
}

void ToolCallQueue::declineWaiting() {
  for (const ClientToolCall& call : std::exchange(waiting_, {}))
    launch(decline(call, kStopped), "Declining a tool call");
}

Task<> ToolCallQueue::idle() {
  const auto self = shared_from_this();
  while (isWorking_) {
    // A copy, because work() replaces idle_ for its next run; the loop asks again in case one has
    // begun.
    const SharedResult<> ended = idle_;
    co_await ended;
  }
}

Task<> ToolCallQueue::work() {
  const auto self = shared_from_this();
  if (std::exchange(isWorking_, true)) co_return;
  idle_ = {};
  while (!waiting_.empty()) {
    const ClientToolCall call = std::move(waiting_.front());
    waiting_.pop_front();
    if (isStopped_)
      co_await decline(call, kStopped);
    else
      co_await execute(call);
  }
  // Cleared before idle_ is set, or those who wake would find it still working.
  isWorking_ = false;
  idle_.set();
}

Task<> ToolCallQueue::execute(ClientToolCall call) {
  const auto self = shared_from_this();
  const bool isQuestion = call.toolName == u"ask_user";
  Clock::Timer limit;
  if (!isQuestion) {
    // Questions get neither a time limit nor a place in current_, so stop() doesn't ask them to
    // end.
    current_ = call;
    limit = setup_.clock.startTimer(limitOf(call), [this, call] { setup_.askToEnd(call); });
  }
  ToolResult result;
  try {
    result = co_await setup_.coordinator->execute(call, setup_.run);
    if (result.toolCallId != call.toolCallId)
      throw std::runtime_error("Executor returned a receipt for a different operation");
  } catch (const std::exception& error) {
    AppLogger::error(QStringLiteral("Tool execution unresolved: ") + call.toolCallId, error);
    result = failedToolResult(call, QStringLiteral("outcome_unknown"),
                              QStringLiteral("The executor did not return a valid receipt."));
    result.error = QStringLiteral("The execution outcome is unknown.");
    // Leaves isStopRequested_ alone, so that the user's own stop is still sent.
    isStopped_ = true;
  }
  if (!isQuestion) current_.reset();
  setup_.answer(result);
}

Task<> ToolCallQueue::decline(ClientToolCall call, QString reason) {
  const auto self = shared_from_this();
  try {
    if (call.operationId())
      setup_.answer(co_await setup_.coordinator->decline(call, reason));
    else
      setup_.answer({.toolCallId = call.toolCallId, .error = reason});
  } catch (const std::exception& error) {
    AppLogger::warning(QStringLiteral("Unable to persist an undispatched command receipt"), error);
  }
}
