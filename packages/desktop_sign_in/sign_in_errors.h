#pragma once

#include <QString>
#include <stdexcept>

/// What goes wrong with a session. No text holds a token, a redirect link or an answer's body.
struct SignInError : std::runtime_error {
  explicit SignInError(const QString& text) : std::runtime_error(text.toStdString()) {}
};

/// The identity provider refused, with its own code and words.
struct AuthorizationError : SignInError {
  AuthorizationError(const QString& code, const QString& description)
      : SignInError(description.isEmpty() ? code : code + QStringLiteral(": ") + description),
        code(code),
        description(description) {}
  const QString code;
  const QString description;
};

/// The provider's answer to a token request can't be used.
struct TokenAnswerError : SignInError {
  TokenAnswerError(const QString& problem, int status)
      : SignInError(QStringLiteral("token request: %1 (status %2)").arg(problem).arg(status)),
        status(status) {}
  const int status;
};

/// What the provider has just made has ended by this computer's clock.
struct WrongClock : TokenAnswerError {
  explicit WrongClock(int status)
      : TokenAnswerError(QStringLiteral("an ID token that has ended: the clock may be wrong"), status) {}
};

/// Nobody is signed in on this machine, or what was stored can't be read any more.
struct NoCredentials : SignInError {
  NoCredentials() : SignInError(QStringLiteral("No credentials key found")) {}
};

struct NoRefreshToken : SignInError {
  NoRefreshToken() : SignInError(QStringLiteral("Can't refresh credentials without a refresh token.")) {}
};

/// Renewed credentials could not be stored. The old ones are of no use any more.
struct RenewalUnsaved : SignInError {
  RenewalUnsaved() : SignInError(QStringLiteral("The renewed credentials could not be stored")) {}
};

struct SignInTimedOut : SignInError {
  SignInTimedOut() : SignInError(QStringLiteral("Authorization code not received")) {}
};

/// The user gave up, or began anew.
struct SignInCancelled : SignInError {
  explicit SignInCancelled(const QString& reason) : SignInError(reason) {}
};
