// Where the engine's operations run.
#pragma once

#include <QThreadPool>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <mutex>

enum class Lane {
  /// One after the other with everything else of the same object, in the order of the calls. For edits.
  Ordered,
  /// On a thread of its own, beside everything else. For long jobs on a snapshot.
  Pool,
  /// On the caller's thread, which is the application's window: only for what takes microseconds.
  Immediate,
};

class EngineLanes {
 public:
  using Work = std::function<void()>;

  EngineLanes();

  /// `object` is whose turn it takes in the ordered lane, and is kept alive until then; null: one lane for
  /// all calls without an object.
  void run(Lane lane, const std::shared_ptr<void>& object, Work work);
  /// Drops what waits and gives running work `milliseconds` to end. Nothing is started afterwards.
  void shutDown(int milliseconds);

 private:
  struct Queue {
    std::shared_ptr<void> object;
    std::deque<Work> waiting;
  };
  void drain(void* key);

  QThreadPool ordered_;
  QThreadPool jobs_;
  std::mutex mutex_;
  std::map<void*, Queue> queues_;  // only objects with work
  bool closed_ = false;
};
