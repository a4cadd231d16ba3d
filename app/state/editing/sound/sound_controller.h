#pragma once

#include <algorithm>

#include "app/state/editing/attempt.h"
#include "app/state/editing/edit_controller.h"

/// What the controllers of the sound have in common.
class SoundController : public EditController {
 public:
  /// A hand takes up a control: all that changeOn() changes until the next time is one step of the history.
  void beginMovement() { movement_ = session_.deeds().now(); }

 protected:
  using EditController::EditController;

  bool accepts(const EditScope& scope, EditNeeds needs = EditNeeds::Idle) const {
    return !session_.refusal(needs, scope);
  }
  template <class Change>
  void updateSound(Change change) {
    session_.update([&](TranscriptEditState& next) { change(next.sound); });
  }

  /// A change of a value that the state doesn't show: views read it from the engine again.
  static EditPlan valuePlan(const char* name, const char* feature) {
    return {.name = name, .feature = QString::fromLatin1(feature), .publish = [](TranscriptEditState& next) {
              ++next.sound.mixVersion;
            }};
  }
  /// A change of the mix is a step of the history. `call(engine)` gives the engine's task.
  template <class Call>
  Task<EditResult> change(EditScope scope, EditPlan plan, Call call) {
    const auto self = alive();
    plan.needs = EditNeeds::Open;
    const EditOutcome outcome =
        co_await session_.edit(scope, std::move(plan), [&](EditTurn turn) -> Task<EditResult> {
          co_await call(session_.engine(turn.scope));
          co_return EditResult::Applied;
        });
    co_return outcome.result;
  }
  /// The same for what one movement of a hand changes again and again.
  template <class Call>
  Task<EditResult> changeOn(EditScope scope, EditPlan plan, Call call) {
    if (!session_.deeds().isLatest(movement_)) beginMovement();
    scope.asked = movement_;
    return change(scope, std::move(plan), std::move(call));
  }

  /// The way of every level that is to be kept: the editor must be idle, and `isPossible`. Where it isn't
  /// kept, `keep(engine)` sets again what is, so that this is heard and shown.
  template <class Call, class Keep>
  Task<EditResult> changeLevel(EditScope scope, bool isPossible, EditPlan plan, Call call, Keep keep) {
    const auto self = alive();
    const bool isAnotherHeard = std::exchange(isTrying_, false);
    EditResult result = EditResult::Refused;
    if (isPossible && accepts(scope)) result = co_await change(scope, std::move(plan), std::move(call));
    if (result == EditResult::Applied || (result != EditResult::Failed && !isAnotherHeard)) co_return result;
    try {
      co_await keep(session_.engine(scope));
      co_await session_.refresh(scope);
    } catch (const std::exception& error) {
      AppLogger::warning(QStringLiteral("The levels couldn't be put back"), error);
    }
    co_return result;
  }

  /// For a timer, which must not throw. `read(engine)` tells how far it is, from 0 to 1.
  template <class Read>
  void showProgress(const BusyMark& busy, const EditScope& scope, Read read) const {
    try {
      busy.setProgress(std::clamp(read(session_.engine(scope)), 0.0, 1.0));
    } catch (const std::exception&) {  // It was cancelled, or the next look may tell.
    }
  }

  /// For every step of a drag: lets the engine play another value. Nobody waits for it; whether it works
  /// shows when the drag ends.
  template <class Call>
  void playLive(const EditScope& scope, Call call) {
    if (!session_.isOpen() || scope.isOver()) return;
    isTrying_ = true;
    ignoreFailure(alive(), call(session_.engine(scope)));
  }
  static Task<> ignoreFailure(std::shared_ptr<void>, Task<> call) {
    try {
      co_await call;
    } catch (const std::exception&) {
    }
  }

 private:
  /// Something is heard that isn't kept.
  bool isTrying_ = false;
  qint64 movement_ = 0;  ///< When a hand took up a control.
};
