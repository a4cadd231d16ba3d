// One call that the engine has to answer.
#pragma once

#include <atomic>
#include <cstdlib>
#include <functional>
#include <utility>

#include "bridge/operations/operation.h"
#include "bridge/wire/wire_codec.h"

/// Lives until it is answered. A call that is dropped answers that it was given up.
class EngineCall {
 public:
  /// Takes over the argument bytes. Channel 0: the caller waits and takes the answer with `takeReply`.
  EngineCall(const OperationInfo& operation, qint64 channel, quint8* bytes, qint32 length);
  ~EngineCall();
  EngineCall(const EngineCall&) = delete;
  EngineCall& operator=(const EngineCall&) = delete;

  const OperationInfo& operation() const { return operation_; }
  WireDecoder& arguments() { return arguments_; }
  /// Takes the handle that the operation belongs to, if it has one. Comes before all other arguments.
  void readReceiver();
  const EngineHandle& receiver() const { return receiver_; }
  /// Lets go of the receiver and the argument bytes, so that an object may keep a call that it answers later.
  void releaseArguments();

  template <class... Values>
  void succeed(const Values&... values) {
    send(ReplyStatus::Result, [&](WireEncoder& encoder) { (encoder.put(values), ...); });
  }
  /// Answers a list that needn't exist as a whole: `makeItem(i)` is called for one item after the other.
  template <class MakeItem>
  void succeedWithList(quint32 count, const MakeItem& makeItem) {
    send(ReplyStatus::Result, [&](WireEncoder& encoder) {
      encoder.put(count);
      for (quint32 i = 0; i < count; ++i) encoder.put(makeItem(i));
    });
  }
  /// The caller gets an `EngineException` with this text.
  void fail(const QString& message);
  /// Reports what should never happen.
  void panic(const QString& message);
  /// Runs work of this call and turns what it throws into its answer.
  void guard(const std::function<void()>& work);

  WireBuffer takeReply() { return std::exchange(reply_, {}); }

 private:
  void send(ReplyStatus status, const std::function<void(WireEncoder&)>& write);

  const OperationInfo& operation_;
  qint64 channel_;
  quint8* bytes_;
  WireDecoder arguments_;
  EngineHandle receiver_;
  WireBuffer reply_;
  std::atomic<bool> answered_ = false;
};

/// Answers a call later, from any thread. Copies are the same answer; the first one counts.
template <class Result>
class Reply {
 public:
  explicit Reply(std::shared_ptr<EngineCall> call) : call_(std::move(call)) {}

  void operator()(const Result& result) const { call_->succeed(result); }
  /// For a long list: each item is made, written and forgotten before the next.
  template <class MakeItem>
    requires std::same_as<Result, WireList<std::invoke_result_t<MakeItem, quint32>>>
  void itemByItem(quint32 count, const MakeItem& makeItem) const {
    call_->succeedWithList(count, makeItem);
  }
  void fail(const QString& message) const { call_->fail(message); }
  /// Runs `work`, which answers; what it throws becomes the answer.
  void guard(const std::function<void()>& work) const { call_->guard(work); }

 private:
  std::shared_ptr<EngineCall> call_;
};

template <>
class Reply<void> {
 public:
  explicit Reply(std::shared_ptr<EngineCall> call) : call_(std::move(call)) {}

  void operator()() const { call_->succeed(); }
  void fail(const QString& message) const { call_->fail(message); }
  void guard(const std::function<void()>& work) const { call_->guard(work); }

 private:
  std::shared_ptr<EngineCall> call_;
};
