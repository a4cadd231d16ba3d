#pragma once

#include "core/http/http_client.h"
#include "packages/desktop_sign_in/credentials.h"

/// The identity provider and this program's place in it.
struct Tenant {
  /// The provider's base address.
  QUrl url;
  QString clientId;

  /// The whole address of a path of the provider.
  QString address(const char* path) const {
    return url.toString(QUrl::StripTrailingSlash) + QLatin1String(path);
  }
};

/// Names and values in their order, as they are: nothing in them is escaped yet.
using FormFields = QList<QPair<QString, QString>>;
/// For the body of a form and for the query of an address.
QByteArray formEncoded(const FormFields& fields);

/// Asks the provider's "/oauth/token" for credentials.
class TokenEndpoint {
 public:
  explicit TokenEndpoint(Clock& clock) : clock_(clock), client_({}, {}, clock) {}

  /// `fields` are the form's. What the answer leaves out is taken from `previous`. Throws AuthorizationError,
  /// TokenAnswerError or HttpFailure.
  Task<Credentials> request(Tenant tenant, FormFields fields, Credentials previous,
                            std::optional<QString> nonce);

 private:
  Clock& clock_;
  HttpClient client_;
};
