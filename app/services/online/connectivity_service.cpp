/*
 * Keeps a flag that says whether a needed service can be reached. The timer and outside callers
 * run `check()`, which starts the probe, and `apply()` publishes its result through `connected_`.
 * `probing_` allows one probe at a time.
 */
#include "app/services/online/connectivity_service.h"

#include <chrono>

#include "app/services/config/app_config.h"
#include "core/http/http_client.h"

using namespace std::chrono_literals;

namespace {

/// Any answer will do, also a redirect: the sign-in page of a hotel can't answer in the name of a service.
Task<bool> answers(QUrl service) {
  static const HttpClient client;
  try {
    co_await client.send({.method = "HEAD", .address = service.toString(), .limit = 5'000});
    co_return true;
  } catch (const HttpFailure& failure) {
    co_return failure.kind == HttpFailure::Redirected;
  }
}

}  // namespace

ConnectivityService& ConnectivityService::instance() {
  static ConnectivityService service(
      [] { return anyAnswers({AppConfig::djangoUrl(), AppConfig::auth0Url()}); });
  return service;
}

Task<bool> ConnectivityService::anyAnswers(QList<QUrl> services) {
  // Asked one after another, and the first answer ends the search. An empty list gives false.
  for (const QUrl& service : services)
    if (co_await answers(service)) co_return true;
  co_return false;
}

ConnectivityService::ConnectivityService(Probe probe, Clock& clock) : probe_(std::move(probe)) {
  timer_ = clock.every(10s, [this] { check(); });
  check();
}

ConnectivityService::~ConnectivityService() = default;

void ConnectivityService::check() {
  // A tick during a slow probe is dropped, not queued. Only `apply()` clears the flag, so a probe
  // that threw would block all later ones.
  if (probing_) return;
  probing_ = true;
  launch(apply(probe_(), self_), "ConnectivityService: probe");
}

Task<> ConnectivityService::apply(Task<bool> answer, std::weak_ptr<ConnectivityService*> owner) {
  const bool connected = co_await answer;
  // The service may be destroyed while the probe runs, so this static coroutine reaches it only
  // through the weak pointer. The flag is cleared before the value is set, so a listener may call
  // `check()` again.
  const auto alive = owner.lock();
  if (!alive) co_return;
  (*alive)->probing_ = false;
  (*alive)->connected_.set(connected);
}
