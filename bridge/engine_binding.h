// The entry points of an opened engine library, each looked up when it is first used.
#pragma once

#include <atomic>

#include "bridge/engine_library.h"
#include "bridge/entry_points.h"

template <class Signature>
class EntryPoint;

template <class Result, class... Parameters>
class EntryPoint<Result(Parameters...)> {
 public:
  using Function = Result (*)(Parameters...);

  EntryPoint(const EngineLibrary& library, const char* name) : library_(library), name_(name) {}

  /// Throws `BridgeError` when the library lacks it.
  Function get() const {
    Function function = function_.load(std::memory_order_relaxed);
    if (!function) function_ = function = reinterpret_cast<Function>(library_.find(name_));
    return function;
  }
  Result operator()(Parameters... parameters) const { return get()(parameters...); }

 private:
  const EngineLibrary& library_;
  const char* name_;
  mutable std::atomic<Function> function_ = nullptr;
};

struct EngineBinding {
  explicit EngineBinding(EngineLibrary opened) : library(std::move(opened)) {}

  const EngineLibrary library;
#define ENTRY_POINT(RESULT, NAME, PARAMETERS) const EntryPoint<RESULT PARAMETERS> NAME{library, #NAME};
  ENGINE_ENTRY_POINTS(ENTRY_POINT)
#undef ENTRY_POINT
};
