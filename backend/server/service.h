#pragma once

#include <httplib.h>

#include <QDir>
#include <QString>
#include <functional>
#include <map>
#include <memory>
#include <optional>
#include <set>
#include <vector>

class QWebSocket;

/// Who a request comes from.
struct Caller {
  QString userId;
  QString email;
  QString name = {};
  qint64 passwordNumber = 0;  ///< Of the password that he signed in with.
};

/// Tells whose access token this is. Nothing when it isn't valid. Called from many threads.
class TokenVerifier {
 public:
  virtual ~TokenVerifier() = default;
  virtual std::optional<Caller> verify(const QString& accessToken) const = 0;
  /// Whether there is still an account of this user.
  virtual bool isKnown(const QString& userId) const = 0;
  /// Whether who connected as this caller may go on: the account is there, and has no newer password.
  virtual bool isStillSignedIn(const Caller& caller) const { return isKnown(caller.userId); }
};

/// What every service of the back end is given.
struct BackendContext {
  QDir dataFolder;
  /// The address under which clients reach this back end, without a slash at its end.
  QString address;
  /// Set before any request arrives.
  std::shared_ptr<const TokenVerifier> tokens;
  /// Makes every service forget a user.
  std::function<void(const QString& userId)> forgetUser;
  /// Makes every service forget a file of a user.
  std::function<void(const QString& userId, const QString& fileId)> forgetFile;
  /// Paths whose handlers read and send any number of bytes, piece by piece. Elsewhere a body is small, and
  /// an answer is whole.
  std::set<std::string> streamingPaths;
  /// For tests and trials: serves the routes under /seed, with which a caller writes what it likes.
  bool takesSeeds = false;

  /// Whose an "Authorization" header is. Nothing without a valid bearer token.
  std::optional<Caller> callerOf(const std::string& authorization) const;
  /// The caller of a request with a valid bearer token. Otherwise nothing, and the answer is 401.
  std::optional<Caller> authorize(const httplib::Request& request, httplib::Response& response) const;
  /// Whether a request with these headers comes from a client of ours: not from a foreign web page, nor under
  /// a name that somebody made lead to this machine.
  bool isMeant(const std::string& host, const std::string& origin) const;
};

/// Takes a web socket that a signed-in caller opened. All sockets live on one thread with an event loop,
/// where this is called. A socket is deleted once it is closed: make it the parent of what serves it.
using WebSocketHandler = std::function<void(QWebSocket& socket, const Caller& caller)>;
/// By path.
using WebSocketRoutes = std::map<std::string, WebSocketHandler>;

/// One service: some routes and the data behind them. Routes are called on the server's threads.
class BackendService {
 public:
  virtual ~BackendService() = default;
  virtual void addRoutes(httplib::Server& server) = 0;
  virtual void addWebSockets(WebSocketRoutes&) {}
  /// Lets requests that wait for something answer now. The server ends after them.
  virtual void prepareStop() {}
  /// The user deleted the account: drops all that belongs to it.
  virtual void forgetUser(const QString& userId) { Q_UNUSED(userId); }
  /// Nothing names this file of the user any more: drops it. A recording's id is that of its upload, and
  /// drops all else that is kept for the recording. It may come again, also for what isn't there. Throws what
  /// keeps it from being dropped.
  virtual void forgetFile(const QString& /*userId*/, const QString& /*fileId*/) {}
  /// Ends what runs in the background. No request arrives any more.
  virtual void stop() {}
};

/// Answers with a JSON text.
void answerJson(httplib::Response& response, const QByteArray& json, int status = 200);
/// Answers {"error": code, "error_description": description}.
void answerError(httplib::Response& response, int status, const QString& code,
                 const QString& description = {});
