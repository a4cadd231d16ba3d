/*
 * Keeps the conversations in one store, offers a route that forgets them, and gives every editor
 * that connects a session on its socket. The sessions share the store and one set of numbers, and
 * each is held by a pointer that turns null once it is gone. They are touched on the sockets'
 * thread, so a call from elsewhere has to be posted there.
 */
#include "backend/assistant/assistant_service.h"

#include <QWebSocket>

#include "backend/assistant/language/understanding.h"
#include "core/sqlite/database_damaged.h"

namespace {

/// A damaged file is put aside: old conversations are worth less than new ones.
std::shared_ptr<Threads> openThreads(const QString& path) {
  try {
    return std::make_shared<Threads>(path);
  } catch (const DatabaseError& error) {
    AppLogger::error("AssistantService: the conversations can't be read and begin anew", error);
  }
  // The first attempt failed, so its file must be out of the way before the path is opened anew. A
  // second failure goes to the caller.
  setAside(path);
  return std::make_shared<Threads>(path);
}

}  // namespace

AssistantService::AssistantService(const BackendContext& context, std::function<void()> prepareEditing)
    : context_(context),
      prepareEditing_(std::move(prepareEditing)),
      threads_(openThreads(context.dataFolder.filePath("assistant.db"))) {}

void AssistantService::addRoutes(httplib::Server& server) {
  const auto forget = [this](const httplib::Request& request, httplib::Response& response) {
    const auto caller = context_.authorize(request, response);
    if (!caller) return;
    const auto recording = QString::fromStdString(request.matches[1]),
               composition = QString::fromStdString(request.matches[2]);  // "base" is 0.
    // Without the thread part the second group is empty, and nullopt stands for the whole
    // recording. Nineteen digits fit into 64 bits, so the number can't overflow.
    threads_->remove(caller->userId, recording,
                     composition.isEmpty() ? std::nullopt : std::optional(composition.toULongLong()));
    answerJson(response, "{}");
  };
  server.Delete("/sessions/([^/]+)(?:/thread/(base|\\d{1,19}))?", forget);
}

void AssistantService::addWebSockets(WebSocketRoutes& routes) {
  routes["/ws/editor"] = [this](QWebSocket& socket, const Caller& caller) { connectEditor(socket, caller); };
}

void AssistantService::connectEditor(QWebSocket& socket, const Caller& caller) {
  home_ = socket.parent();
  const auto isSignedIn = [this, caller] { return context_.tokens->isStillSignedIn(caller); };
  auto* session = new AssistantSession(socket, caller.userId, {threads_, running_, isSignedIn});
  std::erase_if(sessions_, [](const auto& other) { return !other.second; });
  // The new session isn't in the list yet, so it is never compared with itself.
  for (const auto& [user, other] : sessions_)
    if (other && other->isReplacedBy(*session)) other->close();
  sessions_.emplace_back(caller.userId, session);
  launch(session->open(), "AssistantSession: the opening");
  // So that the first request needn't wait for the table.
  workers_.start([] { understand("undo"); });
  workers_.start(prepareEditing_);
}

void AssistantService::forgetUser(const QString& userId) {
  if (QObject* const home = home_) {
    QMetaObject::invokeMethod(home, [this, userId] {
      for (const auto& [user, session] : sessions_)
        if (user == userId && session) session->close();
    });
  }
  threads_->remove(userId);
}
