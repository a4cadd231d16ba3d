/*
 * Turns the claims of an ID token into a profile of fixed form, and whole credentials into JSON
 * and back. The claims come from the middle part of the token; fromClaims sorts them into known
 * ones, custom ones and those that are dropped, and toJson and fromJson carry the result through
 * the store. Missing or malformed required fields end in a JsonError, whereas an optional claim of
 * the wrong type becomes null.
 */
#include "packages/desktop_sign_in/credentials.h"

#include <algorithm>
#include <iterator>

namespace {

// In the order in which they are stored.
constexpr const char* claimNames[] = {"sub",
                                      "name",
                                      "given_name",
                                      "family_name",
                                      "middle_name",
                                      "nickname",
                                      "preferred_username",
                                      "profile",
                                      "picture",
                                      "website",
                                      "email",
                                      "email_verified",
                                      "gender",
                                      "birthdate",
                                      "zoneinfo",
                                      "locale",
                                      "phone_number",
                                      "phone_number_verified",
                                      "address",
                                      "updated_at"};
// Of the token itself, not of the person.
constexpr const char* tokenClaims[] = {"aud", "iss",       "iat",    "exp",     "nbf",   "nonce",
                                       "azp", "auth_time", "s_hash", "at_hash", "c_hash"};

// Brings one known claim into its stored type. A bad value costs only that claim, not the whole
// profile.
Json claimValue(const std::string& name, const Json& value) {
  // A text is accepted too: "true" gives true, and any other, even "TRUE", gives false.
  if (name == "email_verified" || name == "phone_number_verified")
    return value.is_boolean() ? value : value.is_string() ? Json(value == "true") : Json();
  if (name == "address") return value.is_object() ? value : Json();
  if (!value.is_string()) return {};
  if (name != "updated_at") return value;
  // Stored in UTC: 12:00 at +02:00 becomes 10:00Z. A text that is no time gives null.
  const QDateTime time = QDateTime::fromString(value.get<QString>(), Qt::ISODateWithMs);
  return time.isValid() ? Json(time.toUTC().toString(Qt::ISODateWithMs)) : Json();
}

}  // namespace

UserProfile UserProfile::fromClaims(const Json& claims) {
  // Called for its exception alone: without a subject no profile is built.
  requiredString(claims, "sub");
  UserProfile profile;
  // Every known name gets an entry, null when the token lacks it, so stored profiles have the same
  // keys.
  for (const char* name : claimNames)
    profile.claims[name] = claims.contains(name) ? claimValue(name, claims[name]) : Json();
  // Stays a default Json, not an empty object, when no claim is left over.
  Json custom;
  for (const auto& [name, value] : claims.items()) {
    const auto isThis = [&name](const char* other) { return name == other; };
    // "roles" would land among the custom claims, "email" is already stored above, and "aud" is
    // dropped because it describes the token.
    if (std::ranges::none_of(claimNames, isThis) && std::ranges::none_of(tokenClaims, isThis))
      custom[name] = value;
  }
  profile.claims["custom_claims"] = custom;
  return profile;
}

Json Credentials::toJson() const {
  // Made an array at once, so that no scopes are stored as [] and fromJson finds the array it
  // requires.
  Json scopeList = Json::array();
  for (const QString& scope : scopes) scopeList.push_back(scope);
  return {{"idToken", idToken},
          {"accessToken", accessToken},
          {"refreshToken", refreshToken ? Json(*refreshToken) : Json()},
          {"expiresAt", expiresAt.toUTC().toString(Qt::ISODateWithMs)},
          {"scopes", scopeList},
          {"userProfile", userProfile.claims},
          {"tokenType", tokenType}};
}

Credentials Credentials::fromJson(const Json& json) {
  Credentials credentials{
      .idToken = requiredString(json, "idToken"),
      .accessToken = requiredString(json, "accessToken"),
      .refreshToken = optionalString(json, "refreshToken"),
      .expiresAt = QDateTime::fromString(requiredString(json, "expiresAt"), Qt::ISODateWithMs),
      .scopes = {},
      .userProfile = {requiredObject(json, "userProfile")},
      .tokenType = requiredString(json, "tokenType")};
  // fromString doesn't throw but gives an invalid time, which has to be asked for.
  if (!credentials.expiresAt.isValid()) throw JsonError("\"expiresAt\" is no time");
  // The stored profile is taken over as it stands; only the subject is checked, since sub() would
  // quietly give an empty text without it.
  requiredString(credentials.userProfile.claims, "sub");
  // Entries that are no text are skipped and don't spoil the rest.
  for (const Json& scope : requiredArray(json, "scopes"))
    if (scope.is_string()) credentials.scopes.append(scope.get<QString>());
  return credentials;
}

// The token has the form header.claims.signature, and only the middle part is decoded. fromBase64
// passes over characters it doesn't know, so it is parseJson and the object test that judge the
// result.
Json decodeIdToken(const QString& token) {
  const QStringList parts = token.split(QLatin1Char('.'));
  if (parts.size() != 3) throw JsonError("this is no JSON web token");
  const Json claims = parseJson(QByteArray::fromBase64(parts[1].toLatin1(), QByteArray::Base64UrlEncoding));
  if (!claims.is_object()) throw JsonError("this is no JSON web token");
  return claims;
}
