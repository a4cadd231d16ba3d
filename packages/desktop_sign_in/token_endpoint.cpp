/*
 * Sends a form to the provider and turns the answer into Credentials. The checks go from the
 * outside in: JSON, status, required fields, then the ID token's claims. Only an answer that
 * passes them all is returned, laid over the previous credentials so that what it leaves out stays
 * as it was.
 */
#include "packages/desktop_sign_in/token_endpoint.h"

#include <algorithm>

#include "packages/desktop_sign_in/sign_in_errors.h"

namespace {

// Takes 3600 as well as "3600". A missing or unreadable value gives -1, which request() refuses
// along with other negative numbers.
int secondsOf(const Json& answer) {
  if (const auto number = optionalInt(answer, "expires_in")) return int(*number);
  bool isNumber = false;
  const int seconds = optionalString(answer, "expires_in").value_or(QString()).toInt(&isNumber);
  return isNumber ? seconds : -1;
}

/// Who made the ID token, for whom, and for which sign-in.
bool isMeantForUs(const Json& claims, const Tenant& tenant, const std::optional<QString>& nonce) {
  // One audience or a list of them: ["api", "client"] is fine for the client "client".
  const auto audience = claims.find("aud");
  if (audience == claims.end()) return false;
  const bool forUs =
      audience->is_array()
          ? std::ranges::any_of(*audience, [&](const Json& one) { return one == Json(tenant.clientId); })
          : *audience == Json(tenant.clientId);
  // tenant.address("/") ends in one slash whether or not the base address has one, and the issuer
  // must match it exactly. A given nonce must be in the token; without one the claim isn't looked
  // at.
  return forUs && optionalString(claims, "iss") == tenant.address("/") &&
         (!nonce || optionalString(claims, "nonce") == nonce);
}

}  // namespace

QByteArray formEncoded(const FormFields& fields) {
  QByteArrayList pairs;
  // Names and values are both escaped, so an "&" or "=" inside them can't split a pair. A space
  // becomes %20, which suits a body and an address alike.
  for (const auto& [name, value] : fields)
    pairs << QUrl::toPercentEncoding(name) + '=' + QUrl::toPercentEncoding(value);
  return pairs.join('&');
}

Task<Credentials> TokenEndpoint::request(Tenant tenant, FormFields fields, Credentials previous,
                                         std::optional<QString> nonce) {
  // Taken before the request, so a slow answer makes the token end too early by this reckoning,
  // not too late: 3600 s granted become 3590 s from here.
  const QDateTime sent = clock_.now();
  const HttpResponse response = co_await client_.send({.method = "POST",
                                                       .address = tenant.address("/oauth/token"),
                                                       .body = formEncoded(fields),
                                                       .contentType = "application/x-www-form-urlencoded"});
  Json answer;
  try {
    answer = parseJson(response.body);
  } catch (const JsonError&) {
    throw TokenAnswerError(QStringLiteral("no JSON"), response.status);
  }
  if (response.status != 200) {
    const auto code = optionalString(answer, "error");
    // Only a 4xx with an error code is the provider's refusal; a 500 with the same body is an
    // unusable answer.
    if (response.status >= 400 && response.status < 500 && code)
      throw AuthorizationError(*code, optionalString(answer, "error_description").value_or(QString()));
    throw TokenAnswerError(QStringLiteral("refused"), response.status);
  }
  const auto accessToken = optionalString(answer, "access_token");
  const auto idToken = optionalString(answer, "id_token");
  const int seconds = secondsOf(answer);
  // compare() gives 0 for equal texts, so any type but "bearer" is refused, a missing one too. An
  // ID token may be absent only if `previous` has one.
  if (!accessToken || seconds < 0 || (!idToken && previous.idToken.isEmpty()) ||
      optionalString(answer, "token_type")
          .value_or(QString())
          .compare(QLatin1String("bearer"), Qt::CaseInsensitive))
    throw TokenAnswerError(QStringLiteral("incomplete"), response.status);

  Credentials credentials = std::move(previous);
  credentials.accessToken = *accessToken;
  credentials.expiresAt = sent.addSecs(seconds - 10);
  if (const auto refreshToken = optionalString(answer, "refresh_token"))
    credentials.refreshToken = refreshToken;
  if (const auto scope = optionalString(answer, "scope"))
    credentials.scopes = scope->split(QLatin1Char(' '), Qt::SkipEmptyParts);
  if (idToken) {
    try {
      const Json claims = decodeIdToken(*idToken);
      if (!isMeantForUs(claims, tenant, nonce))
        throw TokenAnswerError(QStringLiteral("an ID token that isn't meant for this sign-in"),
                               response.status);
      // Comes after isMeantForUs(), so a foreign token isn't blamed on the clock. A missing "exp"
      // counts as ended.
      if (optionalInt(claims, "exp").value_or(0) <= sent.toSecsSinceEpoch())
        throw WrongClock(response.status);
      credentials.idToken = *idToken;
      credentials.userProfile = UserProfile::fromClaims(claims);
    } catch (const JsonError&) {
      throw TokenAnswerError(QStringLiteral("an unreadable ID token"), response.status);
    }
  }
  co_return credentials;
}
