#pragma once

#include "core/state/preferences.h"

/// What this computer remembers of who is signed in, from one run to the next.
class StoredSession {
 public:
  explicit StoredSession(Preferences& preferences) : preferences_(preferences) {}

  /// Nothing while nobody is signed in.
  std::optional<QString> userId() const;
  /// Whether somebody is signed in. A sign-in that was made with another identity provider or back end than
  /// today's is forgotten.
  bool validate();
  /// Notes with which identity provider and back end the sign-in works.
  void confirm();
  /// Signs out. Without `keepLocalData`, all else that is remembered of users goes too.
  void forget(bool keepLocalData);

  /// Whether the back end has set this user's account up.
  bool isProvisioned(const QString& userId) const;
  void setProvisioned(const QString& userId);

 private:
  Preferences& preferences_;
};
