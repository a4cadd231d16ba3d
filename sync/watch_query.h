#pragma once

#include <functional>
#include <memory>
#include <utility>

struct WatchOptions {
  /// Changes that fall into this many milliseconds after a result bring one result together.
  int throttle = 30;
  /// Told when the query fails. The watch goes on and runs again after the next change. Without it: logged.
  std::function<void(std::exception_ptr)> failed = {};
};

/// A running watch of a query, from `Database::watch`. It ends with this object: nothing is delivered after.
class [[nodiscard]] WatchQuery {
 public:
  WatchQuery() = default;
  explicit WatchQuery(std::function<void()> end) : end_(std::move(end)) {}
  WatchQuery(WatchQuery&& other) noexcept : end_(std::exchange(other.end_, nullptr)) {}
  WatchQuery& operator=(WatchQuery&& other) noexcept {
    if (this != &other) {
      cancel();
      end_ = std::exchange(other.end_, nullptr);
    }
    return *this;
  }
  ~WatchQuery() { cancel(); }

  bool isActive() const { return end_ != nullptr; }
  void cancel() {
    if (auto end = std::exchange(end_, nullptr)) end();
  }

 private:
  std::function<void()> end_;
};
