#pragma once

#include <atomic>

#include "core/sqlite/transaction.h"
#include "core/waiting/clock.h"

/// The time by which the newest version of a row is found: the back end's, as far as its answers have told,
/// since this computer's own clock may be hours off.
class RowClock {
 public:
  explicit RowClock(const Clock& clock) : clock_(clock) {}

  /// Gives the writing connection the SQL function `later_than(time)`: the present time, or the one right
  /// after the given one when that isn't over yet. A change of a row sets the row's time to it.
  void serve(Connection& writer);
  /// An answer has the time at which the back end gave it, in whole seconds. It may have been long on its
  /// way, as when the computer slept: all that is sure is that it was given after `asked`, by the own clock.
  /// What is learned is kept for when there is no network.
  void learn(Transaction& transaction, const QDateTime& asked, const QDateTime& told);
  QDateTime own() const { return clock_.now(); }
  /// A time of the own clock as the back end's has it.
  QDateTime shared(const QDateTime& own) const { return own.addMSecs(behind_); }

 private:
  static void laterThan(sqlite3_context* context, int, sqlite3_value** values);

  const Clock& clock_;
  std::atomic<qint64> behind_ = 0;  ///< Milliseconds that the own clock is behind the back end's.
};
