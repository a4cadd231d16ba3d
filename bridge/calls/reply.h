// Answers of the engine: how they are read, and what waits for one.
#pragma once

#include <coroutine>
#include <optional>

#include "bridge/engine_channels.h"
#include "bridge/operations/operation.h"
#include "bridge/wire/wire_codec.h"
#include "core/waiting/task.h"

/// Reads the status of an answer and throws what it reports; else the result comes next.
WireDecoder openReply(const quint8* bytes, qint32 length, OperationError error, WireSide* side);

/// Where the answer of one call arrives. It is read on the engine's thread, so that a long transcript never
/// holds up the window; only the finished result reaches the main thread.
class PendingReplyBase : public EngineMailbox, public std::enable_shared_from_this<PendingReplyBase> {
 public:
  PendingReplyBase(OperationError error, WireSide* side) : error_(error), side_(side) {}

  void receive(const quint8* bytes, qint32 length) override;
  /// The call could not even be sent.
  void fail(std::exception_ptr failure);

  // Waited for by one coroutine on the main thread.
  bool await_ready() const noexcept { return finished_; }
  void await_suspend(std::coroutine_handle<> waiting) noexcept { waiting_ = waiting; }
  void await_resume() const {
    if (failure_) std::rethrow_exception(failure_);
  }

 protected:
  virtual void read(WireDecoder& decoder) = 0;

 private:
  OperationError error_;
  WireSide* side_;
  bool finished_ = false;
  std::coroutine_handle<> waiting_;
  std::exception_ptr failure_;
};

template <class Result>
class PendingReply : public PendingReplyBase {
 public:
  using PendingReplyBase::PendingReplyBase;
  Result take() { return std::move(result_); }

 protected:
  void read(WireDecoder& decoder) override { decoder.get(result_); }

 private:
  Result result_{};
};

template <>
class PendingReply<void> : public PendingReplyBase {
 public:
  using PendingReplyBase::PendingReplyBase;
  void take() {}

 protected:
  void read(WireDecoder&) override {}
};

template <class Result>
Task<Result> wait(std::shared_ptr<PendingReply<Result>> reply) {
  co_await *reply;
  co_return reply->take();
}
