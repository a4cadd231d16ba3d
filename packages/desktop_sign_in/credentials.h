#pragma once

#include <QDateTime>
#include <QStringList>
#include <optional>

#include "core/values/json.h"

/// Who signed in: the claims of the ID token, in the form in which they are stored.
struct UserProfile {
  Json claims = Json::object();

  /// The identity subject, by which the rest of the program knows the user.
  QString sub() const { return optionalString(claims, "sub").value_or(QString()); }
  std::optional<QString> name() const { return optionalString(claims, "name"); }
  std::optional<QString> email() const { return optionalString(claims, "email"); }
  std::optional<QString> picture() const { return optionalString(claims, "picture"); }

  /// Throws JsonError when "sub" is no text.
  static UserProfile fromClaims(const Json& idTokenClaims);
  bool operator==(const UserProfile&) const = default;
};

/// What a sign-in or a renewal gives.
struct Credentials {
  QString idToken;
  QString accessToken;
  std::optional<QString> refreshToken = {};
  QDateTime expiresAt;
  QStringList scopes;
  UserProfile userProfile;
  QString tokenType = QStringLiteral("Bearer");

  Json toJson() const;
  /// Throws JsonError.
  static Credentials fromJson(const Json& json);
  bool operator==(const Credentials&) const = default;
};

/// The claims inside a JSON web token. The signature isn't looked at: the token came from the provider
/// itself. Throws JsonError.
Json decodeIdToken(const QString& token);
