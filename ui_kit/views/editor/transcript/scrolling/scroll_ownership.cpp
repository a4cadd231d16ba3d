/*
 * Grants the transcript's scrolling to one owner at a time and moves the view frame by frame.
 * Requests of the program pass through acquire, which compares their rank with the present owner
 * and with whoever holds the view, and drops the old way. A way then lives until advance() reaches
 * its target, loses the target or finds a stronger holder. The user's claim carries no way: it
 * blocks the others until its timer ends, while following stays paused until endUserScroll().
 */
#include "ui_kit/views/editor/transcript/scrolling/scroll_ownership.h"

#include <QEasingCurve>
#include <algorithm>
#include <cmath>

#include "ui_kit/theme/motion.h"

using namespace std::chrono_literals;

namespace {

constexpr Milliseconds userHold = 420ms;
// It counts by frames, not by time: 100 pixels away, the first step goes 18, the second 14.76.
constexpr double chasedPerFrame = 0.18;

}  // namespace

void ScrollOwnership::claimForUser() {
  acquire(ScrollOwner::User);
  sync_.pausePlaybackFollow();
  sync_.suppressFor(userHold);
  // A new claim puts a new timer in place of the last, so the hold counts from the latest scroll.
  userHold_ = clock_.startTimer(userHold, [this] {
    userHold_.reset();
    setOwner(ScrollOwner::None);
  });
}

void ScrollOwnership::endUserScroll() {
  sync_.resumePlaybackFollow();
  userHold_.reset();
  // The program may own the view by now, and its way must not lose its owner here.
  if (owner_ == ScrollOwner::User) setOwner(ScrollOwner::None);
}

bool ScrollOwnership::jump(Target target, Milliseconds duration) {
  return start(ScrollOwner::TopicJump, std::move(target), duration);
}
bool ScrollOwnership::reveal(Target target, Milliseconds duration, ScrollOwner by) {
  return start(by, std::move(target), duration);
}
bool ScrollOwnership::chase(Target target) {
  return start(ScrollOwner::PlaybackChase, std::move(target), 0ms);
}

bool ScrollOwnership::place(double top) {
  if (!acquire(ScrollOwner::PlaybackChase)) return false;
  view_.showTop(inside(top));
  finish();
  return true;
}

void ScrollOwnership::cancel() {
  if (isMoving()) finish();
}

bool ScrollOwnership::acquire(ScrollOwner owner) {
  // An equal rank passes, so a new chase replaces the one under way.
  if (owner < std::max(owner_, view_.holder())) return false;
  setOwner(owner);
  setWay({});  // Who hears that the way has ended can ask who ended it.
  return true;
}

bool ScrollOwnership::start(ScrollOwner owner, Target target, Milliseconds duration) {
  if (!acquire(owner)) return false;
  const qint64 now = clock_.elapsed();
  setWay({std::move(target), view_.top(), now, now, duration});
  // With reduced motion the target is asked once and shown at once. The request still counts as
  // granted.
  if (Motion::instance().reduced()) {
    if (const auto top = way_.target()) view_.showTop(inside(*top));
    finish();
  }
  return true;
}

void ScrollOwnership::finish() {
  // The way ends before the owner goes, so whoever hears movingChanged can still see whose way it
  // was.
  setWay({});
  setOwner(ScrollOwner::None);
}

void ScrollOwnership::setOwner(ScrollOwner owner) {
  if (owner == owner_) return;
  owner_ = owner;
  Q_EMIT ownerChanged();
}

void ScrollOwnership::setWay(Way way) {
  const bool moved = isMoving();
  way_ = std::move(way);
  if (isMoving() != moved) Q_EMIT movingChanged();
}

double ScrollOwnership::inside(double top) const {
  // The first top is applied last and wins if the last one should lie above it.
  return std::max(view_.firstTop(), std::min(top, view_.lastTop()));
}

void ScrollOwnership::advance() {
  if (!isMoving()) return;
  const Target target = way_.target;  // What it asks may end the way.
  const std::optional<double> wanted = target();
  if (!isMoving()) return;
  const bool isLeft = owner_ == ScrollOwner::PlaybackChase && sync_.isPlaybackFollowPaused();
  // The holder is asked at every step, since a button or key may have gone down after the way
  // began.
  if (!wanted || isLeft || owner_ < view_.holder()) return finish();
  const qint64 now = clock_.elapsed();
  if (way_.givesWay && view_.isAimedAt()) {
    if (owner_ == ScrollOwner::PlaybackChase) return finish();  // The next word that is heard asks again.
    way_.waits = true;
    return;
  }
  if (std::exchange(way_.waits, false)) {
    // After waiting, the full duration starts anew from where the view stands now; otherwise the
    // pause would count as time gone and the view would leap.
    way_.from = view_.top();
    way_.since = way_.lastStep = now;
  }
  const double to = inside(*wanted);
  const std::optional<double> next = nextTop(to, now);
  way_.lastStep = now;
  view_.showTop(next.value_or(to));
  if (!next) finish();
}

std::optional<double> ScrollOwnership::nextTop(double target, qint64 now) const {
  const double at = view_.top(), left = target - at;
  if (owner_ == ScrollOwner::PlaybackChase)
    return std::abs(left) < 1 ? std::nullopt : std::optional(at + chasedPerFrame * left);
  const double total = double(way_.duration.count()), gone = double(now - way_.since);
  // This also catches a duration of zero before anything is divided by it.
  if (gone >= total) return std::nullopt;
  if (owner_ != ScrollOwner::TopicJump)
    return std::lerp(way_.from, target, QEasingCurve(QEasingCurve::InOutQuad).valueForProgress(gone / total));
  // As much of what is left as this frame has of the time that is left.
  return at + left * std::clamp(double(now - way_.lastStep) / (total - double(way_.lastStep - way_.since)),
                                0., 1.);
}
