// The engine's side of the bridge: decodes the arguments of a call, runs a typed function, encodes its
// result.
//
// Linking this gives a shared library every entry point of bridge/entry_points.h. What the library can do is
// filled in by functions that are named once each in a .cpp of the shared library itself:
//
//   void fillInProjects(EngineDispatch& engine) {
//     // A new object.
//     engine.on<editor_operation::loadProject>(Lane::Pool, [](const QString& path, ...) {
//       return newEngineHandle<OrvoEditorHandle>(std::make_shared<Project>(path));
//     });
//     // An answer at once.
//     engine.on<editor_operation::currentUnits>(Lane::Ordered, [](Project& project) {
//       return project.unitIds();
//     });
//     // An answer later.
//     engine.on<editor_operation::saveProject>(
//         Lane::Ordered, [](const std::shared_ptr<Project>& project, Reply<WireList<SavedFile>> reply) {
//           project->save(reply);
//         });
//   }
//   ENGINE_OPERATIONS(fillInProjects)
//
// - The function takes the object of the handle first (if the operation has one), then the arguments of the
//   table's row, by value or const reference; options that nobody uses yet are left out. It is no template.
// - It returns the row's result, or takes a `Reply<Result>` last and answers once, whenever it likes.
// - Throw `EngineException` for a failure that the user may read; what the operating system refuses
//   becomes one. Anything else that is thrown is a panic: the caller gets it as one, and `takeLastPanic`
//   reports it. `installPanicHook` and `takeLastPanic` are built in.
// - A Sync operation always runs on the caller's thread. An operation without a function answers an error
//   that names it.
#pragma once

#include <array>
#include <tuple>
#include <vector>

#include "bridge/dispatch/engine_call.h"
#include "bridge/dispatch/engine_lanes.h"
#include "bridge/dispatch/engine_object.h"

namespace dispatch {

/// What a function takes and whether it answers later.
template <class Function>
struct Handler : Handler<decltype(&Function::operator())> {};
template <class Result, class... Parameters>
struct Handler<Result (*)(Parameters...)> {
  template <class T>
  static constexpr bool isReply = false;
  template <class T>
  static constexpr bool isReply<Reply<T>> = true;

  static constexpr bool answersLater = (isReply<std::decay_t<Parameters>> || ...);
  using First = std::tuple_element_t<0, std::tuple<Parameters..., void>>;
};
template <class Result, class Class, class... Parameters>
struct Handler<Result (Class::*)(Parameters...) const> : Handler<Result (*)(Parameters...)> {};
template <class Result, class Class, class... Parameters>
struct Handler<Result (Class::*)(Parameters...)> : Handler<Result (*)(Parameters...)> {};

/// The object behind a handle, as `Parameter` wants it: `Project&` or a shared pointer.
template <class Parameter>
struct ObjectArgument {
  using Type = std::remove_cvref_t<Parameter>;
  static Type& get(const std::shared_ptr<Type>& object) { return *object; }
};
template <class Parameter>
  requires requires { typename std::remove_cvref_t<Parameter>::element_type; }
struct ObjectArgument<Parameter> {
  using Type = typename std::remove_cvref_t<Parameter>::element_type;
  static const std::shared_ptr<Type>& get(const std::shared_ptr<Type>& object) { return object; }
};

template <class Operation, class Function, class Result, class... Parameters>
void answer(Function& function, const std::shared_ptr<EngineCall>& call, Result (*)(Parameters...)) {
  std::tuple<std::decay_t<Parameters>...> arguments;
  constexpr const ReservedOptions& reserved = Operation::info.reserved;
  std::apply(
      [&](auto&... argument) {
        WireDecoder& decoder = call->arguments();
        int read = 0;
        decoder.skipReserved(reserved.after(0));
        ((decoder.get(argument), decoder.skipReserved(reserved.after(++read))), ...);
      },
      arguments);

  auto run = [&](auto&... object) {
    return std::apply(
        [&](auto&... argument) {
          if constexpr (Handler<Function>::answersLater) {
            static_assert(Operation::info.mode == OperationMode::Async, "a Sync operation answers at once");
            function(object..., argument..., Reply<Result>(call));
          } else if constexpr (std::is_void_v<Result>) {
            function(object..., argument...);
            call->succeed();
          } else {
            call->succeed(Result(function(object..., argument...)));
          }
        },
        arguments);
  };
  if constexpr (Operation::info.hasReceiver) {
    using Object = ObjectArgument<typename Handler<Function>::First>;
    auto object = engineObject<typename Object::Type>(call->receiver());
    call->releaseArguments();
    run(Object::get(object));
  } else {
    call->releaseArguments();
    run();
  }
}

}  // namespace dispatch

class EngineDispatch {
 public:
  static EngineDispatch& instance();

  /// Sets the function that does the operation, in place of an earlier one.
  template <class Operation, class Function>
  void on(Lane lane, Function function) {
    add(Operation::info, lane,
        [function = std::move(function)](const std::shared_ptr<EngineCall>& call) mutable {
          dispatch::answer<Operation>(function, call, static_cast<typename Operation::Signature*>(nullptr));
        });
  }
  /// From now on the operation answers that it isn't there.
  template <class Operation>
  void forget() {
    entries_[Operation::info.id].answer = nullptr;
  }

  /// Called when the application ends, to cancel long work: it has a second to stop.
  void whenEnding(std::function<void()> cancel) { endings_.push_back(std::move(cancel)); }
  /// For work that the engine starts itself, in turn with the calls of an object.
  EngineLanes& lanes() { return *lanes_; }
  /// Keeps a message for `takeLastPanic`, once the application has asked for that.
  void recordPanic(const QString& message);

  void call(qint32 operation, qint64 channel, quint8* bytes, qint32 length);
  WireBuffer callNow(qint32 operation, quint8* bytes, qint32 length);
  void shutDown();

 private:
  using Answer = std::function<void(const std::shared_ptr<EngineCall>& call)>;
  struct Entry {
    const OperationInfo* operation = nullptr;
    Lane lane = Lane::Immediate;
    std::shared_ptr<Answer> answer;
  };

  EngineDispatch();
  void add(const OperationInfo& operation, Lane lane, Answer answer);
  std::shared_ptr<EngineCall> start(qint32 operation, qint64 channel, quint8* bytes, qint32 length);
  void run(const Entry& entry, const std::shared_ptr<EngineCall>& call);

  std::array<Entry, operationIdLimit> entries_;
  EngineLanes* lanes_ = new EngineLanes;  // outlives the end of the process: work may still run then
  std::vector<std::function<void()>> endings_;
  std::mutex panicMutex_;
  bool recordsPanics_ = false;
  std::optional<QString> lastPanic_;
};

struct EngineOperations {
  explicit EngineOperations(void (*fillIn)(EngineDispatch&)) { fillIn(EngineDispatch::instance()); }
};
#define ENGINE_OPERATIONS(FILL_IN) static const EngineOperations FILL_IN##Operations(FILL_IN);
