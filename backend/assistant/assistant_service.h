#pragma once

#include <QPointer>
#include <QThreadPool>
#include <atomic>

#include "backend/assistant/assistant_session.h"
#include "backend/server/service.h"

/// Turns requests in plain words into edits, by rules: there is no language model. The editors connect to
/// /ws/editor. DELETE /sessions/RECORDING and /sessions/RECORDING/thread/COMPOSITION forget conversations.
class AssistantService : public BackendService {
 public:
  /// Each editor that connects has `prepareEditing` called, on a thread that nobody waits for.
  explicit AssistantService(const BackendContext& context, std::function<void()> prepareEditing);

  void addRoutes(httplib::Server& server) override;
  void addWebSockets(WebSocketRoutes& routes) override;
  void forgetUser(const QString& userId) override;
  void forgetFile(const QString& userId, const QString& fileId) override { threads_->remove(userId, fileId); }

 private:
  void connectEditor(QWebSocket& socket, const Caller& caller);

  const BackendContext& context_;
  const std::function<void()> prepareEditing_;
  const std::shared_ptr<Threads> threads_;
  const std::shared_ptr<QSet<qint64>> running_ = std::make_shared<QSet<qint64>>();
  /// Lives on the sockets' thread, where all sessions are.
  std::atomic<QObject*> home_ = nullptr;
  std::vector<std::pair<QString, QPointer<AssistantSession>>> sessions_;  ///< With their accounts.
  QThreadPool workers_;
};
