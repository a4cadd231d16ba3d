// The engine's waveforms on disk, shared by all projects of an account.
#pragma once

#include "bridge/handles/operation_methods.h"
#include "bridge/wire/engine_handle.h"

class ChangeStream;

class WaveformCache : public EngineHandle {
 public:
  static constexpr HandleKind kind = HandleKind::WaveformCache;
  WaveformCache() = default;
  explicit WaveformCache(EngineHandle handle) : EngineHandle(std::move(handle)) {}

  /// Opens the cache with its files in the folder `path`; with an empty path it lives in memory only.
  static Task<WaveformCache> newInstance(const QString& path);
  /// Delivers a number whenever the cache has changed. An engine failure arrives on the stream.
  ChangeStream changes() const;
  /// Closes the cache in the engine. Dispose the handle afterwards.
  Task<> close() const;
};
