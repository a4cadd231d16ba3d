#pragma once

#include <chrono>
#include <condition_variable>
#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "bridge/records/project_records.h"
#include "engine/media/job.h"

namespace engine {

/// Whether the open project is still being listened to, and who waits for that. Any thread may use it.
class DetectorRun {
 public:
  using Result = std::optional<DetectorRunResult>;

  DetectorRun() = default;
  /// A result that nobody asked for takes its file along, as one does that is replaced.
  ~DetectorRun() { drop(); }
  DetectorRun(const DetectorRun&) = delete;

  /// Ends the run before. What it finds doesn't count any more. `again` begins the same work anew.
  std::shared_ptr<Job> begin(std::function<void()> again = {});
  /// Does nothing for a run that was replaced.
  void finish(const std::shared_ptr<Job>& run, const Result& result);
  /// Ends a run that heard nothing because something went wrong. Does nothing for one that was replaced.
  void fail(const std::shared_ptr<Job>& run);
  bool hasFailed() const;
  /// The work of a run has stopped, finished or not.
  void stopped();
  /// Whoever waits goes on without a result.
  void cancel();
  /// Whoever waits goes on without a result. The work begins anew once somebody waits for it again.
  void interrupt();
  /// Returns whether all work has stopped within this time.
  bool waitUntilStopped(std::chrono::milliseconds atMost);

  bool isPending() const;
  double fraction() const;
  /// Calls `use(result)` once nothing is pending: perhaps at once.
  void whenDone(std::function<void(const Result&)> use);

 private:
  void drop();

  mutable std::mutex mutex_;
  std::condition_variable ended_;
  int running_ = 0;
  std::shared_ptr<Job> job_;  ///< null: none runs
  std::function<void()> again_;
  std::function<void()> interrupted_;  ///< begins the work that was interrupted
  Result result_;
  bool isTaken_ = false;  ///< Somebody has the result.
  bool hasFailed_ = false;
  std::vector<std::function<void(const Result&)>> waiting_;
};

}  // namespace engine
