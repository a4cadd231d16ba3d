#pragma once

#include "backend/server/backend_server.h"

/// For tests of the back end: the access token is the user's id. One that begins with "old" has run out, and
/// the account "deleted" is gone. An id with an "@" is the user's address, too.
struct AnyUser : TokenVerifier {
  std::optional<Caller> verify(const QString& token) const override {
    return token.startsWith("old") ? std::nullopt
                                   : std::optional(Caller{token, token.contains(u'@') ? token : QString()});
  }
  bool isKnown(const QString& userId) const override { return userId != "deleted"; }
};
