#pragma once

#include "app/state/multitrack/multitrack_core.h"
#include "core/waiting/single_flight.h"

/// Reduces the reverb of rooms, beside the chain: it takes minutes, and the tracks can be edited meanwhile.
/// It begins by itself while a page mixes tracks that wait for it.
class ReverbReduction : public QObject {
  Q_OBJECT

 public:
  explicit ReverbReduction(MultitrackCore& core);

  void set(std::optional<QString> trackId, int level);
  /// Works on the tracks that wait for it, if a page mixes them.
  void begin();
  Task<> cancel();
  /// Ends when nothing is reduced any more.
  Task<> settled() { return running_.settled(); }

  const std::optional<DereverbProgress>& progress() const { return progress_; }
  void showProgress(std::optional<DereverbProgress> progress);

 Q_SIGNALS:
  void progressChanged();

 private:
  Task<> reduce();
  Task<> setNow(std::optional<QString> trackId, int level);
  Task<> dropPending(OnChain);

  MultitrackCore& core_;
  SingleFlight<> running_;
  bool isCancelling_ = false;
  std::optional<DereverbProgress> progress_;
};
