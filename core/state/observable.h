#pragma once

#include "core/state/event_stream.h"

/// One value that changes often (a playhead, a level, a transfer's progress). An equal value is not
/// announced.
template <class T>
class Observable {
 public:
  explicit Observable(T value = {}) : value_(std::move(value)) {}

  const T& value() const { return value_; }
  void set(T value) {
    if (value == value_) return;
    value_ = std::move(value);
    changes_.emit(value_);
  }
  /// Hears changes only: read value() for what is now.
  [[nodiscard]] Subscription listen(std::function<void(const T&)> listener) {
    return changes_.listen(std::move(listener));
  }

 private:
  T value_;
  EventStream<T> changes_;
};
