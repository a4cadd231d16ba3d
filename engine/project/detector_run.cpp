/*
 * Tracks one run of work at a time and hands its result to those who wait. The Job that begin
 * returns identifies the run: finish and fail compare it with the current one, so a late report of
 * a replaced run only deletes its file. Callbacks are called with the mutex released, because they
 * may call back into this object.
 */
#include "engine/project/detector_run.h"

#include "engine/media/file.h"

namespace engine {

namespace {

void deleteFileOf(const DetectorRun::Result& result) {
  std::error_code failure;
  if (result && result->savedFile)
    std::filesystem::remove(pathOf(result->savedFile->path.toStdString()), failure);
}

}  // namespace

void DetectorRun::drop() {
  // A result that was handed out leaves its file to whoever got it.
  if (!isTaken_) deleteFileOf(result_);
  result_.reset();
  isTaken_ = false;
}

std::shared_ptr<Job> DetectorRun::begin(std::function<void()> again) {
  // Must come before the lock, which cancel takes itself.
  cancel();
  std::lock_guard lock(mutex_);
  again_ = std::move(again);
  drop();
  hasFailed_ = false;
  // Counted apart from job_: a cancelled run loses job_ at once but may work on until it calls
  // stopped.
  ++running_;
  job_ = std::make_shared<Job>();
  return job_;
}

void DetectorRun::finish(const std::shared_ptr<Job>& run, const Result& result) {
  std::unique_lock lock(mutex_);
  if (job_ != run) return deleteFileOf(result);
  job_.reset();
  result_ = result;
  const auto waiting = std::exchange(waiting_, {});
  isTaken_ = !waiting.empty();
  lock.unlock();
  for (const auto& use : waiting) use(result);
}

void DetectorRun::fail(const std::shared_ptr<Job>& run) {
  {
    std::lock_guard lock(mutex_);
    if (job_ == run) hasFailed_ = true;
  }
  finish(run, std::nullopt);
}

bool DetectorRun::hasFailed() const {
  std::lock_guard lock(mutex_);
  return hasFailed_;
}

void DetectorRun::stopped() {
  std::lock_guard lock(mutex_);
  --running_;
  ended_.notify_all();
}

bool DetectorRun::waitUntilStopped(std::chrono::milliseconds atMost) {
  std::unique_lock lock(mutex_);
  return ended_.wait_for(lock, atMost, [this] { return running_ == 0; });
}

void DetectorRun::cancel() {
  interrupt();
  std::lock_guard lock(mutex_);
  interrupted_ = {};
}

void DetectorRun::interrupt() {
  std::unique_lock lock(mutex_);
  const auto run = job_;
  // Kept before finish clears job_. If begin got no `again`, this stays empty and nothing is
  // pending afterwards.
  if (run) interrupted_ = again_;
  lock.unlock();
  if (!run) return;
  run->cancel();
  finish(run, std::nullopt);
}

bool DetectorRun::isPending() const {
  std::lock_guard lock(mutex_);
  return job_ || interrupted_;
}

double DetectorRun::fraction() const {
  std::lock_guard lock(mutex_);
  return job_ ? job_->fraction() : 0;
}

void DetectorRun::whenDone(std::function<void(const Result&)> use) {
  std::unique_lock lock(mutex_);
  if (const auto again = std::exchange(interrupted_, {})) {
    lock.unlock();
    // Called without the lock, as it is expected to call begin, after which job_ is set and `use`
    // waits below.
    again();
    lock.lock();
  }
  if (job_) return waiting_.push_back(std::move(use));
  const Result result = result_;
  isTaken_ = true;
  lock.unlock();
  use(result);
}

}  // namespace engine
