#pragma once

#include <condition_variable>
#include <exception>
#include <functional>
#include <mutex>
#include <thread>

namespace vst_host {

/// The one thread of the process on which effects are made and ended: two that do so at once wait for each
/// other for good.
class EffectThread {
 public:
  static EffectThread& instance();

  /// Returns when `work` is done; what it throws is thrown here.
  void run(const std::function<void()>& work);

 private:
  EffectThread();
  void loop();

  std::mutex turn_;  ///< one caller after the other
  std::mutex mutex_;
  std::condition_variable changed_;
  const std::function<void()>* work_ = nullptr;
  std::exception_ptr failure_;
  std::thread::id id_;
};

}  // namespace vst_host
