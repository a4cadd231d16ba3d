#pragma once

#include <httplib.h>

#include <QDir>
#include <QString>
#include <functional>
#include <memory>
#include <optional>
#include <vector>

/// Who a request comes from.
struct Caller {
  QString userId;
  QString email;
};

/// Tells whose access token this is. Nothing when it isn't valid. Called from many threads.
class TokenVerifier {
 public:
  virtual ~TokenVerifier() = default;
  virtual std::optional<Caller> verify(const QString& accessToken) const = 0;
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

  /// The caller of a request with a valid bearer token. Otherwise nothing, and the answer is 401.
  std::optional<Caller> authorize(const httplib::Request& request, httplib::Response& response) const;
};

/// One service: some routes and the data behind them. Routes are called on the server's threads.
class BackendService {
 public:
  virtual ~BackendService() = default;
  virtual void addRoutes(httplib::Server& server) = 0;
  /// Lets requests that wait for something answer now. The server ends after them.
  virtual void prepareStop() {}
  /// The user deleted the account: drops all that belongs to it.
  virtual void forgetUser(const QString& userId) { Q_UNUSED(userId); }
  /// Ends what runs in the background. No request arrives any more.
  virtual void stop() {}
};

/// Answers with a JSON text.
void answerJson(httplib::Response& response, const QByteArray& json, int status = 200);
/// Answers {"error": code, "error_description": description}.
void answerError(httplib::Response& response, int status, const QString& code,
                 const QString& description = {});
