/*
 * Hands work from other threads to one detached thread and blocks the caller until it is done,
 * with `work_` and `failure_` as the slots they share under `mutex_`.
 */
#include "vst_host/effect_thread.h"

#include <utility>

namespace vst_host {

EffectThread& EffectThread::instance() {
  static auto* thread =
      new EffectThread;  // Lives as long as the process: an effect may end after everything else.
  return *thread;
}

EffectThread::EffectThread() {
  std::thread thread([this] { loop(); });
  id_ = thread.get_id();
  thread.detach();
}

void EffectThread::run(const std::function<void()>& work) {
  // Work that calls run() again goes straight through: the thread would otherwise wait for itself.
  if (std::this_thread::get_id() == id_) return work();
  std::lock_guard turn(turn_);
  std::unique_lock lock(mutex_);
  work_ = &work;
  changed_.notify_all();
  changed_.wait(lock, [this] { return work_ == nullptr; });
  if (const auto failure = std::exchange(failure_, nullptr)) std::rethrow_exception(failure);
}

void EffectThread::loop() {
  std::unique_lock lock(mutex_);
  while (true) {
    changed_.wait(lock, [this] { return work_ != nullptr; });
    lock.unlock();
    std::exception_ptr failure;
    try {
      (*work_)();
    } catch (...) {
      failure = std::current_exception();
    }
    lock.lock();
    // Stored before `work_` is cleared, as null there tells the caller that the outcome is ready.
    failure_ = failure;
    work_ = nullptr;
    changed_.notify_all();
  }
}

}  // namespace vst_host
