/*
 * Carries encoded arguments to the engine through the bound entry points, either with a channel
 * for a later answer or by waiting for it. The engine owns the argument buffer from the moment of
 * the call, so the destructor here frees only what was never sent.
 */
#include "bridge/calls/call.h"

#include <utility>

CallBuffer::CallBuffer(const EngineBinding& binding)
    : bytes{binding.orvo_engine_new_buffer(8), 8, 0, binding.orvo_engine_resize_buffer.get()},
      binding_(binding) {}

CallBuffer::~CallBuffer() {
  // Still set when encoding threw before the call. Resizing to 0 is how the engine frees a buffer.
  if (bytes.bytes) bytes.resize(bytes.bytes, bytes.capacity, 0);
}

void CallBuffer::send(int operation, const std::shared_ptr<PendingReplyBase>& reply) {
  auto* call = binding_.orvo_engine_call.get();
  qint64 channel = engine_channels::open(reply, engine_channels::Lifetime::OneMessage);
  call(operation, channel, std::exchange(bytes.bytes, nullptr), bytes.capacity, bytes.length);
}

SyncReply CallBuffer::sendAndWait(int operation) {
  auto* release = binding_.orvo_engine_release_reply.get();
  auto* call = binding_.orvo_engine_call_now.get();
  return {call(operation, std::exchange(bytes.bytes, nullptr), bytes.capacity, bytes.length), release};
}

void rethrowFromSyncCall() {
  try {
    // Needs an exception in flight: called outside a catch block, this would end the program.
    throw;
  } catch (const BridgeError&) {
    throw;
  } catch (const std::exception& error) {
    throw EnginePanicException(QStringLiteral("EXECUTE_SYNC_ABORT %1 ").arg(QString::fromUtf8(error.what())));
  }
}

EngineApi::EngineApi() = default;

EngineApi::EngineApi(std::unique_ptr<EngineBinding> binding)
    : binding_(std::move(binding)), wire_(std::make_unique<EngineWire>(*binding_)) {}

EngineApi::~EngineApi() = default;

const EngineBinding& EngineApi::binding() const {
  if (!binding_)
    throw BridgeError(QStringLiteral("The engine bridge has not been initialised. Initialise it first."));
  return *binding_;
}
