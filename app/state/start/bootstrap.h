#pragma once

#include <functional>

#include "app/services/lifecycle/editor_handle_invalidator.h"
#include "app/services/lifecycle/exit_requests.h"
#include "app/services/telemetry/crash_reporting.h"
#include "core/waiting/clock.h"
#include "packages/desktop_sign_in/single_instance.h"

/// What the start does with the engine. An absent step is left out.
struct EngineStart {
  /// Lets reports say which models the program ships with.
  std::function<Task<>()> tagModels = {};
  EditorHandleInvalidator::Hooks release = {};
  /// Called every half minute.
  std::function<Task<>()> reportPanic = {};
  /// Loads the engine. Nobody waits for it.
  std::function<Task<>()> warmUp = {};

  /// All of it, with the program's own engine.
  static EngineStart whole();
};

/// Brings the program's services up in their order, then shows the first view. `main` keeps one to the end:
///
///   QGuiApplication application(argc, argv);
///   Bootstrap start;
///   if (!start.isOnlyInstance(application.arguments().mid(1))) return 0;
///   launch(start.run([&window] { window.show(); }), "Start");
///   const int result = application.exec();
///   start.leave();
class Bootstrap {
 public:
  /// From here on failures are reported, and every service finds the program's own folders.
  Bootstrap();

  /// False when the program runs already. It has got the arguments, such as the link that ends a sign-in.
  bool isOnlyInstance(const QStringList& arguments);
  /// The program is about to end: a later start takes its place instead of calling it.
  void leave() { instance_.leave(); }
  /// Later starts of the program: the user wants to see its window.
  EventStream<>& activated() { return activated_; }

  /// A step that fails is logged, and the next one runs: the first view always shows.
  Task<> run(std::function<void()> openAccount, EngineStart engine = EngineStart::whole());

 private:
  Task<> setUp(EngineStart engine);

  CrashReporting reporting_;
  SingleInstance instance_;
  EventStream<> activated_;
  Subscription opened_, restarted_;
  Clock::Timer panicPoll_;
  std::unique_ptr<ExitRequests> exitRequests_;
};
