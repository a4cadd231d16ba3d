#pragma once

#include "core/state/observable.h"

/// Whether the program is in the foreground: one of its windows has the keyboard.
class AppLifecycle {
 public:
  /// Follows the running QGuiApplication.
  static AppLifecycle& instance();

  [[nodiscard]] Subscription onChange(std::function<void(bool resumed)> listener) {
    return resumed_.listen(std::move(listener));
  }
  void setResumed(bool resumed) { resumed_.set(resumed); }

 private:
  Observable<bool> resumed_{true};
};
