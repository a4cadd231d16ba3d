// The application's end of the wire: reference counts of handles, and callbacks that the engine may ask.
#pragma once

#include "bridge/engine_binding.h"
#include "bridge/wire/wire_codec.h"

class EngineWire : public WireSide {
 public:
  explicit EngineWire(const EngineBinding& binding) : binding_(binding) {}

  /// The counting functions of a handle type. Throws `BridgeError` when the library lacks one.
  HandleCounts countsOf(HandleKind kind) override;
  /// Hands a callback to the engine, which says when it no longer needs it. On the main thread.
  qint64 wrap(const TokenProvider& provider) override;
  TokenProvider unwrap(qint64 token) override;
  ChangeSink::Post post() override { return nullptr; }

 private:
  class CallbackMailbox;

  const EngineBinding& binding_;
  qint64 callbackChannel_ = 0;  // one for all callbacks, opened with the first
};
