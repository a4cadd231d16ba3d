#pragma once

#include <optional>

#include "core/waiting/wait.h"

/// What a SingleFlight does with an outcome once everybody who joined has it.
enum class Afterwards { Forget, KeepSuccess, KeepForEver };

/// One run at a time: who asks while it runs joins it and gets the same outcome.
template <class T = void>
class SingleFlight {
 public:
  explicit SingleFlight(Afterwards afterwards = Afterwards::Forget) : afterwards_(afterwards) {}
  SingleFlight(const SingleFlight&) = delete;  // What runs knows its place.

  bool isRunning() const { return flight_ && !flight_->isReady(); }

  template <class Start>
  Task<T> run(Start start) {
    if (flight_) return join(*flight_);
    const SharedResult<T> flight;
    flight_ = flight;
    track(std::move(start), flight, self_);
    return join(flight);
  }
  /// Who asks from now on starts anew; what runs goes on for those who joined it.
  void forget() { flight_.reset(); }
  /// Waits for the end of what runs, whatever becomes of it.
  Task<> settled() { return settle(flight_); }

 private:
  static Task<T> join(SharedResult<T> flight) { co_return co_await flight; }
  static Task<> settle(std::optional<SharedResult<T>> flight) {
    try {
      if (flight) co_await *flight;
    } catch (const std::exception&) {  // Those who asked for it hear of it.
    }
  }

  /// Keeps `start` until the end, so that it may be a lambda with captures.
  template <class Start>
  static Task<> track(Start start, SharedResult<T> flight, std::weak_ptr<SingleFlight*> owner) {
    std::exception_ptr failure;
    // Forget first, then answer: a caller may ask again as soon as it hears.
    try {
      if constexpr (std::is_void_v<T>) {
        co_await start();
        release(owner, flight, true);
        flight.set();
      } else {
        T value = co_await start();
        release(owner, flight, true);
        flight.set(std::move(value));
      }
    } catch (...) {
      failure = std::current_exception();
    }
    if (!failure) co_return;
    release(owner, flight, false);
    flight.fail(failure);
  }
  static void release(const std::weak_ptr<SingleFlight*>& owner, const SharedResult<T>& flight,
                      bool succeeded) {
    const auto alive = owner.lock();
    if (!alive) return;
    SingleFlight& self = **alive;
    if (!self.flight_ || !self.flight_->isSame(flight)) return;  // Forgotten, and perhaps asked anew.
    if (self.afterwards_ == Afterwards::KeepForEver) return;
    if (self.afterwards_ == Afterwards::KeepSuccess && succeeded) return;
    self.flight_.reset();
  }

  Afterwards afterwards_;
  std::optional<SharedResult<T>> flight_;
  std::shared_ptr<SingleFlight*> self_ = std::make_shared<SingleFlight*>(this);
};
