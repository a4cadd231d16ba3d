#include "bridge/dispatch/engine_lanes.h"

#include <QDeadlineTimer>

EngineLanes::EngineLanes() {
  // Ordered work is short but must never wait for another object's; jobs may wait for each other.
  ordered_.setMaxThreadCount(64);
  jobs_.setMaxThreadCount(64);
}

void EngineLanes::run(Lane lane, const std::shared_ptr<void>& object, Work work) {
  if (lane == Lane::Immediate) return work();
  std::lock_guard lock(mutex_);
  if (closed_) return;
  if (lane == Lane::Pool) return jobs_.start([object, work = std::move(work)] { work(); });
  auto [queue, isNew] = queues_.try_emplace(object.get(), Queue{object, {}});
  queue->second.waiting.push_back(std::move(work));
  if (isNew) ordered_.start([this, key = object.get()] { drain(key); });
}

void EngineLanes::drain(void* key) {
  while (true) {
    Work work;
    std::shared_ptr<void> last;  // let go outside the lock: it may be the object's last reference
    {
      std::lock_guard lock(mutex_);
      auto queue = queues_.find(key);
      if (queue == queues_.end()) return;
      if (queue->second.waiting.empty()) {
        last = std::move(queue->second.object);
        queues_.erase(queue);
        return;
      }
      work = std::move(queue->second.waiting.front());
      queue->second.waiting.pop_front();
    }
    work();
  }
}

void EngineLanes::shutDown(int milliseconds) {
  std::map<void*, Queue> dropped;
  {
    std::lock_guard lock(mutex_);
    closed_ = true;
    dropped.swap(queues_);
  }
  jobs_.clear();
  const QDeadlineTimer end(milliseconds);
  ordered_.waitForDone(int(end.remainingTime()));
  jobs_.waitForDone(int(end.remainingTime()));
}
