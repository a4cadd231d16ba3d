#pragma once

#include "core/waiting/clock.h"
#include "ui_kit/window/hand.h"

/// A hand that holds something near an end of a view. The view scrolls for one that has come there to see
/// what lies beyond. One that began there may be leaving, and one that only goes to a place there lets go
/// soon.
class EdgeHand {
 public:
  /// `wait`: how long it stays there before that scrolls. Beyond the view it always does, at once.
  explicit EdgeHand(Clock& clock, Clock::Milliseconds wait = Hand::kReaction) : clock_(clock), wait_(wait) {}

  /// Something is pressed at this place.
  void begin(double at);
  void move(double at);
  /// `step` (see edgeStep) if the hand wants it, else 0.
  double follow(double step, bool isBeyond);

 private:
  Clock& clock_;
  Clock::Milliseconds wait_;
  double turnedAt_ = 0;  ///< how far it came before it turned back, if it has
  int way_ = 0;
  std::optional<qint64> since_;
};
