#pragma once

#include <deque>

#include "app/state/assistant/connection/assistant_command_coordinator.h"
#include "core/waiting/clock.h"

/// Runs the tool calls of the assistant's service, one at a time and in their order. Questions to the user
/// don't wait for others, nor others for them.
///
/// A stop, or a call of which nobody knows what became, declines what waits and what comes, until resume().
/// Nothing that runs is aborted: its tool is asked to end, and its result still comes.
class ToolCallQueue : public std::enable_shared_from_this<ToolCallQueue> {
 public:
  struct Setup {
    std::shared_ptr<AssistantCommandCoordinator> coordinator;
    AssistantCommandCoordinator::Handler run;
    std::function<void(const ClientToolCall& call)> askToEnd;
    std::function<void(const ToolResult& result)> answer;
    Clock& clock;
  };
  explicit ToolCallQueue(Setup setup) : setup_(std::move(setup)) {}

  void add(const ClientToolCall& call);
  /// Only that of the user: after a call of which nobody knows what became, they can still ask for one.
  bool isStopRequested() const { return isStopRequested_; }
  void stop();
  void resume() { isStopped_ = isStopRequested_ = false; }
  void declineWaiting();
  /// Nobody is there any more to hear of what waits.
  void forgetWaiting() { waiting_.clear(); }
  bool isWorking() const { return isWorking_; }
  /// Ends when no call runs: at once when none does.
  Task<> idle();

 private:
  static constexpr size_t kMostWaiting = 64;
  Task<> work();
  Task<> execute(ClientToolCall call);
  Task<> decline(ClientToolCall call, QString reason);

  const Setup setup_;
  std::deque<ClientToolCall> waiting_;
  std::optional<ClientToolCall> current_;
  bool isWorking_ = false;
  bool isStopped_ = false, isStopRequested_ = false;
  SharedResult<> idle_;
};
