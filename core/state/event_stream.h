#pragma once

#include <functional>
#include <list>
#include <memory>

/// A listener is called as long as its subscription lives.
using Subscription = std::shared_ptr<void>;

/// Announces events to listeners, in the order in which they came, on the spot.
template <class... Event>
class EventStream {
 public:
  using Listener = std::function<void(const Event&...)>;

  [[nodiscard]] Subscription listen(Listener listener) {
    auto shared = std::make_shared<Listener>(std::move(listener));
    listeners_.push_back(shared);
    return shared;
  }
  void emit(const Event&... event) {
    listeners_.remove_if([](const auto& listener) { return listener.expired(); });
    const auto now = listeners_;  // A listener may add or remove others.
    for (const auto& weak : now)
      if (const auto listener = weak.lock()) (*listener)(event...);
  }
  bool hasListeners() const {
    for (const auto& listener : listeners_)
      if (!listener.expired()) return true;
    return false;
  }

 private:
  std::list<std::weak_ptr<Listener>> listeners_;
};
