#pragma once

#include "app/services/engine/platform_assets.h"
#include "bridge/engine_library.h"
#include "core/waiting/single_flight.h"

/// Starts the editing engine, once per process. Whoever makes or uses something of the engine waits for
/// `ensureInitialized` first.
class OrvoEditorRuntime {
 public:
  explicit OrvoEditorRuntime(PlatformAssets assets = PlatformAssets()) : assets_(std::move(assets)) {}
  static OrvoEditorRuntime& instance();

  /// Fails with what went wrong; the next call goes on from the step that failed. Callers share one start.
  Task<> ensureInitialized();
  bool isInitialized() const { return initialized_; }

  /// Reports a breakdown that the engine has noted since the last call. Never starts the engine. To be called
  /// every half minute.
  Task<> reportLastPanic();

 private:
  Task<> start();
  Task<EngineLibrary> openLibrary();

  PlatformAssets assets_;
  SingleFlight<> starting_;
  bool initialized_ = false;
};
