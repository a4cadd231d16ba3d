/*
 * Loads the engine library and finds its functions by name, turning a failure of either into a
 * BridgeError with the system's text. The object keeps a lookup closure instead of the library, so
 * find works alike for any origin.
 */
#include "bridge/engine_library.h"

#include <QLibrary>
#include <memory>

#include "bridge/wire/bridge_errors.h"

EngineLibrary EngineLibrary::open(const QString& path) {
  auto library = std::make_shared<QLibrary>(path);
  if (!library->load())
    throw BridgeError(QStringLiteral("The engine library can't be opened: ") + library->errorString());
  // The closure shares ownership of the QLibrary with its copies. Destroying a QLibrary doesn't
  // unload it, so addresses already found stay valid.
  return EngineLibrary(QStringLiteral("opened from ") + library->fileName(),
                       [library](const char* name, QString& reason) {
                         auto* found = reinterpret_cast<void*>(library->resolve(name));
                         if (!found) reason = library->errorString();
                         return found;
                       });
}

void* EngineLibrary::find(const char* name) const {
  QString reason;
  if (void* found = lookup_(name, reason)) return found;
  throw BridgeError(
      QStringLiteral("The engine has no entry point %1. The library may not have been loaded correctly "
                     "(%2): %3")
          .arg(QLatin1String(name), origin_, reason));
}
