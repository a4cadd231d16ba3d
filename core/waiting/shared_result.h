#pragma once

#include <coroutine>
#include <exception>
#include <memory>
#include <optional>
#include <utility>
#include <variant>
#include <vector>

/// A result that is not there yet and that several tasks may wait for: `co_await result`.
/// Copies share it. The first set() or fail() counts; whoever waits goes on there and then, in order.
/// All calls come from one thread.
template <class T = void>
class SharedResult {
  using Value = std::conditional_t<std::is_void_v<T>, std::monostate, T>;
  struct State {
    std::optional<Value> value;
    std::exception_ptr failure;
    std::vector<std::coroutine_handle<>> waiting;
  };

 public:
  bool isReady() const { return state_->value || state_->failure; }
  /// Whether both are copies of one result.
  bool isSame(const SharedResult& other) const { return state_ == other.state_; }
  /// The value, or the failure thrown. Only once isReady().
  T outcome() const { return (operator co_await)().await_resume(); }

  template <class... Arguments>
  void set(Arguments&&... value) const {
    if (isReady()) return;
    state_->value.emplace(std::forward<Arguments>(value)...);
    resumeAll();
  }
  void fail(std::exception_ptr failure) const {
    if (isReady()) return;
    state_->failure = std::move(failure);
    resumeAll();
  }

  auto operator co_await() const {
    struct Awaiter {
      std::shared_ptr<State> state;
      bool await_ready() const { return state->value || state->failure; }
      void await_suspend(std::coroutine_handle<> task) { state->waiting.push_back(task); }
      T await_resume() {
        if (state->failure) std::rethrow_exception(state->failure);
        if constexpr (!std::is_void_v<T>) return *state->value;
      }
    };
    return Awaiter{state_};
  }

 private:
  void resumeAll() const {
    const auto keep = state_;
    for (auto task : std::exchange(keep->waiting, {})) task.resume();
  }

  std::shared_ptr<State> state_ = std::make_shared<State>();
};
