#pragma once

#include "core/waiting/failure.h"
#include "sync/attachment_queue.h"

/// Starts and stops a queue, and holds it still while something else changes its files. Nobody waits for a
/// long transfer: it is broken off, and its row stays queued.
class QueueSwitch : public std::enable_shared_from_this<QueueSwitch> {
 public:
  /// Breaks off what is transferred, and lets nothing begin as long as the result lives.
  using HoldTransfers = std::function<std::shared_ptr<void>()>;

  QueueSwitch(std::shared_ptr<AttachmentQueue> queue, HoldTransfers holdTransfers)
      : queue_(std::move(queue)), holdTransfers_(std::move(holdTransfers)) {}

  /// Waits for no pause: a queue that is held still starts after it.
  Task<> start() {
    const auto self = shared_from_this();
    isOn_ = true;
    if (pauses_ == 0) co_await queue_->startSyncing();
  }
  Task<> stop() {
    const auto self = shared_from_this();
    isOn_ = false;
    co_await stopQueue();
  }
  bool isOn() const { return isOn_; }
  bool isPaused() const { return pauses_ > 0; }

  /// Runs a step while nothing is transferred.
  Task<> pauseFor(std::function<Task<>()> step) {
    const auto self = shared_from_this();
    pauses_++;
    const auto failure = co_await failureOf([&]() -> Task<> {
      co_await stopQueue();
      co_await step();
    });
    pauses_--;
    if (isOn_ && pauses_ == 0) co_await queue_->startSyncing();
    if (failure) std::rethrow_exception(failure);
  }

 private:
  Task<> stopQueue() {
    const auto hold = holdTransfers_();
    co_await queue_->stopSyncing();
  }

  std::shared_ptr<AttachmentQueue> queue_;
  HoldTransfers holdTransfers_;
  bool isOn_ = false;
  int pauses_ = 0;
};
