#pragma once

#include <optional>

#include "core/values/json.h"

/// JSON web tokens of this back end, signed with a secret that lies in its data folder.
class SignedTokens {
 public:
  /// Reads the secret, or makes one that only this user can read. Throws FileError, which names the file when
  /// what it holds is no secret.
  explicit SignedTokens(const QString& secretFile);

  QString sign(const Json& claims) const;
  /// The claims, when the signature is ours and "exp" lies ahead.
  std::optional<Json> verify(const QString& token) const;

 private:
  QByteArray signature(const QByteArray& text) const;
  QByteArray secret_;
};
