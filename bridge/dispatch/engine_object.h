// The objects behind the application's handles, as the engine sees them.
#pragma once

#include <atomic>
#include <typeinfo>

#include "bridge/wire/bridge_errors.h"
#include "bridge/wire/engine_handle.h"

/// What a handle's address points to. It keeps the engine's own object until the last count is given back.
struct EngineObject {
  std::atomic<int> count = 1;
  std::shared_ptr<void> value;
  const std::type_info* type = nullptr;

  static HandleCounts counts();
  static EngineObject& behind(const EngineHandle& handle);
};

/// A new handle for the application. `Handle` is `OrvoEditorHandle`, `MultitrackSession` or `WaveformCache`.
template <class Handle, class T>
Handle newEngineHandle(std::shared_ptr<T> value) {
  auto* object = new EngineObject{1, std::move(value), &typeid(T)};
  return Handle(EngineHandle(reinterpret_cast<quint64>(object), qint32(sizeof(T)), EngineObject::counts()));
}

/// The engine's object behind a handle that the application sent.
template <class T>
std::shared_ptr<T> engineObject(const EngineHandle& handle) {
  EngineObject& object = EngineObject::behind(handle);
  if (*object.type != typeid(T)) throw WireError(QStringLiteral("A handle refers to another kind of object"));
  return std::static_pointer_cast<T>(object.value);
}
