#pragma once

#include <QUrlQuery>

#include "core/http_client.h"
#include "packages/desktop_sign_in/credentials.h"

/// The identity provider and this program's place in it.
struct Tenant {
  /// The provider's base address.
  QUrl url;
  QString clientId;
};

/// Asks the provider's "/oauth/token" for credentials.
class TokenEndpoint {
 public:
  explicit TokenEndpoint(Clock& clock) : clock_(clock), client_({}, {}, clock) {}

  /// `fields` are the form's. What the answer leaves out is taken from `previous`. Throws AuthorizationError,
  /// TokenAnswerError or HttpFailure.
  Task<Credentials> request(Tenant tenant, QUrlQuery fields, Credentials previous,
                            std::optional<QString> nonce);

 private:
  Clock& clock_;
  HttpClient client_;
};
