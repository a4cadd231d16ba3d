#pragma once

#include <atomic>

#include "effect_plugins/fx/observable_value.h"

/// Carries the latest value of an observable, which may change on another thread, into the start of a block.
template <class T>
class ParameterBinding {
 public:
  explicit ParameterBinding(ObservableValue<T>& source)
      : value_(source.get()), connection_(source.changed.connect([this](T value) {
          value_.store(value);
          pending_.store(true);
        })) {}

  /// Emits `delivered` with the latest value when there is one that wasn't delivered; the first call always.
  void deliverPending() {
    if (pending_.exchange(false)) delivered.emit(value_.load());
  }

  sigslot::signal<T> delivered;

 private:
  std::atomic<T> value_;
  std::atomic<bool> pending_{true};
  sigslot::scoped_connection connection_;
};
