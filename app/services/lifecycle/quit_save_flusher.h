#pragma once

#include <vector>

#include "core/waiting/clock.h"

/// A save that did not come through before the program ends.
struct FailedSave {
  /// What the user calls it: a recording's title.
  QString title;
  QString reason;
  bool operator==(const FailedSave&) const = default;
};

/// Saves what is unsaved when the program ends. Every holder of unsaved work registers one flush.
class QuitSaveFlusher {
 public:
  using Flush = std::function<Task<>()>;
  /// Names the work for the question that a failed save leads to.
  using Title = std::function<QString()>;

  explicit QuitSaveFlusher(Clock& clock = SystemClock::instance()) : clock_(clock) {}
  static QuitSaveFlusher& instance();

  /// Replaces an earlier flush of the same owner. The flush throws when it couldn't save.
  void registerFlush(const void* owner, Flush flush, Title title = {});
  void unregisterFlush(const void* owner);

  /// Runs all flushes at once, each at most 10 s. Never fails: what wasn't saved is logged and returned.
  Task<std::vector<FailedSave>> flushAll();
  /// The user quits without what takes its time: flushes call it off.
  bool givesUpUnfinished = false;

 private:
  struct Entry {
    const void* owner;
    Flush flush;
    Title title;
  };
  static Task<std::optional<FailedSave>> save(Entry entry, Clock& clock);

  Clock& clock_;
  std::vector<Entry> entries_;
};
