// One call of the engine, from arguments to answer. Only the files that define the operations' methods
// include it.
#pragma once

#include "bridge/calls/reply.h"
#include "bridge/engine_api.h"
#include "bridge/engine_binding.h"
#include "bridge/engine_bridge.h"
#include "bridge/engine_wire.h"

/// An answer in memory of the engine, given back when it has been read.
struct SyncReply {
  ~SyncReply() { release(bytes); }

  const EngineReply bytes;
  void (*const release)(EngineReply);
};

/// Arguments in memory of the engine, which takes them over with the call.
class CallBuffer {
 public:
  explicit CallBuffer(const EngineBinding& binding);
  ~CallBuffer();
  CallBuffer(const CallBuffer&) = delete;
  CallBuffer& operator=(const CallBuffer&) = delete;

  void send(int operation, const std::shared_ptr<PendingReplyBase>& reply);
  SyncReply sendAndWait(int operation);

  WireBuffer bytes;

 private:
  const EngineBinding& binding_;
};

/// Turns what is being thrown in a synchronous call into one of the bridge's own errors.
[[noreturn]] void rethrowFromSyncCall();

/// Handles are counted while they are written: a disposed one must be found before the first.
template <class T>
void requireLive(const T& value) {
  if constexpr (std::derived_from<T, EngineHandle>) {
    if (value.isDisposed()) throw DisposedHandleError();
  }
}

template <class Operation, class... Values>
void encodeCall(WireEncoder encoder, const EngineHandle* receiver, const Values&... values) {
  constexpr const ReservedOptions& reserved = Operation::info.reserved;
  if (receiver) requireLive(*receiver);
  (requireLive(values), ...);
  if (receiver) encoder.put(*receiver);
  int written = 0;
  encoder.putReserved(reserved.after(0));
  ((encoder.put(values), encoder.putReserved(reserved.after(++written))), ...);
}

template <class Signature>
struct ResultOf;
template <class Result, class... Parameters>
struct ResultOf<Result(Parameters...)> {
  using Type = Result;
};

template <class Operation, class... Values>
auto EngineApi::call(const EngineHandle* receiver, const Values&... values) {
  using Result = typename ResultOf<typename Operation::Signature>::Type;
  constexpr const OperationInfo& info = Operation::info;
  if constexpr (info.mode == OperationMode::Async) {
    auto reply = std::make_shared<PendingReply<Result>>(info.error, wire_.get());
    try {
      CallBuffer buffer(binding());
      encodeCall<Operation>(WireEncoder(buffer.bytes, wire_.get()), receiver, values...);
      buffer.send(info.id, reply);
    } catch (...) {
      reply->fail(std::current_exception());
    }
    return wait(std::move(reply));
  } else {
    try {
      CallBuffer buffer(binding());
      encodeCall<Operation>(WireEncoder(buffer.bytes, wire_.get()), receiver, values...);
      SyncReply reply = buffer.sendAndWait(info.id);
      WireDecoder decoder = openReply(reply.bytes.bytes, reply.bytes.length, info.error, wire_.get());
      if constexpr (!std::is_void_v<Result>) return decoder.get<Result>();
    } catch (...) {
      rethrowFromSyncCall();
    }
  }
}
