/*
 * Lets a scroll step through only while the hand last went that way, and after a wait.
 */
#include "ui_kit/views/scrolling/edge_hand.h"

#include <cmath>

namespace {
constexpr double kTurn = 8;  // Less is no way, but a tremor.
}  // namespace

void EdgeHand::begin(double at) {
  turnedAt_ = at;
  way_ = 0;
  since_.reset();
}

void EdgeHand::move(double at) {
  const double moved = at - turnedAt_;
  // Going on moves turnedAt_ along, so a turn counts from the furthest point reached.
  if (moved * way_ <= 0 && std::abs(moved) < kTurn) return;
  way_ = moved > 0 ? 1 : -1;
  turnedAt_ = at;
}

double EdgeHand::follow(double step, bool isBeyond) {
  if (isBeyond) return step;
  if (step * way_ <= 0) {
    since_.reset();
    return 0;
  }
  if (!since_) since_ = clock_.elapsed();
  return clock_.elapsed() - *since_ < wait_.count() ? 0 : step;
}
