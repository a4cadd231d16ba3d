#pragma once

#include "app/state/editing/session/edit_scope.h"
#include "core/waiting/async_mutex.h"

/// Runs one at a time, in the order of the calls, whatever changes units, the mix or the active composition.
/// Reads, playback and cancels take no turn.
///
/// It is also the gate between edits and switches of the composition: an edit that was asked for on one
/// composition never lands on another one.
class EditQueue {
 public:
  /// Runs `body(scope)` with a scope that holds the turn, and gives its result. At once when `scope` holds
  /// one already. Throws Cancelled, without a call of `body`, when the scope was cancelled meanwhile, its
  /// load is over, or a switch has made another composition the current one since the call.
  template <class Body>
  std::invoke_result_t<Body, EditScope> run(EditScope scope, Body body) {
    if (scope.holdsTurn()) co_return co_await body(scope);
    const quint64 shown = *changes_;
    co_return co_await mutex_.run([&]() -> std::invoke_result_t<Body, EditScope> {
      requireWanted(scope, shown < chosen_);
      const Turn turn;
      scope.turn_ = turn.turn;
      co_return co_await body(scope);
    });
  }

  /// Call it in the turn of an operation that chose another composition, once that is shown: edits that were
  /// asked for before are cancelled.
  void compositionSwitched() { chosen_ = *changes_; }
  /// Another composition is the current one, with another text.
  void compositionChanged(const EditScope& scope);
  std::shared_ptr<CompositionContext> captureContext() const;

  /// Ends when everything that was asked for so far has run.
  Task<> finished();

 private:
  struct Turn {
    std::shared_ptr<EditScope::Turn> turn = std::make_shared<EditScope::Turn>();
    ~Turn() { turn->isRunning = false; }
  };
  static void requireWanted(const EditScope& scope, bool isSwitched);

  AsyncMutex mutex_{QStringLiteral("edits")};
  std::shared_ptr<quint64> changes_ = std::make_shared<quint64>(0);
  quint64 chosen_ = 0;  ///< The newest of the changes that somebody chose.
};
