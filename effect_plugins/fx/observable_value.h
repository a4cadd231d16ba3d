#pragma once

#include "effect_plugins/fx/signals.h"

/// A value that announces its changes: `changing` before the new one is stored, `changed` after it.
template <class T>
class ObservableValue {
 public:
  explicit ObservableValue(T value = {}) : value_(value) {}
  ObservableValue(const ObservableValue&) = delete;
  ObservableValue& operator=(const ObservableValue&) = delete;

  T get() const { return value_; }
  void set(T value) {
    if (value == value_) return;
    changing.emit(value);
    value_ = value;
    changed.emit(value_);
  }

  sigslot::signal<T> changing;
  sigslot::signal<T> changed;

 private:
  T value_;
};
