#include "core/waiting/cancellation.h"

#include <atomic>
#include <list>
#include <mutex>

struct Cancellation::State {
  std::atomic<bool> cancelled = false;
  std::mutex mutex;
  QString reason;
  std::list<std::weak_ptr<std::function<void()>>> listeners;
};

CancellationSource::CancellationSource() { token_.state_ = std::make_shared<Cancellation::State>(); }

void CancellationSource::cancel(const QString& reason) {
  const auto state = token_.state_;
  std::list<std::weak_ptr<std::function<void()>>> listeners;
  {
    std::lock_guard lock(state->mutex);
    if (state->cancelled) return;
    state->reason = reason;
    state->cancelled = true;
    listeners.swap(state->listeners);
  }
  for (const auto& weak : listeners)
    if (auto listener = weak.lock()) (*listener)();
}

bool Cancellation::isCancelled() const { return state_ && state_->cancelled; }

QString Cancellation::reason() const {
  if (!state_) return {};
  std::lock_guard lock(state_->mutex);
  return state_->reason;
}

void Cancellation::throwIfCancelled() const {
  if (isCancelled()) throw Cancelled(reason());
}

Cancellation::Registration Cancellation::onCancel(std::function<void()> react) const {
  if (!state_) return {};
  auto registration = std::make_shared<std::function<void()>>(std::move(react));
  {
    std::lock_guard lock(state_->mutex);
    if (!state_->cancelled) {
      state_->listeners.remove_if([](const auto& listener) { return listener.expired(); });
      state_->listeners.push_back(registration);
      return registration;
    }
  }
  (*registration)();
  return registration;
}
