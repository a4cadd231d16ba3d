#pragma once

#include <QPointer>
#include <QThreadPool>

#include "backend/server/service.h"

/// Writes speech down while it is spoken: who dictates connects to /ws/dictation.
class DictationService : public BackendService {
 public:
  DictationService();

  void addRoutes(httplib::Server&) override {}
  void addWebSockets(WebSocketRoutes& routes) override;

 private:
  void begin(QWebSocket& socket, const Caller& caller);

  std::vector<std::pair<QString, QPointer<QWebSocket>>> dictations_;  ///< Who dictates, with their accounts.
  QThreadPool workers_;
};
