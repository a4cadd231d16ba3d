#pragma once

#include <functional>
#include <memory>
#include <utility>
#include <vector>

/// Typed signals for one thread at a time. Emitting walks the slots that exist: it allocates nothing, so that
/// it may happen on the audio thread.
namespace sigslot {

namespace detail {
struct slot_base {
  virtual ~slot_base() = default;
  bool connected = true;
};
}  // namespace detail

/// Knows one slot without keeping it alive.
class connection {
 public:
  connection() = default;
  explicit connection(std::weak_ptr<detail::slot_base> slot) : slot_(std::move(slot)) {}

  bool connected() const {
    const auto slot = slot_.lock();
    return slot && slot->connected;
  }
  /// Tells whether the slot was connected until now.
  bool disconnect() {
    const auto slot = slot_.lock();
    return slot && std::exchange(slot->connected, false);
  }

 private:
  std::weak_ptr<detail::slot_base> slot_;
};

/// Disconnects at its end, and when it is replaced.
class scoped_connection {
 public:
  scoped_connection() = default;
  scoped_connection(connection connection) : connection_(std::move(connection)) {}
  scoped_connection(scoped_connection&& other) noexcept : connection_(std::exchange(other.connection_, {})) {}
  scoped_connection& operator=(scoped_connection&& other) noexcept {
    connection_.disconnect();
    connection_ = std::exchange(other.connection_, {});
    return *this;
  }
  ~scoped_connection() { connection_.disconnect(); }

 private:
  connection connection_;
};

template <class T>
class signal {
 public:
  connection connect(std::function<void(T)> call) {
    std::erase_if(slots_, [](const auto& slot) { return !slot->connected; });
    slots_.push_back(std::make_shared<slot>(std::move(call)));
    return connection(slots_.back());
  }

  /// Calls every connected slot, in the order of their connection.
  void emit(T value) const {
    for (size_t index = 0; index < slots_.size(); ++index)
      if (slots_[index]->connected) slots_[index]->call(value);
  }

 private:
  struct slot : detail::slot_base {
    explicit slot(std::function<void(T)> call) : call(std::move(call)) {}
    std::function<void(T)> call;
  };
  std::vector<std::shared_ptr<slot>> slots_;
};

}  // namespace sigslot
