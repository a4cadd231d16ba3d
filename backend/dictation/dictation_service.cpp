/*
 * Admits a dictation socket unless its account already has three live ones, and hands it to a
 * session that shares this service's pool of two threads.
 */
#include "backend/dictation/dictation_service.h"

#include <QWebSocket>

#include "backend/dictation/dictation_session.h"
#include "core/wire/dictation.h"

namespace {

constexpr int kWorkers = 2;
constexpr int kDictationsOfAnAccount = 3;

}  // namespace

DictationService::DictationService() { workers_.setMaxThreadCount(kWorkers); }

void DictationService::addWebSockets(WebSocketRoutes& routes) {
  routes[kDictationPath] = [this](QWebSocket& socket, const Caller& caller) { begin(socket, caller); };
}

void DictationService::begin(QWebSocket& socket, const Caller& caller) {
  // Sockets that were closed or deleted leave the list only here, so this must come before the
  // count, or ended dictations would still take up places.
  std::erase_if(dictations_, [](const auto& other) { return !other.second || !other.second->isValid(); });
  if (std::ranges::count(dictations_, caller.userId, [](const auto& other) { return other.first; }) >=
      kDictationsOfAnAccount)
    return socket.close(QWebSocketProtocol::CloseCodePolicyViolated,
                        QStringLiteral("You already dictate in three places. Stop one of them first."));
  dictations_.emplace_back(caller.userId, &socket);
  DictationSession::begin(socket, workers_);
}
