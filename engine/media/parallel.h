#pragma once

#include <algorithm>
#include <atomic>
#include <exception>
#include <mutex>
#include <thread>
#include <vector>

namespace engine {

/// Does the parts 0 to count - 1 of some work on several threads, begun in this order. Each thread has its
/// own worker, made by makeWorker(), with the buffers that it uses again; worker(i) does a part. The first
/// failure ends the work and is thrown here.
template <class MakeWorker>
void inParallel(int threads, size_t count, const MakeWorker& makeWorker) {
  std::atomic<size_t> next = 0;
  std::mutex mutex;
  std::exception_ptr failure;
  const auto run = [&] {
    try {
      auto worker = makeWorker();
      for (size_t i; (i = next++) < count;) worker(i);
    } catch (...) {
      next = count;
      std::lock_guard lock(mutex);
      if (!failure) failure = std::current_exception();
    }
  };
  {
    std::vector<std::jthread> others;
    for (size_t i = 1; i < std::min(size_t(threads), count); ++i) others.emplace_back(run);
    run();
  }
  if (failure) std::rethrow_exception(failure);
}

}  // namespace engine
