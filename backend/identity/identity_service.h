#pragma once

#include <map>

#include "backend/identity/accounts.h"
#include "backend/identity/signed_tokens.h"
#include "backend/server/service.h"

struct TokenLifetimes {
  int accessToken = 3600;  ///< Seconds.
  int code = 60;
};

/// Lets people create an account and sign in with the browser, gives and renews their tokens, and deletes the
/// account.
///
/// It refuses people with "beta_locked", "beta_blocked" or "email_unverified", at the sign-in and at every
/// renewal: those whom identity/refused.json in the data folder names, as in {"ann@example.org":
/// "beta_blocked"}, and those whose address has "+" and the code before its "@".
class IdentityService : public BackendService {
 public:
  explicit IdentityService(BackendContext& context, TokenLifetimes lifetimes = {});

  void addRoutes(httplib::Server& server) override;
  void forgetUser(const QString& userId) override { accounts_->remove(userId); }

 private:
  /// A sign-in that has succeeded in the browser and waits to be exchanged for tokens.
  struct Grant {
    QString sub, clientId, redirectUrl, challenge, nonce, scope, audience;
    qint64 expires = 0;
    qint64 passwordNumber = 0;
  };

  void showPage(const httplib::Request& request, httplib::Response& response,
                const QString& problem = {}) const;
  void signIn(const httplib::Request& request, httplib::Response& response);
  void giveTokens(const httplib::Request& request, httplib::Response& response);
  /// The code with which this address is refused. Nothing when it is welcome.
  std::optional<QString> refusalOf(const QString& email) const;
  std::optional<Grant> redeem(const httplib::Request& request);
  std::optional<Grant> renew(const httplib::Request& request) const;

  BackendContext& context_;
  const TokenLifetimes lifetimes_;
  std::shared_ptr<Accounts> accounts_;
  std::shared_ptr<SignedTokens> tokens_;
  std::mutex mutex_;
  std::map<QString, Grant> grants_;
};
