/*
 * Defines the engine's free functions and the calls of `WaveformCache` from their operation
 * tables, then the cache's public methods by hand. The change stream joins the two: its sink goes
 * to the engine with an ordinary call, and a failure of that call ends the stream.
 */
#include "bridge/calls/call.h"
#include "bridge/change_stream.h"
#include "bridge/engine_functions.h"

#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) EngineApi::NAME PARAMETERS {                                \
    return call<engine_operation::NAME>(nullptr AFTER_COMMA NAMES);                 \
  }                                                                                 \
  RETURN_##MODE(RESULT) NAME PARAMETERS { return EngineBridge::api().NAME NAMES; }
#include "bridge/operations/engine_operations.def"
#undef OPERATION

// These rows make only the `EngineApi` side; the cache's own methods further down call it by the
// generated names.
#define OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED)                        \
  RETURN_##MODE(RESULT) EngineApi::waveformCache##TYPE(const WaveformCache& self AFTER_COMMA PARAMETERS) { \
    return call<cache_operation::NAME>(&self AFTER_COMMA NAMES);                                           \
  }
#define STATIC_OPERATION(ID, TYPE, NAME, MODE, ERROR, RESULT, PARAMETERS, NAMES, RESERVED) \
  RETURN_##MODE(RESULT) EngineApi::waveformCache##TYPE PARAMETERS {                        \
    return call<cache_operation::NAME>(nullptr AFTER_COMMA NAMES);                         \
  }
#include "bridge/operations/waveform_cache_operations.def"

Task<WaveformCache> WaveformCache::newInstance(const QString& path) {
  return EngineBridge::api().waveformCacheNewInstance(path);
}

Task<> WaveformCache::close() const { return EngineBridge::api().waveformCacheClose(*this); }

namespace {
// The stream ends when the engine refuses it: nobody else would hear of that.
Task<> startStream(WaveformCache cache, ChangeSink sink, std::function<void(std::exception_ptr)> fail) {
  // The parameters are values because the coroutine goes on after its caller has returned.
  try {
    // A good answer leaves the stream open, as the numbers arrive through the sink's own channel.
    co_await EngineBridge::api().waveformCacheChanges(cache, sink);
  } catch (...) {
    fail(std::current_exception());
  }
}
}  // namespace

ChangeStream WaveformCache::changes() const {
  ChangeStream stream;
  startStream(*this, stream.sink(), stream.failure());
  return stream;
}
