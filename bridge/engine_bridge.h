// The one connection of this process to its engine.
#pragma once

#include "bridge/engine_api.h"
#include "bridge/engine_library.h"

class EngineBridge {
 public:
  /// Connects to the engine, once per process, on the thread that makes all calls. Fails when it is connected
  /// already, or when the engine was built with another interface; then it may be tried again.
  static Task<> init(EngineLibrary library);
  static bool isInitialized();

  /// Before `init` it fails every operation.
  static EngineApi& api();
};
