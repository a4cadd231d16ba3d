#pragma once

#include <QList>
#include <QUrl>

#include "core/state/observable.h"
#include "core/waiting/clock.h"

/// Whether there is a way to the services that the program needs. Counts as online until a probe says
/// otherwise.
class ConnectivityService {
 public:
  /// Asks once whether the network answers. Must not fail.
  using Probe = std::function<Task<bool>()>;

  /// Probes at once, and then every 10 s.
  explicit ConnectivityService(Probe probe, Clock& clock = SystemClock::instance());
  ~ConnectivityService();
  /// Asks the back end of this build, and the sign-in service: one that fails alone is no missing network.
  static ConnectivityService& instance();
  static Task<bool> anyAnswers(QList<QUrl> services);

  bool isConnected() const { return connected_.value(); }
  /// Hears changes only.
  [[nodiscard]] Subscription onConnectivityChange(std::function<void(bool)> listener) {
    return connected_.listen(std::move(listener));
  }
  /// Probes now, for example after a request found no network.
  void check();

 private:
  static Task<> apply(Task<bool> answer, std::weak_ptr<ConnectivityService*> owner);

  Probe probe_;
  Observable<bool> connected_{true};
  std::shared_ptr<ConnectivityService*> self_ = std::make_shared<ConnectivityService*>(this);
  bool probing_ = false;
  Clock::Timer timer_;
};
