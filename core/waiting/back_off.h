#pragma once

#include <QRandomGenerator>
#include <algorithm>
#include <chrono>
#include <functional>

/// Gives even numbers in [0, 1). A test gives its own.
using RandomSource = std::function<double()>;
inline double systemRandom() { return QRandomGenerator::global()->generateDouble(); }

/// The waits between attempts: each twice the one before, up to a longest.
class BackOff {
 public:
  using Milliseconds = std::chrono::milliseconds;

  constexpr BackOff(Milliseconds first, Milliseconds longest) : first_(first), longest_(longest) {}

  /// The wait after so many failures in a row. `chance` between 0 and 1 lengthens it by up to `jitter` of
  /// itself.
  Milliseconds after(int failures, double jitter = 0, double chance = 0) const {
    Milliseconds wait = first_;
    for (int i = 1; i < failures && wait < longest_; i++) wait = std::min(wait * 2, longest_);
    return wait + Milliseconds(qint64(double(wait.count()) * jitter * chance));
  }
  /// Anything from no wait to the whole one, so that those who failed together don't come back together.
  Milliseconds atMostAfter(int failures, double chance) const {
    return Milliseconds(qint64(chance * double(after(failures).count() + 1)));
  }

  // ---- For who doesn't count its failures itself

  Milliseconds next(double jitter = 0, double chance = 0) { return after(++failures_, jitter, chance); }
  /// After a success.
  void reset() { failures_ = 0; }

 private:
  Milliseconds first_, longest_;
  int failures_ = 0;
};
