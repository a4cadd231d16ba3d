/*
 * Keeps the process's one connection to the engine. `init` compares the interface hashes, gives
 * the engine its means to post and then sets `connected`; until that moment `api` returns an
 * `EngineApi` without a binding.
 */
#include "bridge/engine_bridge.h"

#include <QCoreApplication>

#include "bridge/engine_binding.h"
#include "bridge/engine_channels.h"
#include "bridge/interface_hash.h"
#include "bridge/wire/bridge_errors.h"

namespace {
EngineApi* connected = nullptr;  // lives until the process ends, like the library
EngineShutdown shutdownHook = nullptr;
}  // namespace

Task<> EngineBridge::init(EngineLibrary library) {
  if (connected) throw BridgeError(QStringLiteral("The engine bridge must not be initialised twice"));
  auto binding = std::make_unique<EngineBinding>(std::move(library));
  // Compared before anything is set, so a refused library leaves `connected` null and `init` can
  // be tried again.
  if (binding->orvo_engine_content_hash() != engineInterfaceHash()) {
    throw BridgeError(
        QStringLiteral("The application and its engine were built from different interface code. "
                       "Build both again."));
  }
  static const EngineMessaging messaging{1, engine_channels::postNumbers};
  engine_channels::bindMainThread();
  binding->orvo_engine_set_post(engine_channels::post);
  binding->orvo_engine_set_messaging(&messaging);
  shutdownHook = binding->orvo_engine_shutdown_hook();
  // A post routine is a plain function and can't capture, which is why the hook is kept in a
  // global.
  qAddPostRoutine([] { shutdownHook(nullptr); });
  connected = new EngineApi(std::move(binding));
  co_return;
}

bool EngineBridge::isInitialized() { return connected != nullptr; }

EngineApi& EngineBridge::api() {
  static EngineApi unconnected;
  return connected ? *connected : unconnected;
}
