#pragma once

#include <QString>
#include <functional>
#include <memory>
#include <stdexcept>

/// Thrown by a step that stopped because it was cancelled. what() is the reason.
struct Cancelled : std::runtime_error {
  explicit Cancelled(const QString& reason) : std::runtime_error(reason.toStdString()) {}
};

/// Tells a running step that its result is no longer wanted. Copies ask the same source; one made without a
/// source is never cancelled. Every call may come from any thread.
class Cancellation {
 public:
  /// The function is called as long as this lives.
  using Registration = std::shared_ptr<void>;

  bool isCancelled() const;
  QString reason() const;
  void throwIfCancelled() const;
  /// Calls `react` on the cancelling thread, or at once when it is already cancelled.
  [[nodiscard]] Registration onCancel(std::function<void()> react) const;

 private:
  friend class CancellationSource;
  struct State;
  std::shared_ptr<State> state_;
};

/// Cancels what was started with its token. The first reason counts.
class CancellationSource {
 public:
  CancellationSource();
  void cancel(const QString& reason = QStringLiteral("cancelled"));
  Cancellation token() const { return token_; }

 private:
  Cancellation token_;
};
