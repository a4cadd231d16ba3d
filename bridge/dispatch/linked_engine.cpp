/*
 * Finds entry points by comparing the name with each one linked into the program; an unknown name
 * gives null.
 */
#include "bridge/dispatch/exports.h"
#include "bridge/engine_library.h"

EngineLibrary EngineLibrary::linked() {
  return EngineLibrary(QStringLiteral("linked into the program"), [](const char* name, QString&) -> void* {
#define FIND_ENTRY(RESULT, NAME, PARAMETERS) \
  if (qstrcmp(name, #NAME) == 0) return reinterpret_cast<void*>(&NAME);
    ENGINE_ENTRY_POINTS(FIND_ENTRY)
#undef FIND_ENTRY
    return nullptr;
  });
}
