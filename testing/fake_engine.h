#pragma once

#include <vector>

#include "bridge/dispatch/engine_dispatch.h"
#include "bridge/engine_bridge.h"
#include "testing/result_of.h"

/// An engine inside the test program, for tests of code that calls the real one through `bridge`:
///
///   struct Project { int saves = 0; };
///   FakeEngine engine;
///   engine.on<editor_operation::saveProject>([](Project& project) {
///     ++project.saves;
///     return WireList<SavedFile>();
///   });
///   auto project = std::make_shared<Project>();
///   OrvoEditorHandle handle = engine.handle<OrvoEditorHandle>(project);
///
/// What it isn't told to do answers an error that names the operation. Throw `EngineException` to fail; take
/// a `Reply` last to answer later (see bridge/dispatch/engine_dispatch.h). Everything runs on the test's
/// thread.
class FakeEngine {
 public:
  /// A program has one engine, and the first test decides which. Where this is false, the real one runs, and
  /// a test that needs a fake one skips.
  static bool isInUse() {
    static const bool isFirst = !EngineBridge::isInitialized();
    return isFirst;
  }

  FakeEngine() {
    if (isInUse() && !EngineBridge::isInitialized()) resultOf(EngineBridge::init(EngineLibrary::linked()));
  }
  ~FakeEngine() {
    for (auto forget : forget_) forget();
  }
  FakeEngine(const FakeEngine&) = delete;
  FakeEngine& operator=(const FakeEngine&) = delete;

  template <class Operation, class Function>
  void on(Function function) {
    EngineDispatch::instance().on<Operation>(Lane::Immediate, std::move(function));
    forget_.push_back([] { EngineDispatch::instance().forget<Operation>(); });
  }

  template <class Handle, class T>
  Handle handle(std::shared_ptr<T> object) {
    return newEngineHandle<Handle>(std::move(object));
  }

 private:
  std::vector<void (*)()> forget_;
};
