/*
 * Finds and loads the engine's library on a worker, compares its interface hash with the
 * application's, sets up the bridge and installs the panic hook, in this order.
 * `ensureInitialized` passes this sequence through `starting_`, so calls that overlap wait for one
 * run, and `initialized_` is set only when the last step is done.
 */
#include "app/services/engine/orvo_editor_runtime.h"

#include <QFile>

#include "app/services/engine/engine_reports.h"
#include "app/services/storage/app_paths.h"
#include "bridge/engine_bridge.h"
#include "bridge/engine_functions.h"
#include "bridge/interface_hash.h"
#include "bridge/wire/bridge_errors.h"
#include "core/files/files.h"
#include "core/waiting/worker.h"

namespace {

/// An engine of another build would misread every call.
void requireSameInterface(const EngineLibrary& library) {
  // Runs before EngineBridge::init, so a library that doesn't fit is refused before the bridge is
  // set up with it.
  qint32 found = 0;
  try {
    found = reinterpret_cast<qint32 (*)()>(library.find("orvoeditor_codegen_content_hash"))();
  } catch (const std::exception& error) {
    throw BridgeError(
        QStringLiteral("orvoeditor binding-hash check failed: could not read orvoeditor_codegen_content_hash "
                       "from the native engine (native engine predates the binding-hash check; bump the "
                       "orvoeditor submodule). Underlying error: ") +
        QString::fromUtf8(error.what()));
  }
  if (found == engineInterfaceHash()) return;
  throw BridgeError(
      QStringLiteral(
          "orvoeditor dylib/binding skew: native hash %1, expected %2. The engine and the application "
          "were built from different code: build the engine again and generate the bindings anew.")
          .arg(found)
          .arg(engineInterfaceHash()));
}

/// Puts the packaged library where it can be loaded from, unless the same one is there.
QString installLibrary(const QString& packaged, const QString& target) {
  const bool isInstalled = QFile::exists(target);
  if (isInstalled && !QFile::exists(packaged)) return target;
  const QByteArray library = readFile(packaged);
  // Whole contents are compared, so a changed engine replaces the old copy under the same name,
  // and an equal one isn't written again.
  if (!isInstalled || readFile(target) != library) writeFileAtomically(target, library);
  return target;
}

}  // namespace

OrvoEditorRuntime& OrvoEditorRuntime::instance() {
  static OrvoEditorRuntime runtime;
  return runtime;
}

Task<> OrvoEditorRuntime::ensureInitialized() {
  if (initialized_) co_return;
  co_await starting_.run([this] { return start(); });
}

Task<> OrvoEditorRuntime::start() {
  // When only the panic hook failed last time, the bridge is set up already, and the start goes on
  // behind it without loading the library again.
  if (!EngineBridge::isInitialized()) {
    const EngineLibrary library = co_await openLibrary();
    requireSameInterface(library);
    co_await EngineBridge::init(library);
  }
  co_await installPanicHook();
  initialized_ = true;
}

/// On a worker: loading it with all its codecs takes many frames.
Task<EngineLibrary> OrvoEditorRuntime::openLibrary() {
  const QString name = PlatformAssets::engineLibraryName();
  const QString packaged = assets_.packaged("assets/orvo_editor/" + name);
  const QString target = AppPaths::environmentRoot() + u'/' + name;
  return onWorker([candidates = assets_.orvoEditorLibraryCandidates(), packaged, target] {
    // The first candidate that exists decides: if it fails to open, neither the next one nor the
    // packaged one is tried.
    for (const QString& candidate : candidates)
      if (QFile::exists(candidate)) return EngineLibrary::open(candidate);
    return EngineLibrary::open(installLibrary(packaged, target));
  });
}

Task<> OrvoEditorRuntime::reportLastPanic() {
  if (!initialized_) co_return;
  if (const auto message = co_await takeLastPanic()) reportEnginePanic(*message);
}
